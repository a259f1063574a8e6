// Asks players once for a review of the game.
#pragma once

#include "engine/container/service.h"
#include "engine/data/fields.h"
#include "engine/files/player_prefs.h"
#include "engine/streams/stream.h"
#include "model/signals/marks.h"

ENUM(ERequestReviewStatus, Success, ExternalError)
ENUM(ELaunchReviewStatus, Success, ExternalError)
ENUM(ERateUsState, Impression, Click, Close)

struct SignalOpenRateUsWindow {
    std::function<void()> RateUsCommand; // called if the player agrees
};

struct SignalRateUsState {
    ERateUsState State{};

    FIELDS(SignalRateUsState, State)
    static SignalMarks Marks() { return Analytics().Event("game.rate.us", EAnalyst::Sdk); }
};

struct IAppReviewService : Interface {
    virtual bool NeedAppReview() const = 0;
    /// `RequestReview` and `LaunchReview` do nothing until you subscribe to the returned stream.
    virtual Stream<ERequestReviewStatus> RequestReview() = 0;
    virtual Stream<ELaunchReviewStatus> LaunchReview() = 0;
    /// Call it when the player has been asked. They are never asked again.
    virtual void ReviewComplete() = 0;
};

/// The part that differs between platforms.
struct IAppReviewPlatformWrapper : Interface {
    virtual bool IsCanReviewApp() const = 0;
    virtual Stream<ERequestReviewStatus> RequestReview() = 0;
    virtual Stream<ELaunchReviewStatus> LaunchReview() = 0;
};

class AppReviewService final : public Implements<IAppReviewService> {
public:
    AppReviewService(IPlayerPrefsManager& prefsManager, IAppReviewPlatformWrapper& platform)
        : playerPrefs_(prefsManager), platform_(platform) {}
    bool NeedAppReview() const override;
    Stream<ERequestReviewStatus> RequestReview() override;
    Stream<ELaunchReviewStatus> LaunchReview() override;
    void ReviewComplete() override;

private:
    IPlayerPrefsManager& playerPrefs_;
    IAppReviewPlatformWrapper& platform_;
};

/// For platforms without a store.
class EmptyAppReviewWrapper final : public Implements<IAppReviewPlatformWrapper> {
public:
    bool IsCanReviewApp() const override { return false; }
    Stream<ERequestReviewStatus> RequestReview() override { return Always(ERequestReviewStatus::ExternalError); }
    Stream<ELaunchReviewStatus> LaunchReview() override { return Always(ELaunchReviewStatus::ExternalError); }

private:
    template <class T>
    static Stream<T> Always(T value) {
        return Stream<T>([value](auto callback) {
            callback(value);
            return Subscription();
        });
    }
};
