// Some containers must be searched before they open. The player keeps looking at them while a countdown runs.

#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/screen/hud_panels.h"

namespace {

class ShowInspectionSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    ShowInspectionSystem(GameContext& game, IInspectionController& inspection) : AReactiveSystemWithPool(game), inspection_(inspection) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Interacting().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.isInteracting() && entity.hasInspectionTime() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> containers) override {
        for (GameEntity* container : containers) inspection_.Show(container->uid().Value);
    }

private:
    IInspectionController& inspection_;
};
REGISTER_GAME_SYSTEM(ShowInspectionSystem)

/// A search that was broken off starts from the beginning the next time.
class CompleteInspectionSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    explicit CompleteInspectionSystem(GameContext& game) : AReactiveSystemWithPool(game) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Countdown().Removed(); }
    bool Filter(const GameEntity& entity) const override { return !entity.hasCountdown() && entity.hasInspectionTime() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> containers) override {
        for (GameEntity* container : containers) {
            container->isBeingInspected(false);
            if (container->isInspectionInterrupted()) container->isInspectionInterrupted(false);
            else container->isInspected(true);
        }
    }
};
REGISTER_GAME_SYSTEM(CompleteInspectionSystem)

class OpenContainerAfterInspectionSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    OpenContainerAfterInspectionSystem(GameContext& game, ActionContext& action) : AReactiveSystemWithPool(game), action_(action) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::BeingInspected().Removed(); }
    bool Filter(const GameEntity& entity) const override {
        return !entity.isBeingInspected() && entity.isInspected() && entity.isDropContainer() && !entity.isDestroyed();
    }
    void Execute(std::span<GameEntity* const> containers) override {
        for (GameEntity* container : containers) action_.CreateEntity().AddInteractedWithDropContainer(container->uid().Value);
    }

private:
    ActionContext& action_;
};
REGISTER_GAME_SYSTEM(OpenContainerAfterInspectionSystem)

} // namespace
