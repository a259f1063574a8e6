// What the player looks at.
#pragma once

#include "engine/container/service.h"
#include "engine/physics/physics.h"
#include "engine/scene/ref.h"
#include "engine/streams/call.h"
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
    /// Where the look to that point of a thing meets it; none if something else stands before it. The player is never
    /// in the way.
    std::optional<Vector3> SeenAt(const Vector3& from, const Vector3& point, const Transform& thing,
                                  bool triggersToo = false, float reach = std::numeric_limits<float>::max()) const;
    bool HasObstacles(const Vector3& from, const Vector3& point, const Transform& thing, bool triggersToo = false,
                      float reach = std::numeric_limits<float>::max()) const {
        return !SeenAt(from, point, thing, triggersToo, reach);
    }
    /// That place, or where a wall stands on the way to it.
    Vector3 BeforeWalls(const Vector3& from, const Vector3& place) const;
    /// The entity of an object or of its parent; null if neither shows one. What lies deeper names its root by an
    /// `ObjectHashBehaviour`.
    GameEntity* GetEntityByTransform(const Transform* transform) const;

    IRayCastProvider& rays_ = Need();

private:
    ILinkedEntityRepository& linkedEntities_ = Need();
};

/// Whether the player has an enemy to think of: then a tree does not make an axe of his weapon, and boxes can wait.
class InAFight final : ADetectService {
public:
    /// Once a frame. Who is at work on something is not disturbed by somebody who passes behind it.
    void Look(const Vector3& position, const Vector3& lookDirection, bool isAtWork);
    /// At an enemy who is near.
    bool Aims() const;
    /// He has a weapon, and somebody near hunts him, or he aims at somebody.
    bool Fights() const;

private:
    bool IsAtAnEnemy() const;
    bool IsNow() const;
    bool HasWeapon() const;

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    const Clock& clock_ = Need();
    Hunters hunters_;
    Vector3 from_, direction_;
    bool isAtWork_ = false;
    float foughtAt_ = std::numeric_limits<float>::lowest();
    mutable std::optional<bool> aims_, fights_; // found out once somebody asks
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
    /// Something that he might use, as it stands to him and in the picture.
    struct Thing {
        Collider* collider;
        const GameEntity* entity;
        Bounds body;
        std::optional<Vector3> lookedAt; // where his line of sight meets it, or passes close by
        bool isUnderCrosshair;
        std::optional<float> fromCrosshair; // degrees to what he sees of it; none beside the picture
        Vector3 toEdge, toMiddle;           // from his eyes, along the ground
    };

    /// Null if there is nothing.
    Transform* Choose();
    void FindThings();
    void AddLookedAt(bool exactly);
    void Add(Collider& collider, std::optional<Vector3> lookedAt, bool isUnderCrosshair);
    /// Of those that count and that he sees the one with the fewest degrees.
    const Thing* Best(Call<bool(const Thing&)> counts) const;
    /// The order in which things are offered.
    float Degrees(const Thing& thing) const;
    /// With his hands, as he stands.
    bool IsInReach(const Thing& thing) const;
    /// He has nothing better to do.
    bool IsItsTime(const Thing& thing) const;
    /// To be taken or searched.
    bool LiesAtHisFeet(const Thing& thing) const;

    /// Walls, stairs and floors are only looked at, unless he chooses what to move.
    bool IsOfHouse(const GameEntity& thing) const;
    /// He has searched or read it, and nothing is left.
    bool IsUsedUp(const GameEntity& thing) const;
    /// Nothing stands between it and the player's eyes. To read it is enough that the camera sees it.
    bool IsSeen(const Thing& thing) const;
    bool IsSeenFrom(const Vector3& place, const Thing& thing, float reach) const;
    /// What lies below such a sheet is hidden by nothing else.
    bool IsUnderReadNote(const Thing& thing) const;
    std::optional<float> FromCrosshair(const Bounds& body) const;
    /// Below its lower edge too: there is what lies before him.
    bool IsInPicture(const Vector3& point) const;

    /// Furniture that stands on a floor, to be moved.
    bool LookAtFloor();
    void AddInteracting(Transform& transform);
    void RemoveInteracting();

    static constexpr float Reach = 2.2f; // metres, of his hands
    static constexpr float FarReach = 3; // for what is right before him

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    const InputContext& input_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    InAFight fight_;
    float rayCastDistance_;
    Ref<Transform> last_;
    Uid atWork_; // what he has begun with, while it is in focus

    Vector3 eyes_, sight_, direction_; // where his head is, and his line of sight
    std::vector<Thing> things_;        // of this frame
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
