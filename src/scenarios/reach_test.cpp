// The use button offers what is in front of the player, even if the player looks past it.

#include "crafting/station_view.h"
#include "engine/physics/collider.h"
#include "engine/scene/camera.h"
#include "interaction/interact_parameters.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/marker_info.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/systems/action_commands.h"
#include "places/notes.h"
#include "scenarios/harness/journey.h"
#include "scenarios/harness/shipped_places.h"
#include "world/camera_holders.h"
#include "world/interactable_view.h"
#include "world/layer_masks.h"

namespace {

// Puts the player at chosen places, turns the view, and checks what the game then offers, shows or
// allows. The first fixture tries objects from several sides and tallies the failures, and it also
// serves the tests of the camera, the water and the pier. The other two check single objects in
// named locations, and the notes in each location of a list. A change of place or view takes
// effect over some frames, so each check comes after a few frames or a pause.
class ReachScenario : public JourneyTest {
protected:
    // Totals over all objects of one test, so that a few bad angles are tolerated. Each test has
    // its own fixture, so both start at 0.
    int tried = 0, missed = 0;

    void Look(const Quaternion& rotation) {
        // The command is repeated for four frames, so that what depends on the view can follow
        // before the caller reads it.
        for (int frame = 0; frame < 4; frame++) {
            ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), rotation);
            Frame();
        }
    }
    /// Returns a place one step away on that side, if the player can be there and see the object.
    std::optional<Vector3> PlaceBefore(const Bounds& thing, const Vector3& side) {
        // Half the width of the box along the given side. With extents of 0.5 in x and 0.3 in z,
        // the side (0, 0, 1) gives 0.3, and the place is sought 1.1 from the centre.
        float size = std::abs(side.x) * thing.extents.x + std::abs(side.z) * thing.extents.z;
        Vector3 wanted = thing.center + side * (size + 0.8f);
        // The search for the floor starts at the bottom of the object. If that is more than 1.2
        // from walkable ground, as on a high shelf, there is no place on this side.
        wanted.y = thing.Min().y;
        NavMeshHit floor;
        if (!Game().engine.navigation.SamplePosition(wanted, floor, 1.2f)) return {};
        Vector3 off = floor.position - wanted, head = floor.position + Vector3::Up() * 1.5f, way = thing.center - head;
        RaycastHit hit;
        // The ray goes from head height to the centre of the object, so it normally ends on the
        // object's own surface. Only a hit well outside counts as an obstacle: with a size of 0.3,
        // a hit 0.5 from the centre is accepted and one at 0.7 is not.
        bool isHidden = Game().engine.physics.Raycast(head, way.Normalized(), hit, way.Magnitude(),
                                                      LayerMasks::AllWithoutPlayer, Triggers::Ignore) &&
                        Distance(hit.point, thing.center) > size + 0.3f;
        // A shift of over 0.15 along the ground means that the spot itself is not walkable and the
        // player would stand elsewhere. A difference in height alone is accepted.
        return off.Flat().Magnitude() > 0.15f || isHidden ? std::nullopt : std::optional(floor.position);
    }
    void TryFromAllSides(const Bounds& thing, const IUsedFromOneSide* sheet) {
        // Each usable side gives six views, so an object adds at most 24 attempts. A side is
        // skipped if there is no room, or if the object works from one side only and is not turned
        // to that place.
        for (float turn = 0; turn < 360; turn += 90) {
            auto place = PlaceBefore(thing, Quaternion::Euler(0, turn, 0) * Vector3::Forward());
            if (!place || (sheet && !sheet->IsTurnedTo(*place))) continue;
            SetPlayerPosition(*place);
            for (float down : {0.f, 35.f})
                for (float aside : {-45.f, 0.f, 45.f}) {
                    // The player stands on the side given by the turn, so adding 180 faces the
                    // object: at a turn of 90 the player looks towards 270. The 45 degrees to
                    // either side then look past it.
                    Look(Quaternion::Euler(down, turn + 180 + aside, 0));
                    tried++;
                    // An attempt succeeds if anything is on offer, without comparing it to the
                    // object being tried.
                    if (auto info = GameWorld().interactInfo(); !info || !info->Parameters) missed++;
                }
        }
    }
};

TEST_F(ReachScenario, ObjectsInFrontOfThePlayerAreOffered) {
    GoOn();
    DestroyZombies();
    std::set<std::string> kinds;
    for (InteractableView* view : InScenes().FindAll<InteractableView>()) {
        const GameEntity* thing = view->LinkedEntity();
        auto* collider = view->GetObject().GetInChildren<Collider>();
        if (!thing || !collider || thing->isIgnoreInteracting() || !thing->hasObjectType()) continue;
        if (thing->isResource()) continue; // with a weapon in hand, the player has to look at a resource
        // One object of each kind is enough. The kind is noted only after the filters above, so a
        // skipped object does not use up the turn of a later one of the same kind.
        if (kinds.insert(std::string(NameOf(thing->objectType()))).second)
            TryFromAllSides(collider->Bounds(), dynamic_cast<IUsedFromOneSide*>(view));
    }
    // Guards against a test that passes because hardly anything was tried. With at most 24
    // attempts per object, this needs at least five kinds.
    EXPECT_GT(tried, 100);
    // Fewer than about four in a hundred may fail. The division drops the remainder: of 240
    // attempts, 240 / 25 gives 9, so 8 misses pass and 9 do not.
    EXPECT_LT(missed, tried / 25) << "too many attempts have failed, of " << tried;
}

TEST_F(ReachScenario, TheCameraStaysInTheHouse) {
    GoOn();
    DestroyZombies();
    const Transform& house = InScenes().FindObject("4.1.2 Box")->GetTransform(); // in the middle of the house
    for (float x : {-1.5f, 1.5f})
        for (float z : {-0.4f, 0.2f}) {
            SetPlayerPosition(house.Position() + Vector3{x, 0, z});
            // The player looks across the middle of the house, which puts the nearer wall behind
            // the camera. From 1.5 off the middle, the limit of 3.6 leaves the camera 2.1 to move
            // back.
            Look(Quaternion::Euler(30, x < 0 ? 90 : -90, 0));
            Pause(0.5f);
            Vector3 eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform().Position();
            EXPECT_LT(std::abs(eye.x - house.Position().x), 3.6f) << x << " " << z;
        }
}

/// The bottom of the pit is lower than the surface of the lake.
TEST_F(ReachScenario, ADryPitIsNotShownAsWater) {
    GoOn();
    DestroyZombies();
    // Tells by the opacity of the water colour in the renderer, half a second after the player has
    // moved there.
    auto isUnderWater = [&](const Vector3& place) {
        SetPlayerPosition(place);
        Pause(0.5f);
        return Game().engine.render.water.color.a > 0;
    };
    const Transform& site = InScenes().FindObject("Site")->GetTransform();
    EXPECT_TRUE(isUnderWater({40, -2, 0}));
    // The dry place comes between two wet ones, so the effect has to switch off and then on again.
    EXPECT_FALSE(isUnderWater(site.TransformPoint({1.2f, -1.9f, 0})));
    EXPECT_TRUE(isUnderWater({27, -0.9f, 0})) << "the water at the beach is not shown";
}

/// The player must get up without a jump.
TEST_F(ReachScenario, ASwimmerCanClimbOntoThePierWithoutAJump) {
    GoOn();
    DestroyZombies();
    // The pier is crossed from both sides: from z = 4 the player looks towards 180 degrees, from z
    // = -4 towards 0.
    for (float side : {1.f, -1.f}) {
        SetPlayerPosition({31, 0, 4 * side});
        Pause(0.5f);
        EXPECT_TRUE(Player().hasInWater());
        Look(Quaternion::Euler(0, 90 + 90 * side, 0));
        FakeMoveForward();
        WaitUntil([&] { return Player().position().y > 0.1f; }, 3, "the player on the pier");
        // Multiplying by the side makes one condition serve both ways. It means z below -2 for the
        // first crossing and above 2 for the second.
        WaitUntil([&] { return Player().position().z * side < -2; }, 3, "the player on the other side");
        FakeMoveStop();
    }
}

TEST_F(ReachScenario, TheCharacterIsVisibleWithAWallBehind) {
    GoOn();
    DestroyZombies();
    const Camera& camera = *SceneServices().Resolve<IPlayerCameraHolder>().GetCamera();
    for (float wallBehind : {1.f, 1.3f, 1.7f, 2.5f}) {
        // The number is added to z = -6, so the player starts at -5 and stands further forward
        // each time, up to -3.5.
        SetPlayerPosition({18.5f, 0.1f, -6 + wallBehind}); // in front of a house
        Look({});
        Pause(1.5f);
        auto head = camera.WorldToViewport(Player().lookPoint()->Position());
        // Both coordinates must lie between 0 and 1, which is the visible part of the picture. A
        // head without a position in the view fails as well.
        EXPECT_TRUE(head && std::abs(head->x - 0.5f) < 0.5f && std::abs(head->y - 0.5f) < 0.5f) << wallBehind;
    }
}

TEST_F(ReachScenario, TheBorderOfTheWorldDoesNotPushTheCamera) {
    GoOn();
    DestroyZombies();
    const Transform& eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform();
    int tried = 0;
    for (const Collider* border : InScenes().FindAll<BoxCollider>()) {
        if (border->GetObject().Name() != "Border") continue;
        // Inwards means towards the origin, so this expects the borders to lie around it. For a
        // border centred at (50, 0, 0), the floor is sought near x = 48.8.
        Vector3 middle = border->Bounds().center.Flat(), inwards = -middle.Normalized();
        NavMeshHit floor;
        if (!Game().engine.navigation.SamplePosition(middle + inwards * 1.2f, floor, 1)) continue;
        tried++;
        SetPlayerPosition(floor.position);
        // Looking inwards puts the border behind the camera, where it would shorten the distance
        // if it counted as an obstacle.
        Look(Quaternion::LookRotation(inwards));
        Pause(1.5f);
        EXPECT_GT(Distance(eye.Position(), Player().lookPoint()->Position()), 3) << middle.x << " " << middle.z;
    }
    // Borders without a floor nearby are skipped, so at least one must have been tested.
    EXPECT_GT(tried, 0);
}

// Asks the expected object itself whether it is being interacted with, which is stricter than the
// check in ReachScenario that something is on offer.
class AtHandScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(AtHandScenario, AnItemOnANearShelfIsOfferedBeforeAMarkedObject) {
    Load("SummerHouse");
    DestroyZombies();
    // Marks the stations as quest targets, so that they compete with the tin for the offer.
    for (auto* bed : InScenes().FindAll<StationView>())
        if (GameEntity* entity = bed->LinkedEntity()) entity->ReplaceMarked(MarkerInfo(EMarkerType::Quest));
    const SceneObject& tin = *InScenes().FindObject("9.1.2 Tin");
    SetPlayerPosition({-3.9f, 0.1f, 13.6f}); // between the shelf and the garden
    LookAt(tin.Parent()->GetTransform().TransformPoint({0, 1.3f, 0.2f}));
    Pause(0.5f);
    EXPECT_TRUE(tin.Get<InteractableView>()->LinkedEntity()->isInteracting());
}

TEST_F(AtHandScenario, ANoteOnABoardIsReadFromItsFront) {
    Load("FishermanVillage");
    int sheets = 0;
    for (auto* sheet : InScenes().FindAll<NoteView>()) {
        sheets++;
        for (float side : {-1.f, 1.f}) {
            Vector3 place = sheet->GetTransform().TransformPoint({0.2f, 0, side * 1.1f});
            SetPlayerPosition({place.x, 0.2f, place.z});
            DestroyZombies();
            LookAt(sheet->GetTransform().Position());
            Pause(0.3f);
            // The written side faces the negative z of the sheet. The note must be offered from
            // there, and must not be from the same distance behind it.
            EXPECT_EQ(sheet->LinkedEntity()->isInteracting(), side < 0) << sheet->GetObject().Path();
        }
    }
    EXPECT_GT(sheets, 4);
}

/// The camera sees the written side, but the character is beside the board.
TEST_F(AtHandScenario, ANoteOnABoardCanBeReadFromBesideTheBoard) {
    Load("FishermanVillage");
    for (GameEntity* thing : GameWorld().GetGroup(GameMatcher::Loot()).GetEntities())
        thing->isDestroyed(true); // items could cover the board
    for (auto* sheet : InScenes().FindAll<NoteView>()) {
        const Transform& paper = sheet->GetTransform();
        if (paper.Parent()->GetObject().Name() != "Board") continue; // others are on walls
        // This is 0.9 to the side and slightly behind the plane of the writing, so the character
        // is not in front of the sheet.
        Vector3 place = paper.TransformPoint({0.9f, 0, 0.1f});
        SetPlayerPosition({place.x, 0.2f, place.z});
        DestroyZombies();
        // The target lies 5 ahead of the player's own look point, so the view runs parallel to the
        // direction of the sheet and past it, not at its middle.
        LookAt(Player().lookPoint()->Position() + paper.Forward() * 5);
        Pause(0.3f);
        EXPECT_TRUE(sheet->LinkedEntity()->isInteracting()) << sheet->GetObject().Path();
        Picture("beside a board");
    }
}

class WrittenScenario : public PlayTest, public testing::WithParamInterface<std::string> {
protected:
    void SubstituteResources() override { StartAfresh(); }

    /// Whether the player can read the note from a place on the floor: in front of it if it hangs, otherwise on any
    /// side.
    bool CanBeRead(const ANoteView& note) {
        const Transform& sheet = note.GetTransform();
        // A hanging note gets a single turn and so 9 places, while one that lies gets eight turns
        // and 72. The first place that works ends the search and leaves the player there for the
        // picture.
        for (float turn = 0; turn < (note.hangs ? 1 : 360); turn += 45)
            for (float away : {1.f, 1.5f, 2.f})
                for (float aside : {0.f, -0.6f, 0.6f}) {
                    Vector3 way = sheet.Rotation() * Quaternion::Euler(0, turn, 0) * Vector3{aside, 0, -away};
                    // Brings the search from the note down to about the floor. A hanging note at a
                    // height of 1.7 is searched from 0.2, with a reach of 0.8 around it.
                    float height = note.hangs ? 1.5f : 0.8f;
                    NavMeshHit floor;
                    if (!Game().engine.navigation.SamplePosition(sheet.Position() + way - Vector3::Up() * height, floor,
                                                                 0.8f))
                        continue;
                    SetPlayerPosition(floor.position + Vector3::Up() * 0.1f);
                    LookAt(sheet.Position());
                    Pause(0.3f);
                    if (note.LinkedEntity()->isInteracting()) return true;
                }
        return false;
    }
};
// The name of the place becomes part of the test's name, so it may hold only letters, digits and
// underscores and must not occur twice.
INSTANTIATE_TEST_SUITE_P(Places, WrittenScenario, testing::ValuesIn(ShippedPlaces({ELocationType::WaveModeLocation})),
                         [](auto& scene) { return scene.param; });

TEST_P(WrittenScenario, EachNoteCanBeRead) {
    Load(GetParam());
    DestroyZombies();
    // CanBeRead looks for places on the navigation mesh, so navigation is finished before the
    // first search.
    Game().engine.navigation.Finish();
    for (auto* note : InScenes().FindAll<ANoteView>()) {
        if (!note->LiesOpen() || note->GetTransform().Position().y < -2) continue; // hidden until its mission begins
        EXPECT_TRUE(CanBeRead(*note)) << note->GetObject().Path();
        Picture("written " + note->GetObject().Name());
    }
}

} // namespace
