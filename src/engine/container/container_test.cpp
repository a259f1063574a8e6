/*
 * Composes small sample services in a `program` container and its child `game`, then checks which
 * object each receiver gets, how long it lives and what the errors say. Bindings alone make
 * nothing; resolving or starting makes the objects, and a start leaves the hooks to the steps of a
 * frame loop. The lifetime tests read the order of events from one shared trace. Reading it also
 * empties it, so an expectation covers only the events since the last reading.
 */
#include "engine/container/container.h"

#include "engine/ecs/ecs_sample.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/time/frame_loop.h"

#include <gtest/gtest.h>

namespace {

using Names = std::vector<std::string>;

// Returns an empty text if nothing is thrown, so a comparison with a message also fails when the
// error does not come.
std::string ErrorOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& e) {
        return e.what();
    }
    return "";
}

struct IPay : Interface {
    virtual std::string Name() const = 0;
};
class CoinPay : public Implements<IPay> {
public:
    std::string Name() const override { return "coins"; }
};
class CardPay : public Implements<IPay> {
public:
    std::string Name() const override { return "card"; }
};

struct IShop : Interface {
    virtual IPay& Pay() = 0;
};
class Shop final : public Implements<IShop> {
public:
    explicit Shop(IPay& pay) : pay_(pay) {}
    IPay& Pay() override { return pay_; }

private:
    IPay& pay_;
};
class Menu {
public:
    explicit Menu(IShop& shop) : shop(shop) {}
    IShop& shop;
};

struct ContainerTest : testing::Test {
    std::shared_ptr<Container> program = std::make_shared<Container>("program");
    std::shared_ptr<Container> game = std::make_shared<Container>("game", program);
    Clock clock;
    FrameLoop loop{clock};

    void Start(Container& container) { container.Start(clock, loop); }
};

// --- resolving ---

TEST_F(ContainerTest, ErrorsNameTheMissingInterfaceAndItsReceiver) {
    game->Bind<Menu>().AsSingle();
    game->BindInterfacesTo<Shop>().AsSingle();
    EXPECT_EQ(ErrorOf([&] { game->Resolve<Menu>(); }),
              "IPay for Shop: nothing bound in game or above. Path: Menu > Shop");
    EXPECT_EQ(ErrorOf([&] { program->Resolve<IPay>(); }), "IPay: nothing bound in program");

    // Two bindings in one container are ambiguous for a single reference, so this is an error and
    // neither is picked. The failed attempts leave no half-made menu behind: the same binding
    // resolves once `game` has its own `IPay`.
    program->BindInterfacesTo<CoinPay>().AsSingle();
    program->BindInterfacesTo<CardPay>().AsSingle();
    EXPECT_EQ(ErrorOf([&] { game->Resolve<Menu>(); }),
              "IPay for Shop: bound twice in program, to CoinPay and CardPay. Path: Menu > Shop");

    game->BindInterfacesTo<CoinPay>().AsSingle(); // the nearest binding is used
    EXPECT_EQ(game->Resolve<Menu>().shop.Pay().Name(), "coins");
}

TEST_F(ContainerTest, ConditionsAreTestedAtEachInjection) {
    bool waves = false;
    // The two conditions are opposites and read `waves` by reference, so exactly one binding
    // applies at a time. Changing the flag switches the next `Resolve`, and `ResolveAll` leaves
    // out the binding whose condition fails.
    game->BindInterfacesTo<CoinPay>().AsSingle().When([&](const InjectContext&) { return !waves; });
    game->BindInterfacesTo<CardPay>().AsSingle().When([&](const InjectContext&) { return waves; });
    EXPECT_EQ(game->Resolve<IPay>().Name(), "coins");
    waves = true;
    EXPECT_EQ(game->Resolve<IPay>().Name(), "card");
    EXPECT_EQ(game->ResolveAll<IPay>().size(), 1u);
}

TEST_F(ContainerTest, AGradualStartCreatesOneServiceInEachStep) {
    struct Purse {
        std::vector<IPay*> pays = Need();
    };
    Names made;
    auto tell = [&](auto& pay) { made.push_back(pay.Name()); };
    // `Purse` is bound first but made last, since it needs both payments. They have no hooks and
    // are not `NonLazy`, so the start makes them only for the purse, each in a step of its own.
    game->Bind<Purse>().AsSingle().NeedsAll<IPay>().NonLazy().OnCreated(
        [&](Purse& purse) { made.push_back(std::to_string(purse.pays.size())); });
    game->BindInterfacesTo<CoinPay>().AsSingle().OnCreated(tell);
    game->BindInterfacesTo<CardPay>().AsSingle().OnCreated(tell);
    Gradual start = game->StartGradually(clock, loop);
    for (const Names& step : {Names{"coins"}, {"coins", "card"}, {"coins", "card", "2"}}) {
        start.Step();
        EXPECT_EQ(made, step);
    }
}

class PayProxy final : public Implements<IPay> {
public:
    explicit PayProxy(IPay& pay) : pay_(pay) {}
    std::string Name() const override { return "proxy of " + pay_.Name(); }

private:
    IPay& pay_;
};

TEST_F(ContainerTest, ABindingForOneReceiverTakesPrecedence) {
    // The proxy needs the same interface that it provides. `Shop` gets the proxy, and the proxy
    // gets the coins through the binding limited to it; without that binding it would find only
    // itself.
    game->BindInterfacesTo<PayProxy>().AsSingle();
    // Without this exclusion `IPay` would have two unconditional bindings, and `Shop` could not
    // choose.
    game->BindInterfacesAndSelfTo<CoinPay>().Without<IPay>().AsSingle();
    game->Bind<IPay>(ClassOf<CoinPay>()).AsSingle().WhenInjectedInto<PayProxy>();
    game->Bind<IShop, Shop>().AsSingle();
    EXPECT_EQ(game->Resolve<IShop>().Pay().Name(), "proxy of coins");

    auto menu = std::make_shared<Container>("menu", program);
    menu->Bind<IPay, CardPay>().AsTransient().WhenInjectedInto("Shop"); // by name
    menu->Bind<Shop>().AsSingle();
    EXPECT_EQ(menu->Resolve<Shop>().Pay().Name(), "card");
    EXPECT_FALSE(menu->TryResolve<IPay>());
}

class Wallet {
public:
    Wallet(std::vector<IPay*> pays, const IShop* shop) : pays(std::move(pays)), shop(shop) {}
    std::vector<IPay*> pays;
    const IShop* shop;
};

TEST_F(ContainerTest, AListOfServicesIsInBindingOrderAndMayBeEmpty) {
    game->Bind<Wallet>().AsTransient();
    Wallet& empty = game->Resolve<Wallet>();
    EXPECT_TRUE(empty.pays.empty());
    EXPECT_FALSE(empty.shop);

    game->BindInterfacesTo<CardPay>().AsSingle();
    game->BindInterfacesTo<Shop>().AsSingle();
    program->BindInterfacesTo<CoinPay>().AsSingle();
    Names names;
    Wallet& wallet = game->Resolve<Wallet>();
    for (IPay* pay : wallet.pays) names.push_back(pay->Name());
    EXPECT_EQ(names, (Names{"coins", "card"})); // those of the parents come first
    EXPECT_EQ(wallet.shop, &game->Resolve<IShop>());
}

struct IHolderReadOnly : Interface {};
class IHolder : public Implements<IHolderReadOnly> {};
class Holder : public Implements<IHolder> {};
class NamedHolder final : public Extends<Holder, IPay> {
public:
    std::string Name() const override { return "holder"; }
};

TEST_F(ContainerTest, AClassIsAlsoBoundToItsInheritedInterfaces) {
    game->BindInterfacesTo<NamedHolder>().AsSingle();
    EXPECT_EQ(dynamic_cast<NamedHolder*>(&game->Resolve<IHolderReadOnly>()),
              dynamic_cast<NamedHolder*>(&game->Resolve<IPay>()));
    EXPECT_TRUE(game->HasBinding<IHolder>());
    EXPECT_FALSE(game->HasBinding<NamedHolder>());
}

struct IHealthCount : Interface {
    virtual size_t Count() const = 0;
};
class HealthSystem final : public Extends<AReactiveSystemWithPool<SampleEntity>, IHealthCount> {
public:
    explicit HealthSystem(SampleContext& context) : Extends(context) {}
    size_t Count() const override { return count_; }

protected:
    Trigger GetTrigger() const override { return SampleMatcher::Health().Added(); }
    bool Filter(const SampleEntity&) const override { return true; }
    void Execute(std::span<SampleEntity* const> entities) override { count_ += entities.size(); }

private:
    size_t count_ = 0;
};

TEST_F(ContainerTest, ASystemSeesChangesMadeBeforeItsFirstRun) {
    SampleContext context;
    game->BindInterfacesAndSelfTo<SampleContext>().FromInstance(context);
    game->BindInterfacesAndSelfTo(ClassOf<HealthSystem>()).AsSingle();
    auto systems = game->ResolveAll<ISystem>();
    ASSERT_EQ(systems.size(), 1u);
    context.CreateEntity().AddHealth(1);
    dynamic_cast<IExecuteSystem&>(*systems[0]).Execute();
    EXPECT_EQ(game->Resolve<IHealthCount>().Count(), 1u);
    // `context` is a local variable and would end with the test body, while the fixture's `game`
    // would still hold the system that refers to it.
    game.reset(); // the system ends before its context
}

// The type of each member decides what `Need()` does: a reference must be bound, a pointer may
// stay null, a vector takes all bindings, and `Lazy` looks up its service when it is used.
class Till final : public Implements<IInitializable> {
public:
    void Initialize() override {}
    IPay& pay = Need();
    const IShop* shop = Need();
    std::vector<IPay*> all = Need();
    Lazy<IShop> later = Need();
    // Members are initialised in the order of declaration, so `pay` has to stay above this line.
    std::string payName = pay.Name();
};

TEST_F(ContainerTest, ServicesCanBeRequestedInMemberInitialisers) {
    game->Bind<Till>().AsTransient();
    EXPECT_EQ(ErrorOf([&] { game->Resolve<Till>(); }), "IPay for Till: nothing bound in game or above. Path: Till");

    program->BindInterfacesTo<CoinPay>().AsSingle();
    Till& till = game->Resolve<Till>();
    EXPECT_EQ(till.payName, "coins");
    EXPECT_FALSE(till.shop);
    EXPECT_EQ(till.all, std::vector<IPay*>{&till.pay});
    // Bound after the till was made: `shop` stays null, but `later` finds the new binding on first
    // use.
    game->BindInterfacesTo<Shop>().AsSingle();
    EXPECT_EQ(&till.later->Pay(), &till.pay);

    EXPECT_EQ(ErrorOf([] { Till byHand; }), "IPay: needed by an object that no container makes");
}

// --- creating ---

enum class EColor { Red, Green };
class Ticket {
public:
    Ticket(IPay& pay, float price, const std::string& text, Container& container, float discount, EColor color)
        : text(Format("{0} {1} {2} {3} {4}", pay.Name(), price, text, container.Name(), discount)), color(color) {}
    std::string text;
    EColor color;
};

TEST_F(ContainerTest, ArgumentsAreFilledByType) {
    program->BindInterfacesTo<CoinPay>().AsSingle();
    // Arguments are matched by type, and those of the same type in order: of the two floats, 2.5
    // becomes `price` and 0.5 `discount`. Where the text and the colour stand among them makes no
    // difference.
    game->Bind<Ticket>().AsTransient().WithArguments("to go", EColor::Green, 2.5f, 0.5f);
    EXPECT_EQ(game->Resolve<Ticket>().text, "coins 2.5 to go game 0.5");
    EXPECT_EQ(game->Resolve<Ticket>().color, EColor::Green);
    CardPay card;
    // The given card wins over the coins bound in `program`. `std::ref<IPay>` passes it as the
    // interface, since matching goes by type.
    EXPECT_EQ(game->Instantiate<Ticket>(1.f, 2.f, EColor::Red, "given", std::ref<IPay>(card))->text,
              "card 1 given game 2");

    EXPECT_EQ(ErrorOf([&] { game->Instantiate<Ticket>(1.f, "one", EColor::Red); }),
              "float for Ticket: nothing bound in game or above. Path: Ticket");
    EXPECT_EQ(ErrorOf([&] { game->Instantiate<Ticket>(1.f, 2.f, "one", EColor::Red, 7); }),
              "Ticket: no parameter takes the argument of type int. Path: Ticket");
}

TEST_F(ContainerTest, AScopeDecidesHowManyInstancesExist) {
    // `AsSingle` keeps one object per class and container, `AsCached` one per binding. So the two
    // contracts share a `CoinPay` in `game` but get two in `menu`, and neither of those is the one
    // in `game`.
    game->Bind<IPay, CoinPay>().AsSingle();
    game->Bind<CoinPay>().AsSingle();
    EXPECT_EQ(&game->Resolve<IPay>(), &game->Resolve<CoinPay>()); // one object for both bindings

    auto menu = std::make_shared<Container>("menu", program);
    menu->Bind<IPay, CoinPay>().AsCached();
    menu->Bind<CoinPay>().AsCached();
    EXPECT_EQ(&menu->Resolve<IPay>(), &menu->Resolve<IPay>());
    EXPECT_NE(&menu->Resolve<IPay>(), &menu->Resolve<CoinPay>());
    EXPECT_NE(&menu->Resolve<CoinPay>(), &game->Resolve<CoinPay>());

    program->Bind<CardPay>().AsTransient();
    EXPECT_NE(&game->Resolve<CardPay>(), &game->Resolve<CardPay>());

    game->Bind<Shop>();
    EXPECT_EQ(ErrorOf([&] { game->Resolve<Shop>(); }),
              "Shop: bound without AsSingle, AsCached or AsTransient in game. Path: Shop");
    game->Bind<Ticket>().AsSingle().WithArguments(1.f);
    // Both bindings would share one object, which cannot be made with 1 and with 2, so the error
    // comes while binding.
    EXPECT_EQ(ErrorOf([&] { game->BindInterfacesAndSelfTo<Ticket>().WithArguments(2.f).AsSingle(); }),
              "Ticket: bound AsSingle twice in game, with other arguments");
}

class Egg;
class Hen {
public:
    explicit Hen(Egg& egg) : egg(egg) {}
    Egg& egg;
};
class Egg {
public:
    // `Lazy` breaks the cycle: the egg is made without a hen, and the hen is looked up on use,
    // after it is complete.
    explicit Egg(Lazy<Hen> hen) : hen(hen) {}
    Lazy<Hen> hen;
};
class Tail;
class Snake {
public:
    explicit Snake(Tail&) {}
};
class Tail {
public:
    explicit Tail(Snake&) {}
};

TEST_F(ContainerTest, ACycleIsAnErrorUnlessItIsLazy) {
    game->Bind<Snake>().AsSingle();
    game->Bind<Tail>().AsSingle();
    EXPECT_EQ(ErrorOf([&] { game->Resolve<Snake>(); }), "Snake: needs itself. Path: Snake > Tail > Snake");
    game->Bind<Hen>().AsSingle();
    game->Bind<Egg>().AsSingle();
    Hen& hen = game->Resolve<Hen>();
    EXPECT_EQ(&*hen.egg.hen, &hen);
}

struct Parcel {
    std::string label;
};
class ParcelFactory {
public:
    ParcelFactory(IPay& pay, int number) : pay_(pay), number_(number) {}
    auto Create() { return std::make_unique<Parcel>(Parcel{pay_.Name() + std::to_string(number_++)}); }

private:
    IPay& pay_;
    int number_;
};
class Counter {
public:
    explicit Counter(Make<IShop> shops, Make<Ticket, float, std::string> tickets) : shops(shops), tickets(tickets) {}
    Make<IShop> shops;
    Make<Ticket, float, std::string> tickets;
};

TEST_F(ContainerTest, FactoriesPassServicesAndArgumentsToNewObjects) {
    game->BindInterfacesTo<CoinPay>().AsSingle();
    game->BindFactory<Make<IShop>, Shop>();
    // The call supplies the price and the text, the binding the rest: 3 fills the first float,
    // `price`, and 0.25 the one left, `discount`.
    game->BindFactory<Make<Ticket, float, std::string>>().WithArguments(0.25f, EColor::Red);
    game->Bind<Counter>().AsSingle();
    Counter& counter = game->Resolve<Counter>();
    EXPECT_NE(counter.shops(), counter.shops());
    EXPECT_EQ(counter.tickets(3, "times")->text, "coins 3 times game 0.25");

    // The 7 goes to the constructor of the factory, as `number`, and not to the `Parcel`.
    // `AsTransient` asks the factory for a new parcel at each request.
    game->Bind<Parcel>().FromFactory<ParcelFactory>().WithArguments(7).AsTransient();
    EXPECT_EQ(game->Resolve<Parcel>().label, "coins7");
    EXPECT_EQ(game->Resolve<Parcel>().label, "coins8"); // the same factory counts on
}

class AController {
public:
    // The container finds this method by its name and fills its parameters like those of a
    // constructor. `ShopController` inherits it, so it runs once the derived object is complete.
    void Construct(IPay& pay, Container& container) { text = pay.Name() + " in " + container.Name(); }
    std::string text;
};
class ShopController final : public AController {
public:
    explicit ShopController(IShop*) {}
};

TEST_F(ContainerTest, TheContainerCallsConstructOnNewAndExistingObjects) {
    program->BindInterfacesTo<CardPay>().AsSingle();
    std::string seen;
    // `OnCreated` runs after `Construct`; otherwise `seen` would be empty.
    game->Bind<ShopController>().AsSingle().OnCreated([&](ShopController& controller) { seen = controller.text; });
    game->Resolve<ShopController>();
    EXPECT_EQ(seen, "card in game");
    AController existing;
    program->Inject(existing);
    EXPECT_EQ(existing.text, "card in program");
}

// --- lifetime ---

struct Trace {
    std::string text;
};
// The number makes each worker a class of its own, so several can be `AsSingle` in one container
// and be told apart in the trace: a tick of `Worker<2>` adds `tick2`.
template <int N>
class Worker final
    : public Implements<IInitializable, ITickable, ILateTickable, IFixedTickable, ILateFixed, IDisposable> {
public:
    explicit Worker(Trace& trace) : trace_(trace) { Say("made"); }
    ~Worker() override { Say("gone"); }
    void Initialize() override { Say("init"); }
    void Tick() override { Say("tick"); }
    void LateTick() override { Say("late"); }
    void FixedTick() override { Say("fixed"); }
    void LateFixed() override { Say("lateFixed"); }
    void Dispose() override { Say("dispose"); }

private:
    void Say(const char* what) { trace_.text += what + std::to_string(N) + " "; }
    Trace& trace_;
};

struct ContainerLifeTest : ContainerTest {
    Trace trace;
    ContainerLifeTest() { program->Bind<Trace>().FromInstance(trace); }
    // The workers write to `trace` in their destructors, but members of this class end before
    // those of its base. So the containers have to go here, while `trace` still exists.
    ~ContainerLifeTest() override {
        game.reset();
        program.reset();
    }
    std::string Said() { return std::exchange(trace.text, ""); }
};

TEST_F(ContainerLifeTest, HooksRunInBindingOrderFromTheNextFrameOn) {
    game->BindInterfacesTo<Worker<1>>().AsSingle();
    // The order -5 moves `init2` ahead of `init1`, but the ticks keep the binding order.
    game->BindInterfacesTo<Worker<2>>().AsSingle().InitOrder(-5);
    program->BindInterfacesTo<Worker<3>>().AsSingle();

    Subscription during = loop.On(EPhase::Fixed, [&] { // before the `Initialize` hooks of the same frame
        during.End();
        Start(*program);
        Start(*game);
    });
    loop.Step(0.02f);
    EXPECT_EQ(Said(), "made3 made1 made2 ");
    loop.Step(0.02f);
    // `Fixed` comes before the `Initialize` hooks within a frame, so the fixed hooks miss this
    // frame and first run in the next.
    EXPECT_EQ(Said(), "init3 init2 init1 tick3 tick1 tick2 late3 late1 late2 ");
    loop.Step(0.02f);
    EXPECT_EQ(Said(), "fixed3 fixed1 fixed2 lateFixed3 lateFixed1 lateFixed2 tick3 tick1 tick2 late3 late1 late2 ");
    game->Dispose();
    game->Dispose();
    EXPECT_EQ(Said(), "dispose2 dispose1 ");
    loop.Step(0.01f);
    EXPECT_EQ(Said(), "tick3 late3 ");
}

TEST_F(ContainerLifeTest, HooksWaitForTheNextFrameIfNoTimeIsLeft) {
    program->BindInterfacesTo<Worker<1>>().AsSingle();
    program->BindInterfacesTo<Worker<2>>().AsSingle();
    game->BindInterfacesTo<Worker<3>>().AsSingle();
    Start(*program);
    Start(*game);
    Said();
    // With no time to spare, each of the first three frames runs one `Initialize` hook. `program`
    // is done in the second frame and ticks from the third, while `init3` of `game` takes its
    // turn; `game` ticks from the fourth.
    loop.RestAfter(0);
    for (const char* said :
         {"init1 ", "init2 ", "init3 tick1 tick2 late1 late2 ", "tick1 tick2 tick3 late1 late2 late3 "}) {
        loop.Step(0.001f);
        EXPECT_EQ(Said(), said);
    }
}

/// Needs more than one frame to initialise.
class SlowWorker final : public Implements<IInitializable, IGradual> {
public:
    explicit SlowWorker(Trace& trace) : trace_(trace) {}
    ~SlowWorker() override { trace_.text += "gone "; }
    void Initialize() override {}
    Gradual Gradually() override {
        // Lives in the coroutine, so its destructor marks the moment when the coroutine is
        // destroyed, even if it never gets past `Rest`.
        struct Work {
            Trace& trace;
            ~Work() { trace.text += "stopped "; }
        } work{trace_};
        co_await Gradual::Rest();
    }

private:
    Trace& trace_;
};

TEST_F(ContainerLifeTest, UnfinishedInitializationEndsBeforeItsService) {
    game->BindInterfacesTo<SlowWorker>().AsSingle();
    Start(*game);
    loop.RestAfter(0);
    loop.Step(0.001f);
    EXPECT_TRUE(game->IsComingUp());
    game.reset();
    EXPECT_EQ(Said(), "stopped gone ");
}

TEST_F(ContainerLifeTest, AChildContainerKeepsTheInstancesOfADisposedParent) {
    game->BindInterfacesAndSelfTo<Worker<1>>().AsSingle();
    Start(*game);
    auto location = std::make_shared<Container>("location", game);
    location->BindInterfacesTo<Worker<2>>().AsSingle();
    Start(*location);
    loop.Step(0.005f);
    Said();

    game->Dispose(); // as when its scene is unloaded
    // Drops only the fixture's pointer: `location` still holds `game` as its parent, so there is
    // no `gone1` yet.
    game.reset();
    EXPECT_EQ(Said(), "dispose1 ");
    loop.Step(0.005f);
    EXPECT_EQ(Said(), "tick2 late2 ");
    // Disposal has stopped the parent's hooks, but its instance can still be resolved and called.
    // `BindInterfacesAndSelfTo` above is what allows a request for the class itself.
    location->Resolve<Worker<1>>().Tick();
    // Destroying a container that was not disposed disposes it first, hence `dispose2 gone2`. Then
    // the last reference to `game` goes, which gives `gone1` without a second `dispose1`.
    location.reset();
    EXPECT_EQ(Said(), "tick1 dispose2 gone2 gone1 ");
}

struct Secretary {
    explicit Secretary(Worker<1>& boss) : boss(boss) {}
    // Calls the worker from a destructor, so the worker must still be alive. It was made first, as
    // an argument of the constructor, and instances go in reverse order of creation.
    ~Secretary() { boss.Dispose(); }
    Worker<1>& boss;
};

TEST_F(ContainerLifeTest, AServiceIsDestroyedBeforeItsDependencies) {
    game->Bind<Worker<1>>().AsSingle();
    game->Bind<Secretary>().AsSingle();
    game->Resolve<Secretary>();
    game.reset();
    EXPECT_EQ(Said(), "made1 dispose1 gone1 ");
}

class Bomb final : public Implements<IInitializable, ITickable> {
public:
    Bomb(std::function<void()> onInitialize, std::function<void()> onTick) : initialize_(onInitialize), tick_(onTick) {}
    void Initialize() override { initialize_(); }
    void Tick() override { tick_(); }

private:
    std::function<void()> initialize_, tick_;
};

TEST_F(ContainerLifeTest, AHookMayThrowOrDisposeItsContainer) {
    LogCapture log;
    game->Bind<Bomb>(); // never made, as nothing needs it and it is not bound as `IInitializable`
    // An error thrown by a hook is logged and the next hooks still run, hence `init1` after the
    // failure.
    std::function<void()> fail = [] { throw std::runtime_error("[Bomb] broke"); };
    // Drops the last pointer to the container while one of its own ticks is running. The worker's
    // tick would come next, but its hooks are stopped by then, so there is no `tick1`.
    std::function<void()> end = [this] {
        game->Dispose();
        game.reset();
    };
    game->BindInterfacesTo<Bomb>().AsCached().WithArguments(fail, end);
    game->BindInterfacesTo<Worker<1>>().AsSingle();
    Start(*game);
    Said();
    loop.Step(0.01f);
    EXPECT_EQ(log.Errors(), Names{"[Bomb] broke"});
    EXPECT_EQ(Said(), "init1 dispose1 gone1 ");
}

TEST_F(ContainerLifeTest, InstallersGetServicesBeforeTheyBind) {
    class Installer final : public IInstaller {
    public:
        explicit Installer(IPay& pay) : pay_(pay) {}
        void InstallBindings(Container& container) override {
            if (pay_.Name() == "coins") container.Bind<Worker<1>>().AsSingle().NonLazy();
            container.Bind<Worker<2>>().AsSingle();
        }

    private:
        IPay& pay_;
    };
    program->BindInterfacesTo<CoinPay>().AsSingle();
    game->Install<Installer>();
    EXPECT_EQ(Said(), "");
    // Only `Worker<1>` is made. `Bind` enters the workers under their class and not under the hook
    // interfaces, so `Worker<2>`, without `NonLazy`, waits until something needs it.
    Start(*game);
    EXPECT_EQ(Said(), "made1 ");
}

TEST_F(ContainerTest, ServicesThatCannotBeCreatedAreListedAsFaults) {
    game->Bind<Menu>().AsSingle();
    game->BindInterfacesTo<Shop>().AsSingle();
    game->BindInterfacesTo<CoinPay>().AsSingle();
    game->BindInterfacesTo<CardPay>().AsSingle();
    // Does not throw: none of these services has hooks or is `NonLazy`, so the start makes none of
    // them.
    Start(*game);
    // Each binding is tried on its own, so one cause is listed twice, once by way of `Menu`. The
    // two payments can be made and are not listed.
    EXPECT_EQ(game->Faults(), (Names{"IPay for Shop: bound twice in game, to CoinPay and CardPay. Path: Menu > Shop",
                                     "IPay for Shop: bound twice in game, to CoinPay and CardPay. Path: Shop"}));
}

// --- memory pools ---

struct Record {
    int value = 0;
};
class IRecordPool : public Implements<IMemoryPool<Record>> {
public:
    virtual int Kind() const = 0;
};
class RecordPool final : public MemoryPool<Record, IRecordPool> {
public:
    RecordPool(Trace& trace, int kind) : trace_(trace), kind_(kind) {}
    int Kind() const override { return kind_; }

protected:
    void OnCreated(Record&) override { trace_.text += "created "; }
    void OnSpawned(Record&) override { trace_.text += "spawned "; }
    void OnDespawned(Record& record) override {
        trace_.text += "despawned ";
        record.value = 0;
    }
    void OnDestroyed(Record&) override { trace_.text += "destroyed "; }

private:
    Trace& trace_;
    int kind_;
};

TEST_F(ContainerLifeTest, MemoryPoolsReuseTheirObjects) {
    // The number is both the size of the pool and its argument. `AsCached` gives each binding its
    // own pool, where `AsSingle` would report two sets of arguments for one class.
    for (int kind : {4, 2}) game->BindMemoryPool<IRecordPool, RecordPool>(kind).WithArguments(kind).AsCached();
    auto pools = game->ResolveAll<IRecordPool>();
    ASSERT_EQ(pools.size(), 2u);
    auto& pool = dynamic_cast<RecordPool&>(*pools[1]);
    EXPECT_EQ(pool.Kind(), 2);
    EXPECT_EQ(pool.IdleCount(), 2u);
    Said();

    Record& first = pool.Spawn();
    first.value = 5;
    EXPECT_NE(&pool.Spawn(), &first);
    EXPECT_NE(&pool.Spawn(), &first); // one more than the pool had
    EXPECT_EQ(Said(), "spawned spawned created spawned ");
    pool.Despawn(first);
    EXPECT_THROW(pool.Despawn(first), std::logic_error);
    EXPECT_EQ(&pool.Spawn(), &first);
    EXPECT_EQ(first.value, 0);
    pool.Despawn(first);
    Said();
    // Only idle records are destroyed. Three exist and two are still in use, so `destroyed`
    // appears once.
    pool.Resize(0);
    EXPECT_EQ(Said(), "destroyed ");
}

} // namespace
