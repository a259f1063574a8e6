// People who have a word for whoever comes by, and things that are to be looked at and left.
#include "engine/scene/scenes.h"
#include "engine/signals/signal_bus.h"
#include "model/components/standard.h"
#include "model/game_ecs_systems.h"
#include "model/signals/prompts.h"
#include "model/systems/uid_generator.h"
#include "world/interactable_view.h"
#include "world/scene_views.h"

namespace {

class NeighbourView final : public ObjectView, public IUsedInItsOwnWay, public IInteractedListener {
public:
    std::string name, words, deed = "Talk";
    DERIVED_FIELDS(NeighbourView, ObjectView, (name, Required()), (words, Required()), deed)

    std::string Name() const override { return name; }
    std::string Deed() const override { return deed; }
    void OnInteracted(GameEntity&) override {
        if (std::exchange(speaks_, true)) return; // until the player has read it
        bus_->Fire(SignalShowDialogPopup{words, [self = Ref<NeighbourView>(*this)] {
                                             if (self) self->speaks_ = false;
                                         }});
    }

private:
    bool speaks_ = false;
    Needed<SignalBus> bus_{this};
};
REGISTER_COMPONENT(NeighbourView)

/// Also those who come later, when a mission shows them.
class ConfigureNeighboursOnLocationSystem final : public ASceneObjectsSystem {
protected:
    void InitializeLocation() override {
        for (NeighbourView* view : scenes_.FindAll<NeighbourView>(true)) {
            GameEntity& neighbour = game_.CreateEntity();
            neighbour.AddUid(UidGenerator::Next());
            neighbour.AddOwner(Location());
            neighbour.isCanBeInteracted(true);
            neighbour.isUsable(true);
            Link(neighbour, *view);
        }
    }

private:
    Scenes& scenes_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureNeighboursOnLocationSystem)

} // namespace
