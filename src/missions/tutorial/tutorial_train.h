// The first trip always ends in the village, whatever the player does. The lever works only once.
#pragma once

#include "train/locomotive_service.h"

class ActionContext;
struct IQuestTooltipController;
struct IVzAudio;
struct ILocationService;
struct ITravelService;
class ITutorialViewHolder;

/// Takes the player to the village, without the map, as soon as the train has left the first location. If the player
/// dies on board, this happens when they are revived.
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

/// When the player pulls the lever, the whistle blows and the view turns to the enemies that run beside the train.
class TutorialLocomotiveThrottleUsableHandler final : public Implements<ILocomotiveThrottleUsableHandler> {
public:
    bool CanBeUsed(GameEntity&, GameEntity*) override { return true; }
    void PreHandleUseBegin(GameEntity&, GameEntity*) override {}
    void HandleUseBegin(GameEntity& entity, GameEntity* owner) override;
    void HandleUseExecute(GameEntity& entity, GameEntity* owner) override;
    void HandleUseComplete(GameEntity& entity, GameEntity* owner) override;
    void Reset(GameEntity& entity) override;

private:
    IQuestTooltipController* lesson_ = Need(); // the present hint; hidden if the player leaves early
    GameContext& game_ = Need();
    ITutorialViewHolder& tutorialView_ = Need();
    IVzAudio& audio_ = Need();
    ActionContext& action_ = Need();
};
