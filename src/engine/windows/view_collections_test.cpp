/*
 * Checks how the pooled and the keyed collection create, find, reuse and drop views. The fixture
 * writes a row template to a temporary folder, starts an engine there and binds its scenes in the
 * container that the collections use. Make then hands a new collection this container and the
 * template, and Shown turns its live views into text for comparison.
 */
#include "engine/windows/view_collections.h"

#include "engine/engine.h"
#include "engine/files/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

class NumberedView final : public UiView {
public:
    int number = 0;
    void Parametrize(int value) { number = value; }
};
REGISTER_COMPONENT(NumberedView)

struct ViewCollections : testing::Test {
    TemporaryFolder folder;
    // Optional, so that the template can be written before the engine starts.
    std::optional<Engine> engine;
    Container container{"Test"};

    ViewCollections() {
        folder.Write("templates/row.json", R"({"NumberedView": {}})");
        engine.emplace(folder.Path());
        container.Bind<Scenes>().FromInstance(engine->scenes);
    }
    template <class TCollection>
    TCollection& Make() {
        auto& collection = engine->scenes.Create("Rows").Add<TCollection>();
        collection.Give(container);
        collection.viewTemplate = {"row"};
        return collection;
    }
    template <class TCollection>
    static std::string Shown(const TCollection& rows) {
        std::string text;
        for (auto* view : rows) text += std::to_string(view->number) + (view->IsShow() ? " " : "(hidden) ");
        return text;
    }
};

TEST_F(ViewCollections, ReturnedViewsAreReusedOldestFirst) {
    auto& rows = Make<UiPooledCollection<NumberedView, int>>();
    NumberedView &first = rows.Create(1), &second = rows.Create(2);
    rows.Create(3);
    rows.Despawn(second);
    rows.Despawn(first);
    rows.Despawn(first); // the second call does nothing
    EXPECT_FALSE(second.IsShow());
    EXPECT_EQ(Shown(rows), "3 ");
    // The pool holds second, then first. Create(4) and Create(5) take them in that order, and
    // Create(6) finds the pool empty and makes a new view.
    EXPECT_EQ(&rows.Create(4), &second);
    EXPECT_EQ(&rows.Create(5), &first);
    EXPECT_NE(&rows.Create(6), &first);
    EXPECT_EQ(Shown(rows), "3 4 5 6 ");
    rows.Clear();
    EXPECT_EQ(rows.Count(), 0);
}

TEST_F(ViewCollections, EachKeyHasOneView) {
    auto& rows = Make<UiUniqueCollection<int, NumberedView>>();
    NumberedView& seven = rows.Create(7);
    rows.Create(8);
    // The key is checked before a view is made, so the failed call adds nothing to the count.
    EXPECT_THROW(rows.Create(7), std::logic_error);
    EXPECT_EQ(rows.Find(7), &seven);
    rows.Remove(7);
    EXPECT_FALSE(rows.Contains(7));
    EXPECT_TRUE(rows.Contains(8));
    EXPECT_EQ(rows.Count(), 1);
}

} // namespace
