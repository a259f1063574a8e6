/*
 * Checks what both analytics services send for fired signals, service calls and used controls. The
 * fixture binds a recording maker client and an SDK emulator into a container, starts it and fires
 * signals on a real bus. Reading either record also empties it, so an expectation covers just what
 * happened since the previous read, and unwanted output has to be read away. Signals must be
 * declared and extra bindings made before the start, because the services subscribe to what is
 * declared at that moment.
 */
#include "engine/canvas/canvas_fixture.h"
#include "engine/log/log.h"
#include "model/records/enemy_type.h"
#include "model/records/mission_id.h"
#include "model/records/object_type.h"
#include "model/signals/crafts.h"
#include "model/signals/items.h"
#include "model/signals/missions.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "services/ads/mediation.h"
#include "services/analytics/analytics_installers.h"
#include "services/analytics/maker_sink.h"
#include "services/analytics/sdk_sink.h"
#include "services/analytics/vz_analytics_wrapper.h"
#include "services/purchases/purchases.h"
#include "services/review/app_review.h"

namespace {

/// Records everything that the maker's server would get.
struct MakerClient final : IVzAnalytics, IEventVzService, IUserDetailsVzService, IBalanceVzService {
    // `none` stands in for the parts that the tests do not observe. The recorded calls are
    // appended to one string, so expectations also check the order between events, balance changes
    // and profile updates.
    const Stream<>& OnReady() const override { return none.OnReady(); }
    const Stream<std::string>& OnDisconnected() const override { return none.OnDisconnected(); }
    // Constant, so a test need not drive a connection before it fires signals.
    bool IsConnected() const override { return true; }
    bool IsReady() const override { return true; }
    IEventVzService& Events() override { return *this; }
    IUserDetailsVzService& UserDetails() override { return *this; }
    IPurchaseVzService& Purchases() override { return none.Purchases(); }
    IBalanceVzService& Balance() override { return *this; }
    IThirdPartyIdVzService& ThirdParty() override { return none.ThirdParty(); }

    void RecordEvent(const std::string& key, const EventParameters& segments) override {
        heard += key + " " + segments.ToJson().Dump() + "; ";
    }
    void RecordChangeVirtualCurrencyBalance(const std::string& currency, int64_t delta, const std::string& source,
                                            const std::string&) override {
        // The last argument is not recorded, so no expectation can depend on it.
        heard += Format("balance {0} {1} {2}; ", currency, delta, source);
    }
    void SaveAsync() override { heard += "save; "; }
    void Set(const std::string& key, const EventValue& value) override { heard += Format("{0} = {1}; ", key, value); }
    void SetOnce(const std::string& key, const EventValue& value) override {
        heard += Format("{0} = {1} once; ", key, value);
    }
    void Increment(const std::string& key) override { heard += Format("{0}++; ", key); }
    void IncrementBy(const std::string& key, int64_t value) override { heard += Format("{0} += {1}; ", key, value); }
    void Multiply(const std::string& key, int64_t value) override { heard += Format("{0} *= {1}; ", key, value); }
    // Max and Min leave no trace in `heard`; a test of these operations would have to record them
    // first.
    void Max(const std::string&, int64_t) override {}
    void Min(const std::string&, int64_t) override {}

    VzAnalyticsWrapper none;
    std::string heard;
};

struct OpenWindows final : Implements<IWindowsController> {
    struct Named final : IWindow {
        explicit Named(std::string n) : name(std::move(n)) {}
        std::string Name() const override { return name; }
        void SetState(const UiWindowState&) override {}
        void Close() override {}
        std::vector<IUiElement*> GetUiElements() const override { return {}; }
        std::string name;
    };
    std::vector<IWindow*> Windows() const override { return open; }
    void Reset() override {}
    // `open` points at these two members, so a copy of this object would still list the windows of
    // the original.
    Named hud{"Hud"}, map{"Map"};
    std::vector<IWindow*> open{&map, &hud}; // the front window first
};

// Hands out whatever controls the test has put in. Fill `controls` before Start, because the
// handlers receive the views during initialization.
struct SettingsPanel final : IAnalyticable {
    std::vector<AnalyticControl> AnalyticControls() override { return controls; }
    std::vector<AnalyticControl> controls;
};

struct AnalyticsTest : CanvasFixture {
    std::shared_ptr<Container> container = std::make_shared<Container>("game");
    SignalBus bus;
    MakerClient maker;
    AnalyticsEmulator sdk{engine.timers};
    OpenWindows windows;
    SettingsPanel panel;
    // Holds the signal declarations. It stands after `bus`, so it is destroyed first and the
    // declarations end while the bus still exists.
    Subscriptions subscriptions;
    LogCapture log;

    /// Starts both analytics services in a scene with these signals.
    template <class... S>
    void Start() {
        (..., (subscriptions += bus.Declare<S>()));
        // Needed in each scene, even by tests without service calls, because Initialize subscribes
        // to both proxy signals unconditionally.
        subscriptions += bus.Declare<SignalProxyBefore>();
        subscriptions += bus.Declare<SignalProxyAfter>();
        // The fixture's own objects are bound, so the tests read the same records that the
        // services write to.
        container->Bind<SignalBus>().FromInstance(bus);
        container->Bind<IVzAnalytics>().FromInstance(maker);
        container->Bind<IAnalyticsSdk>().FromInstance(sdk);
        container->Bind<IWindowsController>().FromInstance(windows);
        container->Bind<IAnalyticable>().FromInstance(panel);
        container->Bind<Timers>().FromInstance(engine.timers);
        VzAnalyticsServiceInstaller::Install(*container);
        MobileAnalyticsServiceInstaller::Install(*container);
        // Initializes the services, so it has to follow the declarations and bindings above. The
        // step after it lets one frame pass before the test goes on.
        container->Start(engine.clock, engine.loop);
        engine.Step(0.02f);
    }
    /// The events for a signal of each type, one line for each: for the maker, and for the SDK if they differ.
    template <class... S>
    std::string Catalogue() {
        Start<S...>();
        std::string lines;
        auto fire = [&](const auto& signal) {
            bus.Fire(signal);
            // Both records are read for each signal, even if one is not printed, so that nothing
            // leaks into the line of the next signal.
            std::string makers = Maker(), sdks = Sdk();
            std::string line = sdks == makers ? makers : makers + "SDK: " + sdks;
            // A signal without events gives a blank line: 0 - 2 wraps to a huge count, which
            // substr cuts to the length of the empty string.
            lines += line.substr(0, line.size() - 2) + "\n"; // without the last "; "
        };
        (..., fire(S()));
        return lines;
    }
    std::string Maker() { return std::exchange(maker.heard, {}); }
    std::string Sdk() {
        std::string text;
        // An event without parameters can print "null" here instead of "{}", as the ad impression
        // below does. The exchanged list lives until the loop ends, so iterating over the
        // temporary is valid.
        for (auto& [name, parameters] : std::exchange(sdk.events, {})) text += name + " " + parameters.Dump() + "; ";
        return text;
    }
};

TEST(AnalyticNames, FollowTheNamesOfTheirTypes) {
    struct {
        const char *signal, *event;
    } names[] = {
        {"SignalPlayerLevelUp", "player_level_up"},
        {"SpeedUpCraftingItemResponse", "speed_up_crafting_item_response"},
        {"PlaceSignal", "place_"},
        {"Signal", ""},
        {"SignalAd", "ad"},
    };
    // The word "Signal" is dropped wherever it stands, but other suffixes such as "Response" stay.
    // A name that consists of the ignored word alone becomes empty.
    for (auto& [signal, event] : names) EXPECT_EQ(GetEventNameBySignal(signal), event);
    // A small first letter still begins a word, and a digit does not begin a new one, so "X2"
    // stays together.
    EXPECT_EQ(GetEventParameterByField("questIndex"), "quest_index");
    EXPECT_EQ(GetEventParameterByField("RewardX2"), "reward_x2");
}

TEST_F(AnalyticsTest, TheMarksOfASignalDecideWhichEventsAreSent) {
    Start<SignalNew, SignalPause, SignalDealDamageEnemy, SignalTakeAllItemsFromContainer, SignalLocationDespawned,
          SignalDoorInteracted, SignalFirstPurchase, SignalInAppPurchase, SignalRoundTimerUpdate>();
    // An empty string means that this service must stay silent, which is checked as strictly as
    // the text of an event.
    auto expect = [&](const auto& signal, const std::string& makers, const std::string& sdks) {
        bus.Fire(signal);
        EXPECT_EQ(Maker(), makers);
        EXPECT_EQ(Sdk(), sdks);
    };
    expect(SignalNew{}, "game_new {}; ", "game_new {}; ");
    expect(SignalPause{true}, R"(pause {"is_paused":true}; )", R"(pause {"is_paused":true}; )");
    // The Uid appears in neither event because AddParameters skips that type. The two texts differ
    // in "enemy_killed", so one signal can carry different fields for each analyst.
    expect(SignalDealDamageEnemy{Uid{7}, EObjectType::Axe, EEnemyType::T1_Zombie_tank, true, 5},
           R"(kill_enemy {"weapon_type":"Axe","enemy_type":"T1_Zombie_tank","enemy_killed":true}; )",
           R"(kill_enemy {"weapon_type":"Axe","enemy_type":"T1_Zombie_tank"}; )");
    // The same type with default values sends nothing, so here the payload holds the event back,
    // not the type.
    expect(SignalDealDamageEnemy{}, "", "");
    expect(SignalTakeAllItemsFromContainer{}, "",
           R"(take_all_items_from_container {"is_drop_container":false,"reward_x2":false}; )");
    // One signal, two shapes: the maker gets both fields under the derived name, while the SDK
    // gets another event name, a renamed counter and no location name.
    expect(SignalLocationDespawned{"Station", 3}, R"(location_despawned {"name":"Station","counter":3}; )",
           R"(game.funnel {"location_despawned_counter":3}; )");
    expect(SignalDoorInteracted{2, "Station", true}, "",
           R"(door_interacted {"index":2,"loc_name":"Station","open":true}; )");
    // Zeros are reported like other numbers. A field is left out if its value is missing, not if
    // it is 0.
    expect(SignalFirstPurchase{0, "Coins_50", 4.99, 1, 0},
           R"(game.firstpurchase {"level":0,"product_id":"Coins_50","price":4.99,"day_of_play":1,"ad_offers":0}; )",
           R"(game.firstpurchase {"level":0,"product_id":"Coins_50","price":4.99,"day_of_play":1,"ad_offers":0}; )");
    expect(
        SignalInAppPurchase::Fail(EProductName::Alembic, InAppPurchaseErrorCode::NotInitialized), "",
        R"(in_app_purchase {"product_name":"Alembic","state":"Fail","is_validated":false,"error_code":"NotInitialized"}; )");
    // Declared like the others, yet it must reach neither service.
    expect(SignalRoundTimerUpdate{}, "", "");

    // Disposing clears the subscriptions, so the signal that sent "game_new" at the top now sends
    // nothing, although the bus still works.
    container->Dispose();
    expect(SignalNew{}, "", "");
}

TEST_F(AnalyticsTest, EachSignalSendsTheExpectedEvent) {
    // Each signal is built with its default values and gives one line, in the order of this list.
    // A new type therefore needs its line at the same position below.
    std::string events =
        Catalogue<SignalStart, SignalPlayerDead, SignalRevive, SignalPlayerLevelUp, SignalSeekerAppear, SignalEquipItem,
                  SignalContainerExpand, SignalTakeCraftedItem, SignalOpenStation, SpeedUpCraftingItemResponse,
                  SignalUnlockDropContainer, SignalDoorLocked, SignalAcceptHint, SignalEnterLocation,
                  SignalExitLocation, SignalMissionCreated, SignalMissionStarted, SignalMissionCompleted,
                  SignalIapSuccessPurchase, SignalStartOfferDisplayed, SignalStartIapOfferPurchased,
                  SignalStartSpecialOfferPurchased, SignalStartVideoOfferDisplayed, SignalStartVideoOfferCompleted,
                  SignalConsentCompleted>();
    // A line without "SDK:" means that both services got identical text; a line that begins with
    // it means that the maker got nothing. Empty texts and "None" still appear as values. Each
    // line ends in a line break, hence the one before the closing quote.
    EXPECT_EQ(events, R"(game_started {"mode":"Regular"}
game.player.death {}
revive {}
game.player.levelup {"level":0}
seeker_appear {}
equip_item {"item_type":"None","equipment_type":"None"}
container_expand {"added_slots":0,"total_slots":0,"inventory":false,"source_type":"Ads","price":0}
SDK: take_crafted_item {"station_type":"BasicWorkbench","item_type":"None","item_count":0}
SDK: open_station {"station_type":"BasicWorkbench"}
speedup_crafting_item {"station_type":"BasicWorkbench","item_type":"None","item_count":0,"survival_points_price":0,"action_source_type":"Ads"}
unlock_drop_container {"source_type":"Ads","price":0}
door_locked {"index":0,"loc_name":""}
hint_accepted {"type":"InventoryExpand"}
location_enter {"name":"","location_description":""}
location_exit {"name":""}
mission_created {"mission_id":"Tutorial"}
mission_started {"mission_id":"Tutorial"}
mission_completed {"mission_id":"Tutorial"}
purchase_source {"pid":"None","s":""}
start_offer_displayed {"number":0}
start_iap_offer_purchased {"number":0}
start_special_offer_purchased {}
start_video_offer_displayed {"number":0}
start_video_offer_completed {"number":0}
SDK: consent_completed {"accepted":false}
)");
}

TEST_F(AnalyticsTest, ChangedBalancesAdsAndReviewsSendExtraEvents) {
    Start<SignalChangeVirtualCurrencyBalance, SignalAd, SignalRateUsState>();
    // The nested source {"Travel", "far"} is flattened into "name" and "argument" beside
    // "currency". The maker's balance record follows the generic event, while the SDK gets a
    // single event named after the currency and the direction.
    bus.Fire(SignalChangeVirtualCurrencyBalance{ECurrency::Coins, -5, {"Travel", "far"}});
    EXPECT_EQ(
        Maker(),
        R"(change_virtual_currency_balance {"currency":"Coins","name":"Travel","argument":"far"}; balance Coins -5 Travel; )");
    EXPECT_EQ(Sdk(), R"(coins.spent {"source":"Travel"}; )");
    // A change of 0 still sends the maker's generic event, but no balance record and nothing to
    // the SDK.
    bus.Fire(SignalChangeVirtualCurrencyBalance{ECurrency::SurvivalPoints, 0, {}});
    EXPECT_EQ(Maker(), R"(change_virtual_currency_balance {"currency":"SurvivalPoints","name":"","argument":""}; )");
    EXPECT_EQ(Sdk(), "");

    SignalAd ad{AdPlace{"Hint"},
                EAdType::Video,
                EAdState::Complete,
                ESdkType::Emulator,
                {{{"unit", "u1"}, {"none", {}}}},
                2.5,
                {},
                {}};
    bus.Fire(ad);
    // The closing brace is left off on purpose: the maker's text ends right here, whereas the
    // SDK's goes on with the duration. The entry "none" has no value and must not show up.
    std::string segment = R"({"type":"video","state":"Complete","sdk":"Emulator","place":"Hint","unit":"u1")";
    std::string generic = R"(ad {"ad_type":"Video","state":"Complete","sdk_type":"Emulator","duration":2.5}; )";
    EXPECT_EQ(Maker(), generic + "ad.impression.vast " + segment + "}; ");
    EXPECT_EQ(Sdk(), generic + "ad.impression.vast null; ad " + segment + R"(,"duration":2.5}; )");
    // A failed ad gets the state as a suffix of the event name, plus the error flag. Only the end
    // is compared, because the generic event comes before it.
    bus.Fire(SignalAd{{}, EAdType::Interstitial, EAdState::FailToPlay, ESdkType::Mediation, {}, {}, "", false});
    EXPECT_TRUE(Maker().ends_with(
        R"(ad.impression.vast.failtoplay {"type":"interstitial","state":"FailToPlay","networkOrHttpError":false,"sdk":"Mediation"}; )"));
    // Reads away the SDK's events for the failed ad, which would otherwise spoil the next
    // expectation.
    Sdk();

    bus.Fire(SignalRateUsState{ERateUsState::Click});
    EXPECT_EQ(Maker(), R"(rate_us_state {"state":"Click"}; rateus {"click":""}; )");
    EXPECT_EQ(Sdk(), R"(game.rate.us {"state":"Click"}; )");
}

TEST_F(AnalyticsTest, RevenueIsReportedWithItsReceipt) {
    Start<SignalInAppPurchase>();
    // Takes the product by value, so each purchase owns its copy and later changes to `product` do
    // not alter a purchase already fired.
    auto buy = [&](StoreProduct product, bool isValidated = true) {
        bus.Fire(SignalInAppPurchase::Build(EProductName::Coins_50, std::make_shared<StoreProduct>(std::move(product)),
                                            EPurchaseState::Complete, isValidated));
    };
    StoreProduct product{.id = "coins", .price = {499, 2}, .currency = "USD"};
    // JSON within JSON: "Payload" is a text that must be parsed again to reach "Json" and
    // "Signature". The innermost "{data}" is not valid JSON, so it has to be passed on as plain
    // text.
    product.receipt = R"({"Store": "x", "Payload": "{\"Json\": \"{data}\", \"Signature\": \"s\"}"})";
    buy(product);
    // An unreadable receipt does not stop the report: the second revenue arrives, but without a
    // receipt.
    product.receipt = "garbage";
    buy(product);
    // Neither a purchase that is not validated nor a subscription counts as revenue, so four
    // purchases leave two entries.
    buy(product, false);
    product.type = EStoreProductType::Subscription;
    buy(product);
    // An ASSERT, because the lines below index the list and must not run if it is shorter.
    ASSERT_EQ(sdk.revenues.size(), 2u);
    EXPECT_EQ(sdk.revenues[0].price, (Decimal{499, 2}));
    EXPECT_EQ(sdk.revenues[0].productId, "coins");
    EXPECT_EQ(sdk.revenues[0].receipt->data, "{data}");
    EXPECT_FALSE(sdk.revenues[1].receipt);
    // A completed purchase without a product is logged as an error. The count of one also shows
    // that the unreadable receipt above logged none.
    bus.Fire(SignalInAppPurchase::Build(EProductName::Coins_50, nullptr, EPurchaseState::Complete, true));
    EXPECT_EQ(log.Errors().size(), 1u);
}

TEST_F(AnalyticsTest, QuestStepsHaveShortNames) {
    struct Texts final : IMissionLocalizationBase {
        const MissionLocalization* GetMission(EMissionId) const override { return nullptr; }
        const QuestLocalization* GetQuest(EMissionId, int index) const override {
            // Just index 1 has a text, so the second signal below, with quest 0, shows the result
            // for a missing one: "q0-" with nothing after it.
            return index == 1 ? &quest : nullptr;
        }
        const QuestStepLocalization* GetQuestStep(EMissionId, int, int) const override { return &quest.steps[0]; }
        // The German text comes first, so the English one must be found by its language, not its
        // position. "Zündkerze für Bob" is cut after ten characters to "Zündkerze ". The "ü" takes
        // two bytes in UTF-8, so a cut after ten bytes would lose the space. "Exactly 10" has ten
        // characters and stays whole.
        QuestLocalization quest{1, {{"DE", "Hallo"}, {"EN", "Zündkerze für Bob"}}, {{2, {{"EN", "Exactly 10"}}}}};
    } texts;
    // Must precede Start, which creates the services that look the texts up.
    container->Bind<IMissionLocalizationBase>().FromInstance(texts);
    Start<SignalQuestStepComplete>();
    bus.Fire(SignalQuestStepComplete{1, EMissionId::BobMedicine, EMissionType::Side, 2});
    EXPECT_EQ(Sdk(), R"(game.funnel {"side":{"BobMedicine":{"q1-Zündkerze ":"s2-Exactly 10"}}}; )");
    bus.Fire(SignalQuestStepComplete{0, EMissionId::Tutorial, EMissionType::Tutorial, 0});
    EXPECT_EQ(Sdk(), R"(game.funnel {"tutorial":{"Tutorial":{"q0-":"s0-Exactly 10"}}}; )");
    EXPECT_EQ(Maker(), "");
}

TEST_F(AnalyticsTest, OpenedAndClosedWindowsAreReported) {
    // Declared by hand because Start declares its signals without an id, while these are told
    // apart by their window layer.
    subscriptions += bus.Declare<SignalActiveWindow>({.id = EWindowLayer::Local});
    subscriptions += bus.Declare<SignalActiveWindow>({.id = EWindowLayer::Project});
    subscriptions += bus.Declare<SignalCloseWindow>({.id = EWindowLayer::Local});
    Start<>();
    bus.Fire(SignalActiveWindow{&windows.map}, EWindowLayer::Local);
    // Same type, other layer: "Hud" must be missing from the result, since custom signals are
    // matched by type and id together.
    bus.Fire(SignalActiveWindow{&windows.hud}, EWindowLayer::Project);
    bus.Fire(SignalCloseWindow{&windows.map}, EWindowLayer::Local);
    EXPECT_EQ(Sdk(), R"(openview {"view":"Map"}; closeview {"view":"Map"}; )");
}

TEST_F(AnalyticsTest, ControlsAreReportedWithTheirWindows) {
    auto& button = engine.scenes.Create("Button", &canvas).Add<Button>();
    auto& late = engine.scenes.Create("Late", &canvas).Add<Toggle>();
    auto& music = engine.scenes.Create("Music", &canvas).Add<Toggle>();
    auto& volume = engine.scenes.Create("Volume", &canvas).Add<Slider>();
    music.IsOn(true);
    // Covers the combinations: an event alone, an event with a setting, a delayed event without
    // window names, and a setting alone.
    panel.controls = {
        {&button, "home"}, {&music, "music", "music"}, {&late, "late", "", true, false}, {&volume, "", "volume"}};
    Start<>();
    // The toggle's value at the start is reported without a click. Window names run from back to
    // front, the reverse of OpenWindows::open. The delayed toggle is still missing.
    EXPECT_EQ(Sdk(), R"(ui {"toggle":"music","isOn":true,"windows":":Hud:Map"}; )")
        << "the value at the start is not reported";
    // Three frames are exactly the delay of "late", which now reports its starting value.
    for (int i = 0; i < 3; i++) engine.Step(0.02f);
    EXPECT_EQ(Sdk(), R"(ui {"toggle":"late","isOn":false}; )");
    button.onClick.Notify();
    late.IsOn(true);
    late.IsOn(false);
    // Destroyed while its two changes are still waiting. The four frames that follow outlast the
    // delay of three, so a report that wrongly survived would show up.
    late.GetObject().Destroy();
    for (int i = 0; i < 4; i++) engine.Step(0.02f);
    EXPECT_EQ(Sdk(), R"(ui {"button":"home","windows":":Hud:Map"}; )") << "a destroyed control is reported";

    MobileAnalyticsSaveSettingsHandler settings(sdk);
    // Removes "late", whose control no longer exists, before the new handler reads the list.
    panel.controls.erase(panel.controls.begin() + 2);
    // Sends the current value of both settings at once, with a toggle as 1.0 or 0.0. The "ui"
    // event in the result comes from the handler that Start installed, which still listens to the
    // same toggle.
    settings.HandleAnalyticables({&panel});
    volume.Value(0.5f);
    music.IsOn(false);
    EXPECT_EQ(
        Sdk(),
        R"(settings {"parameter":"music","value":1.0}; settings {"parameter":"volume","value":0.0}; )"
        R"(settings {"parameter":"volume","value":0.5}; ui {"toggle":"music","isOn":false,"windows":":Hud:Map"}; settings {"parameter":"music","value":0.0}; )");
    // A slider with an event name is refused with an exception as soon as the handler receives it,
    // instead of being silently ignored.
    panel.controls = {{&volume, "volume"}};
    MobileAnalyticsUiHandler ui(sdk, windows, engine.timers);
    EXPECT_THROW(ui.HandleAnalyticables({&panel}), std::invalid_argument);
}

// Its marks use three profile operations. With 12 points, "best" grows by 12, "games" grows by one
// although it names the same field, and "rank" is replaced.
struct SignalScore {
    int64_t points = 0;
    std::string rank;
    FIELDS(SignalScore, points, rank)
    static SignalMarks Marks() {
        using enum UserCustomPropertyOperationType;
        return Analytics("score")
            .UserProperty("best", IncrementBy, "points")
            .UserProperty("games", Increment, "points")
            .UserProperty("rank", Set, "rank");
    }
};

TEST_F(AnalyticsTest, SignalsAndMethodCallsUpdateThePlayersProfile) {
    Start<SignalScore>();
    bus.Fire(SignalScore{12, "Scout"});
    EXPECT_EQ(Maker(), R"(score {"points":12,"rank":"Scout"}; best += 12; games++; rank = Scout; )");

    // These marks name no event, yet the call updates the profile, saves it and sends
    // "change_username". The name comes from the argument, and the empty result does not matter
    // here.
    const MethodInfo rename{"Rename", SignalMarks().UpdatesUsername()};
    // Builds what a service proxy fires after a call. The message keeps the address of the method,
    // so the MethodInfo must outlive the call to Fire.
    auto call = [&](const MethodInfo& method, std::vector<Boxed> arguments, Boxed result) {
        bus.Fire(SignalProxyAfter{
            {{&method, std::make_shared<const std::vector<Boxed>>(std::move(arguments))}, std::move(result)}});
    };
    call(rename, {Boxed(std::string("Ash"))}, {});
    EXPECT_EQ(Maker(), "Username = Ash; save; change_username {}; ");
    Sdk();

    // "rank" is a text, and AddParameters stops just for a bool that is false, so the event is
    // sent.
    const MethodInfo place{"DoPlacement", Analytics("place_object").SendIf("rank").Ignore(EAnalyst::Maker)};
    // The returned record supplies the parameters, but its own marks are not used: there is no
    // "score" event, and the maker's profile stays unchanged.
    call(place, {}, Boxed(SignalScore{1, "x"}));
    EXPECT_EQ(Sdk(), R"(place_object {"points":1,"rank":"x"}; )");
    EXPECT_EQ(Maker(), "");
}

} // namespace
