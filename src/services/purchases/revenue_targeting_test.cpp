/*
 * Covers both uses of the player's type: which parts of a view are active, and how purchases and
 * the tutorial change the type. The first test sets the type by hand and applies the manager to
 * one view. The second fires signals on the bus and completes a fake tutorial, with the service
 * between them and the holder.
 */
#include "engine/canvas/canvas_fixture.h"
#include "services/purchases/purchases.h"
#include "services/purchases/revenue_targeting.h"
#include "services/services_harness.h"
#include "world/fake_tutorial.h"

namespace {

// The marks on `forPayers` and `forOthers` together cover the three types without overlap, so a
// player sees exactly one of the two. `always` has no mark, and the manager leaves it alone.
class OfferView final : public Component, public IRevenueTargetingUiVisibility {
public:
    Ref<SceneObject> always, forPayers, forOthers;
    DERIVED_FIELDS(OfferView, Component, always,
                   (forPayers, InvisibleByRevenueTargeting({ERevenueTargetingType::Paying})),
                   (forOthers,
                    InvisibleByRevenueTargeting({ERevenueTargetingType::None, ERevenueTargetingType::NonPaying})))
};
REGISTER_COMPONENT(OfferView)

TEST_F(CanvasFixture, PartsOfAViewCanBeShownToPayingPlayersOnly) {
    auto& view = canvas.Add<OfferView>();
    auto& always = engine.scenes.Create("always", &canvas);
    auto& forPayers = engine.scenes.Create("payers", &canvas);
    auto& forOthers = engine.scenes.Create("others", &canvas);
    view.always = &always;
    view.forPayers = &forPayers;
    view.forOthers = &forOthers;
    InMemoryPlayerPrefsManager prefs;
    RevenueTargetingHolder player(prefs);
    RevenueTargetingVisibilityUiManager manager({&view}, player);
    // Works on the same objects each time, so a call must also show again what the call before has
    // hidden.
    auto seen = [&](ERevenueTargetingType type) {
        player.SetPlayerType(type);
        manager.Initialize();
        std::string names;
        for (auto* object : {&always, &forPayers, &forOthers})
            if (object->ActiveSelf()) names += object->Name() + " ";
        return names;
    };
    EXPECT_EQ(seen(ERevenueTargetingType::None), "always others ");
    EXPECT_EQ(seen(ERevenueTargetingType::Paying), "always payers ");
    EXPECT_EQ(seen(ERevenueTargetingType::NonPaying), "always others ");
    // The player is `NonPaying` here, so this part would be hidden anyway. An empty marked field
    // is refused all the same.
    view.forPayers = nullptr;
    EXPECT_THROW(manager.Initialize(), std::invalid_argument);
}

TEST_F(ServicesFixture, APurchaseInAMatchMakesAPayingPlayer) {
    Declare<SignalInAppPurchase>();
    RevenueTargetingHolder player(prefs);
    FakeTutorial tutorial;
    RevenueTargetingService service(player, tutorial, bus);
    // The product may be null because the service looks only at the state.
    auto buy = [&](EPurchaseState state) {
        bus.Fire(SignalInAppPurchase::Build(EProductName::Coins_50, nullptr, state, true));
    };
    player.Initialize();
    EXPECT_EQ(player.Type(), ERevenueTargetingType::None);
    service.Initialize();
    EXPECT_EQ(player.Type(), ERevenueTargetingType::NonPaying);
    buy(EPurchaseState::InProcess);
    EXPECT_EQ(player.Type(), ERevenueTargetingType::NonPaying);
    buy(EPurchaseState::Complete);
    // The tutorial ends after the payment and must leave the type at `Paying`.
    tutorial.Complete();
    EXPECT_EQ(player.Type(), ERevenueTargetingType::Paying);
    // With `None`, a subscription that is still alive would set `NonPaying` when the tutorial
    // ends. The type stays, so `Dispose` has ended it.
    player.SetPlayerType(ERevenueTargetingType::None);
    service.Dispose();
    tutorial.Complete();
    EXPECT_EQ(player.Type(), ERevenueTargetingType::None);
}

} // namespace
