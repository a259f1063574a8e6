// What the player knows of a place when he comes back to it, among the things that missions have there.
#include "engine/ecs/reactive_system.h"
#include "items/loot_views.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "places/notes.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

namespace {

/// Papers that he has read, and boxes out of which he has taken something.
class KnownThingsSystem final : public AReactiveSystemWithPool<GameEntity> {
protected:
    Trigger GetTrigger() const override {
        return GameMatcher::Link().Added() | GameMatcher::Inspected().Added() | GameMatcher::Opened().Removed();
    }
    bool Filter(const GameEntity& entity) const override {
        return (entity.isNote() || entity.isDropContainer()) && entity.hasLink() && !entity.isDestroyed() &&
               game_.locationEntity();
    }
    void Execute(std::span<GameEntity* const> things) override {
        for (GameEntity* thing : things) {
            auto* view = ViewOf<const Component>(thing);
            if (!view) continue;
            if (IsKnownHere(game_, *view)) thing->isInspected(true);
            else if (GetsKnown(*thing, *view)) Remember(view->GetObject().Name());
        }
    }

private:
    bool GetsKnown(const GameEntity& thing, const Component& view) const {
        if (dynamic_cast<const NoteInQuestView*>(&view)) return thing.isInspected();
        auto* box = dynamic_cast<const DropContainerInQuestView*>(&view);
        return box && thing.isInspected() && !thing.isOpened() &&
               containerItem_.GetEntitiesWithInContainer(thing.uid()).Count() < std::ssize(box->items);
    }
    void Remember(const std::string& name) {
        GameEntity& place = *game_.locationEntity();
        auto known = place.hasKnownThings() ? place.knownThings() : std::vector<std::string>();
        known.push_back(name);
        place.ReplaceKnownThings(known);
    }

    GameContext& game_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
REGISTER_GAME_SYSTEM(KnownThingsSystem)

} // namespace
