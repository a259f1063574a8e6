/*
 * Keeps a Bullet world in line with the colliders of the scene, steps it, and tells listeners
 * which touches begin, go on or end. Changes are only queued in `moved`; Follow takes them out,
 * and Look then places a body again or builds it anew. Step hands velocities to Bullet, simulates,
 * copies the movement back to the objects and fills the sorted list `touches`. TellTouches
 * compares this list with `touching`, the touches already reported, so it has to run after Step.
 * Listeners may remove colliders meanwhile, which explains much of the order below.
 */
#include "engine/physics/physics.h"

#include "engine/physics/world.h"
#include "engine/time/clock.h"
#include "engine/time/frame_loop.h"

namespace {

/// The layers that can touch each other. Hitboxes and clothes touch nothing, as they are only for casts. Triggers for
/// building touch no ground or floor, and zones touch only the player.
struct LayerTable {
    // Bit b of meets[a] is set if a and b can touch. Both directions are kept equal.
    std::array<uint32_t, 32> meets;

    LayerTable() {
        meets.fill(Layers::All);
        for (auto name : {"ZombieHead", "ZombieTorso", "ZombieLeg", "CharacterEquipment"}) Part(name, Layers::All);
        Part("BuildingTrigger", Layers::Mask({"Ground", "Floor"}));
        Part("Zone", ~Layers::Mask({"Player"}));
    }
    // Only clears bits, so the order of the calls does not matter. The name must belong to a
    // layer, as its number becomes an index. For "Zone", the row of Zone keeps just the Player
    // bit, and the rows of all layers but Player lose their Zone bit.
    void Part(std::string_view name, uint32_t others) {
        int layer = Layers::ByName(name);
        meets[layer] &= ~others;
        for (int other = 0; other < 32; other++)
            if (Layers::Has(others, other)) meets[other] &= ~(1u << layer);
    }
};

/// False for hitboxes.
bool MeetsAnybody(int layer) {
    static const uint32_t who = [] {
        uint32_t layers = 0;
        for (int a = 0; a < 32; a++)
            for (int b = 0; b < 32; b++) layers |= Physics::LayersMeet(a, b) ? 1u << a : 0;
        return layers;
    }();
    return Layers::Has(who, layer);
}

/// Decides whether two colliders that come near each other are checked in every step.
struct PairFilter final : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* first, btBroadphaseProxy* second) const override {
        const Solid& a = Solid::Of(*static_cast<btCollisionObject*>(first->m_clientObject));
        const Solid& b = Solid::Of(*static_cast<btCollisionObject*>(second->m_clientObject));
        if (a.owner && a.owner == b.owner) return false;
        if (!Physics::LayersMeet(a.layer, b.layer)) return false;
        // With a trigger, a body on either side is enough, even a kinematic one. Two solid
        // colliders need one that flies. So a kinematic body inside a wall gives no pair, but
        // inside a trigger it does.
        if (a.collider.IsTrigger() || b.collider.IsTrigger()) return a.owner || b.owner;
        return a.flying || b.flying;
    }
};

/// Finds things that come near each other. Only colliders of bodies search for others, as scenery never meets scenery.
/// They search in every step, so that things that are put beside them are found at once.
struct Broadphase final : btDbvtBroadphase {
    /// Removes pairs as soon as they have separated. Otherwise Bullet might keep their last contact for a step.
    Broadphase() { m_cupdates = 100; }
    btBroadphaseProxy* createProxy(const btVector3& min, const btVector3& max, int shape, void* object, int group,
                                   int mask, btDispatcher* dispatcher) override {
        // Bullet will give the new box the number m_gid + 1, so this is the same widening that
        // setAabb later gets from m_uniqueId.
        btVector3 wide = Widening(m_gid + 1);
        auto* box = static_cast<btDbvtProxy*>(
            btDbvtBroadphase::createProxy(min, max + wide, shape, object, group, mask, dispatcher));
        if (Looks(*box)) lookers_.push_back(box);
        else Settle(*box);
        return box;
    }
    void destroyProxy(btBroadphaseProxy* box, btDispatcher* dispatcher) override {
        // Asks again whether the box was listed, so the owner and layer of a solid must not change
        // while its box exists.
        if (Looks(*box)) std::erase(lookers_, box);
        btDbvtBroadphase::destroyProxy(box, dispatcher);
    }
    void setAabb(btBroadphaseProxy* proxy, const btVector3& min, const btVector3& max,
                 btDispatcher* dispatcher) override {
        btDbvtBroadphase::setAabb(proxy, min, max + Widening(proxy->m_uniqueId), dispatcher);
        // If the box has changed, Bullet has put it back into the tree of moving boxes.
        if (!Looks(*proxy)) Settle(static_cast<btDbvtProxy&>(*proxy));
    }
    void calculateOverlappingPairs(btDispatcher* dispatcher) override {
        // Bullet moves boxes whose stage is not renewed to its second tree, where they stop
        // searching. Renewing it before the call keeps resting lookers in the first tree.
        for (btDbvtProxy* looker : lookers_) Enlist(*looker, m_stageCurrent); // searches again, as if the box had moved
        btDbvtBroadphase::calculateOverlappingPairs(dispatcher);
    }

private:
    static bool Looks(const btBroadphaseProxy& box) {
        const Solid& solid = Solid::Of(*static_cast<btCollisionObject*>(box.m_clientObject));
        return solid.owner && MeetsAnybody(solid.layer);
    }
    /// Makes each box a little wider, by a different amount. If many boxes are equal, Bullet's tree gets as deep as
    /// their number.
    static btVector3 Widening(int id) {
        constexpr float Most = 0.01f; // metres
        // The product wraps at 32 bits, and its upper 16 bits are scaled to at most 1 cm. For x,
        // number 1 gives 40503, about 6.2 mm, and number 2 wraps to 15470, about 2.4 mm. A number
        // gets the same widening each time, so a box at rest does not seem to change.
        auto part = [id](uint32_t factor) {
            return static_cast<float>(static_cast<uint32_t>(id) * factor >> 16) * (Most / 0xffff);
        };
        return {part(2654435769u), part(2246822519u), part(3266489917u)};
    }
    /// Moves the box to the tree of boxes that never search for others.
    void Settle(btDbvtProxy& box) {
        if (box.stage == STAGECOUNT) return;
        btDbvtVolume volume = box.leaf->volume;
        m_sets[0].remove(box.leaf);
        box.leaf = m_sets[1].insert(volume, &box);
        Enlist(box, STAGECOUNT);
    }
    void Enlist(btDbvtProxy& box, int stage) {
        // Takes the box out of its old list. Without a predecessor it is the head, so the root of
        // the old stage moves on. Therefore the stage may only change at the end.
        auto& [before, after] = box.links;
        (before ? before->links[1] : m_stageRoots[box.stage]) = after;
        if (after) after->links[0] = before;
        before = nullptr;
        after = m_stageRoots[stage];
        if (after) after->links[0] = &box;
        m_stageRoots[stage] = &box;
        box.stage = stage;
    }

    std::vector<btDbvtProxy*> lookers_;
};

/// Switches off predicted contacts, as these make fast bodies bounce before they arrive.
struct DynamicsWorld final : btDiscreteDynamicsWorld {
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
    void createPredictiveContacts(btScalar) override {}

    /// While nothing flies, this only has to find out what touches what.
    void Step(float seconds, bool flies) {
        if (flies) {
            stepSimulation(seconds, 0);
        } else {
            // Bullet gets the speed of kinematic bodies from the place saved here. Without this,
            // the first step with a flying body would take the way of many quiet steps for the way
            // of one.
            saveKinematicState(seconds);
            performDiscreteCollisionDetection();
        }
    }
};

} // namespace

uint32_t Physics::LayersThatMeet(int layer) {
    static const LayerTable table;
    return layer >= 0 ? table.meets[static_cast<size_t>(layer)] : 0;
}

bool Physics::LayersMeet(int a, int b) { return Layers::Has(LayersThatMeet(a), b); }

uint32_t Physics::DefaultLayers() {
    static const uint32_t layers = ~Layers::Mask({"Ignore Raycast", "Opening"});
    return layers;
}

/// Reserves memory for only a few contacts between bodies. Bullet takes more when it needs it. By default it would take
/// megabytes for each world, and each location gets a new one.
static btDefaultCollisionConstructionInfo LittleRoom() {
    btDefaultCollisionConstructionInfo room;
    room.m_defaultMaxPersistentManifoldPoolSize = room.m_defaultMaxCollisionAlgorithmPoolSize = 256;
    return room;
}

// The order matters: the world points to the members above it, and is destroyed before them.
struct Physics::World::Parts {
    btDefaultCollisionConfiguration configuration{LittleRoom()};
    btCollisionDispatcher dispatcher{&configuration};
    Broadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    PairFilter filter;
    DynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
};

Physics::World::World() { Reset(); }
Physics::World::~World() = default;

// Must only run while no solid has a body in the old world. A new world also numbers its boxes
// from the start, so their widening does not depend on what was there before.
void Physics::World::Reset() {
    parts = std::make_unique<Parts>();
    bullet = &parts->world;
    bullet->getPairCache()->setOverlapFilterCallback(&parts->filter);
    // Bullet then refreshes only the boxes of active bodies in a step. Scenery sleeps, so Place
    // has to update its box.
    bullet->setForceUpdateAllAabbs(false);
    parts->broadphase.m_deferedcollide = true; // looks for pairs once per step, not at each move
    bullet->setGravity(ToBullet(Gravity()));
}

// --- things in the world ---

const SceneObject* Physics::World::OwnerOf(const SceneObject& object) const {
    for (const SceneObject* at = &object; at; at = at->Parent())
        if (bodies.contains(at)) return at;
    return nullptr;
}

// Only one collider can fly for a body: the first active one that is no trigger. For the others
// this is null, so Insert makes them kinematic and they follow the object. If the first one is a
// mesh, no collider of the body flies.
Rigidbody* Physics::World::FlyingOf(const Solid& solid) const {
    auto* rigidbody = solid.owner ? solid.owner->Get<Rigidbody>() : nullptr;
    if (!rigidbody || rigidbody->IsKinematic() || solid.IsMesh() || solid.collider.IsTrigger()) return nullptr;
    for (Collider* collider : solid.owner->GetAllInChildren<Collider>())
        if (collider->IsActive() && !collider->IsTrigger()) return collider == &solid.collider ? rigidbody : nullptr;
    return nullptr;
}

void Physics::World::Insert(Solid& solid) {
    // Comes before layer and owner change, as the broadphase reads both when it drops the old box.
    if (solid.body) bullet->removeRigidBody(solid.body.get());
    Collider& collider = solid.collider;
    solid.changed = false;
    solid.layer = collider.GetObject().Layer();
    solid.scale = collider.GetTransform().LossyScale();
    solid.shape = collider.MakeShape(solid.scale);
    solid.owner = OwnerOf(collider.GetObject());
    solid.flying = FlyingOf(solid);
    std::erase(flying, &solid);
    if (solid.flying) flying.push_back(&solid);

    btVector3 inertia(0, 0, 0);
    float mass = solid.flying ? solid.flying->mass_ : 0;
    if (mass > 0) solid.shape->calculateLocalInertia(mass, inertia);
    solid.body = std::make_unique<btRigidBody>(mass, nullptr, solid.shape.get(), inertia);
    btRigidBody& body = *solid.body;
    body.setUserPointer(&solid);
    int flags = body.getCollisionFlags();
    if (collider.IsTrigger()) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    if (solid.owner) body.setActivationState(DISABLE_DEACTIVATION);
    // Bullet takes a body without mass as static. These parts move with their object, so they
    // become kinematic.
    if (solid.owner && !solid.flying)
        flags = (flags & ~btCollisionObject::CF_STATIC_OBJECT) | btCollisionObject::CF_KINEMATIC_OBJECT;
    body.setCollisionFlags(flags);
    if (solid.flying) {
        btVector3 min, max;
        solid.shape->getAabb(btTransform::getIdentity(), min, max);
        btVector3 half = (max - min) / 2;
        // If a body moves farther than this in one step, Bullet sweeps a sphere along its way. A
        // smallest half size of 0.1 m gives a limit of 0.1 m and a sphere of 0.05 m. At 60 m/s and
        // 0.02 s per step, the body moves 1.2 m and is swept.
        float smallest = half[half.minAxis()];
        body.setCcdMotionThreshold(smallest);
        body.setCcdSweptSphereRadius(smallest / 2);
        // Has to be set before the body is added, as Bullet hands out the world's gravity at that
        // moment.
        if (!solid.flying->useGravity_) body.setFlags(body.getFlags() | BT_DISABLE_WORLD_GRAVITY);
    }
    Place(solid);
    bullet->addRigidBody(&body, -1, -1);
}

void Physics::World::Place(Solid& solid) {
    Transform& transform = solid.collider.GetTransform();
    btTransform at(ToBullet(transform.Rotation()), ToBullet(transform.World().Point(solid.collider.Center())));
    solid.version = transform.Version();
    solid.body->setWorldTransform(at);
    // A kinematic body keeps its last saved place, as Bullet gets its speed from the difference.
    // For other bodies, a jump must not count as movement.
    if (!solid.body->isKinematicObject()) solid.body->setInterpolationWorldTransform(at);
    if (solid.body->getBroadphaseHandle()) bullet->updateSingleAabb(solid.body.get());
}

// Queues the solid under the layer that its object has now, which may differ from the one in
// Bullet. `movedOn` is this layer, or -1 outside the queue, and `movedAt` is the place in its
// list. So a solid is queued only once.
void ToLookAt::Add(Solid& solid) {
    int layer = solid.collider.GetObject().Layer();
    if (solid.movedOn == layer) return;
    Remove(solid);
    solid.movedOn = layer;
    solid.movedAt = solids_[layer].size();
    solids_[layer].push_back(&solid);
    layers_ |= 1u << layer;
}

void ToLookAt::Remove(Solid& solid) {
    if (solid.movedOn < 0) return;
    auto& solids = solids_[solid.movedOn];
    // The last solid fills the gap, so nothing has to be searched, but the order changes: of
    // three, removing number 0 puts number 2 in its place.
    solids[solid.movedAt] = solids.back();
    solids.back()->movedAt = solid.movedAt;
    solids.pop_back();
    solid.movedOn = -1;
}

void Physics::World::Look(Solid& solid) {
    const SceneObject& object = solid.collider.GetObject();
    bool isOther = solid.changed || solid.layer != object.Layer() ||
                   object.GetTransform().LossyScale() != solid.scale || OwnerOf(object) != solid.owner ||
                   (solid.owner && FlyingOf(solid) != solid.flying);
    if (isOther) Insert(solid);
    else if (object.GetTransform().Version() != solid.version) Place(solid);
}

void Physics::Add(Collider& collider) {
    if (world_->solids.empty()) world_->Reset();
    auto solid = std::make_unique<Solid>(collider, world_->moved);
    solid->index = world_->solids.size();
    world_->Insert(*solid);
    collider.GetTransform().Listen(*solid);
    collider.solid_ = solid.get();
    world_->solids.push_back(std::move(solid));
}

void Physics::Remove(Collider& collider) {
    auto& solids = world_->solids;
    Solid& solid = *collider.solid_;
    size_t index = solid.index;
    // Read now, as pop_back destroys the solid.
    const SceneObject* body = solid.flying ? solid.owner : nullptr;
    collider.GetTransform().Forget(solid);
    world_->moved.Remove(solid);
    world_->bullet->removeRigidBody(solid.body.get());
    std::erase(world_->flying, &solid);
    std::swap(solids[index], solids.back());
    solids[index]->index = index;
    solids.pop_back();
    collider.solid_ = nullptr;
    if (body) BodyChanged(*body); // another collider may become the body's shape

    auto isOwn = [&](const Touch& touch) { return touch.first == &collider || touch.second == &collider; };
    // Entries are emptied, not erased, as TellTouches may be walking through this list and
    // searches it by ids.
    for (Touch& touch : world_->touches)
        if (isOwn(touch)) touch.first = touch.second = nullptr;
    // Copied first, as End changes the map, and its listeners may remove more colliders. End does
    // nothing for an entry that is gone by then.
    std::vector<Touch> left;
    for (auto& [ids, touch] : world_->touching)
        if (isOwn(touch)) left.push_back(touch);
    for (Touch& touch : left) End(touch.ids);
}

void Physics::AddBody(const SceneObject& object) {
    world_->bodies.insert(&object);
    BodyChanged(object);
}

void Physics::RemoveBody(const SceneObject& object) {
    world_->bodies.erase(world_->bodies.find(&object));
    BodyChanged(object);
}

void Physics::BodyChanged(const SceneObject& object) {
    for (Collider* part : object.GetAllInChildren<Collider>())
        if (part->solid_) world_->moved.Add(*part->solid_);
}

void Physics::Changed(Collider& collider) {
    Solid& solid = *collider.solid_;
    solid.changed = true;
    world_->moved.Add(solid);
    // The first active collider that is no trigger gives the body its shape, so changing one can
    // change the role of the others.
    if (solid.owner) BodyChanged(*solid.owner);
}

void Physics::Follow(uint32_t layers) {
    world_->moved.Take(layers, [this](Solid& solid) { world_->Look(solid); });
}

// --- the fixed step ---

Physics::Physics(FrameLoop& loop) : world_(std::make_unique<World>()) {
    subscriptions_ += loop.On(EPhase::Physics, [this] { Step(); });
    subscriptions_ += loop.On(EPhase::Contacts, [this] { TellTouches(); });
}

Physics::~Physics() = default;

void Physics::Step() {
    static const uint32_t solid = [] { // all layers except those that touch nothing, such as hitboxes
        uint32_t layers = 0;
        for (int layer = 0; layer < 32; layer++) layers |= LayersThatMeet(layer);
        return layers;
    }();
    Follow(solid);
    std::vector<std::pair<Solid*, btTransform>> flying;
    for (Solid* solid : world_->flying) {
        // The Rigidbody keeps the velocities between steps, so a body that Insert has rebuilt
        // continues its flight.
        solid->body->setLinearVelocity(ToBullet(solid->flying->velocity_));
        solid->body->setAngularVelocity(ToBullet(solid->flying->spin_));
        flying.emplace_back(solid, solid->body->getWorldTransform());
    }
    world_->parts->world.Step(Clock::FixedDeltaTime(), !flying.empty());

    // `way` is the movement in world space: the new place times the inverse of the old one. If a
    // shape 1 m above its object sinks from y = 1 to 0.8 without turning, the object goes from 0
    // to -0.2. If the shape turns, the object swings around with it.
    for (auto& [solid, before] : flying) {
        // Moves the object as its shape has moved. The shape can be on the object or anywhere below it.
        btTransform way = solid->body->getWorldTransform() * before.inverse();
        Transform& transform = solid->flying->GetTransform();
        transform.Place(FromBullet(way * ToBullet(transform.Position())),
                        (FromBullet(way.getRotation()) * transform.Rotation()).Normalized());
        solid->flying->velocity_ = FromBullet(solid->body->getLinearVelocity());
        solid->flying->spin_ = FromBullet(solid->body->getAngularVelocity());
        // Reads the world transform before its version, as Place does. With the new version saved,
        // Look does not place the body again for a movement that came from Bullet.
        solid->collider.GetTransform().World();
        solid->version = solid->collider.GetTransform().Version();
    }
    world_->CollectTouches();
}

void Physics::World::CollectTouches() {
    touches.clear();
    btDispatcher& dispatcher = parts->dispatcher;
    for (int i = 0; i < dispatcher.getNumManifolds(); i++) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        Collider* first = &Solid::Of(*manifold.getBody0()).collider;
        Collider* second = &Solid::Of(*manifold.getBody1()).collider;
        bool trigger = first->IsTrigger() || second->IsTrigger();
        for (int c = 0; c < manifold.getNumContacts(); c++) {
            const btManifoldPoint& point = manifold.getContactPoint(c);
            // Bullet also keeps points that are merely near. A gap counts only if the solver has
            // pushed there, so a trigger, which gets no push, needs a distance of 0 or less.
            if (point.getDistance() > 0 && point.getAppliedImpulse() == 0) continue;
            Touch touch{{first->InstanceId(), second->InstanceId()},
                        first,
                        second,
                        trigger,
                        FromBullet(point.getPositionWorldOnB()),
                        FromBullet(point.m_normalWorldOnB)};
            // The smaller id comes first, so a pair has the same key in every step, whatever order
            // Bullet used. The normal points to the first collider, so it turns with the swap.
            if (touch.ids.first > touch.ids.second) {
                std::swap(touch.ids.first, touch.ids.second);
                std::swap(touch.first, touch.second);
                touch.normal = -touch.normal;
            }
            touches.push_back(touch);
            break;
        }
    }
    // The binary search in TellTouches needs this order, and listeners are called in it.
    std::ranges::sort(touches, [](const Touch& a, const Touch& b) { return a.ids < b.ids; });
}

void Physics::TellTouches() {
    // Listeners may switch colliders off. This sets their touches in the list to null.
    auto& touches = world_->touches;
    auto goesOn = [&](const Touch& old) { // false if a solid collider has become a trigger, or a trigger solid
        auto now = std::ranges::lower_bound(touches, old.ids, {}, &Touch::ids);
        return now != touches.end() && now->ids == old.ids && now->trigger == old.trigger;
    };
    std::vector<std::pair<int64_t, int64_t>> ended;
    for (auto& [ids, touch] : world_->touching)
        if (!goesOn(touch)) ended.push_back(ids);
    for (auto& ids : ended) End(ids);
    for (size_t i = 0; i < touches.size(); i++) {
        // A copy, as a listener may empty the entry before the other side is told.
        Touch touch = touches[i];
        if (!touch.first || touch.first->IsDestroyed() || touch.second->IsDestroyed()) continue;
        bool begins = world_->touching.emplace(touch.ids, touch).second;
        if (touch.trigger) {
            auto touching = begins ? Collider::Touching::Enter : Collider::Touching::Stay;
            touch.first->Tell(touching, *touch.second);
            // If the first side's listener has removed one of the two, End has already erased the
            // entry and told the exit. Then the second side hears no enter or stay.
            if (world_->touching.contains(touch.ids)) touch.second->Tell(touching, *touch.first);
        } else if (begins) {
            // Solid touches are told once, when they begin. Each side gets the normal that points
            // towards itself.
            TellContact(*touch.first, *touch.second, touch.point, touch.normal);
            TellContact(*touch.second, *touch.first, touch.point, -touch.normal);
        }
    }
}

void Physics::End(std::pair<int64_t, int64_t> ids) {
    // Taken out before anyone is told, so that a listener that removes a collider cannot end the
    // same touch twice. Solid touches end silently.
    auto node = world_->touching.extract(ids);
    if (!node || !node.mapped().trigger) return;
    node.mapped().first->Tell(Collider::Touching::Exit, *node.mapped().second);
    node.mapped().second->Tell(Collider::Touching::Exit, *node.mapped().first);
}

void Physics::TellContact(Collider& own, Collider& other, const Vector3& point, const Vector3& normal) {
    // Only flying bodies hear of contacts. `solid_` is null if an earlier listener has switched
    // the collider off.
    if (!own.solid_ || !own.solid_->flying) return;
    auto& components = own.solid_->flying->GetObject().Components();
    for (size_t i = 0; i < components.size(); i++)
        if (auto* listener =
                components[i]->IsDestroyed() ? nullptr : dynamic_cast<IContactListener*>(components[i].get()))
            FrameLoop::Guarded([&] { listener->OnContact({own, other, point, normal}); });
}
