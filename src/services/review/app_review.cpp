/*
 * Decides whether the player may still be asked for a review and carries the question out through
 * the wrapper that the installer picked for the device. The service adds logging and a saved mark;
 * the wrapper prepares the request, opens the game's window by a signal and reacts in OnRateUs if
 * the player agrees. The work of a stream starts on subscription, and RequestReview should come
 * before LaunchReview, because the wrapper for newer Android versions prepares the store's dialog
 * there.
 */
#include "services/review/app_review.h"

#include "engine/device/device_kind.h"
#include "engine/log/log.h"
#include "engine/scene/scene_object.h"
#include "services/review/platform_wrappers.h"

static constexpr const char* REVIEW_COMPLETED = "AppReview.Completed";

bool AppReviewService::NeedAppReview() const {
    // Only the presence of the key counts; its value is not read.
    return !playerPrefs_.HasKey(REVIEW_COMPLETED) && platform_.IsCanReviewApp();
}

Stream<ERequestReviewStatus> AppReviewService::RequestReview() {
    return platform_.RequestReview().Map([](ERequestReviewStatus status) {
        Log::Info("[AppReviewService] RequestReview: {0}", status);
        return status;
    });
}

Stream<ELaunchReviewStatus> AppReviewService::LaunchReview() {
    return platform_.LaunchReview().Map([](ELaunchReviewStatus status) {
        Log::Info("[AppReviewService] LaunchReview: {0}", status);
        return status;
    });
}

void AppReviewService::ReviewComplete() {
    playerPrefs_.SetValue(REVIEW_COMPLETED, 1);
    // Saved at once, so that the mark does not wait for some later save.
    playerPrefs_.Save();
}

// --- platforms ---

Stream<ERequestReviewStatus> AOpenUrlReviewWrapper::RequestReview() {
    return Stream<ERequestReviewStatus>([](auto callback) {
        // Nothing has to be prepared here, so the answer comes during the subscription and there
        // is nothing to cancel.
        callback(ERequestReviewStatus::Success);
        return Subscription();
    });
}

Stream<ELaunchReviewStatus> AOpenUrlReviewWrapper::LaunchReview() {
    return Stream<ELaunchReviewStatus>([this](auto callback) {
        // The command keeps a pointer to this wrapper, so it must not be called after the wrapper
        // is gone. The Success below means that the window was requested, not that the player
        // agreed.
        bus_.Fire(SignalOpenRateUsWindow{[this] { OnRateUs(); }});
        callback(ELaunchReviewStatus::Success);
        return Subscription();
    });
}

void EditorAppReviewWrapper::OnRateUs() { Log::Info("[EditorAppReviewWrapper] Open market url"); }

Stream<ERequestReviewStatus> GoogleAppReviewSDKGEqual21Wrapper::RequestReview() {
    return Stream<ERequestReviewStatus>([this](auto callback) {
        // Reset for each subscription, so a new request allows one more launch.
        isPrepared_ = isLaunched_ = false;
        // Always a success: the game asks the player even after an error.
        auto finish = [this, callback] {
            timeout_.End();
            request_.End();
            callback(ERequestReviewStatus::Success);
        };
        // Set before Prepare, so that finish can end the timer even if the SDK answers at once.
        // Whichever comes first, the answer or the 8 seconds, ends the other, and the subscriber
        // hears one status.
        timeout_ = timers_.After(8, finish, TimeIn::Unscaled);
        Log::Info("[GoogleAppReviewSDKGEqual21Wrapper] RequestReview");
        request_ = sdk_.Prepare([this, finish](int error) {
            Log::Info("[GoogleAppReviewSDKGEqual21Wrapper] OnRequestReviewFlow: {0}", error);
            // After a timeout the request has ended and this stays false, so OnRateUs opens the
            // store page instead.
            isPrepared_ = error == 0;
            finish();
        });
        return Subscription([this] {
            timeout_.End();
            request_.End();
        });
    });
}

void GoogleAppReviewSDKGEqual21Wrapper::OnRateUs() {
    Log::Info("[GoogleAppReviewSDKGEqual21Wrapper] OnRateUs, prepared: {0}", isPrepared_);
    if (!isPrepared_) return device_.OpenUrl(addresses_.GOOGLE_PLAY);
    // A second press after a launch does nothing, even if the launch failed and opened the page.
    if (std::exchange(isLaunched_, true)) return;
    launch_ = sdk_.Launch([this](int error) {
        Log::Info("[GoogleAppReviewSDKGEqual21Wrapper] OnLaunchReviewFlow: {0}", error);
        if (error) device_.OpenUrl(addresses_.GOOGLE_PLAY);
    });
}

// --- installer ---

namespace {

struct AppReviewInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        container.BindFromSubstitute<IAppReviewService, AppReviewService>().AsSingle();
        // The editor is checked first, so it gets its own wrapper whatever platform it imitates.
        // On Android, level 20 takes the wrapper that opens the page and level 21 the one with the
        // SDK.
        if (PlatformUtils::IsEditor(*device_)) Bind<EditorAppReviewWrapper>(container);
        else if (PlatformUtils::IsIPhone(*device_)) Bind<IosAppReviewWrapper>(container);
        else if (!PlatformUtils::IsAndroid(*device_)) Bind<EmptyAppReviewWrapper>(container);
        else if (device_->Info().androidApiLevel < 21) Bind<GoogleAppReviewSDKLess21Wrapper>(container);
        else Bind<GoogleAppReviewSDKGEqual21Wrapper>(container);
    }

    template <class T>
    static void Bind(Container& container) {
        container.BindFromSubstitute<IAppReviewPlatformWrapper, T>().AsSingle();
    }

    Needed<IDevice> device_{this};
};
REGISTER_COMPONENT(AppReviewInstaller)

} // namespace
