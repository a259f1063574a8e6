// The first ride ends in the village, whatever the player does; the lever works once.
#pragma once

#include "train/locomotive_service.h"

class ActionContext;
class IQuestTooltipController;
class IVzAudio;
class ILocationService;
class ITravelService;
class ITutorialViewHolder;

/// The first ride ends in the village, whether the player holds the lever or not.
class TutorialLocomotiveTransitionStrategy final : public Implements<ILocomotiveTransitionStrategy> {
public:
    void Update(GameEntity& locomotive, GameEntity& throttle) override;

private:
    GameContext& game_ = Need();
    ILocationService& location_ = Need();
    ILocomotiveService& locomotive_ = Need();
    ITravelService& travelService_ = Need();
    bool hasLeft_ = false;
};

/// The lever is pulled once, the whistle blows, and the player looks back at those who run beside the train.
class TutorialLocomotiveThrottleUsableHandler final : public Implements<ILocomotiveThrottleUsableHandler> {
public:
    bool CanBeUsed(GameEntity&, GameEntity*) override { return true; }
    void PreHandleUseBegin(GameEntity&, GameEntity*) override {}
    void HandleUseBegin(GameEntity& entity, GameEntity* owner) override;
    void HandleUseExecute(GameEntity& entity, GameEntity* owner) override;
    void HandleUseComplete(GameEntity& entity, GameEntity* owner) override;
    void Reset(GameEntity& entity) override;

private:
    IQuestTooltipController* lesson_ = Need(); // who leaves early is taught no more
    GameContext& game_ = Need();
    ITutorialViewHolder& tutorialView_ = Need();
    IVzAudio& audio_ = Need();
    ActionContext& action_ = Need();
};
