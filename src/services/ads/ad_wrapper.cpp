/*
 * Follows one type of ad through loading and showing. Requests go to the manager, and its events
 * come back through `OnChangeState`, but only after `Configure` has set the listener. Events of a
 * quiet load just update the flags and plan a retry, while the others also reach the request's
 * listener, the shared action and the signal bus. Managers may report within `Preload` or `Show`,
 * and listeners may start new requests, so the state is updated before such calls.
 */
#include "services/ads/ad_wrapper.h"

#include "engine/log/log.h"
#include "engine/scene/scene_object.h"
#include "engine/signals/declare_signals.h"

namespace {

std::string PlaceText(const AdRequest& request) { return request.Place ? ToText(*request.Place) : ""; }

// Bits that `RuleOf` combines. `Ends` clears the waiting and loaded flags, `Tells` calls
// `NotifyChangeState`, `Timed` adds the duration to the signal, and `LoadsNext` starts a quiet
// load if the manager preloads automatically.
enum : int { Ends = 1, Tells = 2, Timed = 4, LoadsNext = 8 };

/// The effects of an ad's state, and the function of the listener that is called.
struct Rule {
    int does = 0;
    void (IStateListener::*heard)() = nullptr;
};
// A state without `Tells`, such as `Clicked`, still fires the signal.
Rule RuleOf(EAdState state) {
    switch (state) {
    case EAdState::None: return {};
    case EAdState::Preload: return {Tells, &IStateListener::OnAdPreload};
    case EAdState::Fail:
    case EAdState::FailToPlay: return {Ends | LoadsNext}; // `OnFailed` calls the listener later
    case EAdState::Loaded: return {Ends | Tells | Timed, &IStateListener::OnAdLoaded};
    case EAdState::Open: return {Tells, &IStateListener::OnAdOpen};
    case EAdState::Close: return {Ends | Tells | Timed | LoadsNext, &IStateListener::OnAdClose};
    case EAdState::Complete: return {Ends | Tells | Timed, &IStateListener::OnAdComplete};
    case EAdState::Clicked: return {Ends};
    case EAdState::Forbidden: return {Ends | Tells | Timed, &IStateListener::OnAdForbidden};
    case EAdState::Expire: return {LoadsNext};
    }
    return {};
}

/// Binds the types of ads for the whole program.
struct AdWrapperInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        DeclareSignals<SignalAd>(container);
        container.Bind<IInterstitialWrapper, InterstitialWrapper>().AsSingle();
        container.Bind<IRewardVideoWrapper, RewardVideoWrapper>().AsSingle();
        container.Bind<IBannerWrapper, BannerWrapper>().AsSingle();
    }
};
REGISTER_COMPONENT(AdWrapperInstaller)

} // namespace

// The listener is set after the manager's own `Configure` and holds `this`, so the manager must
// not report once the wrapper is gone.
void AbstractAdWrapper::Configure() {
    manager_.Configure();
    manager_.ListenState([this](EAdState state, const std::string& error, const AdResponse& response) {
        OnChangeState(state, error, response);
    });
}

Subscription AbstractAdWrapper::SetChangeStateAction(ChangeStateAction action) {
    changeStateAction_ = std::make_shared<ChangeStateAction>(std::move(action));
    return Subscription([this, own = std::weak_ptr(changeStateAction_)] {
        // An old subscription must not remove a newer action. If A was replaced by B, ending A
        // finds its pointer expired. The comparison covers the case where a running
        // `NotifyChangeState` still keeps A alive.
        if (auto action = own.lock(); action && action == changeStateAction_) changeStateAction_ = nullptr;
    });
}

void AbstractAdWrapper::PreloadOnly() {
    if (!manager_.PreloadAutomatically()) InternalPreload({}, false);
}

// Records the request even if no new load starts. If a quiet load is running and `Preload` is
// called for "Hint", that load now belongs to "Hint", and its listener hears `Loaded`.
void AbstractAdWrapper::InternalPreload(const AdRequest& request, bool showImmediately) {
    Log::Info(
        "[AbstractAdWrapper] InternalPreload on place -> _isLoaded: {0}, _isWaitPreload: {1}, showImmediately: {2}",
        isLoaded_, waitsForPreload_, showImmediately);
    // A retry left pending would call this method with `false` later and so silence the listener
    // of the new request.
    nextTry_.End();
    request_ = request;
    showImmediately_ = showImmediately;
    if (isLoaded_ || waitsForPreload_) {
        Log::Info("[AbstractAdWrapper] InternalPreload on place {0}, _isLoaded and _isWaitPreload should be false",
                  PlaceText(request));
        return;
    }
    // Set before the call, because the manager may fail within `Preload` and the handler then has
    // to clear it.
    waitsForPreload_ = true;
    mark_ = clock_.UnscaledTime();
    manager_.Preload(AdRequest(request)); // a copy, because an event may start another request
}

void AbstractAdWrapper::Show(const AdRequest& request) {
    Log::Info("[AbstractAdWrapper] Show on place {0}, _isLoaded: {1}", PlaceText(request), isLoaded_);
    nextTry_.End();
    request_ = request;
    showImmediately_ = true;
    if (!isLoaded_) {
        Log::Info("[AbstractAdWrapper] Show on place {0}, _isLoaded should be true", PlaceText(request));
        return;
    }
    // Cleared before the call, because the manager may report `Complete` within `Show`. Clearing
    // afterwards would lose that mark.
    receivedCompleted_ = isLoaded_ = false;
    mark_ = clock_.UnscaledTime();
    manager_.Show(AdRequest(request));
}

void AbstractAdWrapper::OnChangeState(EAdState state, const std::string& error, const AdResponse& response) {
    // Relies on `None` being the first state and `Expire` the last. A state added after `Expire`
    // would throw here.
    if (state < EAdState::None || state > EAdState::Expire)
        throw std::out_of_range("[AbstractAdWrapper] Unknown state of an ad");
    Log::Info("[AbstractAdWrapper] OnChangeState {0}, _showImmediately: {1}", state, showImmediately_);
    Log::Info("[AbstractAdWrapper] {0}: {1}, error: {2}",
              showImmediately_ ? "HandleStateChangeImmediately" : "HandleStateChangeDelayedShow", state, error);
    if (showImmediately_) HandleStateChangeImmediately(state, error, response);
    else HandleStateChangeDelayedShow(state);
}

// Handles a quiet load: no listener is called and no signal is fired. Each state but `Preload`
// ends the waiting, and only `Fail` plans a retry.
void AbstractAdWrapper::HandleStateChangeDelayedShow(EAdState state) {
    if (state == EAdState::Preload) return;
    waitsForPreload_ = false;
    if (state == EAdState::Loaded) isLoaded_ = true;
    if (state != EAdState::Fail) return;
    isLoaded_ = false;
    // Tries again after a pause. A network without ads fails during the call, so immediate tries would never end.
    nextTry_ = timers_.After(
        10, [this] { InternalPreload(AdRequest(request_), false); }, TimeIn::Unscaled);
}

// Updates the flags first, then tells the request's listener, the shared action and the bus, in
// this order. Failures take the way through `OnFailed` instead.
void AbstractAdWrapper::HandleStateChangeImmediately(EAdState state, const std::string& error,
                                                     const AdResponse& response) {
    if (state == EAdState::None) return;
    auto [does, heard] = RuleOf(state);
    // The duration of a load counts from this event, not from the earlier call of
    // `InternalPreload`.
    if (state == EAdState::Preload) mark_ = clock_.UnscaledTime();
    if (does & Ends) waitsForPreload_ = isLoaded_ = false;
    // `Loaded` has `Ends` too, which has just cleared the flag, so it must be set after that line.
    if (state == EAdState::Loaded) isLoaded_ = true;
    // A network may report twice that a video was watched. The player is rewarded once.
    bool isSeen = receivedCompleted_ && (state == EAdState::Close || state == EAdState::Complete);
    // Set after `isSeen` was worked out, so the first `Complete` still calls `OnAdComplete`. A
    // following `Close` then skips only `OnAdClose`: the shared action and the signal still get
    // it.
    if (state == EAdState::Complete) receivedCompleted_ = true;

    // Copied, because a listener may request the next ad within the call.
    AdRequest request = request_;
    SignalAd signal{request.Place, manager_.GetAdType(), state, manager_.GetSdkType(), response, {}, {}, {}};
    if (state == EAdState::Fail || state == EAdState::FailToPlay) {
        signal.Error = error;
        OnFailed(signal);
    } else {
        if (does & Timed) signal.Duration = SecondsSinceMark();
        if (request.Listener && heard && !isSeen) ((*request.Listener).*heard)();
        if (does & Tells) NotifyChangeState(state, request);
        bus_.Fire(signal);
    }
    if (does & LoadsNext && manager_.PreloadAutomatically()) InternalPreload(AdRequest(request_), false);
}

void AbstractAdWrapper::OnFailed(const SignalAd& signal) {
    checks_.Add([&](std::function<void()> answered) {
        // Keeps its own copy of the request, because `request_` may belong to another one by the
        // time the check answers.
        auto tell = [this, answered, signal, request = request_](bool networkOrHttpError) {
            answered();
            // Captured values are constant in this lambda, so the answer is written to a copy.
            SignalAd failure = signal;
            failure.NetworkOrHttpError = networkOrHttpError;
            failure.Duration = SecondsSinceMark();
            if (request.Listener) {
                if (signal.State == EAdState::Fail) request.Listener->OnAdFail(networkOrHttpError);
                else request.Listener->OnAdFailToPlay(networkOrHttpError);
            }
            NotifyChangeState(signal.State, request);
            bus_.Fire(failure);
        };
        // The first function runs if there is a connection, so the network was not the cause. The
        // second runs if there is none.
        return checker_.Check([tell] { tell(false); }, [tell] { tell(true); });
    });
}

void AbstractAdWrapper::NotifyChangeState(EAdState state, const AdRequest& request) const {
    if (request.Listener) request.Listener->OnAdStateChanged(state, request);
    // The local pointer keeps the action alive if it is replaced or removed during its own call.
    if (auto action = changeStateAction_; action && *action) (*action)(state, request);
}
