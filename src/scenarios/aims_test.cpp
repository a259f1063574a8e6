// Scenarios walk and turn by fixed numbers. If a location, speed or camera changes, these tests name the object that
// they now miss.

#include "engine/scene/camera.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/systems/action_commands.h"
#include "scenarios/harness/match_play.h"
#include "world/camera_holders.h"
#include "world/interactable_view.h"
#include "world/layer_masks.h"
#include "world/line_of_sight.h"

namespace {

class AimsTest : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }

    struct Aim {
        std::string name;
        GameEntity& object;
        Vector3 from;             // the player's place, relative to the object
        float walk = 0;           // seconds of walking straight on
        float left = 0;           // pixels of a drag
        bool facesObject = false; // before the drag
    };

    /// Returns the object that the player looks at.
    const Transform* InView() {
        auto& camera = SceneServices().Resolve<IPlayerCameraHolder>();
        RaycastHit hit;
        bool isHit =
            Game().engine.physics.SphereCast(StartOfSight(camera), 0.3f, camera.GetCamera()->GetTransform().Forward(),
                                             hit, Physics::Far, LayerMasks::All & ~LayerMasks::Player);
        auto* view = isHit ? hit.object->GetInParent<InteractableView>() : nullptr;
        return view ? &view->GetTransform() : nullptr;
    }

    void Check(const Aim& aim) {
        Step step(*this, aim.name);
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(),
                                           aim.facesObject ? Quaternion::LookRotation(-aim.from) : Quaternion());
        SetPlayerPosition(aim.object.transform()->Position() + aim.from);
        Pause(1);
        if (aim.walk > 0) {
            FakeMoveForward();
            Pause(aim.walk);
            FakeMoveStop();
            Pause(1);
        }
        if (aim.left > 0) {
            FakeTouchLeft(aim.left);
            Pause(1);
        }
        EXPECT_EQ(InView(), aim.object.transform().Get()) << aim.name;
    }
};

TEST_F(AimsTest, ScriptedWalksAndTurnsEndAtTheirObject) {
    Load("TestLocation");
    GameEntity& ladder = *GameWorld().GetGroup(GameMatcher::Ladder()).GetSingleEntity();
    Check({.name = "a ladder from below", .object = ladder, .from = {0, 1, -1}});
    Check({.name = "a ladder from above", .object = ladder, .from = {0, 4, 1}, .left = 150, .facesObject = true});
    for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()).GetEntities())
        Check({.name = Format("a {0} door", door->door()), .object = *door, .from = {0, 0, -3}, .walk = 1});
}

} // namespace
