#pragma once

#include "world/interactable_view.h"

class IMatchModeService;

/// The lever that drives the train.
class TrainThrottleView final : public InteractableView {};

/// In the wave mode the player can aim at it.
class TrainView final : public ObjectView {
public:
    void Construct(IMatchModeService& matchMode) { matchMode_ = &matchMode; }
    TrainThrottleView* Throttle() const { return throttle_.Get(); }
    DERIVED_FIELDS(TrainView, ObjectView, (throttle_, Near()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<TrainThrottleView> throttle_;
    IMatchModeService* matchMode_ = nullptr;
};
