/*
 * Checks which service each form of binding yields when an instance, a class, both or nothing is
 * registered as a substitute, and how substitutes are added, replaced and removed. Every store
 * reports a name that tells where it came from: "own" is the default, "made" comes from the
 * factory and "class" from the test's substitute class. Substitutes outlast a container, so the
 * fixture clears them before and after each test.
 */
#include "engine/container/container.h"

#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

struct INamed : Interface {
    virtual std::string Name() const = 0;
};
class IStore : public Implements<INamed> {};
class Store : public Implements<IStore> {
public:
    std::string Name() const override { return name; }
    std::string name = "own";
};
class TestStore final : public Implements<IStore> {
public:
    std::string Name() const override { return "class"; }
};
class StoreFactory {
public:
    std::shared_ptr<Store> Create() {
        auto store = std::make_shared<Store>();
        store->name = "made";
        return store;
    }
};

struct SubstitutesTest : testing::Test {
    SubstitutesTest() { ResourceSubstitute::Clear(); }
    ~SubstitutesTest() override { ResourceSubstitute::Clear(); }

    static std::shared_ptr<Store> Named(std::string name) {
        auto store = std::make_shared<Store>();
        store->name = std::move(name);
        return store;
    }
};

TEST_F(SubstitutesTest, EachFormOfBindingUsesRegisteredSubstitutes) {
    struct Case {
        const char* form;
        std::function<void(Container&)> bind;
        const char *nothing, *instance, *type, *both; // the expected service, by what is registered
    };
    // Set through the one case that passes it to its binding, and read once the cases have run.
    const ClassInfo* chosen = nullptr;
    auto given = Named("given");
    // An instance wins over a class except in the last two forms: the one that returns the class
    // ignores instances, and the factory form prefers the class. The first four forms ignore a
    // registered class, so their third result equals their first.
    const Case cases[] = {
        {"BindFromSubstitute", [](Container& c) { c.BindFromSubstitute<IStore, Store>().AsSingle(); }, "own",
         "instance", "own", "instance"},
        {"BindFromSubstitute of an instance", [&](Container& c) { c.BindFromSubstitute<IStore>(given); }, "given",
         "instance", "given", "instance"},
        {"BindInterfacesAndSelfToFromSubstitute",
         [&](Container& c) { c.BindInterfacesAndSelfToFromSubstitute<IStore>(given); }, "given", "instance", "given",
         "instance"},
        {"FromSubstitute", [&](Container& c) { c.Bind<IStore>().FromSubstitute(given).AsSingle(); }, "given",
         "instance", "given", "instance"},
        {"BindSubstituteInterfacesTo", [](Container& c) { c.BindSubstituteInterfacesTo<IStore, Store>().AsSingle(); },
         "own", "instance", "class", "instance"},
        {"BindSubstituteInterfacesTo that returns the class",
         [&](Container& c) { c.BindSubstituteInterfacesTo<IStore, Store>(chosen).AsSingle(); }, "own", "own", "class",
         "class"},
        {"BindSubstituteInterfacesToFromFactory",
         [](Container& c) { c.BindSubstituteInterfacesToFromFactory<IStore, Store, StoreFactory>().AsSingle(); },
         "made", "instance", "class", "class"},
    };
    for (bool instance : {false, true}) {
        for (bool type : {false, true}) {
            // Needed in each round, because adding a substitute twice for one contract throws.
            ResourceSubstitute::Clear();
            if (instance) ResourceSubstitute::AddSubstitute<IStore>(Named("instance"));
            if (type) ResourceSubstitute::AddSubstitute<IStore, TestStore>();
            for (auto& c : cases) {
                // A new container for each case, filled after the substitutes are registered,
                // since they affect only bindings made later.
                auto container = std::make_shared<Container>("game");
                c.bind(*container);
                // Picks the column for this round: with an instance and no class, the first form
                // must give "instance"; with a class and no instance, it must give "own".
                EXPECT_EQ(container->Resolve<IStore>().Name(),
                          instance ? (type ? c.both : c.instance) : (type ? c.type : c.nothing))
                    << c.form;
            }
            // Depends on the class alone: a registered instance does not change which class is
            // reported.
            EXPECT_EQ(NameOf(chosen->type), type ? "TestStore" : "Store");
        }
    }
}

TEST_F(SubstitutesTest, ASubstituteCanBeReplacedButNotAddedTwice) {
    ResourceSubstitute::AddSubstitute<IStore>(Named("first"));
    EXPECT_THROW(ResourceSubstitute::AddSubstitute<IStore>(Named("second")), ContainerError);
    ResourceSubstitute::ReplaceSubstitute<IStore>(Named("third"));
    EXPECT_EQ(ResourceSubstitute::GetSubstituteData<IStore>()->Name(), "third");
    EXPECT_TRUE(ResourceSubstitute::RemoveSubstitute<IStore>());
    // The first removal has taken the only entry, so the second finds nothing and says so.
    EXPECT_FALSE(ResourceSubstitute::RemoveSubstitute<IStore>());
}

TEST_F(SubstitutesTest, ABindingToANullInstanceIsReported) {
    LogCapture log;
    auto container = std::make_shared<Container>("game");
    // A null instance is logged and does not throw here. The contract then stays unbound:
    // TryResolve finds nothing and Resolve throws.
    container->Bind<IStore>().FromSubstitute(nullptr);
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"IStore is null during binding"});
    EXPECT_FALSE(container->TryResolve<IStore>());
    EXPECT_THROW(container->Resolve<IStore>(), ContainerError);
}

} // namespace
