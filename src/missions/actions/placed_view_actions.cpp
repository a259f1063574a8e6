// Loot, notes, weapons and blockages that a location has ready for a quest. They get their entities when the quest
// reaches them, and stay as scenery when it is over.
#include "items/game_object_factory.h"
#include "items/loot_views.h"
#include "missions/actions/scene_lookup.h"
#include "missions/steps/quest_nodes.h"
#include "model/records/blockage_vo.h"
#include "model/systems/uid_generator.h"
#include "places/blockages.h"
#include "places/notes.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_link.h"

namespace {

// --- adding entities ---

/// Loot needs a position, as it fades there when it is picked up.
void LinkLoot(LinkableView& view, GameEntity& loot, GameContext& game, ILinkedEntityRepository& linkedEntities) {
    // The place is copied from the view before the two are linked, so the entity is never linked
    // without a position.
    loot.AddPosition(view.GetTransform().Position());
    loot.AddRotation(view.GetTransform().Rotation());
    LinkSceneView(view, loot, game, linkedEntities);
}

// Makes a plain entity and sets it up by hand, whereas CreateWeaponFromViewPreSa gets its entity
// from the object factory.
struct CreateLootEntityPreSa final : APreStepAction {
    std::string itemName;
    EObjectType objectType{};
    DERIVED_FIELDS(CreateLootEntityPreSa, APreStepAction, (itemName, Required()), objectType)
    std::string TaskName() const override { return Format("Create loot {0}", objectType); }

    void Run(QuestEntity&, Scenes& scenes, GameContext& game, ILinkedEntityRepository& linkedEntities) {
        // The view is looked up only now, as an earlier action may have activated it.
        auto* view = FindNamed<InteractableView>(scenes, itemName);
        // The check by hash keeps a second run from giving the same view two entities. A missing
        // view does not fail the action here, since loot that is gone needs no entity.
        if (!view || linkedEntities.HasItem(view->Hash())) return; // picked up already, or it has its entity
        GameEntity& loot = game.CreateEntity();
        loot.AddUid(UidGenerator::Next());
        loot.AddObjectType(objectType);
        loot.isLoot(true);
        loot.isCanBeInteracted(true);
        loot.isNonSerializable(true);
        LinkLoot(*view, loot, game, linkedEntities);
    }
};
REGISTER_QUEST_NODE(CreateLootEntityPreSa)

struct CreateNotePreSa final : APreStepAction {
    std::string noteName;
    DERIVED_FIELDS(CreateNotePreSa, APreStepAction, (noteName, Required()))

    void Fill(TreeBuilder& tree, QuestEntity&, Scenes& scenes, GameContext& game,
              ILinkedEntityRepository& linkedEntities, ILocationViewHolder& location) {
        // Looked up at the start of the quest, so a wrong name is logged then and not only when
        // the step is reached.
        auto view = Prepare<NoteInQuestView>(scenes, noteName);
        // The uid of the location is also taken now, so the note belongs to the location that was
        // current when the tree was filled, even if the task runs much later.
        tree.Condition("CreateNotePreSa " + noteName,
                       [view, &game, &linkedEntities, place = location.Value()->LocationUid()] {
                           // Covers a view that was not found at the start as well as one that has
                           // been destroyed since.
                           if (!view) return false;
                           // A note that has its entity already counts as success, so running the
                           // task again does not create a second one.
                           if (view->LinkedEntity()) return true;
                           // Needed if the collider is off, as it is after DestroyNoteEntityPostSa
                           // has run on this view.
                           view->collider->Enabled(true);
                           LinkSceneView(*view, GameExtensions::CreateNote(game, place), game, linkedEntities);
                           return true;
                       });
    }
};
REGISTER_QUEST_NODE(CreateNotePreSa)

struct CreateWeaponFromViewPreSa final : APreStepAction {
    std::string viewName;
    EObjectType objectType{};
    DERIVED_FIELDS(CreateWeaponFromViewPreSa, APreStepAction, (viewName, Required()), objectType)
    std::string TaskName() const override { return "Create enemy"; }

    // The view is checked before the factory is called, so a failed action leaves no weapon entity
    // without a view.
    bool Run(QuestEntity&, Scenes& scenes, GameContext& game, ILinkedEntityRepository& linkedEntities,
             IWorldObjectFactory& objects) {
        auto* view = FindNamed<LinkableView>(scenes, viewName);
        if (!view) return false;
        // The factory supplies the entity; only the two flags and the place are added here.
        GameEntity& weapon = objects.Create(objectType, ObjectGroupType::Consumable);
        weapon.isCanBeInteracted(true);
        weapon.isNonSerializable(true);
        LinkLoot(*view, weapon, game, linkedEntities);
        return true;
    }
};
REGISTER_QUEST_NODE(CreateWeaponFromViewPreSa)

/// Shows a blockage of the location, which is hidden until then.
struct InitBlockageFromViewPreSa final : APreStepAction {
    std::string blockageName;
    BlockageVo blockageVo;
    DERIVED_FIELDS(InitBlockageFromViewPreSa, APreStepAction, (blockageName, Required()), blockageVo)

    void Fill(TreeBuilder& tree, QuestEntity&, Scenes& scenes, IBlockageFactory& factory) {
        // Has to come before the view is hidden, as FindNamed finds only active objects. The task
        // keeps the reference and needs no second lookup.
        auto view = Prepare<BlockageView>(scenes, blockageName);
        if (view) view->Show(false);
        // The view is hidden outside the task, when the tree is filled, and shown inside it, when
        // the step is reached.
        tree.Condition("InitBlockageFromViewPreSa", [this, view, &factory] {
            if (!view) return false;
            // The entity is created before the view is shown, so the player never meets a visible
            // blockage without one.
            factory.Create(blockageVo, *view).isNonSerializable(true);
            view->Show(true);
            return true;
        });
    }
};
REGISTER_QUEST_NODE(InitBlockageFromViewPreSa)

// --- removing entities ---

/// Destroys the entity of a view. The view remains, but no longer blocks the way.
template <class View>
class ADestroyEntityPostSa : public APostStepAction {
public:
    // Shared by the four actions below, which differ in the type of view and in the name of their
    // field. A missing view or a view without an entity is passed over quietly, as there is
    // nothing left to destroy.
    void Fill(TreeBuilder& tree, QuestEntity&, Scenes& scenes) {
        // The view is found when the tree is filled, but its entity is read only when the task
        // runs, because an earlier action of the quest may create it in between.
        tree.Once(std::string(Kind()), [view = Ref(FindNamed<View>(scenes, viewName))] {
            GameEntity* entity = view ? view->LinkedEntity() : nullptr;
            if (!entity) return;
            view->Unlink(); // so that the view remains when the entity is destroyed
            entity->isDestroyed(true);
            // Chosen at compile time by what the view type offers: a note view has a collider,
            // which is switched off; other views may have SetColliders instead. A type with
            // neither is only unlinked.
            if constexpr (requires { view->collider; }) view->collider->Enabled(false);
            if constexpr (requires { view->SetColliders(false); }) view->SetColliders(false);
        });
    }

protected:
    // Not declared as a field here, since each derived action gives it its own name in the data,
    // such as "noteName". They name APostStepAction as the base of their fields for the same
    // reason.
    std::string viewName;
};

// Fits the views used by CreateLootEntityPreSa and CreateWeaponFromViewPreSa, as both pass
// LinkLoot a LinkableView.
struct DestroyItemEntityPostSa final : ADestroyEntityPostSa<LinkableView> {
    DERIVED_FIELDS(DestroyItemEntityPostSa, APostStepAction, (viewName, Named("itemName"), Required()))
};
REGISTER_QUEST_NODE(DestroyItemEntityPostSa)

struct DestroyNoteEntityPostSa final : ADestroyEntityPostSa<NoteInQuestView> {
    DERIVED_FIELDS(DestroyNoteEntityPostSa, APostStepAction, (viewName, Named("noteName"), Required()))
};
REGISTER_QUEST_NODE(DestroyNoteEntityPostSa)

struct DestroyDropContainerEntityPostSa final : ADestroyEntityPostSa<DropContainerInQuestView> {
    DERIVED_FIELDS(DestroyDropContainerEntityPostSa, APostStepAction,
                   (viewName, Named("dropContainerName"), Required()))
};
REGISTER_QUEST_NODE(DestroyDropContainerEntityPostSa)

struct DestroyBlockageEntityPostSa final : ADestroyEntityPostSa<BlockageView> {
    // The counterpart of InitBlockageFromViewPreSa, with the same field name in the data. The view
    // stays visible, unlike before that action.
    DERIVED_FIELDS(DestroyBlockageEntityPostSa, APostStepAction, (viewName, Named("blockageName"), Required()))
};
REGISTER_QUEST_NODE(DestroyBlockageEntityPostSa)

} // namespace
