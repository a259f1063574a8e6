// Missions from their start to the last reward.

#include "building/construction_place_utils.h"
#include "building/constructions_service.h"
#include "crafting/craft_services.h"
#include "engine/animation/animator.h"
#include "engine/scene/camera.h"
#include "engine/signals/windows.h"
#include "engine/tree/behaviour_tree.h"
#include "environment/hour.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/loot_views.h"
#include "missions/mission_entities.h"
#include "missions/mission_localizer.h"
#include "missions/mission_service.h"
#include "missions/steps/entities_of_interest.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/marker.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_completed.h"
#include "model/mission_trigger.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "model/records/enemy_spawn_point.h"
#include "model/records/enemy_type.h"
#include "model/records/mission_id.h"
#include "model/records/object_type.h"
#include "model/restorable_action.h"
#include "model/tables/tables.h"
#include "places/location_service.h"
#include "places/marked_places.h"
#include "places/mission_trigger.h"
#include "places/notes.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "train/locomotive_service.h"
#include "ui/crafting/station_views.h"
#include "ui/hud/hint.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/markers.h"
#include "ui/hud/message_panels.h"
#include "ui/items/loot_windows.h"
#include "ui/missions/diary.h"
#include "ui/missions/mission_news.h"
#include "ui/missions/quest_hud.h"
#include "ui/places/obstacles.h"
#include "ui/train/map_window.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"

// Declared ahead of the unnamed namespace, because a declaration inside it would name a different
// class that belongs to this file alone.
class MapWindow;

namespace {

// Lets scenarios play missions as a player meets them: go to a named object, use it, listen, then
// compare the banner and the markers. The names of scene objects, such as "1.1.4 Garbage_note",
// tie a scenario to its location, so renaming an object there makes PlaceOf fail here. The derived
// fixtures choose other missions and locations by overriding SubstituteResources and add a few
// helpers of their own.
class MissionScenario : public PlayTest {
protected:
    void SubstituteResources() override {
        // Chooses the missions and the location with which the game starts. An override replaces
        // all of this unless it calls the base method, so it has to choose the missions and call
        // StartUndisturbed itself.
        PlayMissions("BaseGameLoop/Quest/WaitingStory_MissionGraphBase");
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(
            std::make_shared<Mock::LocationSceneBase>("FishermanVillage"));
    }
    static Contexts& World() { return Contexts::sharedInstance(); }
    Vector3 PlaceOf(const std::string& object) {
        SceneObject* found = InScenes().FindObject(object);
        // Ends the scenario with the name of the object before the null pointer is used. Objects
        // that appear only later must therefore be awaited before anyone asks for their place.
        if (!found) Fail("There is no " + object);
        return found->GetTransform().Position();
    }
    /// Moves the player to the object and removes all enemies.
    void GoTo(const std::string& object, const Vector3& offset = {}) {
        // The offset puts the player beside a solid thing and at a fitting height. Without one the
        // player stands exactly on the object, which is what triggers and places to be reached
        // need.
        SetPlayerPosition(PlaceOf(object) + offset);
        DestroyZombies();
    }
    /// Restarts the game. The mission must continue and mark that object.
    void ComeBack(const std::string& marked) {
        Step step(*this, Format("ComeBack({0})", marked));
        // The game is stored first, since a restart brings back only what was saved. The marker at
        // the end shows that the mission has resumed at the right step, so callers can go straight
        // on with it.
        GameStored();
        Restart();
        LoadAfterLocationBinding();
        IsMarked(marked);
    }
    /// Completes these missions, so that the story continues with the next one.
    void StoryIsToldUpTo(std::initializer_list<EMissionId> missions) {
        // Adds the records of completion directly, without playing a quest. They count in
        // IsCompleted later: with three of them, finishing one more mission gives 4. The next
        // mission begins by itself some frames afterwards, which is why callers listen or wait
        // next.
        for (EMissionId mission : missions)
            MissionExtensions::CreateCompletedMission(World().missionCompleted(), mission);
    }
    /// With `tapsTwice`, the second tap must neither skip the next words nor use the object in focus.
    void Listen(const std::string& picture, bool tapsTwice = false) {
        // Handles one set of words. Where the player speaks twice in a row, the caller needs two
        // calls. The view can be active before its continue button exists, so the active view
        // alone does not prove that anybody speaks.
        AssertUiViewActive<QuestMonologueView>();
        WaitUntil([&] { return Speaks(); }, 10, "the first words"); // the name of the mission is shown first
        Pause(0.5f);
        Picture(picture);
        constexpr auto Continue = "[QuestMonologueView] - ButtonContinue";
        if (tapsTwice) PressTwice(Continue);
        else Press(Continue);
    }
    bool Speaks() { return InScenes().FindObject("[QuestMonologueView] - ButtonContinue"); }
    /// Sets the mission aside in the diary and takes it up again. If `meanwhile` completes the step, no marker is
    /// expected afterwards.
    void StopAndGoOn(EMissionId mission, const std::function<void()>& meanwhile = nullptr) {
        Step step(*this, "StopAndGoOn");
        // The first pass stops the mission and the second activates it again. The diary is opened
        // anew each time, and the button that is pressed depends on the pass.
        for (bool runs : {false, true}) {
            Press("[InteractView] - ButtonDiary");
            auto& page = AssertUiViewActive<SideDiaryView>();
            Press(page.GetMissionById(mission)->button->GetObject());
            Press((runs ? page.buttonActivateMission : page.buttonStopMission)->GetObject());
            Press("[CloseView] Button - Close");
            Pause(1);
            EXPECT_EQ(Missions().IsMissionRunning(mission), runs);
            // Without `meanwhile`, markers must be gone after the first pass and back after the
            // second. With it, none is expected in either pass, because the step was completed
            // while the mission was set aside.
            EXPECT_EQ(World().marker().GetGroup(MarkerMatcher::InQuest()).Count() > 0, runs && !meanwhile);
            if (!runs && meanwhile) meanwhile();
        }
    }
    // Adds up the stacks of one type in the inventory container alone. What lies in a chest or
    // still waits in the inbox does not count.
    int Carried(EObjectType type) {
        Uid inventory = World().container().inventoryEntity()->uid();
        int count = 0;
        for (ContainerItemEntity* item : World().containerItem().GetEntitiesWithInContainer(inventory))
            if (item->objectType() == type) count += item->count();
        return count;
    }
    void Use(const Vector3& thing, const std::string& picture) {
        // Turns the view to a point instead of pressing on the object, then waits two seconds,
        // because Interact acts on whatever is in focus by then. The caller must have brought the
        // player within reach. Where the position of an object lies at its foot, callers add some
        // height to the point.
        World().action().ReplaceLookTo({}, thing, {});
        Pause(2);
        Picture(picture + "_before");
        Interact();
        Pause(1);
    }
    void Read(const Vector3& note, const std::string& picture) {
        // Ends with the note closed, not merely opened. This matters on boards, where the mission
        // begins only at that moment.
        Use(note, picture);
        Picture(picture);
        Press("[NoteView] - ButtonClose");
    }
    void Search(const std::string& box, const std::string& picture) {
        // The box must be unlocked and the player must stand at it, or the wait for the button
        // fails and names the box. Everything is taken; scenarios that want to leave something
        // inside call Use and handle the window themselves.
        Use(PlaceOf(box), picture);
        WaitUntil([&] { return InScenes().FindObject("[DropContainer] Button - TakeAll"); }, 5,
                  "the contents of " + box);
        Picture(picture);
        Press("[DropContainer] Button - TakeAll");
        Press("[CloseView] Button - Close");
    }
    /// Returns the missions that can be begun and show a marker.
    static std::set<EMissionId> Offered() {
        std::set<EMissionId> offered;
        // Follows each trigger to its marker by uid and keeps the mission only if that marker is
        // visible. A trigger that exists but shows nothing is therefore not an offer. Several
        // visible markers of one mission count once, as the result is a set.
        for (auto* trigger : World().missionTrigger().GetGroup(MissionTriggerMatcher::MissionTriggerRelatedMarker()))
            for (auto* marker : World().marker().GetEntitiesWithOwner(trigger->missionTriggerRelatedMarker().MarkerUid))
                if (marker->isVisible()) offered.insert(trigger->missionId());
        return offered;
    }
    /// Begins a mission by reading its sheet on a board.
    void BeginAtBoard(const std::string& mission) {
        // Loads the game itself, so it comes first in a scenario. The text must be the name of an
        // EMissionId and also the beginning of the name of the trigger object: "RuralMail" stands
        // for EMissionId::RuralMail and "RuralMail_Trigger". The parsed value is dereferenced
        // without a check.
        LoadAfterLocationBinding();
        GoTo(mission + "_Trigger");
        EXPECT_EQ(Offered(), std::set{*ParseEnum<EMissionId>(mission)})
            << "another mission is offered nearby, or this one is not";
        // Aims at the point of interest in the parameters of the trigger, since the trigger's own
        // position is merely where the player stands.
        Use(*InScenes().FindObject(mission + "_Trigger")->Get<AMissionTrigger>()->Params()->PointOfInterest(),
            mission + "_board");
        Picture(mission + "_board");
        // The group follows the world, so the same object gives 0 while the sheet is open and 1
        // after it is closed.
        auto known = World().mission().GetGroup(MissionMatcher::MissionId());
        EXPECT_EQ(known.Count(), 0); // begins when the note is closed
        Press("[NoteView] - ButtonClose");
        EXPECT_EQ(known.Count(), 1);
        EXPECT_FALSE(Offered().contains(*ParseEnum<EMissionId>(mission)));
        Listen(mission + "_begins");
    }
    void IsCompleted(EMissionId mission, int completedSoFar = 1) {
        // The number includes the records added by StoryIsToldUpTo, so the default of 1 fits only
        // a scenario without earlier missions. Comparing the exact number also reveals another
        // mission that was completed along with this one.
        WaitUntil([&] { return Missions().IsMissionCompleted(mission); }, 5, "the end of the mission");
        EXPECT_EQ(World().missionCompleted().GetGroup(MissionCompletedMatcher::MissionId()).Count(), completedSoFar);
    }
    bool HasMarker(const std::string& object) {
        // A marker knows its owner by uid, not by the name of a scene object, so the two are
        // matched by position with a tolerance of 0.1. Owners without a game entity are skipped.
        // Two marked things at the same place cannot be told apart here.
        Vector3 place = PlaceOf(object);
        for (MarkerEntity* marker : World().marker().GetGroup(MarkerMatcher::InQuest()))
            if (GameEntity* marked = GameWorld().GetEntityWithUid(marker->owner().Uid);
                marked && Distance(GameEntityExtensions::GetPosition(*marked), place) < 0.1f)
                return true;
        return false;
    }
    void Gain(EObjectType type, int count, ItemToContainerSource source) {
        // Uses an action with a source, so that missions notice the gain: two pieces of wood take
        // the task from 0/6 to 2/6. The pause lets the action be carried out before callers read
        // the banner or count the items.
        ContainerActionExtensions::CreateAddItemInContainer(
            World().containerAction(), {.ObjectType = type,
                                        .Count = count,
                                        .ContainerUid = World().container().inventoryEntity()->uid(),
                                        .Source = source});
        Pause(1);
    }
    /// Waits for a marker of the quest on that object.
    void IsMarked(const std::string& object) {
        // Markers follow a change of step with some delay, hence the wait. Only the marker is
        // awaited: if the object itself is not there, PlaceOf fails at once. To check that a
        // marker is absent, callers use HasMarker, which does not wait.
        WaitUntil([&] { return HasMarker(object); }, 2, "a marker at " + object);
    }
    /// Begins each step alone, as after a restart: it has only what it prepares itself. Later steps come first, so that
    /// none finds what an earlier one has left. Completed missions are skipped.
    void EachStepBeginsByItself(ELocationType here) {
        for (auto& mission : SceneServices().Resolve<IMissionGraphBase>().AllMissions())
            for (QuestInfoNode* info : MissionGraphExtensions::GetQuestInfos(*mission)) {
                auto steps = SceneServices().Resolve<IQuestNodeResolver>().ResolveSteps(*info);
                std::ranges::reverse(steps);
                for (QuestStepNode* step : steps) {
                    // The order of these conditions matters. Begins creates and starts a real
                    // quest, so it must run only for steps of this location whose mission is not
                    // completed yet. All other steps pass without touching the world.
                    bool begins = step->locationType != here || Missions().IsMissionCompleted(mission->missionId) ||
                                  Begins(*step, mission->missionId, info->index);
                    EXPECT_TRUE(begins) << mission->Name() << ", \"" << info->Name() << "\", step " << step->index;
                }
            }
    }
    /// Whether the objects of the step exist.
    bool IsThere(const QuestStepNode& step) {
        // A step that names no objects needs none and passes. Otherwise it is enough that one of
        // its collectors finds something, since the objects of a step may be present only in part.
        auto wanted = step.entitiesOfInterest.All<AEntitiesOfInterestCollector>();
        return wanted.empty() || std::ranges::any_of(wanted, [&](auto* collector) {
                   return !collector->GetAllEntities(SceneServices()).empty();
               });
    }
    bool Begins(const QuestStepNode& step, EMissionId mission, int index) {
        QuestEntity& quest = QuestExtensions::CreateQuest(World().quest(), index, mission);
        // The quest records the last step that is done. To try step 3 it is set to 2, as if the
        // player had just finished that one before a restart.
        quest.ReplaceQuestStep(step.index - 1);
        World().questAction().CreateEntity().AddStartQuest(quest.uid());
        Frames(3);
        // A step may be done within the three frames, for instance because its box was searched
        // before; the recorded index has then reached that of the step. Otherwise the tree of the
        // quest must be under way and the objects of the step must exist.
        bool isDone = quest.questStep().StepIndex >= step.index;
        bool begins = isDone || (!quest.bTree()->UnderWay().empty() && IsThere(step));
        // The result is already fixed at this point. The quest is first stopped and given two
        // frames, so that it can end in the ordinary way, and only then destroyed. The next step
        // thus finds no running quest of this one.
        World().questAction().CreateEntity().AddStopQuest(quest.uid());
        Frames(2);
        quest.isDestroyed(true);
        return begins;
    }
    /// Whether the note was read or the box searched.
    bool IsKnown(const std::string& thing) {
        // The mark is kept on the linked entity. Neither the object nor its entity is checked for
        // null, so after a restart both must be back in the world before this is asked.
        return InScenes().FindObject(thing)->Get<LinkableView>()->LinkedEntity()->isInspected();
    }
    // The task as the HUD words it. Progress follows after two spaces, as in "Cut wood with your
    // axe  4/6", and what is missing follows after a line break. Expected texts must match this
    // exactly.
    std::string Banner() { return InScenes().FindFirst<QuestView>()->descriptionText->Plain(); }
    bool IsTicked() { return InScenes().FindFirst<QuestView>()->checkBox->IsActive(); }
    IMissionService& Missions() { return SceneServices().Resolve<IMissionService>(); }
};

/// Plays the whole mission.
TEST_F(MissionScenario, Pitfall) {
    LoadAfterLocationBinding();
    // The mission must not have begun with the loading of the location. Walking into its trigger
    // is what starts it, with no board or note in between.
    EXPECT_TRUE(Missions().IsMissionUndiscovered(EMissionId::Pitfall));
    GoTo("Pitfall_Trigger");
    EXPECT_TRUE(Missions().IsMissionRunning(EMissionId::Pitfall));
    Listen("pitfall_begins");
    EXPECT_EQ(Banner(), "Look at the building site");
    IsMarked("1.1.2 View the construction site");
    Picture("pitfall_marker");
    GoTo("1.1.2 View the construction site");
    Listen("pitfall_site");

    // The building site has been seen and its words were heard, so the game must resume at the
    // note and not repeat the visit.
    ComeBack("1.1.4 Garbage_note");
    EXPECT_EQ(Banner(), "Read the paper among the rubbish");
    int experience = World().attribute().playerEntity()->experience();
    GoTo("1.1.2 View the construction site", {1.5f, 0, 0});
    Read(PlaceOf("1.1.4 Garbage_note"), "pitfall_note");
    Picture("pitfall_reward");
    // Compares with at least 50 more, so that experience gained in some other way in the meantime
    // does no harm.
    EXPECT_GE(World().attribute().playerEntity()->experience(), experience + 50);
    // A finished task stays in the banner for a moment before the next one takes its place. The
    // same pause stands before many readings of the banner below.
    Pause(4);
    EXPECT_EQ(Banner(), "Find the builders' camp");

    GoTo("1.2.1 Camp site");
    auto& ring = *AssertUiViewActive<MarkerView>().circleMarkerCollection;
    // One active mark is enough. The ring may also hold marks that are switched off, so its size
    // would prove nothing.
    EXPECT_TRUE(std::ranges::any_of(ring, [](auto* mark) { return mark->GetObject().ActiveSelf(); }));
    Listen("pitfall_camp");
    Press("[InteractView] - ButtonDiary");
    Pause(1);
    auto& page = AssertUiViewActive<SideDiaryView>();
    EXPECT_TRUE(page.GetMissionById(EMissionId::Pitfall)->IsSelected());
    EXPECT_EQ(page.quests->Count(), 2);
    Picture("pitfall_diary");
    Press("[CloseView] Button - Close");
    Read(PlaceOf("1.2.3 Camp_note"), "pitfall_farewell");
    Pause(4);
    EXPECT_TRUE(Missions().IsMissionCompleted(EMissionId::Pitfall));
    Picture("pitfall_complete");
    Press("[MissionCompleteView] - ButtonClose");
    ObjectActive("[MoveView] - Stick");
}

/// Plays the whole mission.
TEST_F(MissionScenario, ValuableFind) {
    BeginAtBoard("ValuableFind");
    ComeBack("2.1.2 Boat_Note");
    // The note is read from beside the boat after a restart, so this step has to work without
    // anything left over from the board.
    GoTo("2.1.2 Boat_Note", {-1.5f, 0.5f, 0});
    Read(PlaceOf("2.1.2 Boat_Note"), "find_boat");
    Listen("find_mast");
    GoTo("2.2.3 Searching zone", {0, 0.5f, 0});
    Listen("find_dive");
    GoTo("2.2.3 Drop container", {1.5f, 0, 0});
    Search("2.2.3 Drop container", "find_box");
    // The player stays at the box for three seconds after emptying it. The words about it must
    // wait until the player is back at the searching zone, so the silence is checked before going
    // there.
    Pause(3);
    EXPECT_FALSE(Speaks()) << "the player speaks under water";
    GoTo("2.2.3 Searching zone", {0, 0.5f, 0});
    Listen("find_empty");
    ComeBack("2.2.5 Boat_Container");
    GoTo("2.2.5 Boat_Container", {-1.5f, 0.5f, 0});
    Search("2.2.5 Boat_Container", "find_bandages");
    IsCompleted(EMissionId::ValuableFind);
}

/// Plays the whole mission.
TEST_F(MissionScenario, BobMedicine) {
    BeginAtBoard("BobMedicine");
    struct House {
        std::string name, refrigerator;
        // Where the player stands in front of the refrigerator, as an offset from it. The side
        // differs from house to house. The negative height makes up for the refrigerator's
        // position lying above the floor.
        Vector3 before;
    };
    for (auto& [name, refrigerator, before] : {House{"3.1.2 Steve house", "3.1.4 Steve refrigerator", {1, -0.9f, 0}},
                                               House{"3.2.1 David house", "3.2.2 David refrigerator", {0, -0.9f, -1}},
                                               House{"3.3.2 John house", "3.3.3 John refrigerator", {-1, -0.9f, 0}}}) {
        GoTo(name);
        Listen("bob_house");
        // Restarts once in the middle of the round, when the house has been reached but its
        // refrigerator has not been read. The finished first house must stay finished.
        if (name == "3.2.1 David house") ComeBack(refrigerator);
        GoTo(refrigerator, before);
        // The first three characters tell the pictures apart: "3.1.4 Steve refrigerator" gives
        // "bob_refrigerator3.1".
        Read(PlaceOf(refrigerator), "bob_refrigerator" + name.substr(0, 3));
        // The player has no thought after the first refrigerator, so listening there would wait in
        // vain.
        if (name != "3.1.2 Steve house") Listen("bob_thought");
    }
    ComeBack("3.4.1 Climb to the roof");
    GoTo("3.4.1 Climb to the roof");

    AttributeEntity& player = *World().attribute().playerEntity();
    auto& told = *AssertUiViewActive<InteractView>().InteractObjectText->Text;
    Vector3 middle = PlaceOf("3.4.2 BottleDecreaseHungerAndThirst") + Vector3{1.2f, -1, 0};
    // The player stands at the same spot for all three bottles, and only the direction of the look
    // chooses between them. The text in the HUD must name the right bottle before it is used.
    // Afterwards the bottle is gone from the scene and no empty glass remains in the inventory.
    auto drink = [&](const std::string& bottle, const std::string& looks) {
        SetPlayerPosition(middle); // in front of the middle bottle
        World().action().ReplaceLookTo({}, PlaceOf(bottle), {});
        Pause(1);
        EXPECT_EQ(told.Value(), looks);
        Use(PlaceOf(bottle), "bob_" + bottle);
        EXPECT_FALSE(InScenes().FindObject(bottle)) << "the bottle is still there";
        EXPECT_EQ(Carried(EObjectType::GlassBottle), 0);
    };
    // The order matters. The two harmful bottles must first push the values below 90, and the
    // brown one must then raise them above 99. If the brown bottle came earlier, the last checks
    // would not hold.
    drink("3.4.2 BottleDecreaseHealth", "Green bottle");
    EXPECT_LT(player.health(), 90);
    StopAndGoOn(EMissionId::BobMedicine); // with one bottle less
    drink("3.4.2 BottleDecreaseHungerAndThirst", "Blue bottle");
    EXPECT_LT(player.hunger(), 90);
    EXPECT_LT(player.thirst(), 90);
    drink("3.4.2 BottleRestoreAttributes", "Brown bottle");
    EXPECT_GT(player.health(), 99);
    EXPECT_GT(player.hunger(), 99);
    EXPECT_GT(player.thirst(), 99);
    Listen("bob_better");
    IsCompleted(EMissionId::BobMedicine);
}

/// Plays the whole mission.
TEST_F(MissionScenario, MysteriousCatch) {
    BeginAtBoard("MysteriousCatch");
    // The box is searched while the mission is set aside. Taking the mission up again must
    // therefore find this step done and show no marker for it.
    StopAndGoOn(EMissionId::MysteriousCatch, [&] {
        GoTo("4.1.2 Box", {0, -0.4f, 1.5f});
        LookAt(PlaceOf("4.1.2 Box"));
        Search("4.1.2 Box", "catch_box");
    });
    EXPECT_EQ(Carried(EObjectType::ScientificJournal), 1);
    EXPECT_TRUE(IsTicked()) << "the searched box does not count before the first words";
    Press("[InteractView] - ButtonDiary");
    // The diary must agree with the banner: the first quest is ticked there too, although its
    // words have not been heard yet.
    EXPECT_TRUE((*AssertUiViewActive<SideDiaryView>().quests)[0].checkboxCompleted->ActiveSelf());
    Picture("catch_diary");
    Press("[CloseView] Button - Close");
    Listen("catch_label");
    GoTo("4.2.1 Under the bridge");
    Pause(1);
    EXPECT_FALSE(IsTicked()) << "the step is ticked although the crates are not searched";
    Listen("catch_shapes");
    // The restart comes between reaching the bridge and searching the crates, so the first crate
    // must be marked without another visit to the bridge.
    ComeBack("4.2.3 First container");
    for (std::string box : {"4.2.3 First container", "4.2.4 Second container"}) {
        GoTo(box, {-1.3f, 0.3f, 0});
        Search(box, "catch_" + box.substr(0, 5));
    }
    // The third container is different: the note on it is read first, then the player speaks, and
    // only then is the container searched.
    GoTo("4.2.5 Third container", {-1.3f, 0.3f, 0});
    Read(PlaceOf("4.2.5 Third container_Note"), "catch_warning");
    Listen("catch_home");
    Search("4.2.5 Third container", "catch_third");
    IsCompleted(EMissionId::MysteriousCatch);
}

/// Plays the whole mission.
TEST_F(MissionScenario, RuralMail) {
    BeginAtBoard("RuralMail");
    int read = 0; // in any order
    // The order is mixed on purpose of the task, which accepts any order. Each box must be marked
    // before it is read, so all unread boxes carry their markers at the same time.
    for (std::string box : {"5.1.8 mailBox7", "5.1.3 mailBox2", "5.1.4 mailBox3", "5.1.7 mailBox6", "5.1.6 mailbox5",
                            "5.1.2 mailBox1", "5.1.5 mailBox4"}) {
        IsMarked(box);
        // Shows the number before this letter is read, so it runs from 0/7 for the first box to
        // 6/7 for the last.
        EXPECT_EQ(Banner(), Format("Read the seven letters  {0}/7", read++));
        GoTo(box, {-1.2f, -1.1f, 0});
        // The fifth character of the name tells the pictures apart: "5.1.8 mailBox7" gives
        // "mail8".
        Read(PlaceOf(box), "mail" + box.substr(4, 1));
        Pause(0.5f);
        // Only after the third letter is the game restarted. The letters read so far must stay
        // known, and a box that is still unread must be marked. The next turn of the loop then
        // expects 3/7.
        if (box != "5.1.4 mailBox3") continue;
        ComeBack("5.1.5 mailBox4");
        EXPECT_TRUE(IsKnown("5.1.3 mailBox2"));
    }
    IsCompleted(EMissionId::RuralMail);
    // The second restart shows that the completion itself was saved and that loading does not
    // record it again: the count must still be 1.
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    IsCompleted(EMissionId::RuralMail);
    EXPECT_TRUE(InScenes().FindObject("5.1.2 mailBox1")->Get<NoteInQuestView>()->LinkedEntity())
        << "the letters are gone after the mission";
}

/// The player begins another mission before reading the first words, restarts the game and returns to the first one.
TEST_F(MissionScenario, AMissionCanBeSetAsideForAnother) {
    LoadAfterLocationBinding();
    GoTo("Pitfall_Trigger");
    // The first words have appeared but are not dismissed, so the first step of this mission is
    // still open when the player walks away.
    WaitUntil([&] { return Speaks(); }, 10, "the first words");
    GoTo("ValuableFind_Trigger");
    Use(*InScenes().FindObject("ValuableFind_Trigger")->Get<AMissionTrigger>()->Params()->PointOfInterest(), "aside");
    Press("[NoteView] - ButtonClose");
    Pause(1);
    Picture("aside_found");
    // Reading the sheet of another mission only makes it known while one is running. It does not
    // take over until the player activates it in the diary.
    EXPECT_TRUE(Missions().IsMissionRunning(EMissionId::Pitfall));
    // Chooses a mission in the diary and activates it, which sets the running one aside. The
    // mission must already be known, as its entry is dereferenced without a check.
    auto begin = [&](EMissionId mission) {
        Press("[InteractView] - ButtonDiary");
        auto& page = AssertUiViewActive<SideDiaryView>();
        Press(page.GetMissionById(mission)->button->GetObject());
        Press(page.buttonActivateMission->GetObject());
        Press("[CloseView] Button - Close");
        Pause(1);
        EXPECT_TRUE(Missions().IsMissionRunning(mission));
    };
    begin(EMissionId::ValuableFind);
    Listen("aside_second");
    // The mission that was activated last must be the one that resumes after the restart.
    ComeBack("2.1.2 Boat_Note");
    EXPECT_EQ(Banner(), "Read the note in the boat");
    begin(EMissionId::Pitfall);
    // The words that were left unread must come again when the first mission is taken up, and its
    // marker and task follow from there.
    Listen("aside_first");
    IsMarked("1.1.2 View the construction site");
    EXPECT_EQ(Banner(), "Look at the building site");
    GoTo("1.1.2 View the construction site");
    Listen("aside_goes_on");
}

/// Plays the whole mission.
TEST_F(MissionScenario, FishermanVillage) {
    LoadAfterLocationBinding();
    // These three missions come before this one in the story, so it begins by itself. They are
    // also the reason why four completed missions are expected at the end.
    StoryIsToldUpTo({EMissionId::NewHome, EMissionId::FirstSteps, EMissionId::ExitToExploration});
    Listen("village_begins");
    // Asks for the lever anew on each call, so the same check serves before the mission and after
    // it.
    auto isTrainLocked = [&] {
        return SceneServices().Resolve<ILocomotiveService>().LocomotiveThrottleHandle()->isLocked();
    };
    EXPECT_TRUE(isTrainLocked());
    GoTo("1.1.2 Station_inspection_ReachPoint");
    IsMarked("1.1.3 Station_inspection_Box");
    Use(PlaceOf("1.1.3 Station_inspection_Box"), "village_box");
    Press("[DropContainer] Button - TakeAll");
    Press("[CloseView] Button - Close");
    EXPECT_EQ(Carried(EObjectType::Bread), 2) << "the box did not hold two loaves, which the next words mention";
    Listen("village_bread");
    Pause(4);
    GoTo("1.2.1 Sheet on the chapel", {0, -1.5f, -1.6f});
    Read(PlaceOf("1.2.1 Sheet on the chapel"), "village_chapel");
    Search("1.2.2 Box below the sheet", "village_chapel_box");
    EXPECT_EQ(Carried(EObjectType::Makarov), 1);
    Listen("village_pistol");
    IsCompleted(EMissionId::FishermanVillage, 4);
    // The lever gets a few frames after the completion of the mission to be unlocked.
    Frames(3);
    EXPECT_FALSE(isTrainLocked());

    WaitUntil([&] { return InScenes().FindObject("[MissionCompleteView] - ButtonClose"); }, 10,
              "the end of the mission");
    Press("[MissionCompleteView] - ButtonClose");
    Pause(1);
    // The next mission has taken over by itself after the card was closed. Its task already points
    // to the train, which is now free to leave.
    EXPECT_EQ(Banner(), "Take the train to the sheriff's shelter");
    Picture("village_done");
    Listen("village_list");
}

// For missions that lead through several locations. Its table knows the village, the sheriff's
// shelter and the station, with the village as the start. Scenarios that begin elsewhere name
// their location in Load.
class LongStoryScenario : public MissionScenario {
protected:
    void Board() {
        // The point is given relative to the lever, so it lies in the cab however the train stands
        // or is turned.
        SetPlayerPosition(InScenes().FindObject("Throttle")->GetTransform().TransformPoint({0.8f, -0.6f, -1.4f}));
        DestroyZombies();
    }
    /// The player has to call from the sheriff's tower.
    void BeginRadioQuest() {
        // Creates the mission and skips to its third quest: those with index 0 and 1 are
        // completed, the rest started. The pause is needed because the quests come into being only
        // when the command is carried out; without it the loop could find none.
        World().missionAction().CreateEntity().AddCreateMission(EMissionId::SheriffShelter);
        Pause(1);
        for (QuestEntity* quest : World().quest().GetEntitiesWithInMission(EMissionId::SheriffShelter))
            if (quest->index() < 2) World().questAction().CreateEntity().AddCompleteQuest(quest->uid());
            else World().questAction().CreateEntity().AddStartQuest(quest->uid());
    }
    bool IsInPicture(const Transform& thing) {
        Camera& camera = *SceneServices().Resolve<IPlayerCameraHolder>().GetCamera();
        // The projection may give no place at all. A positive depth leaves out things behind the
        // camera, and the other comparisons leave out things beyond the edges. Whether something
        // else hides the thing is not examined.
        auto place = camera.WorldToScreen(thing.Position());
        Vector2 screen = camera.ScreenSize();
        return place && place->z > 0 && place->x > 0 && place->x < screen.x && place->y > 0 && place->y < screen.y;
    }
    void SubstituteResources() override {
        // Replaces the override of the base fixture without calling it, so the missions are chosen
        // here again. Each pair in the table joins a location with the scene that shows it.
        PlayMissions("BaseGameLoop/Quest/WaitingStory_MissionGraphBase");
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "FishermanVillage", "locationScenes": [
                ["FishermanVillage", "FishermanVillage"], ["SheriffShelter", "SheriffShelter"], ["Station", "Station"]] })")));
    }
};

/// This must hold for a second mission as well.
TEST_F(LongStoryScenario, EachMissionLeadsToTheTrain) {
    Load("SheriffShelter");
    // Both missions are tried in the same match, because the second has to replace the task of the
    // first. Each is created and then activated by a separate command, and the task must lead to
    // the train since the player is at the shelter.
    for (auto mission : {EMissionId::BobMedicine, EMissionId::RuralMail}) {
        World().missionAction().CreateEntity().AddCreateMission(mission);
        Pause(2);
        World().missionAction().CreateEntity().AddActivateMission(mission);
        Pause(6);
        EXPECT_EQ(Banner(), "Go to location Fishermen's village");
        IsMarked("Throttle");
    }
}

/// The lever in the village is locked for players whose task is there.
TEST_F(LongStoryScenario, APlayerWithATaskElsewhereLeavesTheVillageByTheMap) {
    LoadAfterLocationBinding();
    StoryIsToldUpTo({EMissionId::NewHome, EMissionId::FirstSteps, EMissionId::ExitToExploration});
    Listen("lever_village");
    World().missionAction().CreateEntity().AddCreateMission(EMissionId::SheriffShelter);
    Pause(1);
    // Pulls the lever and returns the message that is shown in answer. The position and the look
    // are set again on each call, since the player has been elsewhere in between.
    auto pull = [&] {
        Board();
        LookAt(PlaceOf("Throttle"));
        Pause(1);
        Interact();
        return AssertUiViewActive<InfoMessageView>().MessageText->Plain();
    };
    EXPECT_EQ(pull(), "Finish your task here first");
    Press("[InteractView] - ButtonDiary");
    auto& page = AssertUiViewActive<StoryDiaryView>();
    // Activating the mission in the diary is what changes the answer of the lever. The lever stays
    // shut, but the player is now told to use the map, which must then open from the HUD.
    Press(page.GetMissionById(EMissionId::SheriffShelter)->button->GetObject());
    Press(page.buttonActivateMission->GetObject());
    Press("[CloseView] Button - Close");
    Listen("lever_shelter");
    Pause(5);
    EXPECT_EQ(Banner(), "Go to location Sheriff's shelter\nUse the map button aboard your train");
    IsMarked("Throttle");
    EXPECT_EQ(pull(), "Use the map button to travel to your task");
    Picture("lever_shut");
    Press("[InteractView] - ButtonMap");
    AssertUiViewActive<MapView>();
}

/// Once the train moves, pulling the lever again would stop it, so the task no longer mentions it.
TEST_F(LongStoryScenario, TheTaskChangesOnceTheTrainMoves) {
    LoadAfterLocationBinding();
    World().missionAction().CreateEntity().AddCreateMission(EMissionId::FirstSteps);
    Pause(1);
    // Skips to the quest about the lever: the one with index 0 counts as done and the others are
    // started.
    for (QuestEntity* quest : World().quest().GetEntitiesWithInMission(EMissionId::FirstSteps))
        if (quest->index() == 0) World().questAction().CreateEntity().AddCompleteQuest(quest->uid());
        else World().questAction().CreateEntity().AddStartQuest(quest->uid());
    Board();
    Listen("lever_begins");
    LookAt(PlaceOf("Throttle")); // keeps the lever in view while the train moves
    Pause(1);
    // The value is the state before each pull: the train stands, moves, and stands again after the
    // second pull. The task must follow in both directions.
    for (bool isPulled : {false, true, false}) {
        EXPECT_EQ(Banner(), isPulled ? "Stay aboard the train" : "Pull the lever in the locomotive");
        Picture(Format("lever_{0}", isPulled));
        Interact();
        Pause(2);
    }
}

/// The player takes the items one by one, with restarts in between.
TEST_F(LongStoryScenario, ItemsLeftInABoxAreThereAfterARestart) {
    constexpr auto Box = "6.2.1 Box in the hut";
    // Opens the box and returns its contents by type, with stacks of the same type added together.
    // The entity of the box is looked up on each call, because a restart lies between the calls.
    // The window is left open for the caller.
    auto lookInside = [&] {
        GoTo(Box, {0, -0.4f, -1.5f});
        Use(PlaceOf(Box), "hut");
        AssertUiViewActive<DropContainerPanelView>();
        Uid box = InScenes().FindObject(Box)->Get<DropContainerInQuestView>()->LinkedEntity()->uid();
        std::map<EObjectType, int> things;
        for (ContainerItemEntity* item : World().containerItem().GetEntitiesWithInContainer(box))
            things[item->objectType()] += item->count();
        return things;
    };
    auto comeBack = [&] {
        Press("[CloseView] Button - Close");
        GameStored();
        Restart();
        // The shelter is not the start of the table, so it has to be named on each load.
        Load("SheriffShelter");
    };
    Load("SheriffShelter");
    // The box is looked into but nothing is taken. After the restart it must still be filled,
    // although it has been opened.
    EXPECT_EQ(lookInside(), (std::map<EObjectType, int>{{EObjectType::Battery, 1}, {EObjectType::CannedFood, 3}}));
    comeBack();
    lookInside();
    // Two taps on the cell of the tins carry the whole stack over: the count in the inventory
    // becomes 3 and the battery stays behind. The taps go to the picture in the cell, as it has no
    // named button.
    for (auto* cell : *AssertUiViewActive<DropContainerPanelView>().linkableContainerItems)
        if (cell->ObjectType() == EObjectType::CannedFood)
            for (int tap = 0; tap < 2; tap++) UiTest::Press(*cell->BackgroundImage);
    Pause(0.5f);
    EXPECT_EQ(Carried(EObjectType::CannedFood), 3);
    comeBack();

    // The quest begins after the box has been opened and partly emptied. The box must be marked
    // all the same, as the battery that the quest needs is still inside.
    BeginRadioQuest();
    IsMarked(Box);
    EXPECT_EQ(lookInside(), (std::map<EObjectType, int>{{EObjectType::Battery, 1}}));
    Press("[DropContainer] Button - TakeAll");
    Press("[CloseView] Button - Close");
    Pause(4);
    EXPECT_EQ(Banner(), "Climb the tower and call on the radio");
}

TEST_F(LongStoryScenario, AnyBatteryWillDoForTheRadio) {
    Load("SheriffShelter");
    // The battery is crafted and carried before the quest begins. The task must then skip the box
    // in the hut and lead to the tower directly.
    Gain(EObjectType::Battery, 1, ItemToContainerSource::Craft);
    BeginRadioQuest();
    WaitUntil([&] { return Banner() == "Climb the tower and call on the radio"; }, 10, "the way to the radio");
}

/// From the call on the radio to the passengers who have heard it.
TEST_F(LongStoryScenario, TheThursdayTrainMissionCanBeCompleted) {
    LoadAfterLocationBinding();
    // Four missions are recorded here. The scenario then completes two more, so the counts
    // expected on the way are 5 and 6.
    StoryIsToldUpTo(
        {EMissionId::NewHome, EMissionId::FirstSteps, EMissionId::ExitToExploration, EMissionId::FishermanVillage});
    Listen("shelter_list");
    EXPECT_EQ(Banner(), "Go to location Sheriff's shelter");
    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::SheriffShelter);
    // An object of the destination shows that its scene has arrived. It has to be one that the old
    // location does not have, or the wait would end at once.
    WaitUntil([&] { return InScenes().FindObject("6.1.2 Watch book"); }, 20, "the shelter");
    Pause(3);
    DestroyZombies();
    Listen("shelter_quiet");
    GoTo("6.1.2 Watch book", {1.4f, -0.8f, 0});
    Read(PlaceOf("6.1.2 Watch book"), "shelter_book");
    Listen("shelter_somebody");
    Pause(4);
    GoTo("6.2.1 Box in the hut", {0, -0.4f, -1.5f});
    Search("6.2.1 Box in the hut", "shelter_hut");
    Pause(1);
    EXPECT_EQ(Banner(), "Climb the tower and call on the radio");
    GoTo("6.2.2 Radio on the tower", {1.3f, -0.9f, 0});
    Use(PlaceOf("6.2.2 Radio on the tower"), "shelter_radio");
    EXPECT_EQ(GameWorld().GetGroup(GameMatcher::Noise()).Count(), 0)
        << "the radio makes a noise that would draw enemies";
    Click(*AssertUiViewActive<DialogView>().ButtonComplete); // closes the label of the radio
    // A double tap is used here because a second set of words follows immediately. If the second
    // tap skipped it, the next call would find nothing to listen to.
    Listen("shelter_call", true);
    Listen("shelter_answer");
    IsCompleted(EMissionId::SheriffShelter, 5);
    WaitUntil([&] { return InScenes().FindObject("[MissionCompleteView] - ButtonClose"); }, 10,
              "the end of the mission");
    Picture("shelter_done");
    Press("[MissionCompleteView] - ButtonClose");

    Listen("thursday_begins");
    EXPECT_EQ(Banner(), "Go to location Fishermen's village")
        << "the task is wrong although the player has the tins from the hut";
    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::FishermanVillage);
    WaitUntil([&] { return InScenes().FindObject("1.1.3 Station_inspection_Box"); }, 20, "the village");
    Pause(3);
    EXPECT_EQ(Banner(), "Leave three tins of food on the crate at the stop");
    IsMarked("7.1.2 Crate");
    // Passing the stop with the tins must not hand them over. They leave the inventory only when
    // the crate is used, all three at once.
    GoTo("1.1.2 Station_inspection_ReachPoint");
    Pause(1);
    EXPECT_EQ(Carried(EObjectType::CannedFood), 3) << "the tins are gone before they were handed over";
    Use(PlaceOf("7.1.2 Crate"), "thursday_crate");
    EXPECT_EQ(Carried(EObjectType::CannedFood), 0);
    Listen("thursday_nobody");
    Pause(4);
    EXPECT_EQ(Banner(), "Wait aboard your train");
    // Places the player just outside the cab, relative to the lever. The nine seconds are as long
    // as the whole wait aboard may take further down, so being near must not count as being
    // aboard.
    SetPlayerPosition(InScenes().FindObject("Throttle")->GetTransform().TransformPoint({-1.7f, -1.9f, 0}));
    Pause(9);
    EXPECT_FALSE(InScenes().FindObject("7.2.2 Child")) << "the child comes although the player is beside the cab";
    Board();
    Pause(4);
    GoTo("1.1.2 Station_inspection_ReachPoint");
    Pause(8);
    EXPECT_FALSE(InScenes().FindObject("7.2.2 Child")) << "the child comes although the player is at the stop";
    // The wait aboard starts over after the player has left. Four seconds were spent aboard
    // earlier, and another four must still not bring the child; it has to come within the five
    // seconds after them.
    Board();
    Pause(4);
    EXPECT_FALSE(InScenes().FindObject("7.2.2 Child"));
    // Used both as the condition of a wait and, further down, to check that the child is gone.
    auto comes = [&] { return InScenes().FindObject("7.2.2 Child"); };
    WaitUntil(comes, 5, "the child");
    Pause(3);
    Picture("thursday_child");
    EXPECT_TRUE(IsInPicture(*InScenes().FindObject("7.2.2 Child")->Get<Animator>()->Bone(EBone::Chest)));
    EXPECT_FALSE(Speaks()) << "the player speaks too early";
    // The child belongs to the running mission and must vanish when that is set aside. As it has
    // been seen already, taking the mission up again leads to the player's words and not to
    // another wait.
    World().missionAction().CreateEntity().AddStopMission(EMissionId::ThursdayTrain);
    Pause(0.5f);
    EXPECT_FALSE(comes()) << "the child stays although the mission was set aside";
    World().missionAction().CreateEntity().AddActivateMission(EMissionId::ThursdayTrain);
    Listen("thursday_small"); // the player has seen the child
    EXPECT_FALSE(InScenes().FindObject("7.2.2 Child"));
    GoTo("1.1.2 Station_inspection_ReachPoint");
    Read(PlaceOf("7.2.3 Letter on the crate"), "thursday_letter");
    Listen("thursday_end");
    Pause(5);
    auto& carriage = *GameWorld().carriageEntity();
    // A piece beside the middle line, with x other than 0, is turned by 90 degrees: a wall at {3,
    // 0, 6} is turned, one at {0, 0, 3} is not.
    auto build = [&](EObjectType piece, const ConstructionPlace& place) {
        SceneServices().Resolve<IFurnitureFactory>().Create(carriage, piece, place,
                                                            Quaternion::Euler(0, place.x ? 90 : 0, 0));
        Pause(0.5f);
    };
    // Each row names a piece, its place and the banner expected after it. Two rooms lie side by
    // side, around z = 6 and z = 0, and each needs four sides and a roof. They share the side at z
    // = 3, so the total is 9 and not 10. A floor at height 2 serves as a roof.
    struct {
        EObjectType piece;
        ConstructionPlace place;
        const char* banner;
    } pieces[] = {
        {EObjectType::WoodenWall, {3, 0, 6}, "1/9\nStill missing: 4 walls, 2 doors, 2 roofs"},
        {EObjectType::Door, {-3, 0, 6}, "2/9\nStill missing: 4 walls, a door, 2 roofs"},
        {EObjectType::WoodenWall, {0, 0, 3}, "3/9\nStill missing: 3 walls, a door, 2 roofs"},
        {EObjectType::WoodenWall, {0, 0, 9}, "4/9\nStill missing: 2 walls, a door, 2 roofs"},
        {EObjectType::WoodenFloor, {0, 2, 6}, "5/9\nStill missing: 2 walls, a door, a roof"},
        {EObjectType::WoodenWall, {3, 0, -12}, "5/9\nStill missing: 2 walls, a door, a roof"}, // not part of the room
        {EObjectType::WoodenWall, {3, 0, 0}, "6/9\nStill missing: a wall, a door, a roof"},
        {EObjectType::WoodenWall, {-3, 0, 0}, "7/9\nStill missing: a door, a roof"},
        {EObjectType::WoodenFloor, {0, 2, 0}, "8/9\nStill missing: a door"}};
    for (auto& [piece, place, banner] : pieces) {
        build(piece, place);
        EXPECT_EQ(Banner(), Format("Build a second room beside the first  {0}", banner));
    }
    SetPlayerPosition(carriage.transform()->TransformPoint({0, 0.1f, 1}));
    LookAt(carriage.transform()->TransformPoint({0, 1, -2}));
    Pause(0.5f);
    Picture("thursday_gap");
    constexpr ConstructionPlace Last{0, 0, -3};
    // Places on the carriage are local to it, while markers have positions in the world. The gap
    // has to be converted before the two can be compared.
    Vector3 gap = carriage.transform()->TransformPoint(ConstructionPlaceVectorExtensions::ToVector3(Last));
    auto markers = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::EmptyMarker(), GameMatcher::Marked()));
    EXPECT_TRUE(std::ranges::any_of(markers.GetEntities(), [&](const GameEntity* marker) {
        return Distance(marker->position(), gap) < 0.1f;
    })) << "the place of the last wall is not marked";
    build(EObjectType::WoodenWall, Last);
    // The only door so far, at {-3, 0, 6}, belongs to the other room. This gap is the last open
    // side of the room around z = 0, so it has to take the door; a wall leaves the count at 8.
    Pause(1); // a wall does not count here: the room needs a door
    EXPECT_EQ(Banner(), "Build a second room beside the first  8/9\nStill missing: a door in place of a wall");
    Picture("thursday_shut");
    // The wall has to go before the door can stand in the same place. It is found by its place, as
    // nothing else was kept of it.
    for (GameEntity* wall : GameWorld().GetGroup(GameMatcher::Place()).GetEntities())
        if (wall->place() == Last) wall->isDestroyed(true);
    Pause(0.5f);
    build(EObjectType::Door, Last);
    Listen("thursday_walls");
    Board();
    WaitUntil([&] { return InScenes().FindObject("7.4.1 Passengers"); }, 10, "the passengers");
    // Compares positions within the group, so the result does not depend on where the train
    // stands. A group without passengers would pass as well, but a missing group must be excluded
    // before the call.
    auto areSheltered = [&] {
        return std::ranges::all_of(InScenes().FindObject("7.4.1 Passengers")->Children(), [](SceneObject* passenger) {
            return Bounds{{0, 0, 1.5f}, {1.5f, 1, 3}}.Contains(passenger->GetTransform().LocalPosition());
        });
    };
    EXPECT_TRUE(areSheltered());
    Listen("thursday_thirteen");
    LookAt(PlaceOf("7.4.1 Passengers"));
    Pause(1);
    Picture("thursday_passengers");
    EXPECT_EQ(Banner(), "Go to location Railway station");
    // The passengers must be saved with the train. After the restart they have to stand in their
    // shelter again, with the same task in the banner.
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    Pause(1);
    EXPECT_TRUE(InScenes().FindObject("7.4.1 Passengers")) << "the passengers are gone after a restart";
    EXPECT_TRUE(areSheltered());
    EXPECT_EQ(Banner(), "Go to location Railway station");
    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::Station);
    WaitUntil([&] { return InScenes().FindObject("7.4.3 Passengers"); }, 20, "the passengers at the station");
    // The passengers have moved from the train to the station, so the group on the train must be
    // gone once the one at the station exists.
    EXPECT_FALSE(InScenes().FindObject("7.4.1 Passengers"));
    WaitUntil([&] { return Speaks(); }, 10, "the first words");
    EXPECT_EQ(Banner(), "Go to location Railway station") << "the task has changed although all passengers are here";
    EXPECT_TRUE(IsTicked());
    Listen("thursday_up_the_line");
    Listen("thursday_is_told");
    // Four missions were recorded at the start, the shelter was the fifth, and this is the sixth.
    IsCompleted(EMissionId::ThursdayTrain, 6);

    // The story is over, but there are other missions.
    WaitUntil([&] { return InScenes().FindObject("[MissionCompleteView] - ButtonClose"); }, 10, "the end of the story");
    Picture("thursday_done");
    Press("[MissionCompleteView] - ButtonClose");
    WaitUntil([&] { return Banner() == "Go to location Fishermen's village"; }, 10, "the task of another mission");
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    EXPECT_TRUE(InScenes().FindObject("7.4.3 Passengers")) << "the passengers do not live at the station";
    for (const SceneObject* passenger : InScenes().FindObject("7.4.3 Passengers")->Children()) {
        RaycastHit roof;
        // The ray starts 2.2 above the passenger, beyond the head, and reaches 3 further up. A
        // roof is thus found between 2.2 and 5.2 above the passenger's position.
        EXPECT_TRUE(Game().engine.physics.Raycast(passenger->GetTransform().Position() + Vector3::Up() * 2.2f,
                                                  Vector3::Up(), roof, 3, Layers::Mask({"Default"})))
            << passenger->Path() << " has no roof";
    }
    SetPlayerPosition({-13, 0.1f, -4.7f});
    LookAt({-23, 2, -4.7f});
    // The player walks this way and is not simply placed in the cab, because the point is that the
    // passengers leave room. From x = -13 the player must get past -21 within five seconds.
    FakeMoveForward();
    WaitUntil([&] { return Player().position().x < -21; }, 5, "the player's way into the cab, past the passengers");
    FakeMoveStop();
    Pause(1);
    const Transform& neighbour = InScenes().FindObject("7.4.3 Passengers")->Children().front()->GetTransform();
    SetPlayerPosition(neighbour.Position() + Vector3{2, 0.1f, 0});
    LookAt(neighbour.Position() + Vector3::Up());
    // Walks straight at the neighbour from two units away. The distance left afterwards must
    // exceed 0.5, which shows that the neighbour stands in the way as a solid body.
    FakeMoveForward();
    Pause(0.5f);
    FakeMoveStop();
    Pause(0.5f); // until the head has turned
    Vector3 way = Player().position() - neighbour.Position();
    EXPECT_GT(way.Magnitude(), 0.5f) << "the player walks through the neighbour";
    const Transform& head = *neighbour.GetObject().Get<Animator>()->Bone(EBone::Head);
    // The dot product of two directions exceeds 0.7 when the angle between them is below about 45
    // degrees. The player stands still by now, so the direction can stay fixed while the head is
    // read anew.
    WaitUntil([&] { return head.Forward().Dot(way.Normalized()) > 0.7f; }, 2, "the neighbour looking at the player");
    LookAt(PlaceOf("7.4.3 Passengers"));
    Pause(1);
    Picture("thursday_later");
}

TEST_F(LongStoryScenario, PassengersArriveEvenIfTheTrainLeavesWhileTheyBoard) {
    LoadAfterLocationBinding();
    StoryIsToldUpTo({EMissionId::NewHome, EMissionId::FirstSteps, EMissionId::ExitToExploration,
                     EMissionId::FishermanVillage, EMissionId::SheriffShelter});
    Listen("boarding_begins");
    // Skips to the boarding: the quests with index 0 to 2 are completed and the others started.
    for (QuestEntity* quest : World().quest().GetEntitiesWithInMission(EMissionId::ThursdayTrain))
        if (quest->index() < 3) World().questAction().CreateEntity().AddCompleteQuest(quest->uid());
        else World().questAction().CreateEntity().AddStartQuest(quest->uid());
    Board();
    WaitUntil([&] { return InScenes().FindObject("7.4.1 Passengers"); }, 30,
              "the passengers"); // the reward comes first
    // Leaves as soon as the passengers have appeared, without listening to the words that belong
    // to this moment. The mission must still find its passengers at the next station and go on
    // there.
    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::Station);
    WaitUntil([&] { return InScenes().FindObject("7.4.3 Passengers"); }, 20, "the passengers at the station");
    Listen("boarding_up_the_line");
}

TEST_F(MissionScenario, EachStepInTheVillageCanBeginAfterARestart) {
    LoadAfterLocationBinding();
    EachStepBeginsByItself(ELocationType::FishermanVillage);
}

TEST_F(MissionScenario, NotesCanBeReadBeforeTheirMission) {
    LoadAfterLocationBinding();
    // Makes sure that the note is unknown at first. Otherwise the check at the end would not show
    // that reading it was saved.
    EXPECT_FALSE(IsKnown("1.1.4 Garbage_note"));
    GoTo("1.1.4 Garbage_note", {-1.5f, 0, 0});
    Read(PlaceOf("1.1.4 Garbage_note"), "village_early_note");
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    Pause(0.5f);
    EXPECT_TRUE(IsKnown("1.1.4 Garbage_note"));
}

TEST_F(MissionScenario, BoxesSearchedBeforeTheirMissionCount) {
    LoadAfterLocationBinding();
    // Two boxes are searched and a locked one is tried before any mission runs. After the restart
    // the searched ones must be known, while the locked one must not count as searched.
    GoTo("4.1.2 Box", {0, -0.4f, 1.5f});
    Search("4.1.2 Box", "early_box");
    GoTo("4.2.4 Second container", {-1.3f, 0.3f, 0});
    Search("4.2.4 Second container", "early_crate");
    GoTo("2.2.5 Boat_Container", {-1.5f, 0.5f, 0});
    Use(PlaceOf("2.2.5 Boat_Container"), "early_boat");
    Picture("early_boat");
    EXPECT_TRUE(InScenes().FindFirst<InfoMessageView>()->IsPlaying()) << "the locked box does not say why";
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    Pause(0.5f);
    EXPECT_TRUE(IsKnown("4.2.4 Second container"));
    EXPECT_FALSE(IsKnown("2.2.5 Boat_Container"));
    World().missionAction().CreateEntity().AddCreateMission(EMissionId::MysteriousCatch);
    WaitUntil([&] { return Speaks(); }, 10, "the words about the label");
    EXPECT_EQ(World().marker().GetGroup(MarkerMatcher::InQuest()).Count(), 0) << "a searched box is still marked";
    Listen("early_label");
    GoTo("4.2.1 Under the bridge");
    Listen("early_shapes");
    GoTo("4.2.3 First container", {-1.3f, 0.3f, 0});
    Search("4.2.3 First container", "early_first");
    // The second container was searched at the beginning, so after the first one the marker must
    // pass over it and go on to the note at the third.
    IsMarked("4.2.5 Third container_Note");
}

/// The box of the mission and one in the net maker's house share the name "Tools".
TEST_F(MissionScenario, BoxesWithTheSameNameAreSearchedSeparately) {
    // The parameter only carries the type of the view, so that TView can be deduced from a null
    // pointer; it is not dereferenced. Among the views of that type, the first whose object is
    // called "Tools" is taken.
    auto tools = [this]<class TView>(TView*) -> GameEntity& {
        for (const TView* box : InScenes().FindAll<TView>())
            if (box->GetObject().Name() == "Tools") return *box->LinkedEntity();
        Fail("There are no tools");
    };
    LoadAfterLocationBinding();
    // Only the box of the mission is marked as searched. If the save told boxes apart by name
    // alone, the other one would come back searched too.
    tools((DropContainerInQuestView*)nullptr).isInspected(true);
    Pause(0.5f);
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    Pause(0.5f);
    EXPECT_TRUE(tools((DropContainerInQuestView*)nullptr).isInspected());
    EXPECT_FALSE(tools((FurnitureDropContainerView*)nullptr).isInspected());
}

TEST_F(MissionScenario, AStepIsDoneIfItsBoxWasSearchedBefore) {
    LoadAfterLocationBinding();
    GoTo("1.1.2 Station_inspection_ReachPoint");
    // The first box is opened and closed again without taking anything. The second is marked as
    // searched directly, without going there. Both must count once the mission begins.
    Use(PlaceOf("1.1.3 Station_inspection_Box"), "village_early");
    Press("[CloseView] Button - Close");
    InScenes().FindObject("1.2.2 Box below the sheet")->Get<LinkableView>()->LinkedEntity()->isInspected(true);
    StoryIsToldUpTo({EMissionId::NewHome, EMissionId::FirstSteps, EMissionId::ExitToExploration});
    Listen("village_begins");
    GoTo("1.1.2 Station_inspection_ReachPoint");
    Listen("village_searched");
    Pause(4);
    GoTo("1.2.1 Sheet on the chapel", {0, -1.5f, -1.6f});
    Read(PlaceOf("1.2.1 Sheet on the chapel"), "village_searched_chapel");
    // Reading the sheet leads to the step of the second box. As that box was searched before, the
    // mission must end within a few frames without another visit.
    Frames(3);
    EXPECT_TRUE(Missions().IsMissionCompleted(EMissionId::FishermanVillage)) << "the searched box does not count";
}

TEST_F(MissionScenario, APlayerWithoutTinsIsShownWhereToFindThem) {
    constexpr auto Box = "7.1.1 Tins in the warehouse";
    LoadAfterLocationBinding();
    // Tries the box before its mission has begun. It must refuse with a message, and it must open
    // later, when the mission sends the player there.
    GoTo(Box, {0, -0.2f, 1.4f});
    LookAt(PlaceOf(Box));
    Pause(0.5f);
    Picture("tins_shut");
    Interact();
    Pause(0.5f);
    EXPECT_TRUE(InScenes().FindFirst<InfoMessageView>()->IsPlaying()) << "the locked box does not say why";
    StoryIsToldUpTo({EMissionId::FirstSteps, EMissionId::NewHome, EMissionId::ExitToExploration,
                     EMissionId::FishermanVillage, EMissionId::SheriffShelter});
    Listen("tins_begin");
    IsMarked(Box);
    Pause(2);
    Picture("tins_marker");
    Search(Box, "tins_box");
    Pause(4);
    EXPECT_EQ(Banner(), "Leave three tins of food on the crate at the stop");
    // One of the tins is used up after the task had already moved on to the crate. The task must
    // notice this, name the missing tin and say where to find it.
    SceneServices().Resolve<IContainerService>().RemoveItemsFromPlayer({{EObjectType::CannedFood, 1}},
                                                                       ItemFromContainerSource::Use);
    Pause(1.5f);
    Picture("tins_eaten");
    EXPECT_EQ(Banner(),
              "Leave three tins of food on the crate at the stop\nMissing: Tinned food\u00a0×\u00a01 (found here)");
}

TEST_F(MissionScenario, TheChestOfTheTrainHoldsMissingItemsAndStaysMarked) {
    LoadAfterLocationBinding();
    StoryIsToldUpTo({EMissionId::NewHome});
    Listen("chest_begins");
    // Returns the chest that a quest marker belongs to, or null if there is none, so it can serve
    // as the condition of a wait as well. It is asked again after the restart and keeps nothing
    // from before.
    auto marked = [&]() -> GameEntity* {
        for (MarkerEntity* marker : World().marker().GetGroup(MarkerMatcher::InQuest()))
            if (GameEntity* thing = GameWorld().GetEntityWithUid(marker->owner().Uid); thing && thing->isChest())
                return thing;
        return nullptr;
    };
    WaitUntil(marked, 2, "the marker on the chest");
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    WaitUntil(marked, 2, "the marker on the chest after a restart");
    Pause(1);
    ASSERT_TRUE(marked());
    auto inside = World().containerItem().GetEntitiesWithInContainer(marked()->uid());
    // Collects the kinds of items, whatever their number. An additional kind fails the comparison
    // just as a missing one does.
    std::set<EObjectType> kinds;
    for (ContainerItemEntity* item : inside) kinds.insert(item->objectType());
    EXPECT_EQ(kinds, (std::set{EObjectType::Nail, EObjectType::BottleOfWater, EObjectType::Bandages}))
        << "the chest holds a bat or a backpack, which the player already has";
}

TEST_F(MissionScenario, AKeyPressedTooEarlyDoesNotCloseTheMissionCompleteWindow) {
    LoadAfterLocationBinding();
    SceneServices().Resolve<IMissionCompleteViewController>().Show(EMissionId::Pitfall);
    auto isOpen = [&] { return InScenes().FindObject("[MissionCompleteView] - ButtonClose") != nullptr; };
    // Holds the key for 0.05 s and releases it for as long, so one press takes 0.1 s.
    auto press = [&] {
        for (bool down : {true, false}) {
            Game().engine.input.Key(EKey::Space, down);
            Pause(0.05f);
        }
    };
    WaitUntil(isOpen, 1, "the card");
    press();
    EXPECT_TRUE(isOpen()) << "a key that was meant for a jump has closed the card";
    // The second press begins about 0.35 s after the first. By then the card must accept keys,
    // while the first press, right after it appeared, had to be ignored.
    Pause(0.25f);
    press();
    EXPECT_FALSE(isOpen());
}

TEST_F(MissionScenario, EachCompletedMissionShowsItsOwnWindow) {
    LoadAfterLocationBinding();
    // Both cards are requested at once. They must come one after the other in this order, the
    // second only after the first is closed, and no third one may follow.
    for (EMissionId mission : {EMissionId::Pitfall, EMissionId::RuralMail})
        SceneServices().Resolve<IMissionCompleteViewController>().Show(mission);
    for (const char* title : {"The pitfall", "Country post"}) {
        EXPECT_EQ(AssertUiViewActive<MissionCompleteView>().textMissionName->Value(), title);
        Press("[MissionCompleteView] - ButtonClose");
    }
    AssertUiViewInactive<MissionCompleteView>();
}

/// The player's save is older than that of the location, as after restoring a copy without locations.
TEST_F(MissionScenario, AnOlderSaveOfThePlayerLosesNoMission) {
    LoadAfterLocationBinding();
    GameStored();
    // The copy is made before the mission is found, so it is older than the location that is saved
    // further down.
    auto file = DataFolder() / "generalState", older = DataFolder() / "older";
    std::filesystem::copy_file(file, older);
    GoTo("Pitfall_Trigger");
    Listen("pitfall_begins");
    GameStored();
    Restart();
    // The place of this line matters. Storing the game earlier would write the file again, and
    // after loading it would be too late. The option is needed because copying onto an existing
    // file is otherwise an error.
    std::filesystem::copy_file(older, file, std::filesystem::copy_options::overwrite_existing);
    LoadAfterLocationBinding();
    // The player's save knows nothing of the mission, although the location was saved after it had
    // begun. Its trigger must therefore be ready to start it once more.
    EXPECT_TRUE(Missions().IsMissionUndiscovered(EMissionId::Pitfall));
    GoTo("Pitfall_Trigger");
    Listen("pitfall_begins_again");
}

// For missions around the station, with the missions of the table that it names here. It chooses
// no location, so its scenarios name one in Load or get a table from a derived fixture.
class StationMissionScenario : public MissionScenario {
protected:
    void SubstituteResources() override {
        PlayMissions("tables/MissionGraphBase");
        StartUndisturbed();
    }
    // Hides the method of the same name that takes a step, in this class and those derived from
    // it. Begins in the base class is not affected and still calls its own.
    bool IsThere(const std::string& object) { return InScenes().FindObject(object); }
    void Travel(ELocationType place, const std::string& object) {
        SceneServices().Resolve<ILocationService>().LoadLocation(place);
        // The object must exist only at the destination. If the old location had one of the same
        // name, the wait would end before the journey.
        WaitUntil([&] { return IsThere(object); }, 20, object);
        Pause(3);
    }
};

class StationDaysScenario : public StationMissionScenario {
protected:
    void SubstituteResources() override {
        PlayMissions("BaseGameLoop/Quest/WaitingStory_MissionGraphBase"); // for "NewHome", which begins here
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(std::make_shared<Mock::LocationSceneBase>("Station"));
    }
};

TEST_F(StationDaysScenario, EachStepAtTheStationCanBeginAfterARestart) {
    LoadAfterLocationBinding();
    EachStepBeginsByItself(ELocationType::Station);
}

TEST_F(StationDaysScenario, WoodHarvestedBeforeARestartStillCountsForTheTask) {
    LoadAfterLocationBinding();
    Listen("home_begins");
    // Four of the six pieces are cut before the restart and two after it. The banner must show 4/6
    // in between, and the last two must complete the task.
    Gain(EObjectType::Wood, 4, ItemToContainerSource::Harvest);
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    EXPECT_EQ(Banner(), "Cut wood with your axe  4/6");
    Gain(EObjectType::Wood, 2, ItemToContainerSource::Harvest);
    Pause(4);
    EXPECT_EQ(Banner(), "Tap the hammer and craft planks  0/3");
}

TEST_F(StationMissionScenario, ArrivingAtTheStationCompletesTheFirstSteps) {
    // The player is at the station before the quest that leads there begins. It has to complete at
    // once, without an arrival that it could watch.
    Load("Station");
    World().missionAction().CreateEntity().AddCreateMission(EMissionId::FirstSteps);
    Pause(1);
    for (QuestEntity* quest : World().quest().GetEntitiesWithInMission(EMissionId::FirstSteps))
        if (quest->index() == 0) World().questAction().CreateEntity().AddCompleteQuest(quest->uid());
        else World().questAction().CreateEntity().AddStartQuest(quest->uid());
    IsCompleted(EMissionId::FirstSteps);
}

TEST_F(StationMissionScenario, TheCarriageBecomesAHomeAndTheTrainLeaves) {
    Load("Station");
    // Stands at a place where the mission could begin, but the mission before it is not completed.
    // Recording that one is what lets it start.
    SetPlayerPosition({-14, 0.1f, 9});
    Pause(1);
    EXPECT_TRUE(Missions().IsMissionUndiscovered(EMissionId::NewHome)) << "the mission has begun before its turn";
    StoryIsToldUpTo({EMissionId::FirstSteps});
    Listen("home_begins");
    Gain(EObjectType::Wood, 2, ItemToContainerSource::Harvest);
    EXPECT_EQ(Banner(), "Cut wood with your axe  2/6");
    Picture("home_wood");
    // Wood from another source counts as well: two pieces of loot take the task from 2/6 to 4/6.
    Gain(EObjectType::Wood, 2, ItemToContainerSource::Loot);
    EXPECT_EQ(Banner(), "Cut wood with your axe  4/6");
    Gain(EObjectType::Wood, 2, ItemToContainerSource::Harvest);
    EXPECT_EQ(Banner(), "Cut wood with your axe  6/6");
    Picture("home_wood_done");
    Pause(4);
    EXPECT_EQ(Banner(), "Tap the hammer and craft planks  0/3");
    Gain(EObjectType::Plank, 3, ItemToContainerSource::Craft);
    Pause(4);
    Picture("home_nails");
    auto& builder = SceneServices().Resolve<IFurnitureFactory>();
    // Builds a chest on the ground, so that the ground has a construction close to the player. Its
    // uid is kept to check that the markers for the floor point elsewhere.
    Uid atHisFeet;
    for (GameEntity* ground : GameWorld().GetGroup(GameMatcher::ConstructionContainer()).GetEntities())
        if (ground->isOnGround()) atHisFeet = builder.Create(*ground, EObjectType::Chest, {-28, 1, 18}, {}).uid();
    EXPECT_EQ(Banner(), "Take the nails out of your inbox: tap the backpack");
    Press("[InteractView] Button - Inventory");
    Pause(0.5f);
    Picture("home_bag");
    Press("[InboxButton] - Button");
    Pause(0.5f);
    EXPECT_EQ(Carried(EObjectType::Nail), 4);
    Press("[CloseView] Button - Close");
    Pause(1);
    EXPECT_EQ(Banner(), "Tap the bricks and build a floor in your carriage");
    auto marked = World().marker().GetGroup(MarkerMatcher::InQuest());
    EXPECT_GT(marked.Count(), 0);
    for (MarkerEntity* marker : marked)
        EXPECT_NE(marker->owner().Uid, atHisFeet) << "the marker is on the ground, not on the carriage";
    // Prepares a trap for the task: a wall, and a floor piece at height 2, which is a roof.
    // Neither may count as the floor. The piece at the origin, built further down, does.
    builder.Create(*GameWorld().carriageEntity(), EObjectType::WoodenWall, {0, 0, 3}, {});
    builder.Create(*GameWorld().carriageEntity(), EObjectType::WoodenFloor, {0, 2, 6}, {});
    Pause(1);
    EXPECT_EQ(Banner(), "Tap the bricks and build a floor in your carriage") << "a roof counts as a floor";
    Picture("home_roof");
    builder.Create(*GameWorld().carriageEntity(), EObjectType::WoodenFloor, {}, {});
    Listen("home_floor");
    Pause(5);
    const std::string task = "Build a room in your carriage  ";
    // The wall at z = 3 was built before the task and is one of the four sides of the room around
    // the origin, so the count starts at 1.
    EXPECT_EQ(Banner(), task + "1/4\nStill missing: 2 walls, a door") << "the existing wall does not count";
    EXPECT_GT(World().marker().GetGroup(MarkerMatcher::InQuest()).Count(), 0)
        << "the place of the next piece is not marked";
    // Builds the same piece in several places and waits once afterwards. As elsewhere, a piece
    // whose x is not 0 is turned by 90 degrees.
    auto build = [&](EObjectType piece, std::initializer_list<ConstructionPlace> edges) {
        for (const ConstructionPlace& edge : edges)
            builder.Create(*GameWorld().carriageEntity(), piece, edge, Quaternion::Euler(0, edge.x ? 90 : 0, 0));
        Pause(1);
    };
    build(EObjectType::WoodenWall, {{3, 0, 0}, {-3, 0, 0}});
    EXPECT_EQ(Banner(), task + "3/4\nStill missing: a door");
    // Four walls close the room but leave it without a door, so the count stays at 3 and the task
    // asks to replace one of them.
    build(EObjectType::WoodenWall, {{0, 0, -3}});
    EXPECT_EQ(Banner(), task + "3/4\nStill missing: a door in place of a wall");
    Picture("home_shut");
    // Now the room around z = 6 comes closer to completion. It shares the wall at z = 3, has the
    // door at z = 9 and gets one side wall, which makes three sides with a door. Only a wall is
    // missing there, so the task turns to this room.
    build(EObjectType::Door, {{0, 0, 9}});
    build(EObjectType::WoodenWall, {{3, 0, 6}});
    EXPECT_EQ(Banner(), task + "3/4\nStill missing: a wall") << "the task is not about the other room";
    build(EObjectType::WoodenWall, {{-3, 0, 6}});
    Listen("home_room"); // the roof was there before
    IsCompleted(EMissionId::NewHome, 2);
    EXPECT_TRUE(Missions().IsMissionRunning(EMissionId::ExitToExploration));
    Pause(4);
    Picture("home_complete");
    EXPECT_FALSE(Speaks()) << "the next mission speaks before the card is closed";
    Press("[MissionCompleteView] - ButtonClose");
    // Closing the card shows the title of the next mission first. The words must not come before
    // it.
    EXPECT_FALSE(Speaks());
    Picture("line_title");
    Listen("line_begins");
    WaitUntil([&] { return InScenes().FindFirst<HintView>()->Canvas->Alpha() > 0; }, 5, "the hint about the nails");
    Picture("line_offered");
    Press("[HintView] Button - Accept");
    Pause(1);
    // The number is the total in the inventory. Four nails had come out of the inbox before the
    // offer was accepted.
    EXPECT_EQ(Carried(EObjectType::Nail), 24);
    EXPECT_EQ(Banner(), "Read the telegram on the platform");
    GoTo("0.1.2 Telegram", {-1.2f, -1.4f, 0});
    Read(PlaceOf("0.1.2 Telegram"), "line_telegram");
    Pause(4);
    OpenWindow<MapWindow>(SceneServices().Resolve<SignalBus>(), EWindowLayer::Local);
    Pause(3);
    Picture("line_map");
    // Compares for each place on the map, so the goal must be shown at the village and hidden at
    // every other place.
    for (MapMarkerView* place : *SceneServices().Resolve<MapView>().MarkerCollection)
        EXPECT_EQ(place->goal->ActiveSelf(), place->LocationType == ELocationType::FishermanVillage);
    Press("[MapView] - ButtonClose");
    Pause(1);
    EXPECT_EQ(Banner(), "Go to location Fishermen's village");
    Picture("line_banner");

    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::FishermanVillage);
    LoadingEnds();
    Pause(2);
    // The mission began at the station and merely goes on here, so its title must stay invisible.
    // The canvas group is still in the scene, which is why its transparency is read.
    EXPECT_EQ(InScenes().FindFirst<MissionView>()->canvasGroup->Alpha(), 0)
        << "a mission that merely continues is announced again";
    Listen("line_arrived");
    IsCompleted(EMissionId::ExitToExploration, 3);
}

class SummerMissionScenario : public StationMissionScenario {
protected:
    // Replaces the missions only. The derived fixtures reuse StoryGoesOnIn or this method and add
    // a location of their own.
    void SubstituteResources() override { StoryGoesOnIn("SummerStory"); }
    static void StoryGoesOnIn(const std::string& missions) {
        static Resources resources; // static, as missions load their pictures later
        // The name is put into the path of the table: "SummerStory" leads to
        // "BaseGameLoop/Quest/SummerStory_MissionGraphBase".
        ResourceSubstitute::AddSubstitute<IMissionGraphBase>(
            Tables::Load<IMissionGraphBase>(resources, "BaseGameLoop/Quest/" + missions + "_MissionGraphBase"));
        StartUndisturbed();
    }
    void TakeOut(EObjectType type, const std::string& tin) {
        // Requires only that the number has grown, so the scenario does not depend on how many
        // items the tin holds. The name of the type becomes part of the picture's name.
        int before = Carried(type);
        Search(tin, "honesty_" + std::string(NameOf(type)));
        EXPECT_GT(Carried(type), before);
    }
};

TEST_F(SummerMissionScenario, TheRadishMissionCanBeCompleted) {
    Load("SummerHouse");
    // Tries the steps before the story is recorded, since completed missions would be skipped and
    // a running one could interfere.
    EachStepBeginsByItself(ELocationType::SummerHouse);
    StoryIsToldUpTo({EMissionId::NewHome, EMissionId::ThursdayTrain});
    Listen("garden_begins");
    GoTo("8.1.2 List on the table", {0, -0.8f, -1.1f});
    Read(PlaceOf("8.1.2 List on the table"), "garden_list");
    Listen("garden_seeds");
    IsMarked("Garden bed");
    // Leaves the location in the middle of the step and looks at the task from afar. It must lead
    // back to the garden bed, as the player has none at the station.
    Travel(ELocationType::Station, "NewHome_Trigger");
    EXPECT_EQ(Banner(), "Go to location Summer houses") << "the task does not lead back to the garden bed";
    auto& carriage = *GameWorld().carriageEntity();
    // A garden bed of the player's own changes the task, which then no longer sends the player
    // away. It is destroyed afterwards, so that the rest of the scenario depends on the bed at the
    // cottage.
    GameEntity& own =
        SceneServices().Resolve<IFurnitureFactory>().Create(carriage, EObjectType::GardenBed, {0, 1, 0}, {});
    Pause(1.5f);
    EXPECT_EQ(Banner(), "Sow radishes. The green cottage has a garden bed")
        << "the player's own garden bed does not count";
    own.isDestroyed(true);
    Travel(ELocationType::SummerHouse, "Garden bed");
    Uid bed = InScenes().FindObject("Garden bed")->Get<LinkableView>()->LinkedEntity()->uid();
    // Starts the craft through the service, without the window of the station. The radishes
    // themselves are given to the player later, so nobody has to wait for them to grow.
    SceneServices().Resolve<IStationCraftService>().FrictionlessCraft(bed, EObjectType::Radish, {}, 0, 1);
    SetPlayerPosition(PlaceOf("Garden bed") + Vector3{5, 0, 0}); // nearer to another garden bed
    Listen("garden_patience");
    IsMarked("Garden bed");
    Gain(EObjectType::Radish, 4, ItemToContainerSource::Craft);
    Pause(4);
    EXPECT_EQ(Banner(), "Go to location Railway station");
    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::Station);
    WaitUntil([&] { return InScenes().FindObject("NewHome_Trigger"); }, 20, "the station");
    Pause(3);
    EXPECT_EQ(Banner(), "Give four radishes to Martha at the station");
    GoTo("8.3.0 Martha", {1.6f, -0.8f, 0});
    Use(PlaceOf("8.3.0 Martha"), "garden_radishes");
    LookAt(PlaceOf("8.3.1 Radishes"));
    // Handing over takes all four radishes, and they appear in front of Martha. Together with the
    // two missions recorded above this makes three.
    Listen("garden_martha");
    EXPECT_TRUE(InScenes().FindObject("8.3.1 Radishes"));
    EXPECT_EQ(Carried(EObjectType::Radish), 0);
    IsCompleted(EMissionId::KitchenGarden, 3);
}

class HonestyShelfScenario : public SummerMissionScenario {
protected:
    void SubstituteResources() override {
        // Keeps the missions of the base fixture and adds the location, so the summer houses are
        // also where a restart leads.
        SummerMissionScenario::SubstituteResources();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(std::make_shared<Mock::LocationSceneBase>("SummerHouse"));
    }
};

TEST_F(HonestyShelfScenario, EachItemLeftOnAShelfIsRepaid) {
    BeginAtBoard("HonestyShelf");
    SceneServices().Resolve<IContainerService>().AddItem(EObjectType::Apple, 3, 20,
                                                         World().container().inventoryEntity()->uid(), {});
    // Counted after the apples were added, so the later check expects exactly three fewer,
    // whatever the player had before.
    int apples = Carried(EObjectType::Apple);
    GoTo("First shelf", {1.1f, 0.2f, 0});
    Pause(1);
    EXPECT_EQ(Carried(EObjectType::Apple), apples) << "the apples are gone before they were handed over";
    Use(PlaceOf("9.1.2 Tin"), "honesty_apples");
    EXPECT_EQ(Carried(EObjectType::Apple), apples - 3);
    EXPECT_TRUE(InScenes().FindObject("9.1.1 Apples"));
    // A restart follows each exchange. What was left on the shelves must still lie there, and the
    // next shelf or tin must be the marked one.
    ComeBack("9.1.2 Tin");
    GoTo("First shelf", {1.1f, 0.2f, 0});
    TakeOut(EObjectType::Thread, "9.1.2 Tin");
    Pause(4);
    ComeBack("9.2.0 Shelf");
    EXPECT_TRUE(InScenes().FindObject("9.1.1 Apples"));
    GoTo("Second shelf", {-1.1f, 0.2f, 0});
    // What came out of one tin is what the next shelf takes: apples bring thread, thread brings
    // salt, and salt brings the pistol.
    Use(PlaceOf("9.2.0 Shelf"), "honesty_thread");
    TakeOut(EObjectType::Salt, "9.2.2 Tin");
    Pause(4);
    ComeBack("9.3.0 Shelf");
    for (const char* left : {"9.1.1 Apples", "9.2.1 Thread"}) EXPECT_TRUE(InScenes().FindObject(left)) << left;
    EXPECT_TRUE(InScenes().FindObject("9.3.2 Cloth"));
    EXPECT_FALSE(InScenes().FindObject("9.3.4 Note")) << "a note is there that cannot be read yet";
    GoTo("Third shelf", {1.1f, 0.2f, 0});
    Use(PlaceOf("9.3.0 Shelf"), "honesty_salt");
    EXPECT_FALSE(InScenes().FindObject("9.3.2 Cloth"));
    TakeOut(EObjectType::Makarov, "9.3.3 Tin");
    Listen("honesty_sundays");
    IsCompleted(EMissionId::HonestyShelf);
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    // The note appears only with the end of the mission and must be there after a restart too,
    // when no step of the mission is running any more.
    ASSERT_TRUE(InScenes().FindObject("9.3.4 Note")) << "the player can no longer read the note";
    GoTo("Third shelf", {1.1f, 0.2f, 0});
    Read(PlaceOf("9.3.4 Note"), "honesty_note");
}

class WorksMissionScenario : public StationMissionScenario {
protected:
    // Does not call the base method, so it chooses the missions, the location and the undisturbed
    // start by itself.
    void SubstituteResources() override {
        static Resources resources; // static, as missions load their pictures later
        ResourceSubstitute::AddSubstitute<IMissionGraphBase>(
            Tables::Load<IMissionGraphBase>(resources, "BaseGameLoop/Quest/WorksStory_MissionGraphBase"));
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(
            std::make_shared<Mock::LocationSceneBase>("ChemicalLaboratory"));
        StartUndisturbed();
    }
};

TEST_F(WorksMissionScenario, TheNightShiftMissionCanBeCompleted) {
    LoadAfterLocationBinding();
    EachStepBeginsByItself(ELocationType::ChemicalLaboratory);
    // Trying out the steps may have brought enemies into the location, so they are removed before
    // the mission is played.
    DestroyZombies();
    StoryIsToldUpTo({EMissionId::NewHome});
    Listen("shift_begins");
    GoTo("12.1.2 Late cards", {-0.2f, -1.6f, -1.3f});
    Read(PlaceOf("12.1.2 Late cards"), "shift_cards");
    GoTo("12.1.3 Shift book", {-0.3f, -0.8f, 1.3f});
    Read(PlaceOf("12.1.3 Shift book"), "shift_book");
    Listen("shift_next");
    Pause(4);
    EXPECT_EQ(Banner(), "Open warehouse 3 with acid from the laboratory");
    IsMarked("12.2.1 Lock");
    // Two markers at once: one for the lock that has to be opened and one for the bench where the
    // acid is made. As soon as the player carries acid, the second must go.
    IsMarked("Acid bench");

    EXPECT_EQ(Carried(EObjectType::Sulfur), 2) << "the sulphur for the acid is missing";
    // Provides the points for finishing the craft at once, so the scenario does not wait for the
    // bench.
    SetPlayerSurvivalPoints(900);
    GoTo("Acid bench", {-1.3f, 0.1f, 0});
    // The position of the bench lies at its foot, so the look goes one unit higher.
    Use(PlaceOf("Acid bench") + Vector3::Up(), "shift_bench");
    auto& bench = AssertUiViewActive<StationCraftStartView>();
    EXPECT_EQ(bench.Outcome.Type, EObjectType::SulfuricAcid);
    Picture("shift_bench");
    Click(bench.ButtonStart->GetButton());
    Click(*bench.ButtonSpeedUpAll);
    Click(*bench.ButtonTake);
    Press("[CloseView] Button - Close");
    IsMarked("12.2.1 Lock");
    EXPECT_FALSE(HasMarker("Acid bench")) << "the player is sent back for the acid that they carry";
    GoTo("12.2.1 Lock", {0, 0.1f, 1.6f});
    Use(PlaceOf("12.2.1 Lock") + Vector3::Up(), "shift_lock");
    Picture("shift_lock");
    Click(AssertUiViewActive<BlockageRemoveView>().OfferForActionView->buttonResource->GetButton());
    Listen("shift_sigh");
    Pause(1);
    EXPECT_EQ(Carried(EObjectType::SulfuricAcid), 1) << "the player has to give a second bottle of acid";
    // Finds the enemy of the mission through the place that remembers its uid. It is looked up on
    // each call, because the entity from before a restart must not be used after it. The result is
    // null once the entity no longer exists.
    auto shift = [&] {
        return GameWorld().GetEntityWithUid(InScenes().FindObject("12.3.1 Night shift")->Get<ComerPlace>()->Comer);
    };
    const GameEntity* before = shift();
    World().missionAction().CreateEntity().AddStopMission(EMissionId::NightShift);
    Pause(1);
    World().missionAction().CreateEntity().AddActivateMission(EMissionId::NightShift);
    Pause(1);
    // Compares the entity itself and not just its presence. Setting the mission aside and taking
    // it up again must keep the same enemy, with no replacement.
    EXPECT_TRUE(before && shift() == before) << "there is a second enemy";
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    // Removes the other enemies but spares the one that the mission needs. DestroyZombies would
    // not make this distinction here.
    for (GameEntity* enemy : GameWorld().GetGroup(GameMatcher::Ai()).GetEntities())
        if (enemy != shift()) enemy->isDestroyed(true);
    SetPlayerPosition({22, 0.1f, -23.4f});
    Pause(4);
    EXPECT_FALSE(InScenes().FindObject("12.2.1 Lock")->Get<Model>()->Enabled()) << "the lock is back after a restart";
    EXPECT_EQ(Banner(), "End the night shift in warehouse 3");
    Use({22, 1, -25}, "shift_door");
    Picture("shift_door");
    SetPlayerPosition({22, 0.1f, -18});
    Pause(2);
    LookAt(*shift());
    Picture("shift_ends");
    // The attributes are a separate entity with the same uid, so the health is set there and the
    // enemy dies by the ordinary rules.
    World().attribute().GetEntityWithUid(shift()->uid())->ReplaceHealth(0);
    Pause(4);
    // The body must still exist four seconds later. An assertion is used because the scenario goes
    // on in the same warehouse.
    ASSERT_TRUE(shift()) << "the body is gone before it could be searched";
    GoTo("12.3.2 Ida's box", {0, -0.2f, 1.3f});
    Search("12.3.2 Ida's box", "shift_box");
    Listen("shift_labels", true);
    SetPlayerPosition({24, 4.1f, 13});
    Listen("shift_lamp");
    IsCompleted(EMissionId::NightShift, 2);
}

TEST_F(WorksMissionScenario, TheWheelsOfTheCopperMustBeTurnedInOrder) {
    BeginAtBoard("PortersStill");
    GoTo("13.1.1 Verse", {0.9f, -1.4f, -0.9f});
    Read(PlaceOf("13.1.1 Verse"), "still_verse");
    Pause(4);
    // Goes to a wheel, turns it and waits for the answer. The offset says on which side the player
    // stands, as each wheel is reached from another. The first six characters name the pictures:
    // "13.2.2 White wheel" gives "still_13.2.2".
    auto turn = [&](const std::string& wheel, const Vector3& before) {
        GoTo(wheel, before);
        Use(PlaceOf(wheel) + Vector3{0, 0.9f, 0}, "still_" + wheel.substr(0, 6));
        Picture("still_" + wheel.substr(0, 6));
        Pause(3);
    };
    // Begins with a wrong wheel. The white one comes second, so turning it now must leave the task
    // at the first wheel.
    turn("13.2.2 White wheel", {1.3f, 0.1f, 0});
    EXPECT_EQ(Banner(), "Turn the wheel that comes first in the verse");
    turn("13.2.1 Blue wheel", {-1.3f, 0.1f, 0});
    EXPECT_EQ(Banner(), "Turn the wheel that comes second");
    // The restart comes after the first right turn. The white wheel must be the marked one, which
    // shows that the progress was kept.
    ComeBack("13.2.2 White wheel");
    turn("13.2.2 White wheel", {1.3f, 0.1f, 0});
    turn("13.2.3 Yellow wheel", {0, 0.1f, 1.3f});
    Listen("still_gurgles");
    IsMarked("Foreman's tin");
    GoTo("Foreman's tin", {0, 0, -1.2f});
    Search("Foreman's tin", "still_sugar");
    // The marker depends on the sugar that is still missing, so emptying the tin must remove it
    // before anything is used.
    EXPECT_FALSE(HasMarker("Foreman's tin")) << "there is enough sugar already";
    SetPlayerPosition({5.4f, 0.1f, 12.6f});
    Use(PlaceOf("13.3.1 Still"), "still_sugar");
    EXPECT_EQ(Carried(EObjectType::Sugar), 2);
    Search("13.3.2 Crate by the still", "still_crate");
    EXPECT_EQ(Carried(EObjectType::Silencer), 1);
    Listen("still_nerves");
    IsCompleted(EMissionId::PortersStill);
}

/// Plays the missions of the shipped game.
class BearScenario : public StationMissionScenario {
protected:
    void SubstituteResources() override {
        static Resources resources; // static, as missions load their pictures later
        // Loads the missions from the table itself and does not use the base method. Its table of
        // locations holds only the station and the hunter's shelter, with the station as the
        // start.
        ResourceSubstitute::AddSubstitute<IMissionGraphBase>(
            Tables::Load<IMissionGraphBase>(resources, "tables/MissionGraphBase"));
        StartUndisturbed();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "Station", "locationScenes": [
                ["Station", "Station"], ["BearShelter", "BearShelter"]] })")));
    }
};

/// The story sends the player from the garden at the lake to the hunter.
TEST_F(BearScenario, TheLastHuntMissionCanBeCompleted) {
    LoadAfterLocationBinding();
    // Seven missions are recorded, so the eighth is expected at the end.
    StoryIsToldUpTo({EMissionId::FirstSteps, EMissionId::NewHome, EMissionId::ExitToExploration,
                     EMissionId::FishermanVillage, EMissionId::SheriffShelter, EMissionId::ThursdayTrain,
                     EMissionId::KitchenGarden});
    WaitUntil([&] { return Banner() == "Go to location Bear's shelter"; }, 10, "the task that leads to the hunter");
    SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::BearShelter);
    WaitUntil([&] { return InScenes().FindObject("BearsHunt_Trigger"); }, 20, "the forest");
    Pause(3);
    DestroyZombies();
    Listen("bear_nobody_waves");
    GoTo("10.1.2 Hide on the wall", {0, -1.5f, -1.6f});
    Read(PlaceOf("10.1.2 Hide on the wall"), "bear_hide");
    Listen("bear_notches");
    Pause(4);
    IsMarked("Furrier's box");
    // Travels away and back while the coat is still to be found. The task must lead back, and the
    // hide that was read earlier must still be there to be read again.
    Travel(ELocationType::Station, "NewHome_Trigger");
    EXPECT_EQ(Banner(), "Go to location Bear's shelter") << "the task does not lead back to the coat";
    Travel(ELocationType::BearShelter, "Furrier's box");
    EXPECT_TRUE(InScenes().FindObject("10.1.2 Hide on the wall")->Get<LinkableView>()->LinkedEntity())
        << "Bear's words cannot be read again";
    DestroyZombies();
    IsMarked("Furrier's box");
    // Any coat will do for the step: one from the player's own craft must remove the marker. The
    // one in the box can still be taken afterwards.
    Gain(EObjectType::Windbreaker, 1, ItemToContainerSource::Craft);
    Pause(0.5f);
    EXPECT_FALSE(HasMarker("Furrier's box")) << "the player is sent to a coat although they carry one";
    GoTo("Furrier's box", {-1.3f, 0.2f, 0});
    Search("Furrier's box", "bear_coat");
    OpenInventory();
    PressInventoryItem(EObjectType::Windbreaker);
    Press("[InventoryView] Button - PutOn");
    Close();
    GoTo("10.2.2 Trap by the railway", {-1, 0.2f, 1});
    Search("10.2.2 Trap by the railway", "bear_first_trap");
    GoTo("10.2.3 Trap behind the oak", {-1.2f, 0.2f, 0.6f});
    Search("10.2.3 Trap behind the oak", "bear_second_trap");
    EXPECT_EQ(Carried(EObjectType::RawMeat), 4);
    IsMarked("Bear's fire");
    Uid fire = InScenes().FindObject("Bear's fire")->Get<LinkableView>()->LinkedEntity()->uid();
    // Puts four pieces on the fire through the service. The step is done with the first, so the
    // pause covers only one of them.
    SceneServices().Resolve<IStationCraftService>().FrictionlessCraft(fire, EObjectType::RoastedMeat, {}, 0, 4);
    GoTo("Bear's fire", {0, 0.2f, 1.6f});
    Pause(31); // one piece takes 30 s, and one is enough
    Listen("bear_meal");
    Pause(4);

    SceneServices().Resolve<IFurnitureFactory>().Create(*GameWorld().carriageEntity(), EObjectType::WoodenWall,
                                                        {0, 0, 3}, {}); // Bear ignores walls on the train
    SetPlayerPosition({32.3f, 8.2f, -1.2f});
    // Bear has to come from the mission alone. If the location created him as well, there would be
    // two, and the counts below would not hold.
    for (const EnemySpawnPoint& point : GameWorld().locationEntity()->spawnEnemyPoints())
        EXPECT_NE(point.EnemyType, EEnemyType::T1_Zombie_bear) << "the location creates another Bear";
    // Leaves out entities that are already marked as destroyed, since these can stay in the group
    // for a while. The result is a list, so callers must know that it is not empty before they
    // take its first element.
    auto bears = [&] {
        std::vector<GameEntity*> found;
        for (GameEntity* enemy : GameWorld().GetGroup(GameMatcher::Ai()))
            if (enemy->enemyType() == EEnemyType::T1_Zombie_bear && !enemy->isDestroyed()) found.push_back(enemy);
        return found;
    };
    WaitUntil([&] { return !bears().empty(); }, 10, "Bear");
    World().missionAction().CreateEntity().AddStopMission(EMissionId::BearsHunt);
    Pause(1);
    World().missionAction().CreateEntity().AddActivateMission(EMissionId::BearsHunt);
    Pause(1);
    ASSERT_EQ(bears().size(), 1) << "there is a second Bear";
    Picture("bear_comes");
    WaitUntil(
        [&] {
            return Distance(bears()[0]->link().View->LinkTransform()->Position(), {33.6f, 0, 0}) < 14;
        },
        30, "Bear at his oak");
    Picture("bear_is_there");
    int beforeTheSeat = 0; // Bear must not stay below the oak, where the player cannot shoot him
    // Looks at Bear once a second for 20 s while the player sits on the oak. The distance is taken
    // on the ground, as the seat is about 8 units high. Each reading must be below 19, and more
    // than 12 of the 20 must be above 5.
    for (int second = 0; second < 20; second++) {
        Pause(1);
        Vector3 way = bears()[0]->position() - Player().position();
        float distance = std::hypot(way.x, way.z);
        EXPECT_LT(distance, 19) << "Bear leaves the oak while the player is on it";
        // The comparison gives 1 or 0, so this counts the seconds in which Bear is far enough away
        // to be shot at.
        beforeTheSeat += distance > 5;
    }
    EXPECT_GT(beforeTheSeat, 12);
    AttributeEntity& body = *World().attribute().playerEntity();
    float health = body.health();
    // Comes down from the oak, so that Bear can reach the player. A loss of more than 5 counts as
    // a blow, and the player then returns to the seat.
    SetPlayerPosition({30, 0.2f, -4});
    WaitUntil([&] { return body.health() < health - 5; }, 12, "a blow from Bear");
    SetPlayerPosition({32.3f, 8.2f, -1.2f});
    GameEntity& bear = *bears()[0];
    WaitUntil( // Bear gets up several times
        [&] {
            // The condition does more than look: whenever Bear is on his feet, it takes his
            // health. While he only seems dead or is getting up it leaves him alone, so each of
            // his lives ends in turn until he is really dead.
            if (!bear.isFakeDead() && !bear.isAiWaking() && !bear.isDead())
                World().attribute().GetEntityWithUid(bear.uid())->ReplaceHealth(0);
            return bear.isDead();
        },
        40, "Bear's death");
    Pause(4);
    EXPECT_EQ(Banner(), "Bury him under his oak");
    // The body is needed for the next step, so it must not be cleared away like that of other
    // enemies. After the burial it must be gone.
    ASSERT_EQ(bears().size(), 1) << "the body is gone before the burial";
    GoTo("10.3.3 Open grave", {0, 0.2f, 2.2f});
    Use(PlaceOf("10.3.3 Open grave"), "bear_grave");
    EXPECT_TRUE(bears().empty());
    EXPECT_FALSE(InScenes().FindObject("10.3.3 Earth and spade"));
    DestroyZombies(); // enemies that have heard the fight
    Listen("bear_buttons");
    Read(PlaceOf("10.3.5 Letter from his pocket"), "bear_pocket");
    Listen("bear_two");
    IsCompleted(EMissionId::BearsHunt, 8);
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    EXPECT_TRUE(InScenes().FindObject("10.3.3 Grave")) << "the grave is gone after a restart";
}

/// This must hold during a mission that is not part of the story.
TEST_F(BearScenario, TheDiaryShowsWhereTheStoryContinues) {
    LoadAfterLocationBinding();
    StoryIsToldUpTo({EMissionId::FirstSteps, EMissionId::NewHome, EMissionId::ExitToExploration,
                     EMissionId::FishermanVillage, EMissionId::SheriffShelter, EMissionId::ThursdayTrain,
                     EMissionId::KitchenGarden, EMissionId::BearsHunt});
    // The command both creates the mission and, with the flag, activates it. This side mission
    // then runs while the diary is asked about the story.
    auto& command = World().missionAction().CreateEntity();
    command.AddCreateMission(EMissionId::RuralMail);
    command.isActivateWhenCreated(true);
    Pause(1);
    Press("[InteractView] - ButtonDiary");
    Press(AssertUiViewActive<DiaryNavigationView>().storyButton->button->GetObject());
    auto& page = AssertUiViewActive<StoryDiaryView>();
    Picture("diary_next");
    // The first entry is the next mission of the story and names the location where it continues.
    // The one after next shows its title alone.
    EXPECT_EQ((*page.missions)[0].textTitle->Plain(), "The night shift\nGo to location Chemical works");
    EXPECT_EQ(page.GetMissionById(EMissionId::EndOfTheLine)->textTitle->Plain(), "The end of the line");
}

/// Each mission must begin by itself after the one before, without a command.
TEST_F(BearScenario, EachStoryMissionStartsTheNextMission) {
    LoadAfterLocationBinding();
    StoryIsToldUpTo({EMissionId::FirstSteps, EMissionId::NewHome, EMissionId::ExitToExploration,
                     EMissionId::FishermanVillage, EMissionId::SheriffShelter});
    // This mission is known but stopped from the beginning. The story must not take it for a
    // running one and wait for it.
    MissionExtensions::CreateMission(World().mission(),
                                     EMissionId::RuralMail) // a mission that is set aside must not delay the story
        .ReplaceMissionStatus(EMissionStatus::Stopped);
    for (EMissionId next : {EMissionId::ThursdayTrain, EMissionId::KitchenGarden, EMissionId::BearsHunt}) {
        // No command begins these missions. Each must be seen running before it is completed, and
        // its completion must start the next turn's mission.
        WaitUntil([&] { return Missions().IsMissionRunning(next); }, 5, std::string(NameOf(next)));
        World().missionAction().CreateEntity().AddCompleteMission(next);
    }
}

/// Tries all ways in which a player can leave the card of a completed mission. The mission that has waited must
/// continue.
class WaitingMissionScenario : public BearScenario, public testing::WithParamInterface<const char*> {};

TEST_P(WaitingMissionScenario, AWaitingMissionContinuesByItself) {
    LoadAfterLocationBinding();
    StoryIsToldUpTo({EMissionId::FirstSteps, EMissionId::NewHome, EMissionId::ExitToExploration,
                     EMissionId::FishermanVillage, EMissionId::SheriffShelter});
    // Waits for a mission to run and names it if it does not.
    auto runs = [&](EMissionId mission) {
        WaitUntil([&] { return Missions().IsMissionRunning(mission); }, 5, std::string(NameOf(mission)));
    };
    runs(EMissionId::ThursdayTrain);
    for (EMissionId side : {EMissionId::RuralMail, EMissionId::Pitfall}) { // the second mission is found, but not begun
        auto& command = World().missionAction().CreateEntity();
        command.AddCreateMission(side);
        // Only the first side mission is activated. The second is merely known, so the first must
        // still be running after both turns.
        command.isActivateWhenCreated(side == EMissionId::RuralMail);
        runs(EMissionId::RuralMail);
    }
    Pause(6);
    for (QuestEntity* quest : World().quest().GetEntitiesWithInMission(EMissionId::RuralMail))
        World().questAction().CreateEntity().AddCompleteQuest(quest->uid());
    std::string way = GetParam();
    // The short form leaves five frames between the last quest and the restart, so the game ends
    // while the completion is still being dealt with.
    if (way == "EndsTheGameAtOnce") Frames(5);
    else Pause(1);
    if (way.starts_with("EndsTheGame")) {
        // Only the ordinary end stores the game first. The sudden one restarts with whatever had
        // been saved by then.
        if (way == "EndsTheGame") GameStored();
        Restart();
        LoadAfterLocationBinding();
    } else if (way == "Travels") {
        SceneServices().Resolve<ILocationService>().LoadLocation(ELocationType::BearShelter);
        LoadingEnds();
    } else {
        WaitUntil([&] { return InScenes().FindObject("[MissionCompleteView] - ButtonClose"); }, 15,
                  "the card of the completed mission");
        Pause(1);
        // The player dies while the card is still open. This too must bring back the mission that
        // waits.
        if (way == "Dies") World().attribute().playerEntity()->ReplaceHealth(0);
        else Press("[MissionCompleteView] - ButtonClose");
    }
    runs(EMissionId::ThursdayTrain);
    // Records the rest of the story, so completing the running mission leaves nothing that could
    // follow. The side mission that was only found must then remain on offer and not begin by
    // itself.
    StoryIsToldUpTo(
        {EMissionId::KitchenGarden, EMissionId::BearsHunt, EMissionId::NightShift, EMissionId::EndOfTheLine});
    World().missionAction().CreateEntity().AddCompleteMission(EMissionId::ThursdayTrain);
    Pause(2);
    EXPECT_FALSE(MissionExtensions::GetRunningMission(
        World().mission())); // side missions do not begin by themselves after the story
    EXPECT_TRUE(Missions().IsMissionAvailable(EMissionId::Pitfall));
}
// The values also become the names of the tests, so they may consist only of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Player, WaitingMissionScenario,
                         testing::Values("ClosesIt", "Dies", "Travels", "EndsTheGame", "EndsTheGameAtOnce"),
                         [](auto& way) { return std::string(way.param); });

TEST_F(BearScenario, PlayersAreNotSentToTheLocationWhereTheyAre) {
    LoadAfterLocationBinding();
    // Records all missions but one, so the task can lead only to that one. The exception must be
    // the mission whose trigger is named below.
    for (auto& mission : SceneServices().Resolve<IMissionGraphBase>().AllMissions())
        if (mission->missionId != EMissionId::WhiteGoat) StoryIsToldUpTo({mission->missionId});
    WaitUntil([&] { return Banner() == "Go to location Bear's shelter"; }, 10, "the way to the last mission");
    Travel(ELocationType::BearShelter, "WhiteGoat_Trigger");
    // The player has arrived but has not begun the mission. A task that says to go here would be
    // pointless, so the whole banner must be hidden.
    EXPECT_FALSE(InScenes().FindFirst<QuestView>()->root->ActiveSelf()) << Banner();
}

TEST_F(BearScenario, TheWhiteGoatMissionCanBeCompleted) {
    LoadAfterLocationBinding();
    Travel(ELocationType::BearShelter, "WhiteGoat_Trigger");
    EachStepBeginsByItself(ELocationType::BearShelter);
    GoTo("WhiteGoat_Trigger", {0, 0.2f, 0});
    WaitUntil([&] { return InScenes().FindObject("11.1.1 Goat passes"); }, 5, "the first sight of the goat");
    Pause(1);
    Picture("goat_passes");
    Listen("goat_bell");
    for (std::string goat : {"11.1.2 Goat at the spring", "11.1.3 Goat at the salt lick", "11.1.4 Goat at the stone"}) {
        // The game is restarted before each meeting, so each goat must be found by its marker
        // without help from the one before.
        ComeBack(goat);
        EXPECT_TRUE(Banner().starts_with("Follow the bell")) << Banner();
        Vector3 place = PlaceOf(goat);
        // Comes no closer than 6 units to one side and 2 to the other, about 6.3 in all. This must
        // already be enough to make the goat leave.
        SetPlayerPosition({place.x - 6, 0.2f, place.z - 2});
        DestroyZombies();
        LookAt(place + Vector3::Up());
        Picture(goat);
        EXPECT_FALSE(InScenes().FindObject(goat));
        Pause(5);
    }
    Listen("goat_waits");
    Pause(4);
    Travel(ELocationType::Station, "NewHome_Trigger"); // the goat must wait
    // The journey there and back and the restart after it must both find the goat waiting at the
    // same place.
    Travel(ELocationType::BearShelter, "11.2.0 Goat");
    ComeBack("11.2.0 Goat");
    GoTo("11.2.1 Goat at the train", {1.4f, 0.2f, 0.6f});
    LookAt(PlaceOf("11.2.1 Goat at the train") + Vector3::Up());
    Pause(1);
    Picture("goat_at_the_train");
    for (std::string flax : {"First flax", "Second flax", "Third flax"}) {
        Vector3 place = PlaceOf(flax);
        GoTo(flax, {0.9f, 0.2f, 0});
        // Uses the plant until the number in the inventory has grown, as the first use may clear
        // away a stone and yield nothing. The loop has no limit of its own. Each plant gives one
        // fibre, which makes three in all.
        int had = Carried(EObjectType::PlantFiber);
        while (Carried(EObjectType::PlantFiber) == had) Use(place, "goat_" + flax); // a stone may come first
    }
    EXPECT_EQ(Carried(EObjectType::PlantFiber), 3);
    GoTo("11.2.1 Goat at the train", {1.4f, 0.2f, 0.6f});
    Use(PlaceOf("11.2.0 Goat"), "goat_green");
    Listen("goat_harness");
    EXPECT_FALSE(InScenes().FindObject("11.2.2 Harness"));
    EXPECT_EQ(Carried(EObjectType::PlantFiber), 0);
    IsCompleted(EMissionId::WhiteGoat);
}

class HomeMissionScenario : public SummerMissionScenario {
protected:
    void SubstituteResources() override {
        // Reuses the loading of missions from the base fixture with another story. Its table of
        // locations holds the end of the line and the station, with the former as the start.
        StoryGoesOnIn("HomeStory");
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "Home", "locationScenes": [["Home", "Home"], ["Station", "Station"]] })")));
    }
};

TEST_F(HomeMissionScenario, EachStepAtTheEndOfTheLineCanBeginAfterARestart) {
    LoadAfterLocationBinding();
    EachStepBeginsByItself(ELocationType::Home);
}

TEST_F(HomeMissionScenario, ThirteenPassengersSettleAtTheEndOfTheLine) {
    LoadAfterLocationBinding();
    StoryIsToldUpTo({EMissionId::NewHome, EMissionId::ThursdayTrain});
    Listen("end_arrived");
    GoTo("14.1.2 Emil", {-1.2f, 0.2f, -0.8f});
    Listen("end_emil");
    GoTo("14.1.4 Slate", {0, -0.8f, -1.1f});
    Read(PlaceOf("14.1.4 Slate"), "end_slate");
    Listen("end_chairs");
    Pause(4);

    SetPlayerPosition({13.2f, 0.2f, -13.2f});
    Listen("end_chalk");
    Gain(EObjectType::Plank, 10, ItemToContainerSource::Craft);
    // The planks are used at the chalk marks and turn into bed frames. The next task must then ask
    // for nails and say that they can be found here, and the marker must lead to the box that
    // holds them.
    Use(PlaceOf("14.2.1 Chalk"), "end_planks");
    EXPECT_TRUE(IsThere("14.2.3 Bed frames"));
    EXPECT_EQ(Banner(), "Nail the beds together with the carpenter's nails\nMissing: Nail\u00a0×\u00a020 (found here)");
    IsMarked("14.2.4 Carpenter's box");
    GoTo("14.2.4 Carpenter's box", {-1.2f, 0, 0});
    Search("14.2.4 Carpenter's box", "end_nails");
    SetPlayerPosition({13.2f, 0.2f, -13.2f});
    Use(PlaceOf("14.2.2 Frames"), "end_frames");
    // The restart comes when the beds are finished. Both the frames and the bed clothes must be
    // there again, although they were created during the mission.
    ComeBack("14.2.5 Mason's box");
    EXPECT_TRUE(IsThere("14.2.3 Bed frames") && IsThere("14.2.4 Bed clothes"));
    GoTo("14.2.5 Mason's box", {-1.2f, 0, 0});
    Search("14.2.5 Mason's box", "end_box");
    Listen("end_minutes");
    IsMarked("14.2.6 Stove");
    GoTo("14.2.6 Stove", {-0.4f, 0.2f, 1.4f});
    LookAt(PlaceOf("14.2.6 Stove") + Vector3::Up() * 0.5f);
    Pause(1);
    Picture("end_broken_stove");
    Uid stove = InScenes().FindObject("14.2.6 Stove")->Get<LinkableView>()->LinkedEntity()->uid();
    // Completes the repair by a command to the entity of the stove, without gathering what a
    // repair needs.
    World().restorableAction().CreateEntity().AddCompleteRestoration(stove);
    Listen("end_not_thursday");
    Pause(4);
    Picture("end_stove");

    Travel(ELocationType::Station, "7.4.3 Passengers");
    Listen("end_names");
    SetPlayerPosition(InScenes().FindObject("Throttle")->GetTransform().TransformPoint({0.8f, -0.6f, -1.4f}));
    WaitUntil([&] { return IsThere("7.4.1 Passengers"); }, 10, "the passengers");
    // The passengers are in one place at a time: once they are on the train, the group at the
    // station must be gone. Seven seconds later they must still be aboard.
    EXPECT_FALSE(IsThere("7.4.3 Passengers"));
    Pause(7);
    EXPECT_EQ(Banner(), "Go to location Home");
    EXPECT_TRUE(IsThere("7.4.1 Passengers")) << "the passengers have left the train";
    EnvironmentEntity& world = *World().environment().environmentEntity();
    // Counts whole hours and drops the days that have passed: 169200 seconds are 47 hours, which
    // gives 23 o'clock on the second day.
    auto hour = [&] { return world.timeTotalSeconds() / 3600 % 24; };
    // Sets a late hour before the journey. The arrival must change it to 17, so that the
    // passengers arrive in daylight.
    SetHour(world, 23);
    Travel(ELocationType::Home, "14.3.4 Arrivals");
    EXPECT_EQ(hour(), 17) << "the passengers arrive in the dark";
    EXPECT_FALSE(IsThere("7.4.1 Passengers"));
    Picture("end_platform");
    Pause(3);
    Picture("end_they_run");
    Listen("end_seven");
    SetPlayerPosition({1.2f, 0.2f, 5.4f});
    Pause(1);
    // The arrivals leave the platform once the player has gone ahead to the next place.
    EXPECT_FALSE(IsThere("14.3.4 Arrivals"));
    SetPlayerPosition({1.2f, 0.2f, 7.8f});
    LookAt({1.2f, 1.2f, 10});
    Listen("end_martha");
    Listen("end_clearing");
    SetPlayerPosition({1.2f, 0.2f, 3.4f});
    // The evening must have come by the time the player reaches this place, before the last words.
    EXPECT_EQ(hour(), 21);
    Listen("end_told");
    Pause(8);
    Picture("end_paid");
    IsCompleted(EMissionId::EndOfTheLine, 3);
    Pause(3);
    Picture("end_done");

    GameStored();
    Restart();
    LoadAfterLocationBinding();
    // These things came into being during the mission. They must be restored after a restart,
    // while the station must stay empty of the same people.
    EXPECT_TRUE(IsThere("14.3.7 Neighbours") && IsThere("14.2.4 Bed clothes"))
        << "the new neighbours are missing after a restart";
    Travel(ELocationType::Station, "NewHome_Trigger");
    EXPECT_FALSE(IsThere("7.4.3 Passengers")) << "the passengers are still at the station";
}

TEST_F(HomeMissionScenario, TheSwingIsBuiltAndAChildUsesIt) {
    BeginAtBoard("TheSwing");
    ComeBack("15.1.2 Mailbox");
    GoTo("15.1.2 Mailbox", {0.2f, -1.1f, -1.2f});
    Read(PlaceOf("15.1.2 Mailbox"), "swing_letters");
    Listen("swing_stamps");
    Pause(4);
    SetPlayerPosition({39.7f, 0.2f, 20.1f});
    // Uses the oak once with empty hands. Nothing may appear, and the step must still accept the
    // ropes afterwards.
    Use(PlaceOf("15.2.0 Oak"), "swing_nothing");
    EXPECT_FALSE(IsThere("15.2.1 Ropes")) << "ropes appear although the player has none";
    Gain(EObjectType::Rope, 2, ItemToContainerSource::Craft);
    Use(PlaceOf("15.2.0 Oak"), "swing_ropes");
    EXPECT_TRUE(IsThere("15.2.1 Ropes"));
    Gain(EObjectType::Plank, 1, ItemToContainerSource::Craft);
    Use(PlaceOf("15.2.0 Oak"), "swing_seat");
    // The swing takes the place of the ropes, so both must not be there together.
    EXPECT_TRUE(IsThere("15.2.2 Swing") && !IsThere("15.2.1 Ropes"));
    Picture("swing_hangs");
    EXPECT_EQ(Banner(), "Bring a plank for the seat") << "the plank still counts as missing";
    // The swing hangs, but the words that end the mission have not been heard. After the restart
    // they must still come, and the swing must not be lost.
    GameStored(); // saved before the player speaks
    Restart();
    LoadAfterLocationBinding();
    Listen("swing_hammer");
    EXPECT_TRUE(IsThere("15.2.2 Swing") && IsThere("15.2.2 Emil at the oak") && !IsThere("14.1.2 Emil"));
    IsCompleted(EMissionId::TheSwing);
    EXPECT_EQ(Carried(EObjectType::Hammer), 1) << "the hammer was not handed over";
    EXPECT_FALSE(IsThere("White goat"));

    // The child and the goat appear only when these two missions are completed as well. The
    // restart lets the location be built anew with that knowledge.
    StoryIsToldUpTo({EMissionId::EndOfTheLine, EMissionId::WhiteGoat});
    GameStored();
    Restart();
    LoadAfterLocationBinding();
    SetPlayerPosition({43, 0.2f, 18});
    LookAt({39.7f, 1, 21});
    EXPECT_TRUE(IsThere("15.2.3 Child on the swing") && !IsThere("15.2.2 Swing"));
    EXPECT_TRUE(IsThere("White goat"));
    Picture("swing_child");
    EXPECT_FALSE(IsThere("14.2.4 Carpenter's box"))
        << "the carpenter's box is still there although the beds are finished";
    // Tries the steps of the remaining missions in a world where several are completed. These are
    // skipped, and the others must begin in spite of what has changed.
    EachStepBeginsByItself(ELocationType::Home);
}

} // namespace
