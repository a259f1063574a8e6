// Records the notes that the player has read in a location, and the mission boxes that they have opened.
#include "engine/ecs/reactive_system.h"
#include "items/loot_views.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "places/notes.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

namespace {

// Works in both directions between a thing and the list of its location: the list marks things
// already known, and a newly inspected thing is added to the list.
struct KnownThingsSystem final : AEachReactiveSystem<GameEntity> {
    // A new link may belong to a thing known from before. A new inspected flag may have to be
    // recorded.
    Trigger GetTrigger() const override { return GameMatcher::Link().Added() | GameMatcher::Inspected().Added(); }
    bool Filter(const GameEntity& entity) const override {
        return (entity.isNote() || entity.isDropContainer()) && entity.hasLink() && !entity.isDestroyed() &&
               game_.locationEntity();
    }
    void ExecuteOne(GameEntity& thing) override {
        auto* view = ViewOf<const Component>(&thing);
        if (!view || !IsOfMission(*view)) return; // other things may have the same name
        // The list is asked first, so a name is not recorded twice. Setting the flag may trigger
        // the system again, which then changes nothing.
        if (IsKnownHere(game_, *view)) thing.isInspected(true);
        else if (thing.isInspected()) Remember(view->GetObject().Name());
    }

    static bool IsOfMission(const Component& view) {
        return dynamic_cast<const NoteInQuestView*>(&view) || dynamic_cast<const DropContainerInQuestView*>(&view);
    }
    void Remember(const std::string& name) {
        // `Filter` has made sure that the location exists.
        GameEntity& place = *game_.locationEntity();
        auto known = place.hasKnownThings() ? place.knownThings() : std::vector<std::string>();
        known.push_back(name);
        place.ReplaceKnownThings(known);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(KnownThingsSystem)

} // namespace
