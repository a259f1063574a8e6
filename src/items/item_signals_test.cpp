/*
 * Checks which windows, prompts and HUD updates follow from signal entities. A test creates such
 * an entity in `contexts.signal()`, lets the systems named by its fixture run with
 * `world.Frames()`, and compares the text from `Told()`. That text is collected in one string by
 * bus subscriptions and by the fixture itself, which stands in for the services and view
 * controllers. The expected strings therefore fix the order of the effects as well as the effects
 * themselves. Systems, tables and bindings are set up in the constructors of the fixtures, before
 * their first frame.
 */
#include "crafting/receipts.h"
#include "engine/audio/heard_audio.h"
#include "engine/container/named_services.h"
#include "engine/device/vibration.h"
#include "engine/engine.h"
#include "engine/windows/ui_initializable.h"
#include "items/execute_action_service.h"
#include "items/item_harness.h"
#include "items/purse.h"
#include "model/components/craft_request.h"
#include "model/components/execute_action.h"
#include "model/components/progress.h"
#include "model/components/reward_vo.h"
#include "model/components/wave_mode_stats.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/records/wave_mode_stats.h"
#include "model/screen/item_windows.h"
#include "model/screen/news_harness.h"
#include "model/screen/player_controls.h"
#include "model/screen/progress_windows.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "model/tutorial.h"
#include "model/wave.h"
#include "player/equipment_models.h"
#include "player/progress/daily_service.h"
#include "services/ads/fake_videos.h"
#include "services/purchases/catalogue.h"
#include "services/purchases/revenue_targeting.h"
#include "world/pools.h"
#include "world/sound_settings.h"
#include "world/tutorial_service.h"
#include "world/view_pools.h"

#include <gtest/gtest.h>

// `IdOf` needs just the identity of these windows, so declarations are enough and no window is
// created here.
struct ActionForAdWindow;
class ActionForCoinsWindow;
struct ActionForSurvivalPointsWindow;
struct ComplexDropContainerWindow;
struct DropContainerWindow;
struct FrictionlessCraftWindow;
struct FrictionlessIapPurchaseWindow;
struct IapPurchaseWindow;
struct VideoAdOrCoinsWindow;
struct VideoAdOrKeysWindow;

using enum EObjectType;

namespace {

/// Records what the windows and the HUD are told.
struct SignalsTest : testing::Test,
                     ITutorialService,
                     IUiInitializable,
                     IDailyService,
                     ISurvivalPointsLimit,
                     IDamageViewController,
                     IFrictionlessIapPurchaseViewController,
                     IRevenueTargetingHolder,
                     IFrictionlessCraftViewController,
                     IItemAddHandler,
                     ICraftStartViewController,
                     ITakeButtonsViewController {
    // The order of these members matters. `contexts` refers into `world`, so it has to come after
    // it, and `ears` comes last of the four so that the subscriptions are destroyed while `told`
    // and the bus still exist.
    ItemWorld world;
    Contexts& contexts = world.contexts;
    std::string told;
    std::vector<Subscription> ears;

    explicit SignalsTest(std::vector<std::string_view> systems) : world(std::move(systems)) {
        // With `subscriberNeeded` off, a fixture may listen to just the signals that it checks,
        // and the others can be sent with nobody listening.
        DeclareSignals<SignalStart, SignalDealDamageEnemy, SignalAddItemInContainer, SignalFailAddItemToContainer,
                       SignalOpenDropContainer, SignalOpenComplexContainer, SignalActionForAd, SignalActionForCoins,
                       SignalActionForSurvivalPoints, SignalVideoAdOrCoins, SignalKeysCoinsOrAds, SignalIapPurchase>(
            *world.container, {.subscriberNeeded = false});
        // Windows are declared and subscribed to under the same id, the `Local` layer. Their names
        // go into `told` like other effects, so a test sees whether a window opened before or
        // after a prompt.
        DeclareSignals<SignalOpenWindow>(*world.container, {.id = EWindowLayer::Local, .subscriberNeeded = false});
        ears.push_back(world.bus.Subscribe<SignalOpenWindow>(
            [this](const SignalOpenWindow& open) { told += NameOfWindow(open.Type) + ";"; }, EWindowLayer::Local));
    }
    // Empties the record while returning it, so the next call gives just what has happened since.
    // This is what lets one test compare several steps in turn.
    std::string Told() { return std::exchange(told, {}); }
    template <class T>
    void Hear(std::function<std::string(const T&)> text) {
        // `text` is copied into the handler, which outlives this call. It runs before its result
        // is appended, so whatever `text` itself causes to be told comes first.
        ears.push_back(world.bus.Subscribe<T>([this, text](const T& signal) { told += text(signal) + ";"; }));
    }
    template <class I>
    void BindSelf() {
        // The cast picks one of the fixture's many bases, so that calls to the service `I` end up
        // in the overrides below.
        world.container->Bind<I>().FromInstance(static_cast<I&>(*this));
    }

    static std::string NameOfWindow(TypeId type) {
        static const std::map<TypeId, std::string> names{{IdOf<ActionForAdWindow>, "ad window"},
                                                         {IdOf<ActionForCoinsWindow>, "coins window"},
                                                         {IdOf<VideoAdOrCoinsWindow>, "ad or coins window"},
                                                         {IdOf<VideoAdOrKeysWindow>, "ad or keys window"},
                                                         {IdOf<ActionForSurvivalPointsWindow>, "points window"},
                                                         {IdOf<DropContainerWindow>, "container window"},
                                                         {IdOf<ComplexDropContainerWindow>, "container in two parts"},
                                                         {IdOf<FrictionlessIapPurchaseWindow>, "offer"},
                                                         {IdOf<IapPurchaseWindow>, "store"},
                                                         {IdOf<FrictionlessCraftWindow>, "craft window"}};
        auto name = names.find(type);
        // A window that is not in the table still leaves a "?", so opening an unexpected one makes
        // a comparison fail instead of going unnoticed.
        return name == names.end() ? "?" : name->second;
    }

    // Answers that the fakes below give to the systems. Tests change them between steps.
    bool isTutorialCompleted = false, isHandled = false;
    ERevenueTargetingType payer{};
    // The success action of the latest purchase offer. It is empty until `Open` has been called
    // with a reward, so a test must let the offer open before calling it.
    std::function<void(int)> bought;
    FrictionlessCraftRequest craft;

    bool IsTutorialCompleted() const override { return isTutorialCompleted; }
    // Drops the callback, so completing the tutorial later has no effect here. Tests set
    // `isTutorialCompleted` before they send the signal.
    Subscription OnCompleted(std::function<void()>) override { return {}; }
    void Start() override {}
    void Complete() override {}
    void InitializeUi() override { told += "ui;"; }
    bool IsDailyHandled() const override { return isHandled; }
    // Remembers the call for the rest of the test, as a real day would, so a second start in the
    // same test finds the day handled.
    void SetHandledForToday() override { isHandled = true; }
    int PointsGain() const override { return 0; }
    int TotalLimit() const override { return 0; }
    int ExtraLimit() const override { return 0; }
    void ResetLimit() override { told += "new day;"; }
    int GainSurvivalPoints(int points) override { return points; }
    void AddExtraLimit(int) override {}
    void SetHealth(float) override {}
    void AddTakeDamage(const Vector3&, const Vector3& direction) override {
        // Tells just the z part, which is enough to see from which side a blow came: {0, 0, -1}
        // gives "hurt from -1;".
        told += Format("hurt from {0};", direction.z);
    }
    void Open(std::function<void(int)> successAction, const RewardVo& reward, std::vector<EIapSourceType>) override {
        // Keeps the action instead of running it, so the test decides when the purchase succeeds.
        bought = std::move(successAction);
        told += Format("{0} {1};", reward.amount, reward.rewardType);
    }
    ERevenueTargetingType Type() const override { return payer; }
    void SetPlayerType(ERevenueTargetingType type) override { payer = type; }
    // Keeps the whole request for the test to look into, and tells nothing; that the window opened
    // is seen from its own signal.
    void Open(const FrictionlessCraftRequest& request) override { craft = request; }
    void HandleAddingItems(EObjectType type, int count, bool) override { told += Format("+{0} {1};", count, type); }
    void UpdateView() override { told += "crafts;"; }
    void InitTakeButtons() override { told += "take;"; }
};

struct StartSignalsTest : SignalsTest, IVibrationService {
    // Vibration counts as switched on, so that "shaken;" can show up in the record.
    bool Enabled() const override { return true; }
    void Enabled(bool) override {}
    void Vibrate() override { told += "shaken;"; }

    StartSignalsTest()
        : SignalsTest({"SignalGameStartRegularModeSystem", "SignalHandleDailySystem", "SignalDamageSystem",
                       "SignalOpenDropContainerSystem"}) {
        BindSelf<ITutorialService>();
        BindSelf<IUiInitializable>();
        BindSelf<IDailyService>();
        BindSelf<ISurvivalPointsLimit>();
        BindSelf<IDamageViewController>();
        world.container->BindInterfacesTo<FxRepository>().AsSingle();
        world.container->BindInterfacesTo<HeardAudio>().AsSingle();
        // `BindSelf` casts from `SignalsTest`, which is not an `IVibrationService`. That base is
        // added by this fixture, so the cast has to be made here.
        world.container->Bind<IVibrationService>().FromInstance(static_cast<IVibrationService&>(*this));
        world.Table<ISoundBase>("{}");
        Hear<SignalStart>([](const SignalStart& s) { return Format("start {0}", s.Mode); });
        Hear<SignalDealDamageEnemy>(
            [](const SignalDealDamageEnemy& s) { return Format("{0} by {1}", s.Damage, s.WeaponType); });
        world.Frames();
    }
};

} // namespace

TEST_F(StartSignalsTest, TheGameStartsWithOrWithoutItsTutorial) {
    // Both passes share one fixture. `isHandled`, once set in the first pass, is still set in the
    // second, which is why "new day;" is expected just once. The entities are counted in the same
    // contexts too, so the single `InitTutorial` in the second pass is a total and not an
    // addition.
    for (bool isCompleted : {false, true}) {
        isTutorialCompleted = isCompleted;
        contexts.signal().CreateEntity().AddSignalGameStart(true);
        world.Frames(2);
        EXPECT_EQ(Told(), isCompleted ? "ui;start Regular;" : "ui;start Regular;new day;");
        EXPECT_EQ(contexts.tutorial().GetGroup(TutorialMatcher::CompleteTutorial()).Count(), isCompleted ? 1 : 0);
        EXPECT_EQ(contexts.tutorial().GetGroup(TutorialMatcher::InitTutorial()).Count(), 1);
    }
}

TEST_F(StartSignalsTest, BlowsAreShownAndCounted) {
    GameEntity &player = *contexts.game().playerEntity(), &enemy = contexts.game().CreateEntity(),
               &bat = contexts.game().CreateEntity();
    player.AddLookDirection({});
    for (GameEntity* entity : {&player, &enemy}) entity->ReplacePosition({});
    for (GameEntity* entity : {&enemy, &bat}) entity->AddUid(UidGenerator::Next());
    enemy.AddEnemyType(EEnemyType::T1_Zombie_fast);
    bat.AddObjectType(BaseballBat);
    // The signal of a blow names the attacker but no weapon. "BaseballBat" is reached through the
    // uid of the item in the player's hands, which is why the bat needs both a uid and an object
    // type.
    player.AddItemInHands(bat.uid());
    // Starts the statistics afresh, so that the 12 below comes from this test alone.
    contexts.wave().ReplaceWaveStats({});
    // The arguments are the attacker, the one who is hit, the direction and the damage. In the
    // first blow the enemy hits the player for 5, and in the second the player hits back for 12.
    // The first is shown as a hurt and a vibration, the second is announced with its weapon, and
    // just the 12 is added to `damageDealt`.
    contexts.signal().CreateEntity().AddSignalDamage(enemy.uid(), world.player, {0, 0, -1}, 5.f);
    contexts.signal().CreateEntity().AddSignalDamage(world.player, enemy.uid(), {0, 0, 1}, 12.f);
    world.Frames();
    EXPECT_EQ(Told(), "hurt from -1;shaken;12 by BaseballBat;");
    EXPECT_EQ(contexts.wave().waveStats().damageDealt, 12);
}

TEST_F(StartSignalsTest, AContainerOpensWithItsLockedPart) {
    Uid chest = UidGenerator::Next();
    auto open = [&] {
        contexts.signal().CreateEntity().AddSignalOpenDropContainer(chest);
        world.Frames();
        return Told();
    };
    // A uid without a container opens nothing. The same uid then gets a plain container and after
    // that an inner one, and the window changes with what is found at the time of the request.
    EXPECT_EQ(open(), "");
    ContainerExtensions::CreateDropContainer(contexts.container(), chest);
    EXPECT_EQ(open(), "container window;");
    ContainerExtensions::CreateInnerContainer(contexts.container(), chest, 2);
    EXPECT_EQ(open(), "container in two parts;");
}

namespace {

struct PaymentSignalsTest : SignalsTest {
    PaymentSignalsTest()
        : SignalsTest({"SignalExecuteActionForAdSystem", "SignalExecuteActionForCoinsSystem",
                       "SignalExecuteActionForAdsOrCoinsSystem", "SignalExecuteActionForKeysSystem",
                       "SignalExecuteActionForSurvivalPointsSystem", "SignalFrictionPurchaseSystem",
                       "SignalOpenIapSystem"}) {
        BindSelf<IFrictionlessIapPurchaseViewController>();
        world.container->Bind<INews>().FromInstance(news);
        // The one product on sale. Its name is what the store signal is expected to carry when the
        // player is sent there.
        world.Table<IInAppDatabase>(R"({ "products": [{ "productName": "Coins_250", "productId": "coins" }] })");
        world.Frames();
    }
    template <class T>
    void HearPrompt() {
        // Accepts the prompt at once, as if the player had agreed and paid with keys. The action
        // runs before the text is returned, so "by ...;" comes before the message and its price,
        // and the name of the window follows.
        Hear<T>([](const T& signal) {
            signal.GetExecuteAction()(CompleteActionSourceType::Keys);
            return Format("{0} {1}", signal.GetMessage(), signal.GetValue());
        });
    }

    NoOtherNews news;
};

} // namespace

TEST_F(PaymentSignalsTest, EachServiceAsksForItsOwnPayment) {
    HearPrompt<SignalActionForAd>();
    HearPrompt<SignalActionForCoins>();
    HearPrompt<SignalVideoAdOrCoins>();
    HearPrompt<SignalKeysCoinsOrAds>();
    HearPrompt<SignalActionForSurvivalPoints>();
    SignalContext& signals = contexts.signal();
    // At 3 points per coin, the price of 20 coins is shown as 60 points.
    auto prices = Tables::FromJson<ITransactionBase>(Json::Parse(R"({ "survivalPointsPerCoins": 3 })"));
    ExecuteActionForCoinsService coins(signals);
    ExecuteActionForAdsService ads(signals);
    ExecuteActionForAdOrCoinsService adOrCoins(signals);
    ExecuteActionForKeysService keys(signals);
    ExecuteActionForSurvivalPointsService points(signals, *prices);
    // The prompt reports `Keys` to each service. Those with a single way to pay replace it by
    // their own, so coins, ads and points give "by Coins", "by Ads" and "by SurvivalPoints", while
    // the two that offer a choice pass `Keys` on. The service for ads shows 0 whatever the price,
    // here 20.
    for (auto [service, shown] : std::initializer_list<std::pair<IExecuteActionService*, const char*>>{
             {&coins, "by Coins;Open? 20;coins window;"},
             {&ads, "by Ads;Open? 0;ad window;"},
             {&adOrCoins, "by Keys;Open? 20;ad or coins window;"},
             {&keys, "by Keys;Open? 20;ad or keys window;"},
             {&points, "by SurvivalPoints;Open? 60;points window;"}}) {
        service->Execute(
            "Open?", 20, "Door",
            [&](CompleteActionSourceType source) {
                told += Format("by {0};", source);
                return true;
            },
            EIapSourceType::OpenDropContainer);
        world.Frames();
        EXPECT_EQ(Told(), shown);
    }
    // An empty action is allowed: the prompt can still be accepted, and nothing is told but the
    // prompt and its window.
    coins.Execute("Nothing", 1, "", {}, {});
    world.Frames();
    EXPECT_EQ(Told(), "Nothing 1;coins window;");
}

TEST_F(PaymentSignalsTest, APlayerWhoCannotPayIsOfferedCoins) {
    Hear<SignalIapPurchase>([](const SignalIapPurchase& s) { return Format("{0}", s.ProductName); });
    contexts.signal().CreateEntity().AddSignalFrictionPurchase(
        {ERewardType::Gasoline, None, 5}, [this](int amount) { told += Format("bought {0};", amount); },
        EIapSourceType{});
    world.Frames();
    // The window is opened first and then filled with the reward.
    EXPECT_EQ(Told(), "offer;5 Gasoline;");
    bought(5);
    world.Frames();
    // The action given with the request runs within `bought`, and the store follows with the next
    // frame.
    EXPECT_EQ(Told(), "bought 5;Coins_250;store;");
    // While other news is busy the store stays closed, but the bought amount is still handed over.
    news.isBusy = true;
    bought(5);
    world.Frames();
    EXPECT_EQ(Told(), "bought 5;");
}

namespace {

struct ItemSignalsTest : SignalsTest {
    ItemSignalsTest()
        : SignalsTest({"equipment_models.cpp", "SignalAddItemInContainerSystem", "SignalFailAddItemInContainerSystem",
                       "SignalBlueprintFrictionlessCraftSystem"}) {
        BindSelf<IRevenueTargetingHolder>();
        world.container->Bind<IRewardVideoService>().FromInstance(videos);
        BindSelf<IFrictionlessCraftViewController>();
        BindSelf<IItemAddHandler>();
        BindSelf<ICraftStartViewController>();
        BindSelf<ITakeButtonsViewController>();
        BindServices(*world.container, {"EquipmentHandler"});
        world.container->BindInterfacesTo<BlueprintReceiptService>().AsSingle();
        // One craft turns 2 pieces of wood and 2 nails into 3 floors. The counts and the price in
        // the test of missing ingredients follow from this.
        world.Table<IBlueprintReceiptsBase>(R"({ "receipts": [[1, [["Wood", 2], ["Nail", 2]], ["WoodenFloor", 3]]] })");
        DeclareSignals<SignalItemEquipped>(*world.container, {.subscriberNeeded = false});
        world.Frames();
    }

    FakeVideos videos;
};

} // namespace

TEST_F(ItemSignalsTest, PanelsAreUpdatedOnceForSeveralNewItems) {
    // Both signals are created before the frame, so they are handled together: the items are
    // reported one by one, but the crafts and the take buttons are refreshed once, after the last
    // of them.
    for (int count : {2, 3})
        contexts.signal().CreateEntity().AddSignalAddItemInContainer({.ObjectType = Wood, .AddedCount = count});
    world.Frames();
    EXPECT_EQ(Told(), "+2 Wood;+3 Wood;crafts;take;");
}

TEST_F(ItemSignalsTest, AFullInventoryLeadsToAnOfferOfMoreSlots) {
    // Accepts the offer as soon as it is shown, which leaves the `CompleteExpandContainer` entity
    // that is counted below. The capacity does not grow by itself here, so the test sets it by
    // hand.
    Hear<SignalDisplayHint>([](const SignalDisplayHint& hint) {
        hint.ExecuteAction();
        return Format("{0} {1}", hint.CoinPrice, *hint.CompleteActionSourceType);
    });
    auto fail = [&] {
        contexts.signal().CreateEntity().AddSignalFailAddItemToContainer({.ObjectType = Wood, .IsInventory = true});
        world.Frames();
        return Told();
    };
    ContainerEntity& inventory = *contexts.container().inventoryEntity();
    EXPECT_EQ(fail(), "50 Ads;");
    EXPECT_EQ(contexts.containerAction().GetGroup(ContainerActionMatcher::CompleteExpandContainer()).Count(), 1);
    EXPECT_EQ(fail(), "") << "the player has already seen this offer";
    // A new capacity allows a new offer. Ads are proposed while a video exists and the player is
    // not a paying one; with either condition changed, the same offer asks for coins.
    inventory.ReplaceCapacity(5);
    videos.exist = false;
    EXPECT_EQ(fail(), "50 Coins;");
    inventory.ReplaceCapacity(6);
    videos.exist = true;
    payer = ERevenueTargetingType::Paying;
    EXPECT_EQ(fail(), "50 Coins;");
    inventory.ReplaceCapacity(7); // the largest size: 4 slots, and 3 that can be bought
    DeclareSignals<SignalDisplayLog>(*world.container);
    Hear<SignalDisplayLog>([](const SignalDisplayLog& line) { return line.Message; });
    // The hint about the chest depends on its owner. The first failure finds no chest, the second
    // finds one that belongs to somebody else, and both stay silent. The player's own chest is
    // created at the end of the second pass, so the hint is first due after the loop.
    for (Uid owner : {UidGenerator::Next(), world.player}) {
        EXPECT_EQ(fail(), "");
        ContainerExtensions::CreateChest(contexts.container(), UidGenerator::Next(), Chest, owner);
    }
    EXPECT_EQ(fail(), "Your train has a chest;");
}

TEST_F(ItemSignalsTest, MissingIngredientsHaveAPrice) {
    // Two crafts need 4 pieces of wood and 4 nails. With 3 nails at hand, both ingredients are
    // lacking, in the order of the receipt, so index 1 is the nails. Just the 3 nails that exist
    // are to be removed, and the 2 crafts make 2 * 3 = 6 floors.
    world.Put(Nail, 3, world.inventory, 0);
    CraftRequest request = CraftRequest::Blueprint(UidGenerator::Next(), WoodenFloor, {});
    request.SelectedCraftAmount = 2;
    contexts.signal().CreateEntity().AddSignalFrictionlessCraft(request);
    world.Frames();
    EXPECT_EQ(Told(), "craft window;");
    EXPECT_EQ(craft.CoinsPrice, 4 * 1 + 1 * 2) << "all of 4 pieces of wood, and the last of 4 nails";
    ASSERT_EQ(craft.LackingItems.size(), 2u);
    EXPECT_EQ(craft.LackingItems[1].InventoryCount, 3);
    ASSERT_EQ(craft.ItemsToRemove.size(), 1u);
    EXPECT_EQ(craft.ItemsToRemove[0], (ItemVo{Nail, 3}));
    EXPECT_EQ(craft.TotalCraftCount(), 6);
}

TEST_F(ItemSignalsTest, TheCharacterShowsWornItems) {
    Engine engine;
    EquipmentModel& helmet = engine.scenes.Create("Helmet").Add<EquipmentModel>();
    helmet.objectType = FootballHelmet;
    // Handing over the models hides them until an item is worn. The handler finds the model by its
    // `objectType`, so this has to be set before the signals arrive.
    world.container->Resolve<IEquipmentHandler>().SetModels({helmet});
    EXPECT_FALSE(helmet.GetObject().ActiveSelf());
    contexts.signal().CreateEntity().AddSignalItemEquipped({.ObjectType = FootballHelmet});
    world.Frames();
    EXPECT_TRUE(helmet.GetObject().ActiveSelf());
    contexts.signal().CreateEntity().AddSignalItemUnequipped({.ObjectType = FootballHelmet});
    world.Frames();
    EXPECT_FALSE(helmet.GetObject().ActiveSelf());
}
