// What the player looks at.
#pragma once

#include "engine/container/service.h"
#include "engine/physics/physics.h"
#include "engine/scene/ref.h"
#include "model/uid.h"
#include "world/hunters.h"

class IDetectInteractableService {
public:
    virtual ~IDetectInteractableService() = default;
    virtual float RayCastDistance() const = 0;
    virtual void RayCastDistance(float distance) = 0;
    /// Whether something that can be used is in sight, and takes his eye off whom he fights.
    virtual bool Detect(const Vector3& position, const Vector3& lookDirection) = 0;
    /// He works on it: it stays in focus until he turns away or aims at something else.
    virtual void KeepTo(Uid thing) = 0;
};

/// What an attack would hit.
class IDetectTargetService {
public:
    virtual ~IDetectTargetService() = default;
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
class ILinkedEntityRepository;
class InputContext;
class IPlayerCameraHolder;
class IRayCastProvider;
class Transform;

/// What all of them look with; attacks too.
class ADetectService {
protected:
    ~ADetectService() = default;

    /// Unless it must be `exactly`, the player need not aim to the millimetre.
    bool IsLookOnObject(const Vector3& position, const Vector3& lookDirection, RaycastHit& hit, float distance,
                        uint32_t layerMask, Triggers triggers, bool exactly = false) const;
    /// Whether something else stands before that point. The player is never in the way.
    bool HasObstacles(const Vector3& from, const Vector3& point, const Transform& thing, bool triggersToo = false,
                      float reach = std::numeric_limits<float>::max()) const;
    /// That place, or where a wall stands on the way to it.
    Vector3 BeforeWalls(const Vector3& from, const Vector3& place) const;
    /// The entity of an object or of its parent; null if neither shows one. What lies deeper names its root by an
    /// `ObjectHashBehaviour`.
    GameEntity* GetEntityByTransform(const Transform* transform) const;

    IRayCastProvider& rays_ = Need();

private:
    ILinkedEntityRepository& linkedEntities_ = Need();
};

/// What comes into sight and goes out of it becomes commands. The object in focus is reported anew in each frame.
class DetectInteractableService final : public ADetectService, public Implements<IDetectInteractableService> {
public:
    explicit DetectInteractableService(float rayCastDistance) : rayCastDistance_(rayCastDistance) {}

    float RayCastDistance() const override { return rayCastDistance_; }
    void RayCastDistance(float distance) override { rayCastDistance_ = distance; }
    bool Detect(const Vector3& position, const Vector3& lookDirection) override;
    void KeepTo(Uid thing) override { atWork_ = thing; }

private:
    bool LookAtInteractable(const Vector3& position, const Vector3& lookDirection);
    /// Null if there is none, or it is passed over.
    Transform* LookedAt(const Vector3& position, const Vector3& lookDirection, bool exactly) const;
    /// Of all that he sees within reach of his hands the thing nearest to the crosshair, or what lies at his feet.
    /// While he looks at an enemy only what there is to read: it may be what his task leads him to. What he looks at is
    /// in reach in any case.
    bool LookAround(const Vector3& position, const Vector3& lookDirection, float beside = Beside,
                    const Transform* lookedAt = nullptr);
    /// At an enemy who is near.
    bool Aims() const;
    /// He has a weapon, and somebody near hunts him, or he aims at somebody: no tree makes an axe of it.
    bool Fights() const;
    bool IsAtAnEnemy(const Vector3& position, const Vector3& lookDirection) const;
    bool IsInAFight(const Vector3& position, const Vector3& lookDirection) const;
    bool HasWeapon() const;
    /// Until the fight is over, or nobody stands behind that body any more.
    bool CanWait(const GameEntity& thing) const;
    /// What can be taken or searched there; null if there is nothing.
    Transform* AtHisFeet(const Vector3& lookDirection, const Vector3& eyes) const;
    /// Or what lies at his feet, if it is a tree.
    void Offer(Transform& transform, const Vector3& position, const Vector3& lookDirection);
    /// Walls, stairs and floors are only looked at.
    static bool IsUsable(const GameEntity* entity);
    static bool IsOpenDoor(const GameEntity& thing);
    /// Such as a sheet on a board, from behind.
    static bool IsTurnedAway(const GameEntity& thing, const Vector3& eyes);
    /// The running one.
    static bool IsOfTask(const GameEntity& thing);
    /// Below its lower edge too: there is what lies before him.
    bool IsInPicture(const Vector3& point) const;
    /// Where the picture is taken from; from the other place if there is none.
    Vector3 CameraOr(const Vector3& position) const;
    /// Nothing stands between it and the player's eyes. To read it is enough that the camera sees it.
    bool IsSeen(const GameEntity& thing, const Collider& collider, const Vector3& eyes) const;
    bool IsSeenFrom(const Vector3& place, const GameEntity& thing, const Collider& collider, float reach) const;
    /// Degrees from the crosshair to what he sees of that body; none beside the picture.
    std::optional<float> FromCrosshair(const Bounds& body, const Vector3& sight, const Vector3& lookDirection) const;
    /// What lies below such a sheet is hidden by nothing else.
    bool IsUnderReadNote(const Bounds& body, const Vector3& eyes, std::span<Collider* const> near) const;
    /// He has searched or read it, and nothing is left.
    bool IsUsedUp(const GameEntity& thing) const;
    /// Offered only while he looks at it: he walks through, or past.
    bool IsLeftAlone(const GameEntity& thing) const;
    /// While he chooses what to move: a bench of the train must not hide his own one behind it.
    bool IsUnmoved(const GameEntity& thing) const;
    /// How many degrees farther from the crosshair it may be than others.
    float Worth(const GameEntity& thing, float distance) const;
    /// Whether he could use it as he stands, if it is in the picture.
    bool IsInReach(const GameEntity& thing, const Bounds& body, const Vector3& eyes, const Vector3& ahead,
                   bool isInPicture, float beside) const;
    /// From where the player's eyes are; from the other place if he has none.
    Vector3 EyesOr(const Vector3& position) const;
    /// Furniture that stands on a floor, to be moved.
    bool LookAtFloor(const Vector3& position, const Vector3& lookDirection);
    void AddInteracting(Transform& transform);
    void RemoveInteracting();

    static constexpr float Reach = 2.2f;    // metres, of his hands
    static constexpr float FarReach = 3;    // for what is right before him
    static constexpr float Beside = 80;     // degrees from where he looks, for what is near
    static constexpr float OnIt = 35;       // for what lies on or before a thing that he has searched
    static constexpr float BesideNote = 55; // for what is there besides a note that he has read

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    Hunters hunters_;
    const InputContext& input_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    const Clock& clock_ = Need();
    float rayCastDistance_;
    Ref<Transform> last_;
    Uid atWork_; // what he has begun with, while it is in focus
    struct Look {
        Vector3 from, direction;
        std::optional<bool> aims, fights; // found out once somebody asks
    };
    mutable Look look_;
    float foughtAt_ = std::numeric_limits<float>::lowest();
};

/// As far as the weapon in hand reaches.
class DetectTargetService final : public ADetectService, public Implements<IDetectTargetService> {
public:
    explicit DetectTargetService(float meleeDistance) : meleeDistance_(meleeDistance) {}

    bool Detect(const Vector3& position, const Vector3& lookDirection) override;
    void RemoveFocusing() override;

private:
    /// None without a weapon in hand.
    std::optional<float> Reach(const GameEntity& player) const;
    bool LookAtTarget(GameEntity& player, const Vector3& position, const Vector3& lookDirection, float reach);
    bool CanHit(const GameEntity& player, const RaycastHit& hit, float reach) const;

    ContainerItemContext& containerItem_ = Need();
    GameContext& game_ = Need();
    const float meleeDistance_;
    bool hasFocus_ = false;
    Ref<Transform> last_; // gone by itself when it is torn down
};
