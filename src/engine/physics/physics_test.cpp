/*
 * Checks casts, overlaps, trigger events and flying bodies through a whole engine, with steps of
 * 0.02 s. The fixture builds named objects, and Notes writes down events as text, so that one
 * comparison checks their kind, order and number. Tests of queries make no steps, as queries have
 * to see movements at once, while events of movements need a step. The PhysicsRepeats tests create
 * their own engines, as they compare one run with another.
 */
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"

#include <gtest/gtest.h>

namespace {

struct PhysicsTest : testing::Test {
    Engine engine;
    Physics& physics = engine.physics;
    RaycastHit hit;

    // Sets layer and position before the collider is added, so that it starts in the right place.
    template <class T>
    T& Make(const char* name, const Vector3& at, const char* layer = "Default") {
        SceneObject& object = engine.scenes.Create(name);
        object.Layer(Layers::ByName(layer));
        object.GetTransform().Position(at);
        return object.Add<T>();
    }
    BoxCollider& Box(const char* name, const Vector3& at, const Vector3& size, const char* layer = "Default") {
        auto& box = Make<BoxCollider>(name, at, layer);
        box.Size(size);
        return box;
    }
    void Steps(int count) {
        while (count--) engine.Step(0.02f);
    }
};

/// Records the events of a trigger.
struct Notes : Component, ITriggerListener, IContactListener {
    // One word for each event: + for enter, = for stay, - for exit and ! for a contact, then the
    // name of the other object.
    std::string text;
    void OnTriggerEnter(Collider& other) override { text += "+" + other.GetObject().Name() + " "; }
    void OnTriggerStay(Collider& other) override { text += "=" + other.GetObject().Name() + " "; }
    void OnTriggerExit(Collider& other) override { text += "-" + other.GetObject().Name() + " "; }
    void OnContact(const Contact& contact) override { text += "!" + contact.other.GetObject().Name() + " "; }
    // Also empties the text, so the next check sees only newer events.
    std::string Take() { return std::exchange(text, {}); }
};

TEST_F(PhysicsTest, RaysFindTheNearestColliderOfTheirLayers) {
    Box("Wall", {0, 0, 5}, {2, 2, 1});
    Box("Loot", {0, 0, 3}, {1, 1, 1}, "Interactable").IsTrigger(true);
    Box("Ghost", {0, 0, 2}, {1, 1, 0.2f}, "Ignore Raycast");
    // The direction has length 2, but the distance is still in metres: the front of Loot is at 3 -
    // 0.5 = 2.5. Ghost is nearer, at 1.9, but the default layers leave it out.
    ASSERT_TRUE(physics.Raycast({}, {0, 0, 2}, hit));
    EXPECT_EQ(hit.object->Name(), "Loot");
    EXPECT_NEAR(hit.distance, 2.5f, 1e-4f);
    EXPECT_LT(Distance(hit.point, {0, 0, 2.5f}), 1e-4f);
    EXPECT_LT(Distance(hit.normal, {0, 0, -1}), 1e-4f);
    // Now Ghost's layer counts, and Loot is skipped as a trigger.
    ASSERT_TRUE(physics.Raycast({}, {0, 0, 1}, hit, 10, Layers::All, Triggers::Ignore));
    EXPECT_EQ(hit.object->Name(), "Ghost");
    // An unknown name adds no layer to the mask, so only Wall is left. Alone, as below, it gives
    // an empty mask.
    ASSERT_TRUE(physics.Raycast({}, {0, 0, 1}, hit, 10, Layers::Mask({"Default", "Nonsense"})));
    EXPECT_EQ(hit.object->Name(), "Wall");

    // If nothing is hit, `hit` does not change.
    EXPECT_FALSE(physics.Raycast({}, {0, 0, 1}, hit, 1));
    EXPECT_FALSE(physics.Raycast({}, {0, 1, 0}, hit));
    EXPECT_FALSE(physics.Raycast({}, {}, hit));
    EXPECT_FALSE(physics.Raycast({}, {0, 0, 1}, hit, 10, Layers::Mask({"Nonsense"})));
    EXPECT_EQ(hit.object->Name(), "Wall");
}

TEST_F(PhysicsTest, CollidersAreWhereTheirObjectsAre) {
    SceneObject& train = engine.scenes.Create("Train");
    Collider& door = Box("Door", {0, 0, 5}, {1, 2, 0.1f});
    door.GetObject().Parent(&train);
    EXPECT_TRUE(physics.Raycast({}, {0, 0, 1}, hit));
    // The door moves with its parent to z = 15, and its front is half its thickness nearer, at
    // 14.95. There is no step in between, so the cast itself has to notice the movement.
    train.GetTransform().Position({0, 0, 10});
    ASSERT_TRUE(physics.Raycast({}, {0, 0, 1}, hit));
    EXPECT_NEAR(hit.distance, 14.95f, 1e-3f);
    // The scale halves both the way from the train to the door and the door's thickness: 10 + 2.5
    // - 0.025 = 12.475.
    train.GetTransform().LocalScale({1, 1, 0.5f});
    ASSERT_TRUE(physics.Raycast({}, {0, 0, 1}, hit));
    EXPECT_NEAR(hit.distance, 12.475f, 1e-3f);
    EXPECT_NEAR(door.Bounds().Min().z, 12.475f, 1e-3f);
    // Turns the door from the train's front to its side, to x = 2.5 and z = 10. The old ray now
    // misses it.
    train.GetTransform().Rotation(Quaternion::Euler(0, 90, 0));
    EXPECT_FALSE(physics.Raycast({}, {0, 0, 1}, hit));
    ASSERT_TRUE(physics.Raycast({0, 0, 10}, {1, 0, 0}, hit));
    EXPECT_NEAR(hit.distance, 2.475f, 1e-3f);
    door.GetObject().SetActive(false);
    EXPECT_FALSE(physics.Raycast({0, 0, 10}, {1, 0, 0}, hit));
    door.GetObject().SetActive(true);
    EXPECT_TRUE(physics.Raycast({0, 0, 10}, {1, 0, 0}, hit));
    door.GetObject().Destroy();
    EXPECT_FALSE(physics.Raycast({0, 0, 10}, {1, 0, 0}, hit));
}

TEST_F(PhysicsTest, CastsIgnoreTheColliderInWhichTheyStart) {
    Box("Room", {}, {4, 4, 4});
    Make<SphereCollider>("Ball", {0, 0, 0.3f}).Radius(1);
    Box("Wall", {0, 0, 8}, {4, 4, 1});
    // Room and Ball both contain the start and are skipped. The front of Wall is at 7.5, and a
    // sphere of 0.3 stops that much earlier, at 7.2. The box below stops at 7.
    for (bool ray : {true, false}) {
        ASSERT_TRUE(ray ? physics.Raycast({}, {0, 0, 1}, hit) : physics.SphereCast({}, 0.3f, {0, 0, 1}, hit));
        EXPECT_EQ(hit.object->Name(), "Wall");
        EXPECT_NEAR(hit.distance, ray ? 7.5f : 7.2f, 2e-3f);
    }
    ASSERT_TRUE(physics.BoxCast({}, {0.5f, 0.5f, 0.5f}, {0, 0, 1}, hit));
    EXPECT_NEAR(hit.distance, 7, 2e-3f);

    std::array<RaycastHit, 5> hits;
    // Unlike the casts above, this one also reports what it touches at the start.
    ASSERT_EQ(physics.SphereCastAll({}, 0.3f, {0, 0, 1}, hits), 3);
    EXPECT_EQ(hits[0].object->Name(), "Room");
    EXPECT_EQ(hits[1].object->Name(), "Ball");
    EXPECT_EQ(hits[1].distance, 0);
    EXPECT_NEAR(hits[2].distance, 7.2f, 2e-3f);
    EXPECT_EQ(physics.SphereCastAll({}, 0.3f, {0, 0, 1}, std::span(hits).first(2)), 2);
    EXPECT_EQ(physics.SphereCastAll({}, 0.3f, {}, hits), 0);
}

TEST_F(PhysicsTest, OverlapsReturnTheNearestColliderFirst) {
    Box("Far", {2, 0, 0}, {2, 1, 1});
    Box("Near", {-1, 0, 0}, {1, 1, 1});
    Box("Away", {0, 5, 0}, {1, 1, 1});
    Make<SphereCollider>("Ball", {0, 0, 1.2f}).Radius(0.5f);
    std::array<Collider*, 8> found;
    // The middles are 1, 1.2 and 2 m away, so the order is Near, Ball, Far. Far is included as it
    // begins at x = 1, within the radius of 1.1.
    ASSERT_EQ(physics.OverlapSphere({}, 1.1f, found), 3);
    EXPECT_EQ(found[0]->GetObject().Name(), "Near");
    EXPECT_EQ(found[1]->GetObject().Name(), "Ball");
    EXPECT_EQ(physics.OverlapBox({}, {1.1f, 0.1f, 0.1f}, found), 2);
    // The long side now points along z. It reaches Ball, which begins at 0.7, but no longer Near
    // and Far at the sides.
    EXPECT_EQ(physics.OverlapBox({}, {1.1f, 0.1f, 0.1f}, found, Quaternion::Euler(0, 90, 0)), 1);
    EXPECT_EQ(physics.OverlapSphere({}, 1.1f, std::span(found).first(1)), 1);
}

TEST_F(PhysicsTest, TerrainIsSolidFromAbove) {
    auto& terrain = Make<TerrainCollider>("Ground", {10, 0, 0}, "Ground");
    // Nine heights over 8 by 8 m, with a peak of 2 m in the middle. The terrain is centred on its
    // object, so it reaches from x = 6 to 14.
    terrain.Heights({0, 0, 0, 0, 2, 0, 0, 0, 0}, 3, {8, 8});
    ASSERT_TRUE(physics.Raycast({10, 10, 0}, {0, -1, 0}, hit));
    EXPECT_NEAR(hit.point.y, 2, 1e-3f);
    // Halfway between the peak and the edge, so half as high. A slope of 2 m in 4 m gives a normal
    // with y of about 0.89.
    ASSERT_TRUE(physics.Raycast({12, 10, 0}, {0, -1, 0}, hit));
    EXPECT_NEAR(hit.point.y, 1, 1e-3f);
    EXPECT_GT(hit.normal.y, 0.8f);
    EXPECT_FALSE(physics.Raycast({10, -5, 0}, {0, 1, 0}, hit));
    ASSERT_TRUE(physics.SphereCast({10, 10, 0}, 0.5f, {0, -1, 0}, hit));
    EXPECT_NEAR(hit.distance, 7.5f, 0.07f);
    EXPECT_NEAR(terrain.Bounds().Max().x, 14, 1e-4f);
}

TEST_F(PhysicsTest, TriggersReportWhoEntersAndLeaves) {
    SceneObject& zone = Box("Zone", {}, {4, 4, 4}).GetObject();
    zone.Get<Collider>()->IsTrigger(true);
    auto& notes = zone.Add<Notes>();
    Box("Scenery", {1, 0, 0}, {1, 1, 1}); // no event of the zone, as neither has a rigidbody
    SceneObject& walker = engine.scenes.Create("Walker");
    walker.GetTransform().Position({10, 0, 0});
    walker.Add<Rigidbody>().IsKinematic(true);
    walker.Add<CapsuleCollider>();
    SceneObject& feet = walker.AddChild("Feet");
    feet.Add<SphereCollider>().IsTrigger(true);
    auto& remote = engine.scenes.Create("Remote").Add<Notes>();
    // Remote has no collider, and hears the events of Feet only through this subscription.
    Subscription listening = feet.Get<Collider>()->Listen(remote);

    Steps(1);
    EXPECT_EQ(notes.Take(), "");
    walker.GetTransform().Position({});
    EXPECT_EQ(notes.Take(), "");
    Steps(2);
    // The first step gives the enters and the second the stays. Remote also hears of Scenery, as
    // Feet is a trigger that belongs to a body.
    EXPECT_EQ(notes.Take(), "+Walker +Feet =Walker =Feet ");
    EXPECT_EQ(remote.Take(), "+Zone +Scenery =Zone =Scenery ");
    walker.GetTransform().Position({10, 0, 0});
    Steps(1);
    EXPECT_EQ(notes.Take(), "-Walker -Feet ");

    walker.GetTransform().Position({0, 0, 1});
    Steps(1);
    notes.Take();
    feet.SetActive(false);
    // Switching a collider off tells the exit at once, without a step.
    EXPECT_EQ(notes.Take(), "-Feet ");
    feet.SetActive(true);
    Steps(1);
    // Walker has stayed all the time, but Feet counts as new after its return.
    EXPECT_EQ(notes.Take(), "=Walker +Feet ");
    walker.Destroy();
    Steps(1);
    EXPECT_EQ(notes.Take(), "-Walker -Feet ");
}

TEST_F(PhysicsTest, ATriggerMovedOverARestingObjectFindsItAtOnce) {
    SceneObject& waiting = Box("Waiting", {}, {1, 1, 1}).GetObject();
    waiting.Add<Rigidbody>().IsKinematic(true);
    // Lets the body rest for longer than Bullet keeps unmoved boxes among those that search. It
    // must still find the zone, as the zone has no rigidbody and does not search itself.
    Steps(10);
    SceneObject& zone = Box("Zone", {9, 0, 0}, {4, 4, 4}).GetObject();
    zone.Get<Collider>()->IsTrigger(true);
    auto& notes = zone.Add<Notes>();
    Steps(10);
    // The zone now reaches from x = -1 to 3, over the waiting box.
    zone.GetTransform().Position({1, 0, 0});
    Steps(1);
    EXPECT_EQ(notes.Take(), "+Waiting ");
    SceneObject& other = Box("Other", {1, 0, 0}, {1, 1, 1}).GetObject();
    other.Get<Collider>()->IsTrigger(true);
    auto& heard = other.Add<Notes>();
    Steps(1);
    EXPECT_EQ(heard.Take(), "+Waiting ");
}

TEST_F(PhysicsTest, ASolidObjectMayBecomeATrigger) {
    SceneObject& hatch = Box("Hatch", {}, {4, 1, 4}).GetObject();
    auto& notes = hatch.Add<Notes>();
    Box("Crate", {0, 1, 0}, {1, 1, 1}).GetObject().Add<Rigidbody>();
    Steps(20);
    // Crate lies on the hatch, but solid contacts are told only to flying bodies, and the hatch
    // has none.
    EXPECT_EQ(notes.Take(), "");
    hatch.Get<Collider>()->IsTrigger(true);
    // Crate has to fall 2 m to leave the hatch, which takes about 0.64 s, or 32 steps.
    Steps(100);
    std::string text = notes.Take();
    EXPECT_TRUE(text.starts_with("+Crate =Crate ")) << text;
    EXPECT_TRUE(text.ends_with("=Crate -Crate ")) << text;
}

TEST_F(PhysicsTest, LayersDecideWhichObjectsCollide) {
    SceneObject& ghost = Box("Ghost", {}, {1, 1, 1}, "BuildingTrigger").GetObject();
    ghost.Get<Collider>()->IsTrigger(true);
    ghost.Add<Rigidbody>().IsKinematic(true);
    auto& notes = ghost.Add<Notes>();
    Box("Ground", {}, {9, 0.1f, 9}, "Ground");
    SceneObject& other = Box("Other", {}, {1, 1, 1}, "Floor").GetObject();
    Box("Head", {}, {1, 1, 1}, "ZombieHead");
    Steps(1);
    // Ghost overlaps all three, but its layer meets neither Ground nor Floor, and ZombieHead meets
    // nothing.
    EXPECT_EQ(notes.Take(), "");
    other.Layer(Layers::ByName("Interactable"));
    Steps(1);
    EXPECT_EQ(notes.Take(), "+Other ");
    other.Layer(Layers::ByName("Floor"));
    Steps(1);
    EXPECT_EQ(notes.Take(), "-Other ");
}

TEST_F(PhysicsTest, ListenersMaySwitchOffReportedObjects) {
    struct Eater : Component, ITriggerListener {
        int eaten = 0;
        void OnTriggerEnter(Collider& other) override {
            eaten++;
            other.GetObject().SetActive(false);
        }
    };
    SceneObject& mouth = Box("Mouth", {}, {4, 4, 4}).GetObject();
    mouth.Get<Collider>()->IsTrigger(true);
    mouth.Add<Rigidbody>().IsKinematic(true);
    auto& eater = mouth.Add<Eater>();
    for (int i = 0; i < 3; i++) Box("Bite", {}, {1, 1, 1}).GetObject().Add<Notes>();
    Steps(2);
    EXPECT_EQ(eater.eaten, 3);
    // Mouth was created first and is told first. It switches each Bite off before that one hears
    // of the enter, so only the exit remains.
    for (Notes* notes : engine.scenes.FindAll<Notes>(true)) EXPECT_EQ(notes->text, "-Mouth ");
}

TEST_F(PhysicsTest, ThrownBodiesStopAtThinWalls) {
    Box("Wall", {0, 0, 5}, {10, 10, 0.05f});
    auto& fence = Make<MeshCollider>("Fence", {0, 0, -5});
    // The same triangle twice, in opposite orders, so that it faces both ways.
    fence.Triangles({{-9, -9, 0}, {0, 9, 0}, {9, -9, 0}, {-9, -9, 0}, {9, -9, 0}, {0, 9, 0}});
    // At 60 m/s a body moves 1.2 m per step, 24 times the thickness of the wall. Positive speeds
    // lead to Wall, negative ones to Fence.
    for (float speed : {8.f, 20.f, 60.f, -8.f, -20.f, -60.f}) {
        SceneObject& grenade = engine.scenes.Create("Grenade");
        grenade.AddChild("Shell").Add<SphereCollider>().Radius(0.1f);
        auto& body = grenade.Add<Rigidbody>();
        auto& notes = grenade.Add<Notes>();
        body.AddImpulse({0, 2, speed});
        Steps(100);
        EXPECT_TRUE(notes.text.starts_with(speed > 0 ? "!Wall " : "!Fence ")) << speed << notes.text;
        EXPECT_LT(std::abs(body.Position().z), 5) << speed;
        grenade.Destroy();
        Steps(1);
    }
}

TEST_F(PhysicsTest, BodiesFallAndComeToRest) {
    Box("Ground", {0, -0.5f, 0}, {20, 1, 20});
    SceneObject& crate = Box("Crate", {0, 5, 0}, {1, 1, 1}).GetObject();
    crate.Get<Collider>()->Center({0, 0.5f, 0});
    auto& body = crate.Add<Rigidbody>();
    Steps(25);
    // After 25 steps, or 0.5 s, the way is 9.81 * 0.5 * 0.5 / 2 = 1.23 m. Moving in steps adds
    // about 0.05 m, which the tolerance allows.
    EXPECT_NEAR(body.Position().y, 5 - 9.81f * 0.125f, 0.1f);
    EXPECT_NEAR(body.Velocity().y, -9.81f / 2, 0.01f);
    Steps(200);
    EXPECT_NEAR(body.Position().y, 0, 0.02f);
    // Lifts a resting body by its transform. It has to fall again from there.
    crate.GetTransform().Position({3, 2, 0});
    Steps(200);
    EXPECT_NEAR(body.Position().x, 3, 0.02f);
    EXPECT_NEAR(body.Position().y, 0, 0.02f);
}

/// The object falls over an edge, and spins.
TEST(PhysicsRepeats, AThrownObjectContinuesItsFlightAfterAPause) {
    auto fall = [](int held) {
        Engine engine;
        auto steps = [&](int count) {
            while (count--) engine.Step(0.02f);
        };
        SceneObject &edge = engine.scenes.Create("Edge"), &crate = engine.scenes.Create("Crate");
        // The edge reaches from x = -1.3 to -0.3, so it catches only the left side of the crate
        // and makes it spin.
        edge.GetTransform().Position({-0.8f, -2, 0});
        edge.Add<BoxCollider>().Size({1, 1, 1});
        crate.Add<BoxCollider>().Size({1, 1, 1});
        auto& body = crate.Add<Rigidbody>();
        steps(80);
        // While held, the body must not move at all, but has to keep its speed and spin for later.
        // A run with 0 is never held, and serves as the comparison.
        body.IsKinematic(held > 0);
        Vector3 place = body.Position();
        steps(held);
        EXPECT_EQ(body.Position(), place);
        body.IsKinematic(false);
        steps(30);
        return std::pair(body.Position(), crate.GetTransform().Up());
    };
    auto [place, up] = fall(0);
    auto [heldPlace, heldUp] = fall(40);
    // Up is tilted by more than about 26 degrees. Without a spin, comparing the directions would
    // prove little.
    EXPECT_LT(up.y, 0.9f) << "the thrown object does not spin";
    EXPECT_LT(Distance(place, heldPlace), 1e-3f);
    EXPECT_LT(Distance(up, heldUp), 1e-3f);
}

/// Lets a heap of boxes fall. Returns what casts hit meanwhile, and where the boxes are in the end.
std::vector<float> Tumble(Engine& engine) {
    std::vector<float> numbers;
    std::vector<SceneObject*> objects;
    auto box = [&](const Vector3& at, const Vector3& size) -> SceneObject& {
        SceneObject& object = engine.scenes.Create("Box");
        object.GetTransform().Position(at);
        object.Add<BoxCollider>().Size(size);
        return *objects.emplace_back(&object);
    };
    box({0, -0.5f, 0}, {20, 1, 20});
    // Gaps of 0.1 m and small shifts to the side make the boxes land off centre and topple.
    for (int i = 0; i < 20; i++) box({0.1f * (i % 3), 1 + i * 1.1f, 0.07f * (i % 4)}, {1, 1, 1}).Add<Rigidbody>();
    for (int step = 0; step < 150; step++) {
        engine.Step(0.02f);
        RaycastHit hit;
        // The cast rises by 2 cm per step. Misses add no number, so the count of hits is compared
        // too.
        if (engine.physics.SphereCast({-10, step * 0.02f, 0}, 0.3f, {1, 0, 0.01f}, hit))
            numbers.push_back(hit.distance);
    }
    for (SceneObject* object : objects) {
        Vector3 p = object->GetTransform().Position();
        numbers.insert(numbers.end(), {p.x, p.y, p.z, object->GetTransform().Rotation().w});
        object->Destroy();
    }
    engine.Step(0.02f);
    return numbers;
}

TEST(PhysicsRepeats, EqualScenesGiveEqualResults) {
    Engine first, second;
    auto numbers = Tumble(first);
    // Compares the numbers exactly, without a tolerance.
    EXPECT_EQ(numbers, Tumble(second));
    // All colliders of the first run are gone, so the next one that is added starts with a new
    // Bullet world.
    EXPECT_EQ(numbers, Tumble(first)); // in a world that was used before
}

} // namespace
