// Characters who say something when the player talks to them, and things that are only there to be looked at.
#include "engine/animation/animator.h"
#include "engine/engine.h"
#include "engine/render/hangs_on.h"
#include "engine/signals/signal_bus.h"
#include "engine/tween/scene_tweens.h"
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
        if (std::exchange(speaks_, true)) return; // the player is still reading the words
        FacePlayer();
        auto fallSilent = [self = Ref<NeighbourView>(*this)] {
            if (!self) return;
            self->speaks_ = false;
            if (self->rest_) self->Turn(*self->rest_);
        };
        bus_->Fire(SignalShowDialogPopup{words, fallSilent, fallSilent});
    }

private:
    /// Characters turn to the player before they speak. Things do not move.
    void FacePlayer() {
        const GameEntity* player = game_->playerEntity();
        if (!GetObject().Get<Animator>() || GetObject().Get<HangsOn>() || !player || !player->hasTransform()) return;
        Vector3 way = player->transform()->Position() - GetTransform().Position();
        if (!rest_) rest_ = GetTransform().Rotation();
        Turn(Quaternion::Euler(0, std::atan2(way.x, way.z) * Rad2Deg, 0));
    }
    void Turn(const Quaternion& goal) {
        constexpr float Seconds = 0.4f;
        GetEngine().tweens.KillAll(GetTransform());
        RotateTo(GetTransform(), goal, Seconds);
    }

    std::optional<Quaternion> rest_; // the rotation when nobody talks to the character
    Needed<GameContext> game_{this};
    bool speaks_ = false;
    Needed<SignalBus> bus_{this};
};
REGISTER_COMPONENT(NeighbourView)

/// Includes neighbours that a mission shows later.
struct ConfigureNeighboursOnLocationSystem final : ASceneObjectsSystem {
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

    Scenes& scenes_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureNeighboursOnLocationSystem)

} // namespace
