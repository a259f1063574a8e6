/*
 * Checks the view of the question before a trip without its controller: the tests call its setters
 * and read back texts, colors and active flags. The fixture builds an engine, a canvas and the
 * view from its scene file anew for each test. The row of resources gets its icon database and
 * signal bus while the view is being instantiated, so a simulated tap can travel from an icon
 * through the bus to a subscriber in the test.
 */
#include "ui/train/travel_panels.h"

#include "engine/canvas/canvas_fixture.h"
#include "engine/signals/signal_bus.h"
#include "items/icons.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"
#include "places/location_settings.h"

namespace {

// Gives each object type a sprite made from its name, and empty icons otherwise. The marker icons
// are returned by reference, so there is no empty value to give and the call throws.
struct Icons final : IIconsDatabase {
    Icon GetIconObject(EObjectType objectType) const override { return Sprite::Of(NameOf(objectType)); }
    Icon GetIconObject(EEnemyType) const override { return {}; }
    Icon GetAttributeIcon(EPlayerAttribute) const override { return {}; }
    Icon GetCoinIcon() const override { return {}; }
    Icon GetSurvivalPointIcon() const override { return {}; }
    Icon GetExperiencePointIcon() const override { return {}; }
    Icon GetHungerIcon() const override { return {}; }
    Icon GetThirstIcon() const override { return {}; }
    const MarkerIcons& GetMarkerIcons() const override { throw std::logic_error("This test has no marker icons"); }
};

// The members are built in the order of their declaration. The view's prepare step uses the icons
// and the bus, so these must stay above it.
struct TravelPanels : testing::Test {
    Engine engine;
    Icons icons;
    SignalBus bus;
    // Held as a member so that the declaration of the signal lasts as long as the test.
    Subscription declared = bus.Declare<SignalShowItemInfo>();
    SceneObject& canvas = engine.scenes.Instantiate("ui/MenuCanvas");
    TravelView& view =
        *engine.scenes
             .Instantiate("ui/TravelView",
                          {.parent = &canvas,
                           .prepare =
                               [this](SceneObject& object) {
                                   object.GetInChildren<AvailableResourcesView>(true)->Give<IIconsDatabase, SignalBus>(
                                       icons, bus);
                               }})
             .Get<TravelView>();
};

TEST_F(TravelPanels, ALocationShowsItsTemperatureAndDanger) {
    struct Case {
        int temperature, difficulty;
        bool isCold;
        std::string cells;
    };
    // The cases lie at the edges: 0 degrees is already warm, difficulty 1 lights nothing, and 5
    // lights all four cells. Difficulty 3 lights 3 - 1 = 2.
    for (const Case& c : {Case{-5, 1, true, "----"}, Case{0, 3, false, "##--"}, Case{16, 5, false, "####"}}) {
        view.SetLocation({.title = "Pass", .temperature = c.temperature, .difficulty = c.difficulty}, nullptr);
        EXPECT_EQ(view.TextTemperature->Value(), std::to_string(c.temperature));
        EXPECT_EQ(view.TextTemperature->Color(), c.isCold ? view.ColdTemperature : view.WarmTemperature);
        std::string cells;
        // Turns the cells into a string, so that one comparison checks their number, order and
        // color.
        for (auto& cell : view.DifficultyElementsView->orderedElements)
            cells += cell->Color() == view.DifficultyElementsView->enabledColor ? '#' : '-';
        EXPECT_EQ(cells, c.cells);
    }
}

TEST_F(TravelPanels, ATappedResourceShowsItsName) {
    std::vector<EObjectType> asked;
    auto listening =
        bus.Subscribe<SignalShowItemInfo>([&](const SignalShowItemInfo& signal) { asked.push_back(signal.ItemType); });
    AvailableResourcesView& row = *view.AvailableResourcesView;
    // Two items make the icon at 1 the last one shown and the icon at 2 the first one hidden.
    row.SetResources({EObjectType::Wood, EObjectType::Stone});
    EXPECT_TRUE(row.orderedImages[1]->GetObject().ActiveSelf());
    EXPECT_FALSE(row.orderedImages[2]->GetObject().ActiveSelf());
    PointerEvent event;
    // The row reacts to the release of the pointer. The icon at 1 must ask for the second item,
    // Stone.
    SendPointer(row.orderedImages[1]->GetObject(), EPointerEvent::Up, event);
    EXPECT_EQ(asked, std::vector{EObjectType::Stone});
    row.SetResources({});
    EXPECT_FALSE(row.mainObj->ActiveSelf());
}

} // namespace
