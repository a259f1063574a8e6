/*
 * Drives the ads code from the network's events up to the decision that an ad is due, on simulated
 * time and with scripted connection answers. The fixtures append calls and signals to one shared
 * text, `heard`, and `Heard()` hands over what has gathered since the last call, so expectations
 * check order as well as content. A typical test requests an ad, advances time with `Wait`,
 * answers a pending connection check with `AnswerOnline` and then compares the text. Lower layers
 * are tested with a hand-driven network, and the services with an emulator that acts on timers.
 */
#include "engine/signals/windows.h"
#include "engine/store/fake_ads_sdk.h"
#include "model/signals/prompts.h"
#include "services/ads/ad_emulator.h"
#include "services/ads/ads_services.h"
#include "services/ads/mediation.h"
#include "services/services_harness.h"

namespace {

/// An ad network that the test controls.
struct Network final : IRewardVideoManager {
    void Configure() override {}
    bool PreloadAutomatically() const override { return automatic; }
    void ListenState(StateListener l) override { report = std::move(l); }
    ESdkType GetSdkType() const override { return ESdkType::Mediation; }
    EAdType GetAdType() const override { return EAdType::Video; }
    bool IsAdsForbidden() const override { return false; }
    void RequestAllow(const AdRequest&, std::function<void()> success) override { success(); }
    // Stays false even after a test reports Loaded. The wrapper still shows the ad, so it must go
    // by the reported states and not by this answer.
    bool IsLoaded(const AdRequest&) override { return false; }
    void Preload(const AdRequest&) override {
        preloads++;
        // Reports from inside the call, so the wrapper has to cope with a failure that arrives
        // before its own call to `Preload` has returned.
        if (failsAtOnce) report(EAdState::Fail, "", {});
    }
    // Reports nothing. Opening, completion and closing come from the test through `report`.
    void Show(const AdRequest&) override { shows++; }

    // Empty until `ListenState` is called; calling an empty `std::function` throws, so the wrapper
    // must be set up before a test reports a state.
    StateListener report;
    bool automatic = false, failsAtOnce = false;
    int preloads = 0, shows = 0;
};

// `active` tells whether the window covers the game, and `alerts` adds up over a whole test, so
// later expectations include earlier alerts.
struct LoadWindow final : ILoadController {
    bool IsActive() const override { return active; }
    void Show() override { active = true; }
    void Close() override { active = false; }
    void ShowAdAlert() override { alerts++; }
    bool active = false;
    int alerts = 0;
};

struct AdsTest : ServicesFixture {
    AdsTest() {
        Declare<SignalAd>();
        // Writes a signal as state, place, duration and error, leaving out what is absent. A
        // failure with all of them reads "Fail@Hint 1s 'no ads, 3' online; ".
        subscriptions += bus.Subscribe<SignalAd>([this](const SignalAd& ad) {
            heard += Format("{0}", ad.State);
            if (ad.AdPlace) heard += "@" + ad.AdPlace->Place;
            if (ad.Duration) heard += Format(" {0:F0}s", *ad.Duration);
            // `NetworkOrHttpError` is read without a check of its own, so a signal that carries an
            // error must carry this flag too.
            if (ad.Error) heard += Format(" '{0}' {1}", *ad.Error, *ad.NetworkOrHttpError ? "offline" : "online");
            heard += "; ";
        });
    }
    LogCapture log;
};

// --- one type of ad ---

struct AdWrapperTest : AdsTest {
    // Writes its calls in brackets and lower case, which tells "(open)", a direct call to the
    // requester, from "Open@Hint", the signal sent to everyone.
    struct Listener final : IStateListener {
        explicit Listener(std::string& h) : heard(h) {}
        void OnAdPreload() override { heard += "(preload) "; }
        void OnAdLoaded() override { heard += "(loaded) "; }
        void OnAdOpen() override { heard += "(open) "; }
        void OnAdComplete() override { heard += "(complete) "; }
        void OnAdClose() override { heard += "(close) "; }
        void OnAdForbidden() override { heard += "(forbidden) "; }
        void OnAdFail(bool offline) override { heard += offline ? "(fail offline) " : "(fail) "; }
        void OnAdFailToPlay(bool offline) override { heard += offline ? "(fail to play offline) " : "(fail to play) "; }
        std::string& heard;
    };
    AdWrapperTest() { wrapper.Configure(); }
    // Plays the network's part: passes a state to the wrapper and returns what that caused at
    // once. Effects that wait for time or for a connection answer appear in a later `Heard()`.
    std::string Report(EAdState state, const std::string& error = "") {
        network.report(state, error, {});
        return Heard();
    }
    /// Loads an ad and clears the record of events.
    void Load() {
        wrapper.Preload(request);
        network.report(EAdState::Loaded, "", {});
        Heard();
    }

    Network network;
    RewardVideoWrapper wrapper{network, bus, checker, clock, timers};
    // Optional so that a test can destroy the listener while the request that refers to it is
    // still in use.
    std::optional<Listener> listener{heard};
    // Must stay below `listener`, as it takes the address of the object inside it and members are
    // built in the order of their declaration.
    AdRequest request = AdRequest::Create("Hint", &*listener);
};

// Follows an ad through its states and pins down which of them reach the listener, which become
// signals and what the durations measure.
TEST_F(AdWrapperTest, ReportsAnAdFromLoadingToItsEnd) {
    wrapper.Preload(request);
    Wait(1);
    EXPECT_EQ(Report(EAdState::Preload), "(preload) Preload@Hint; ");
    Wait(2);
    // The 2 seconds run from the Preload state. The second that passed between the request and
    // that state is not included.
    EXPECT_EQ(Report(EAdState::Loaded), "(loaded) Loaded@Hint 2s; ");
    wrapper.Show(request);
    EXPECT_EQ(network.shows, 1);
    Wait(3);
    EXPECT_EQ(Report(EAdState::Open), "(open) Open@Hint; ");
    // The 3 seconds lie between `Show` and the opening, since Complete follows Open at the same
    // moment. The duration is therefore not counted from the opening.
    EXPECT_EQ(Report(EAdState::Complete), "(complete) Complete@Hint 3s; ");
    // The signal is still sent, but the listener hears no close after a completion. A listener may
    // thus take `OnAdClose` to mean that the ad was not watched to its end.
    EXPECT_EQ(Report(EAdState::Close), "Close@Hint 3s; ") << "a watched ad counts as closed early";
    EXPECT_EQ(Report(EAdState::Complete), "Complete@Hint 3s; ") << "the player is rewarded twice";
    wrapper.Show(request);
    // One loaded ad allows one showing; the count stays at 1 until another ad is loaded.
    EXPECT_EQ(network.shows, 1) << "an ad is shown twice";

    Load();
    wrapper.Show(request);
    // Without a preceding Complete the same state does reach the listener.
    EXPECT_EQ(Report(EAdState::Close), "(close) Close@Hint 0s; ");
    Load();
    // A click is sent as a signal alone, because the listener has no method for it.
    EXPECT_EQ(Report(EAdState::Clicked), "Clicked@Hint; ");
    EXPECT_EQ(Report(EAdState::Forbidden), "(forbidden) Forbidden@Hint 0s; ");
    // 11 is cast to the enumeration without being one of its states, and the wrapper answers with
    // an exception rather than ignoring it.
    EXPECT_THROW(Report(static_cast<EAdState>(11)), std::out_of_range);
}

TEST_F(AdWrapperTest, AFailureSaysWhetherTheInternetIsDown) {
    wrapper.Preload(request);
    // Nothing is heard yet: the failure is held back until the connection check tells whether the
    // internet is down.
    EXPECT_EQ(Report(EAdState::Fail, "no ads, 3"), "");
    Wait(1);
    AnswerOnline();
    EXPECT_EQ(Heard(), "(fail) Fail@Hint 1s 'no ads, 3' online; ");
    // A device that knows it is offline needs no request, so this failure is reported immediately,
    // without `AnswerOnline`.
    device.isOnline = false;
    EXPECT_EQ(Report(EAdState::FailToPlay), "(fail to play offline) FailToPlay@Hint 1s '' offline; ");
}

// Both the request's listener and the service's callback can end before the ad does, and a later
// state must not call either.
TEST_F(AdWrapperTest, ForgetsListenersThatHaveEnded) {
    Load();
    // The handle has to be kept, since the callback lasts no longer than it does. The order heard
    // below is listener, service, signal.
    auto states = wrapper.SetChangeStateAction([this](EAdState, const AdRequest&) { heard += "service "; });
    wrapper.Show(request);
    EXPECT_EQ(Report(EAdState::Open), "(open) service Open@Hint; ");
    listener.reset();
    {
        // Replaces the first callback although `states` still exists, and ends with this block.
        // That is why neither "service" nor "next" is heard at the completion.
        auto next = wrapper.SetChangeStateAction([this](EAdState, const AdRequest&) { heard += "next "; });
    }
    EXPECT_EQ(Report(EAdState::Complete), "Complete@Hint 0s; ");
}

TEST_F(AdWrapperTest, LoadsTheNextAdSilently) {
    // Makes the network one whose ads are to be loaded ahead, which starts the silent requests
    // after the ad expires.
    network.automatic = true;
    wrapper.Preload(request);
    EXPECT_EQ(Report(EAdState::Expire), "Expire@Hint; ");
    network.failsAtOnce = true;
    EXPECT_EQ(Report(EAdState::Fail), "") << "the failure of a silent request is reported";
    EXPECT_EQ(network.preloads, 1);
    Wait(9);
    EXPECT_EQ(network.preloads, 1) << "the next request comes too early";
    // 31 seconds have now passed, which fits requests at 10, 20 and 30. Each fails at once and
    // leads to the next, so the count is 1 + 3 = 4.
    Wait(22);
    EXPECT_EQ(network.preloads, 4);
    network.failsAtOnce = false;
    // A request by the game ends the silence: the next Loaded reaches the listener and the signal
    // again.
    wrapper.Preload(request);
    EXPECT_EQ(Report(EAdState::Loaded), "(loaded) Loaded@Hint 0s; ");
}

// --- sources of ads ---

struct EmulatorSettings final : IAdEmulatorSettings {
    EAdState AdState() const override { return state; }
    EAdType AdType() const override { return EAdType::Video; }
    // Loading takes 2 seconds of simulated time, hence the many `Wait(2)` calls below.
    float DelayTimeS() const override { return 2; }
    int LoadFailsInRow() const override { return fails; }
    bool PreloadAutomatically() const override { return false; }
    EAdState state = EAdState::Loaded;
    int fails = 0;
};

struct AdSourcesTest : AdsTest {
    // Stands in for the wrapper as listener to a source of ads. No separator follows the error, so
    // a text such as "FailToPlay No internet connection" has to be the last entry before
    // `Heard()`.
    std::function<void(EAdState, const std::string&, const AdResponse&)> Listen() {
        return [this](EAdState state, const std::string& error, const AdResponse&) {
            heard += NameOf(state) + " " + error;
        };
    }
};

TEST_F(AdSourcesTest, TheEmulatorFailsAsOftenAsItsTableSays) {
    EmulatorSettings settings;
    RewardVideoAdManagerEmulator emulator(settings, timers);
    emulator.ListenState(Listen());
    // Each turn waits for the full delay, so one load has ended before the next begins.
    auto loadThrice = [&] {
        for (int i = 0; i < 3; i++) {
            emulator.Preload({});
            Wait(2);
        }
        return Heard();
    };
    settings.fails = 2;
    // With two failures in a row set, the third load is the first to succeed.
    EXPECT_EQ(loadThrice(), "Preload Fail Preload Fail Preload Loaded ");
    EXPECT_TRUE(emulator.IsLoaded({}));
    emulator.Show({});
    // The emulated ad plays from start to end inside `Show`, so no time needs to pass.
    EXPECT_EQ(Heard(), "Open Complete Close ");
    // Showing uses up the loaded ad.
    EXPECT_FALSE(emulator.IsLoaded({}));
    settings.state = EAdState::Forbidden;
    // The third load ends with Fail although the failures in a row are used up: a set state other
    // than Loaded does not come out as a loaded ad.
    EXPECT_EQ(loadThrice(), "Preload Fail Preload Fail Preload Fail ");
}

// Takes the real manager through all its stages: library not started, started without an ad, ad
// ready, ad shown and used up.
TEST_F(AdSourcesTest, OnlyALoadedAdOfTheNetworkIsShown) {
    FakeAdsSdk sdk(timers);
    MediationInitializer initializer(sdk, checker, timers, device);
    EmptyMediationConsentDialog consent;
    MediationRewardVideoManager manager(sdk, initializer, consent, checker);
    manager.ListenState(Listen());
    manager.Configure();
    // The second call must not subscribe again, or each event expected further down would be heard
    // twice.
    manager.Configure();
    // The library has not started, so this fails at once without a connection check.
    manager.Show({});
    EXPECT_EQ(Heard(), "FailToPlay No internet connection");
    initializer.InitializeSdk();
    // The first check fails and is repeated after a pause, so the library starts on the second
    // answer.
    AnswerOnline(false);
    Wait(2);
    AnswerOnline();
    EXPECT_TRUE(sdk.started);

    manager.Preload({});
    // No ad is ready right after the start. `Preload` merely looks, and the library needs time to
    // load one by itself.
    EXPECT_EQ(Heard(), "Fail ");
    Wait(2);
    EXPECT_TRUE(manager.IsLoaded({}));
    // `IsLoaded` produced both states; the ad became ready during the wait without any report.
    EXPECT_EQ(Heard(), "Preload Loaded ");
    manager.Show({});
    AnswerOnline();
    Wait(1);
    // The first Close belongs to the reward event and the second to the library's own closing
    // event.
    EXPECT_EQ(Heard(), "Open Complete Close Close ");
    manager.Show({});
    AnswerOnline();
    Wait(1);
    // The used-up ad is not replaced yet. The library's message and its code 1 are joined by a
    // comma.
    EXPECT_EQ(Heard(), "Fail No ad is loaded, 1");
}

TEST_F(AdSourcesTest, EmulatedAdsNeedNoInternet) {
    FakeAdsSdk sdk(timers);
    Device desktop{{.platform = EPlatform::LinuxPlayer}};
    // The checker needs the desktop device as well, since the fixture's one looks at another
    // device.
    NetworkConnectionChecker ofDesktop(http, desktop, addresses);
    MediationInitializer initializer(sdk, ofDesktop, timers, desktop);
    initializer.InitializeSdk();
    // Long enough for a repeated check to show up, if one had been started.
    Wait(5);
    EXPECT_TRUE(http.requests.empty());
}

TEST_F(AdSourcesTest, EuropeansAreAskedForConsentOnce) {
    FakeAdsSdk sdk(timers);
    Declare<SignalDisplayConsent>();
    // No window system listens in this test, so opening the consent window must be allowed to go
    // unheard.
    subscriptions += bus.Declare<SignalOpenWindow>({.id = EWindowLayer::Local, .subscriberNeeded = false});
    SignalDisplayConsent asked;
    // Keeps a copy of the signal with its two callbacks, so the test can press the dialog's
    // buttons later.
    subscriptions += bus.Subscribe<SignalDisplayConsent>([&](const SignalDisplayConsent& signal) { asked = signal; });
    MediationConsentDialog consent(prefs, bus, sdk);
    auto request = [&] { consent.RequestAllow([this] { heard += "yes"; }, [this] { heard += "no"; }); };
    // Until `InEu(1)` is called, no consent is required.
    EXPECT_FALSE(consent.IsRequired());
    consent.InEu(1);
    EXPECT_TRUE(consent.IsRequired());
    request();
    asked.Refuse();
    // A refusal is remembered as an answer but leaves consent required, so the player can be asked
    // again.
    EXPECT_TRUE(consent.IsRequired() && consent.ConsentDisplayed());
    request();
    asked.Accept();
    EXPECT_EQ(Heard(), "noyes");
    EXPECT_FALSE(consent.IsRequired());
    EXPECT_TRUE(sdk.Privacy().gdprConsent);
}

// --- the game's services ---

/// Behaves like the emulator, but its ads need the internet.
template <class Kind>
struct OverTheNet final : Extends<AdManagerEmulator, Kind> {
    using Extends<AdManagerEmulator, Kind>::Extends;
    // Reporting a network as the source makes the service check the connection first. The plain
    // emulator skips that, as a later test shows.
    ESdkType GetSdkType() const override { return ESdkType::Mediation; }
};

struct AdsServiceTest : AdsTest {
    EmulatorSettings settings;
    OverTheNet<IRewardVideoManager> emulator{settings, timers};
    RewardVideoWrapper wrapper{emulator, bus, checker, clock, timers};
    LoadWindow window;
    // The last argument is the time limit in seconds; tests wait slightly under or over 20 to
    // probe it.
    RewardVideoService service{wrapper, window, checker, timers, 20};
    AdsServiceTest() {
        wrapper.Configure();
        service.Initialize();
    }
};

TEST_F(AdsServiceTest, LoadsAnAdBehindItsWindowAndShowsIt) {
    service.Show(AdRequest::Create("Hint"));
    EXPECT_TRUE(window.active);
    AnswerOnline();
    Wait(1.9f);
    EXPECT_TRUE(window.active);
    Wait(0.1f);
    EXPECT_FALSE(window.active);
    EXPECT_EQ(window.alerts, 0);
    // Loaded comes last because the service is told of it before its signal is sent, and the
    // service shows the ad right then. Open, Complete and Close are thus sent while Loaded is
    // still being handled.
    EXPECT_EQ(Heard(), "Preload@Hint; Open@Hint; Complete@Hint 0s; Close@Hint 0s; Loaded@Hint 2s; ");
    // Longer than the limit of 20 seconds, so a limit that survived the opening would raise an
    // alert.
    Wait(30);
    EXPECT_EQ(window.alerts, 0) << "the time limit continues after the ad";
}

TEST_F(AdsServiceTest, EachFailureShowsOneAlert) {
    device.isOnline = false;
    // The device knows that it is offline, so the window closes and the alert appears within this
    // call.
    service.Show({});
    EXPECT_FALSE(window.active);
    EXPECT_EQ(window.alerts, 1);

    device.isOnline = true;
    EXPECT_TRUE(service.Exist());
    settings.state = EAdState::Fail;
    EXPECT_FALSE(service.Exist());
    service.Show({});
    AnswerOnline();
    Wait(2);
    // The first answer was for the service's check before loading; this one is for the check that
    // follows the failed load.
    AnswerOnline();
    EXPECT_FALSE(window.active);
    EXPECT_EQ(window.alerts, 2);

    service.Show({});
    Wait(15);
    service.Show({}); // ends the time limit of the first ad
    // 34 seconds after the first request but only 19 after the second. The window is still open,
    // so the limit started anew.
    Wait(19);
    EXPECT_TRUE(window.active);
    // Brings the second request to 20.1 seconds. Its connection check was never answered, so the
    // limit alone ends it, with one alert for both requests.
    Wait(1.1f);
    EXPECT_FALSE(window.active);
    EXPECT_EQ(window.alerts, 3);
}

TEST_F(AdsServiceTest, AnAdThatNeverOpensDoesNotCoverTheGameForever) {
    Network network;
    RewardVideoWrapper silent{network, bus, checker, clock, timers};
    RewardVideoService videos{silent, window, checker, timers, 20};
    silent.Configure();
    videos.Initialize();
    videos.Show({});
    AnswerOnline();
    // The service reacts by showing the ad, but this network never reports an opening. Being
    // loaded or shown does not stop the time limit.
    network.report(EAdState::Loaded, "", {});
    EXPECT_EQ(network.shows, 1);
    Wait(20.1f);
    EXPECT_FALSE(window.active);
    EXPECT_EQ(window.alerts, 1);
}

TEST_F(AdsServiceTest, AFailedAdThatNobodyRequestedIsNotReported) {
    OverTheNet<IInterstitialManager> breaks{settings, timers};
    InterstitialWrapper breakWrapper{breaks, bus, checker, clock, timers};
    // Uses the same load window as the fixture, so `alerts` would reveal a message from this
    // service too.
    InterstitialService between{breakWrapper, window, checker, timers, 10};
    device.isOnline = false;
    between.Show(AdRequest::Create("AfterClose"));
    EXPECT_FALSE(window.active);
    EXPECT_EQ(window.alerts, 0);
}

TEST_F(AdsServiceTest, AdsPlayedByTheGameItselfNeedNoInternet) {
    // The emulator without the `OverTheNet` layer, so the ad loads and completes while the device
    // is offline.
    RewardVideoAdManagerEmulator played{settings, timers};
    RewardVideoWrapper videos{played, bus, checker, clock, timers};
    RewardVideoService offline{videos, window, checker, timers, 20};
    videos.Configure();
    offline.Initialize();
    device.isOnline = false;
    offline.Show(AdRequest::Create("Hint"));
    Wait(2);
    EXPECT_EQ(window.alerts, 0);
    EXPECT_NE(Heard().find("Complete@Hint"), std::string::npos);
}

TEST_F(AdsServiceTest, AnAdIsCancelledWhenItsSceneEnds) {
    service.Show({});
    // Comes before the connection answer, so the pending check and the time limit are both still
    // open when the service ends.
    service.Dispose();
    AnswerOnline();
    Wait(30);
    EXPECT_EQ(window.alerts, 0);
    EXPECT_EQ(Heard(), "");
}

// --- when an ad is due ---

struct ShowSettings final : IShowAdsSettingsBase {
    int ShowInterstitialWhenInventoryOpenedTimes() const override { return 2; }
    int ShowInterstitialWhenCraftOpenedTimes() const override { return 0; }
    int ShowInterstitialAfterCloseTimes() const override { return 3; }
};

// Traces the counter with a limit of 3: which closings count, when an ad appears and when the
// count starts again.
TEST_F(AdsTest, OnlyNonPayingPlayersSeeAnAdAfterEveryThirdWindow) {
    struct Interstitials final : IInterstitialService {
        bool Exist() const override { return exist; }
        bool IsLoaded(const AdRequest&) override { return true; }
        void Preload(const AdRequest&) override {}
        void Show(const AdRequest& request) override { shown += request.Place->Place + " "; }
        bool exist = true;
        std::string shown;
    } interstitials;
    ShowSettings settings;
    RevenueTargetingHolder player(prefs);
    InterstitialAdUIResolver resolver(settings, player, interstitials);
    // Closes `times` windows as a player of the given type and returns the ads shown in that call,
    // clearing the record for the next one.
    auto close = [&](ERevenueTargetingType type, int times) {
        player.SetPlayerType(type);
        while (times-- > 0) resolver.TryDisplayAdAfterClosed();
        return std::exchange(interstitials.shown, {});
    };
    EXPECT_EQ(close(ERevenueTargetingType::NonPaying, 2), "");
    EXPECT_EQ(close(ERevenueTargetingType::Paying, 9), "");
    // The third counted closing: 2 before and 1 now. The nine by a paying player in between added
    // nothing.
    EXPECT_EQ(close(ERevenueTargetingType::NonPaying, 1), "AfterClose ");
    // Three more are needed, so the count restarted after the ad.
    EXPECT_EQ(close(ERevenueTargetingType::NonPaying, 3), "AfterClose ");
    interstitials.exist = false;
    EXPECT_EQ(close(ERevenueTargetingType::NonPaying, 3), "");
}

TEST_F(AdsTest, OpenedWindowsAreCountedAcrossSessions) {
    ShowSettings settings;
    std::string answers;
    // Each turn builds a new resolver, as a new session would, so the count can survive only in
    // the player's preferences.
    for (int i = 0; i < 4; i++)
        answers += AdGameResolver(prefs, settings).ResolveDisplayAdWhenInventoryOpened() ? '+' : '-';
    EXPECT_EQ(answers, "-+-+");
    // The threshold for crafting is 0, so the first opening is enough.
    EXPECT_TRUE(AdGameResolver(prefs, settings).ResolveDisplayAdWhenCraftOpened());
}

TEST(AdBattleResolverTest, JoinsTheActiveConditionsInTheirOrder) {
    struct Condition final : IAdBattleCondition {
        Condition(int i, ::LogicOperator o, bool v, bool a = true) : index(i), join(o), value(v), active(a) {}
        int Index() const override { return index; }
        ::LogicOperator LogicOperator() const override { return join; }
        bool Activated() const override { return active; }
        bool Resolve() const override { return value; }
        int index;
        ::LogicOperator join;
        bool value, active;
    };
    // The conditions are taken by value and stay in place during the call, which keeps the
    // pointers in `list` valid.
    auto resolve = [](std::vector<Condition> conditions) {
        std::vector<IAdBattleCondition*> list;
        for (auto& condition : conditions) list.push_back(&condition);
        return AdBattleResolver().ResolveDisplayAd(list);
    };
    using enum LogicOperator;
    EXPECT_TRUE(resolve({}));
    // Index 1 comes first although it is listed second: true Or false is true.
    EXPECT_TRUE(resolve({{2, Or, false}, {1, And, true}}));
    // True And false is false. In the order of the list, false Or true would have given true.
    EXPECT_FALSE(resolve({{2, And, false}, {1, Or, true}}));
    EXPECT_TRUE(resolve({{2, And, false, false}, {1, Or, true}})) << "an inactive condition counts";
    // False Or true is true; joined in the order of the list it would be true And false.
    EXPECT_TRUE(resolve({{2, Or, true}, {1, And, false}}));
}

TEST(AdPlaceTest, HasOneOrTwoNames) {
    // A dot splits the name into a key and its value, while a name without one stays a plain
    // string. More than two parts are rejected.
    EXPECT_EQ(AdPlace{"Hint.NoTool"}.GetEvent().Dump(), R"({"Hint":"NoTool"})");
    EXPECT_EQ(AdPlace{"AfterClose"}.GetEvent(), Json("AfterClose"));
    EXPECT_THROW(AdPlace{"a.b.c"}.GetEvent(), std::invalid_argument);
}

} // namespace
