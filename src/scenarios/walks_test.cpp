// The player cannot get stuck in the shipped locations, or fall out of them.

#include "engine/physics/character_controller.h"
#include "engine/render/model.h"
#include "model/game.h"
#include "scenarios/harness/match_play.h"
#include "scenarios/harness/shipped_places.h"
#include "train/locomotive_transition.h"

namespace {

/// Explores everything that the player can reach by walking, jumping and dropping, in steps of a little more than 1 m.
class WalkScenario : public PlayTest, public testing::WithParamInterface<std::string> {
protected:
    /// A square metre of ground, and a height in steps of 0.9 m.
    using Spot = std::array<int, 3>;
    static std::string ToText(const Vector3& p) { return Format("{0}, {1}, {2}", p.x, p.y, p.z); }
    static Spot SpotAt(const Vector3& p) {
        return {static_cast<int>(std::floor(p.x)), RoundToInt(p.y / 0.9f), static_cast<int>(std::floor(p.z))};
    }

    void Explore() {
        auto& body = *GameWorld().playerEntity()->transform()->GetObject().GetInChildren<CharacterController>();
        start_ = Settle(body);
        open_ = {start_};
        places_[SpotAt(start_)] = start_;
        while (!open_.empty()) {
            Vector3 from = open_.back();
            open_.pop_back();
            for (Vector3 way : {Vector3{1, 0, 0}, Vector3{-1, 0, 0}, Vector3{0, 0, 1}, Vector3{0, 0, -1}})
                if (!Go(body, from, way, 0)) Go(body, from, way, 0.5f); // on open ground, a jump leads to the same spot
        }
    }
    /// Returns the places from which no way leads back to the start.
    std::vector<Vector3> Traps() {
        std::set<Spot> fine{SpotAt(start_)};
        std::vector<Spot> open{SpotAt(start_)};
        while (!open.empty()) {
            Spot to = open.back();
            open.pop_back();
            for (const Spot& from : waysBack_[to])
                if (fine.insert(from).second) open.push_back(from);
        }
        std::vector<Vector3> traps;
        for (auto& [spot, place] : places_)
            if (!fine.contains(spot)) traps.push_back(place);
        return traps;
    }

    /// Compares what the player could reach on the train with what the train counts as aboard.
    void CheckTrain() {
        auto& service = SceneServices().Resolve<ILocomotiveService>();
        for (auto& [what, place, isAboard] :
             std::initializer_list<std::tuple<const char*, Vector3, bool>>{{"cab", {0, 1.23f, -4}, true},
                                                                           {"gangway", {0, 1.23f, -6.2f}, true},
                                                                           {"deck", {0, 1.35f, -18}, true},
                                                                           {"top step", {1.8f, 1.15f, -4}, true},
                                                                           {"second step", {2.2f, 0.85f, -4}, true},
                                                                           {"platform", {2.2f, 1.2f, -4}, false},
                                                                           {"below the coupling", {0, 0, -6.2f}, false},
                                                                           {"beside the cab", {-2, 0, -3}, false}}) {
            Vector3 there = service.LocomotiveEntity()->transform()->TransformPoint(place);
            auto isNear = [&](auto& reached) { return Distance(reached.second, there) < 1.1f; };
            EXPECT_TRUE(!isAboard || std::ranges::any_of(places_, isNear)) << what;
            GameWorld().playerEntity()->ReplacePosition(there);
            EXPECT_EQ(service.IsPlayerStayOverLocomotive(), isAboard) << what;
        }
    }
    /// The lever can be pulled from a platform, which moves the player into the cab.
    void PullLeverFromPlatform() {
        auto& service = SceneServices().Resolve<ILocomotiveService>();
        SceneServices().Resolve<ILocomotiveCustomThrottleUsableHandlerHolder>().Value(
            nullptr); // removes the handler of the tutorial
        GameEntity &train = *service.LocomotiveEntity(), &lever = *service.LocomotiveThrottleHandle();
        if (!lever.isUsable()) return; // in wave mode, the train does not leave
        auto canPullFrom = [&](const Vector3& place) {
            GameWorld().playerEntity()->ReplacePosition(train.transform()->TransformPoint(place));
            return lever.useHandle()->CanBeUsed(lever, &train);
        };
        EXPECT_FALSE(canPullFrom({2.4f, 0, -3.5f}));
        EXPECT_TRUE(canPullFrom({2.4f, 1.2f, -3.5f}));
        EXPECT_FALSE(service.IsPlayerStayOverLocomotive());
        lever.useHandle()->HandleUseBegin(lever, &train);
        EXPECT_TRUE(service.IsPlayerStayOverLocomotive());
        lever.useHandle()->HandleUseComplete(lever, &train);
        for (Vector3 shutOut :
             {Vector3{1.7f, 1.2f, -4.6f}, {-1.8f, 1.2f, -4.6f}, {0, 1.3f, -6}}) { // on the steps and in the gangway
            ASSERT_TRUE(canPullFrom(shutOut));
            lever.useHandle()->HandleUseBegin(lever, &train);
            Vector3 at = train.transform()->InverseTransformPoint(Player().position());
            EXPECT_TRUE(std::abs(at.x) < 1.2f && at.z > -5.5f) << ToText(shutOut);
            lever.useHandle()->HandleUseComplete(lever, &train);
        }
    }
    /// Runs at the cab from both sides. The player must get aboard and stay there, even after running on from the
    /// platform.
    void GetOnTrain() {
        auto& body = *GameWorld().playerEntity()->transform()->GetObject().GetInChildren<CharacterController>();
        auto& train = *SceneServices().Resolve<ILocomotiveService>().LocomotiveEntity()->transform();
        for (float side : {-1.f, 1.f})
            for (float along : {-3.1f, -4.f, -5.f, -6.2f}) {
                body.GetTransform().Position(train.TransformPoint({side * 4, 1.5f, along}));
                Settle(body);
                Vector3 ahead = train.Rotation() * Vector3{-side, 0, 0};
                int steps = side > 0 ? 60 : 26;
                for (int i = 0; i < steps; i++) body.Move(ahead * 0.13f - Vector3::Up() * 0.13f);
                EXPECT_GT(train.InverseTransformPoint(body.GetTransform().Position()).y, 1.2f) << side << ", " << along;
            }
    }

    /// Expects no reachable place inside a trunk, a boulder or a pile of wood.
    void CheckThings() {
        const Bounds trunk{{0, 1, 0}, {0.25f, 1, 0.25f}};
        const std::map<std::string, Bounds> solid{{"pine", trunk},
                                                  {"pineSlim", trunk},
                                                  {"oak", trunk},
                                                  {"birch", trunk},
                                                  {"boulder", {{0, 0.4f, 0}, {0.9f, 0.4f, 0.7f}}},
                                                  {"logWall", {{0, 0.5f, -0.3f}, {1.5f, 0.5f, 0.3f}}}};
        for (Model* model : InScenes().FindAll<Model>()) {
            auto thing = solid.find(model->mesh);
            if (thing == solid.end()) continue;
            for (auto& [spot, place] : places_)
                EXPECT_FALSE(
                    thing->second.Contains(model->GetTransform().InverseTransformPoint(place + Vector3::Up() * 0.2f)))
                    << model->mesh << " at " << ToText(place);
        }
    }

    std::map<Spot, Vector3> places_;

private:
    /// Moves a step in the direction `way`, and notes where it ends. Returns whether the body stayed on the ground and
    /// met no obstacle.
    bool Go(CharacterController& body, const Vector3& from, const Vector3& way, float jump) {
        body.GetTransform().Position(from);
        if (jump > 0) body.Move(Vector3::Up() * jump);
        const Vector3 step = way * 0.26f - Vector3::Up() * (jump > 0 ? 0 : 0.1f);
        bool isOpen = jump == 0;
        const Spot before = SpotAt(from);
        auto isThere = [&] { return SpotAt(body.GetTransform().Position()) != before; };
        for (int i = 0; i < 4 || (i < 8 && !isThere()); i++) // uphill, each move is shorter
            isOpen &= body.Move(step) == CollisionFlags::Below;
        Vector3 to = isOpen ? body.GetTransform().Position() : Settle(body);
        Spot spot = SpotAt(to);
        if (spot != before) {
            waysBack_[spot].push_back(before);
            if (places_.emplace(spot, to).second) open_.push_back(to);
        }
        return isOpen;
    }
    static Vector3 Settle(CharacterController& body) {
        for (int i = 0; i < 60; i++) {
            body.Move(Vector3::Up() * -0.25f);
            if (body.IsGrounded()) break;
        }
        return body.GetTransform().Position();
    }

    Vector3 start_;
    std::vector<Vector3> open_; // places from which the next steps are still to be tried
    std::map<Spot, std::vector<Spot>> waysBack_;
};
INSTANTIATE_TEST_SUITE_P(Places, WalkScenario, testing::ValuesIn(ShippedPlaces()),
                         [](auto& scene) { return scene.param; });

TEST_P(WalkScenario, ThePlayerGetsStuckNowhere) {
    if (GetParam() == "WaveModeLocation") LoadWaveMode(GetParam());
    else Load(GetParam());
    DestroyZombies();
    for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()).GetEntities()) {
        door->isLocked(false);
        door->isOpened(true);
    }
    Pause(2);
    Explore();
    EXPECT_GT(places_.size(), 1500u); // even the clearing, which is fenced in until the train leaves
    for (auto& [spot, place] : places_) {
        EXPECT_LT(std::abs(place.x), 50) << ToText(place);
        EXPECT_LT(std::abs(place.z), 50) << ToText(place);
        EXPECT_GT(place.y, -5) << ToText(place);
    }
    CheckThings();
    CheckTrain();
    GetOnTrain();
    PullLeverFromPlatform();
    for (const Vector3& trap : Traps()) ADD_FAILURE() << "no way back from " << ToText(trap);
}

class FenceScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

/// Markers lead straight across the gardens.
TEST_F(FenceScenario, ThePlayerCanJumpOverHedgesAndFences) {
    Load("SummerHouse");
    DestroyZombies();
    struct {
        const char* name;
        float z;
    } fences[] = {{"hedge", -7.9f}, {"picket fence", 6.5f}};
    for (auto& fence : fences) {
        SetPlayerPosition({-2.4f, 0.1f, fence.z});
        LookAt(Vector3{-20, 1.5f, fence.z});
        FakeMoveForward();
        for (int jump = 0; jump < 4; jump++) Press("[InteractView] - ButtonJump");
        FakeMoveStop();
        EXPECT_LT(Player().position().x, -5.5f) << fence.name;
    }
}

struct Way {
    std::string what, place;
    Vector3 from, to;
};

class WayScenario : public PlayTest, public testing::WithParamInterface<Way> {
protected:
    void SubstituteResources() override { StartAfresh(); }
};
INSTANTIATE_TEST_SUITE_P(
    , WayScenario,
    testing::Values(Way{"OverAVegetableBed", "SummerHouse", {-12.6f, 0.1f, 14.6f}, {-12.6f, 0, 17.4f}},
                    Way{"OutOfTheWaterAtTheDivingTower", "SummerHouse", {32.4f, -1, 7}, {32.4f, 0, 1}},
                    Way{"OutOfTheWaterBesideARowboat", "SummerHouse", {26, -1, -6}, {26, 0, 0}},
                    Way{"OutOfTheWaterBesideTheCutter", "FishermanVillage", {33, -1, 21.4f}, {28.4f, 0, 18.6f}}),
    [](auto& way) { return way.param.what; });

TEST_P(WayScenario, ThePlayerCanWalkAlongEachWay) {
    auto& way = GetParam();
    Load(way.place);
    DestroyZombies();
    SetPlayerPosition(way.from);
    Vector3 ahead = (way.to - way.from).Flat();
    LookAt(way.from + ahead * 100);
    FakeMoveForward();
    Pause(5);
    FakeMoveStop();
    EXPECT_GT((Player().position() - way.from).Dot(ahead.Normalized()), ahead.Magnitude());
}

} // namespace
