// Finds what the player looks at.
#pragma once

#include "engine/container/service.h"
#include "engine/physics/physics.h"
#include "engine/scene/ref.h"
#include "engine/streams/call.h"
#include "model/uid.h"
#include "world/hunters.h"

struct IDetectInteractableService : Interface {
    virtual float RayCastDistance() const = 0;
    virtual void RayCastDistance(float distance) = 0;
    /// Whether something usable is in focus. False for a note while the player aims at an enemy.
    virtual bool Detect(const Vector3& position, const Vector3& lookDirection) = 0;
    /// Keeps the object that the player is working on in focus, until they turn away or aim at something else.
    virtual void KeepTo(Uid thing) = 0;
};

/// Finds what an attack would hit.
struct IDetectTargetService : Interface {
    virtual bool Detect(const Vector3& position, const Vector3& lookDirection) = 0;
    virtual void RemoveFocusing() = 0;
};

class ActionContext;
class Clock;
class Collider;
class ContainerContext;
class ContainerItemContext;
class GameContext;
class GameEntity;
struct ILinkedEntityRepository;
class InputContext;
struct IPlayerCameraHolder;
struct IRayCastProvider;
class Transform;

/// The base class of services that check lines of sight.
class ADetectService {
protected:
    ~ADetectService() = default;

    /// Whether the player looks at an object. Unless `exactly` is set, looking past it by up to 0.3 m counts too.
    bool IsLookOnObject(const Vector3& position, const Vector3& lookDirection, RaycastHit& hit, float distance,
                        uint32_t layerMask, Triggers triggers, bool exactly = false) const;
    /// Returns where the line of sight to that point meets the thing. None if it is blocked. The player blocks nothing.
    std::optional<Vector3> SeenAt(const Vector3& from, const Vector3& point, const Transform& thing,
                                  bool triggersToo = false, float reach = std::numeric_limits<float>::max()) const;
    bool HasObstacles(const Vector3& from, const Vector3& point, const Transform& thing, bool triggersToo = false,
                      float reach = std::numeric_limits<float>::max()) const {
        return !SeenAt(from, point, thing, triggersToo, reach);
    }
    /// Returns that place, or the point in front of the first wall on the way to it.
    Vector3 BeforeWalls(const Vector3& from, const Vector3& place) const;
    /// Returns the entity of the object, or of its nearest parent that has one. Null if there is none.
    GameEntity* GetEntityByTransform(const Transform* transform) const;

    IRayCastProvider& rays_ = Need();

private:
    ILinkedEntityRepository& linkedEntities_ = Need();
};

/// Whether the player is in a fight. If so, boxes can wait, and looking at a tree does not swap the weapon for an axe.
class InAFight final : ADetectService {
public:
    /// Call this once a frame. While the player is at work on something, an enemy that passes behind it does not count.
    void Look(const Vector3& position, const Vector3& lookDirection, bool isAtWork);
    /// Whether the player aims at an enemy nearby.
    bool Aims() const;
    /// Whether the player has a weapon, and either is hunted from nearby or aims at an enemy.
    bool Fights() const;
    /// Whether the player is equipped with a gun, even if a tool is in hand.
    bool HasGun() const { return HasWeapon(true); }

private:
    bool IsAtAnEnemy() const;
    bool IsNow() const;
    bool HasWeapon(bool onlyGuns = false) const;

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    const Clock& clock_ = Need();
    Hunters hunters_;
    Vector3 from_, direction_;
    bool isAtWork_ = false;
    float foughtAt_ = std::numeric_limits<float>::lowest();
    mutable std::optional<bool> aims_, fights_; // computed when needed
};

/// Creates a command when an object leaves the focus, and one in every frame for the object in focus.
class DetectInteractableService final : public ADetectService, public Implements<IDetectInteractableService> {
public:
    explicit DetectInteractableService(float rayCastDistance) : rayCastDistance_(rayCastDistance) {}

    float RayCastDistance() const override { return rayCastDistance_; }
    void RayCastDistance(float distance) override { rayCastDistance_ = distance; }
    bool Detect(const Vector3& position, const Vector3& lookDirection) override;
    void KeepTo(Uid thing) override { atWork_ = thing; }

private:
    /// Something that the player might use, and where it is as seen by the player and on the screen.
    struct Thing {
        Collider* collider;
        const GameEntity* entity;
        Bounds body;
        std::optional<Vector3> lookedAt; // where the line of sight meets the thing, or passes close by
        bool isUnderCrosshair;
        std::optional<float> fromCrosshair; // degrees to its nearest visible part; none outside the screen
        Vector3 toEdge, toMiddle;           // from the player's eyes, along the ground
    };

    /// Things of an earlier rank are offered first, wherever they are.
    enum class ERank {
        UnderCrosshair,
        Nearby,
        OpenDoor,
        House,            // walls, stairs and floors
        TreeBesidePlayer, // or another resource
    };

    /// Returns the thing to offer, or null.
    Transform* Choose();
    void FindThings();
    void AddLookedAt(bool exactly);
    void Add(Collider& collider, std::optional<Vector3> lookedAt, bool isUnderCrosshair);
    /// Returns the first thing in order, out of all visible things that pass the test.
    const Thing* Best(Call<bool(const Thing&)> counts) const;
    /// Returns the rank, then the degrees between the crosshair and the nearest visible part. Things that matter more
    /// to the player count as nearer to the crosshair than they are.
    std::pair<ERank, float> Order(const Thing& thing) const;
    /// Whether the player can reach the thing without taking a step.
    bool IsInReach(const Thing& thing) const;
    /// Whether the thing is beside or behind the player, even if the camera sees it ahead.
    bool IsBesidePlayer(const Thing& thing) const;
    /// Whether the player looks at an open door across a room. Players in the doorway want what is behind it.
    static bool IsLookedAtFromAfar(const Thing& door);
    /// Whether the object suits the moment. For example, boxes can wait during a fight.
    bool IsItsTime(const Thing& thing) const;
    /// Whether the thing is close to the player's feet, and can be taken or searched.
    bool LiesAtFeet(const Thing& thing) const;

    /// Whether the thing is a wall, stairs or a floor, and the player is not choosing what to move. Such a thing only
    /// counts if the player looks at it.
    bool IsOfHouse(const GameEntity& thing) const;
    /// Whether the player has searched or read the thing, and nothing is left.
    bool IsUsedUp(const GameEntity& thing) const;
    /// Whether nothing is between the thing and the player's eyes. For a note, it is enough that the camera sees it.
    bool IsSeen(const Thing& thing) const;
    bool IsSeenFrom(const Vector3& place, const Thing& thing, float reach) const;
    /// Whether the thing is covered by a note that the player can see and has read. Such a note hides nothing.
    bool IsUnderReadNote(const Thing& thing) const;
    std::optional<float> FromCrosshair(const Bounds& body) const;
    /// Whether the point is on the screen, or below its lower edge, where things in front of the player are.
    bool IsInPicture(const Vector3& point) const;

    /// Looks for something to move on the floor layer.
    bool LookAtFloor();
    void AddInteracting(Transform& transform);
    void RemoveInteracting();

    static constexpr float Reach = 2.2f; // metres, for the player's hands
    static constexpr float FarReach = 3; // metres, for things straight ahead

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    const InputContext& input_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    InAFight fight_;
    float rayCastDistance_;
    Ref<Transform> last_;
    Uid atWork_; // what the player is working on, while it is in focus

    Vector3 eyes_, sight_, direction_; // the player's head, and the line of sight
    std::vector<Thing> things_;        // in this frame
};

/// Looks as far as the weapon in hand reaches.
class DetectTargetService final : public ADetectService, public Implements<IDetectTargetService> {
public:
    explicit DetectTargetService(float meleeDistance) : meleeDistance_(meleeDistance) {}

    bool Detect(const Vector3& position, const Vector3& lookDirection) override;
    void RemoveFocusing() override;

private:
    /// None if there is no weapon in hand.
    std::optional<float> Reach(const GameEntity& player) const;
    bool LookAtTarget(GameEntity& player, const Vector3& position, const Vector3& lookDirection, float reach);
    bool CanHit(const GameEntity& player, const RaycastHit& hit, float reach) const;

    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
    const float meleeDistance_;
    bool hasFocus_ = false;
    Ref<Transform> last_; // null once the object is destroyed
};
