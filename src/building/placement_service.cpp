/*
 * Shows a copy of the chosen construction where the player looks, judges whether it can stand
 * there, and then builds a new construction or moves a standing one. On each `Show`, the line of
 * sight goes to `aim_`, which gives a container and a point of its grid; `Fit` turns them into a
 * place, a rotation and a state, and `Paint` colours the copy by that state. `aim_` reads `piece_`
 * by reference, so changes to the piece reach it directly. `PlacementService` takes place,
 * rotation and container from the preview, so `DoPlacement` relies on the last `Show`. After a
 * placement, `Occupy` refuses another one until `Show` has judged again.
 */
#include "building/placement_service.h"

#include "building/construction_place_utils.h"
#include "building/constructions_service.h"
#include "building/furniture_view.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/physics/collider.h"
#include "engine/render/particle_system.h"
#include "engine/scene/scenes.h"
#include "items/object_localizer.h"
#include "model/components/constructions_map.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "world/game_extensions.h"
#include "world/presentation.h"
#include "world/ray_cast_provider.h"

using namespace ConstructionPlaceVectorExtensions;

// --- the preview ---

namespace {

/// The place of previews that are not in use.
constexpr Vector3 InvisiblePoint{0, -9000, 0};

} // namespace

PreviewObject::PreviewObject(SceneObject& object)
    : object_(&object), trigger_(object.GetInChildren<BuildingTriggerView>(true)),
      isDoor_(object.GetInChildren<DoorwayView>(true)) {
    constexpr float Over = 1.02f; // a little larger, or it would flicker with an equal piece in the same place
    for (Model* model : object.GetAllInChildren<Model>()) {
        // This enlarges the model itself, so an object must be wrapped only once: a second
        // wrapping would make it 1.02 * 1.02 = 1.0404 times as large.
        model->size = model->size * Over;
        models_.push_back(model);
    }
}

Transform* PreviewObject::GetTransform() const { return object_ ? &object_->GetTransform() : nullptr; }
const Collider* PreviewObject::InTheWay() const { return trigger_ ? trigger_->InTheWay() : nullptr; }
bool PreviewObject::HasPlayer() const { return trigger_ && trigger_->HasPlayer(); }
bool PreviewObject::IsRoom(const Collider& collider) const {
    return trigger_ && trigger_->buildingTrigger == &collider;
}
bool PreviewObject::IsOnRails() const { return trigger_ && trigger_->IsOnRails(); }

void PreviewObject::Initialize() {
    // The flag pairs the calls: `Create` may run repeatedly for the same copy, but the trigger
    // starts once and can start again only after `Dispose`.
    if (!std::exchange(isCounting_, true) && trigger_) trigger_->Initialize();
}
void PreviewObject::Dispose() {
    if (std::exchange(isCounting_, false) && trigger_) trigger_->Dispose();
}

void PreviewObject::SetMaterial(const Material& material) {
    for (Ref<Model>& model : models_)
        if (model) model->material = material;
}

void PreviewObject::Show(bool show) {
    for (Ref<Model>& model : models_)
        if (model) model->Enabled(show);
}

void PreviewObject::Lift(float height) {
    // Only the difference is added, so each model keeps its own offset: a lift to 0.1 and then to
    // 0.5 adds 0.1 and 0.4, and a lift to 0 takes away 0.5. The object's transform does not move,
    // so the height is only for show.
    float by = height - std::exchange(lifted_, height);
    for (Ref<Model>& model : models_)
        if (model) model->offset.y += by;
}

namespace {

struct ConstructionPreviewFactory final : Implements<IConstructionPreviewFactory> {
    PreviewObject& Create(EObjectType type) override {
        auto found = previews_.find(type);
        if (found == previews_.end() || !found->second.GetTransform()) { // destroyed with its scene
            SceneObject& object = container_.InstantiateTemplate(objects_.Get(type).name, {.position = InvisiblePoint});
            // Colliders on this layer stay, because `InTheWay` and `IsRoom` depend on the trigger.
            // The others go, or the copy could be hit by the ray casts and overlap tests that look
            // for real things.
            int trigger = Layers::ByName("BuildingTrigger");
            for (Collider* collider : object.GetAllInChildren<Collider>(true))
                if (collider->GetObject().Layer() != trigger) collider->Destroy();
            for (NavMeshObstacle* obstacle : object.GetAllInChildren<NavMeshObstacle>(true)) obstacle->Destroy();
            for (ParticleSystem* particles : object.GetAllInChildren<ParticleSystem>(true))
                particles->GetObject().SetActive(false); // such as flames, with their light and sound
            // Replaces the entry of a destroyed copy, if there is one. A map does not move its
            // elements, so the reference that is returned stays valid when copies of other types
            // are added.
            found = previews_.insert_or_assign(type, PreviewObject(object)).first;
        }
        found->second.Initialize();
        return found->second;
    }

    Container& container_ = Need();
    IObjectBase& objects_ = Need();
    std::map<EObjectType, PreviewObject> previews_;
};
REGISTER_MATCH_SERVICE(ConstructionPreviewFactory)

} // namespace

// --- its position ---

GameEntity* ConstructionPreviewService::ContainerEntity() const { return game_.GetEntityWithUid(container_); }

// Combines the player's look point with the camera's direction. Empty as soon as one of them is
// missing.
std::optional<Ray> ConstructionPreviewService::OwnLook() const {
    const GameEntity *player = game_.playerEntity(), *camera = game_.cameraEntity();
    if (!player || !player->hasLookPoint() || !player->lookPoint() || !camera || !camera->hasLookDirection()) return {};
    return Ray{player->lookPoint()->Position(), camera->lookDirection()};
}

std::optional<Ray> ConstructionPreviewService::Look() const {
    auto look = OwnLook();
    if (!look || !game_.cameraEntity()->hasTransform()) return look;
    // Players aim with the middle of the screen, so the ray starts beside them, on the camera's line of sight.
    Vector3 aside = game_.cameraEntity()->transform()->Position() - look->origin;
    // Removes the part of `aside` that runs along the direction, which must have length 1. With
    // direction (0, 0, 1) and `aside` (2, 1, -5), the dot product is -5 and the origin moves by
    // (2, 1, 0): onto the camera's line, but no farther back than the player's eyes.
    look->origin += aside - look->direction * aside.Dot(look->direction);
    return look;
}

void ConstructionPreviewService::Show(EObjectType type, const Quaternion& objectRotation,
                                      std::optional<Uid> ignoreAttachedObjectUid) {
    if (type != piece_.type || !preview_ || !preview_->GetTransform()) {
        // `Hide` resets the piece except for `isRoof`, so setting, type and rotation must be
        // filled in after it.
        Hide();
        piece_.setting = &constructions_.Get(type);
        preview_ = &previews_.Create(type);
        piece_.type = type;
        ESectionType section = piece_.setting->sectionType;
        // A new piece has no place yet, but its rotation is worked out from one below. A piece
        // that is being moved uses the place where it stands.
        place_ = ToClosestPlace(InvisiblePoint, section);
        const GameEntity* moved = ignoreAttachedObjectUid ? game_.GetEntityWithUid(*ignoreAttachedObjectUid) : nullptr;
        piece_.rotationPlace = ConstructionPlaceUtils::GetRotationFromQuaternion(
            section, moved && moved->hasPlace() ? moved->place() : place_, objectRotation);
    }
    // Set on each call, because the block above is skipped while the type stays the same.
    piece_.moved = ignoreAttachedObjectUid;
    auto look = Look();
    if (!look) return;
    GameEntity* container = aim_.Container(*look);
    container_ = container ? container->uid() : Uid::Empty();
    Transform& preview = *preview_->GetTransform();
    if (container) {
        const Transform& grid = *container->transform();
        // `Fit` also sets `rotation_`, so it has to run before the copy is placed. Both results
        // belong to the container's grid and are converted to world space here.
        Vector3 place = Fit(*container, aim_.Point(*container, *look));
        preview.Place(grid.TransformPoint(place), grid.Rotation() * rotation_);
    } else {
        Judge("Nothing can be built here");
        preview.Place(ConstructionPlaceUtils::Cast(piece_.setting->sectionType, *look), rotation_);
    }
    // A copy that can stand is shown at its true height. Otherwise it is raised above whatever
    // covers it, so that the player sees the colour for failure.
    preview_->Lift(state_ == EState::CanStand ? 0 : Covered(preview.Position(), look->origin.y));
    Paint();
}

// The view can point into `whyNot_`, so it must not be kept beyond the next `Show` or `Hide`,
// which replace that text.
std::string_view ConstructionPreviewService::WhyNot() const {
    return IsDone() ? "Done. Look where the next one should go" : std::string_view(whyNot_);
}

bool ConstructionPreviewService::HasLookedOn() const {
    constexpr float Elsewhere = 0.7f; // metres, at the end of the player's reach
    // Comparing end points catches both walking and turning. At a reach of 7 metres, for instance,
    // 0.7 metres would be a turn of about 0.1 radians, or 6 degrees. `Occupy` stores an `OwnLook`
    // too, so both rays start at the player's look point.
    auto end = [](const Ray& look) {
        return look.origin + look.direction * ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE;
    };
    auto look = OwnLook();
    return !look_ || !look || Distance(end(*look), end(*look_)) > Elsewhere;
}

void ConstructionPreviewService::Paint() {
    preview_->Show(!IsDone()); // hides the copy while the piece that was just placed is in the same place
    // Lack of material changes only the colour. `IsValidPlacement` does not read it.
    bool canBuild = state_ == EState::CanStand && !lacksMaterial_;
    preview_->SetMaterial(canBuild ? constructions_.PreviewSuccess() : constructions_.PreviewFail());
}

void ConstructionPreviewService::Occupy() {
    piece_.placed = place_;
    look_ = OwnLook();
    state_ = EState::Done;
    if (preview_) Paint();
}

/// "The chest is ", "The machine press is ", but "The stairs are ".
static std::string WithVerb(const std::string& name) {
    bool isPlural = name.ends_with('s') && !name.ends_with("ss");
    return name + (isPlural ? " are " : " is ");
}

// Overwrites `Done` as well, so `Fit` has to restore that state after calling this.
void ConstructionPreviewService::Judge(std::string whyNot) {
    state_ = whyNot.empty() ? EState::CanStand : EState::Blocked;
    whyNot_ = std::move(whyNot);
}

Vector3 ConstructionPreviewService::Fit(GameEntity& container, const Vector3& point) {
    ESectionType section = piece_.setting->sectionType;
    ConstructionPlace place = ToPossiblePlace(point, section);
    rotation_ = ConstructionPlaceUtils::GetRotationBySection(section, place, piece_.rotationPlace);
    FindContainerResult result;
    bool canBuild = service_.CanBuild(container, piece_.type, place, piece_.rotationPlace, result, piece_.moved);
    // The service has the last word on container and place. Both replace what was set before, and
    // `WhatStopsIt` below needs the new `place_` and `rotation_` for its door test.
    container_ = result.ContainerEntity ? result.ContainerEntity->uid() : Uid::Empty();
    if (place_ != result.LocalPlace) Log::Info("[ConstructionPreviewService] The preview moves to {0}", ToText(place));
    place_ = result.LocalPlace;
    // Physical obstacles are checked only if the grid has room. Otherwise an occupant is named if
    // there is one, and the service's own reason is used if not.
    Judge(canBuild          ? WhatStopsIt(container)
          : result.Occupant ? WithVerb(NameOf(result.Occupant)) + "there already"
                            : std::string(result.WhyNot));
    // Suppose a piece was just placed at (2, 0, 3). While the player still looks there, the cell
    // is taken by that piece, and `Blocked` becomes `Done` instead of an error. Once the place
    // changes, `placed` is cleared, so looking back at (2, 0, 3) gives `Blocked`.
    if (piece_.placed != place_) piece_.placed.reset(); // the player looks at the next place
    else if (state_ == EState::Blocked) state_ = EState::Done;
    // A piece that fits the grid snaps to its place. Otherwise the copy stays at the point where
    // the player aims.
    return canBuild ? ToVector3(place) : point;
}

std::string ConstructionPreviewService::WhatStopsIt(const GameEntity& container) const {
    auto entityOf = [](const Collider& thing) {
        auto* view = thing.GetObject().GetInParent<ObjectView>();
        return view ? view->LinkedEntity() : nullptr;
    };
    // The first reason found is the one shown. Doors are tested from both sides: a new door
    // against things near it, and new furniture against existing doors.
    if (container.isOnGround() && preview_->IsOnRails()) return "The train runs here. Climb aboard to build on it";
    if (const Collider* thing = preview_->InTheWay())
        return preview_->HasPlayer() ? "You are standing in the way"
                                     : WithVerb(NameOf(entityOf(*thing))) + "in the way";
    if (const Collider* thing = preview_->IsDoor() ? ThingAtDoor(*container.transform()) : nullptr)
        return NameOf(entityOf(*thing)) + " would block this door";
    return BlocksDoor() ? "It would block the door" : "";
}

/// Returns things right in front of or behind a door.
static std::vector<Collider*> ThingsAtDoor(IRayCastProvider* rays, const Vector3& door, const Quaternion& turn,
                                           uint32_t layers, Triggers triggers) {
    // In the door's own axes, each box is 0.5 wide, 0.8 high and 0.3 deep. With the centre below
    // it covers heights from 0.6 to 1.4 and distances from 0.35 to 0.65 on either side, so lower
    // things do not count.
    constexpr Vector3 Half{0.25f, 0.4f, 0.15f}; // half the space that a person there needs
    std::vector<Collider*> things;
    if (!rays) return things;
    for (float side : {-0.5f, 0.5f}) {
        // Holds up to 16 things for each side. Only the first `count` entries are filled, so the
        // rest must not be read.
        std::array<Collider*, 16> found;
        int count = rays->OverlapBoxNonAlloc(door + turn * Vector3{0, 1, side}, Half, found, turn, layers, triggers);
        things.insert(things.end(), found.begin(), found.begin() + count);
    }
    return things;
}

const Collider* ConstructionPreviewService::ThingAtDoor(const Transform& grid) const {
    static const uint32_t solid = Layers::Mask({"Default", "Interactable", "Train"});
    for (const Collider* thing : ThingsAtDoor(rays_, grid.TransformPoint(ToVector3(place_)),
                                              grid.Rotation() * rotation_, solid, Triggers::Ignore))
        if (thing->GetObject().Tag() != "Railing") return thing;
    return nullptr;
}

// Looks from each existing door for the copy's own `buildingTrigger`. The search therefore has to
// include triggers, which `ThingAtDoor` ignores.
bool ConstructionPreviewService::BlocksDoor() const {
    static const uint32_t rooms = Layers::Mask({"BuildingTrigger"});
    if (piece_.setting->sectionType != ESectionType::None) return false;
    using M = GameMatcher;
    for (const GameEntity* door : game_.GetGroup(M::AllOf(M::Door(), M::Place(), M::Transform())))
        for (const Collider* room : ThingsAtDoor(rays_, door->transform()->Position(), door->transform()->Rotation(),
                                                 rooms, Triggers::Collide))
            if (preview_->IsRoom(*room)) return true;
    return false;
}

std::string ConstructionPreviewService::NameOf(const GameEntity* thing) const {
    if (thing && thing->hasDoor()) return "The door";
    bool hasName = texts_ && thing && thing->hasObjectType() && thing->objectType() != EObjectType::None &&
                   (thing->hasPlace() || thing->hasStation() || thing->isChest());
    if (!hasName) return "Something";
    std::string title = texts_->GetLocalization(thing->objectType()).title;
    // Turns "Machine press" into "The machine press". `std::tolower` is undefined for negative
    // values, hence the cast to `unsigned char`.
    title[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(title[0])));
    return "The " + title;
}

float ConstructionPreviewService::Covered(const Vector3& place, float eyes) const {
    static const uint32_t scenery = Layers::Mask({"Default", "Floor", "Ground", "Train"});
    constexpr float Above = 0.1f; // metres, so that the copy and the surface do not flicker
    RaycastHit hit;
    // Casts straight down from eye height to the place, so the eyes must be higher or the ray
    // would have no length. With the place at 1, the eyes at 2.6 and a platform at 1.8, the result
    // is 0.1 + 0.8 = 0.9. Without a hit it is 0.1.
    bool isCovered =
        rays_ && eyes > place.y &&
        rays_->Raycast({place.x, eyes, place.z}, Vector3{0, -1, 0}, hit, eyes - place.y, scenery, Triggers::Ignore);
    return Above + (isCovered ? hit.point.y - place.y : 0);
}

void ConstructionPreviewService::Hide() {
    if (!preview_) return;
    preview_->Dispose();
    if (Transform* transform = preview_->GetTransform()) transform->Position(InvisiblePoint);
    preview_ = nullptr;
    // `isRoof` has to survive, because it is set before the first `Show`, and that calls `Hide`
    // when the type changes.
    piece_ = {.isRoof = piece_.isRoof};
    Judge({});
    look_.reset();
    rotation_ = {};
}

// Changes only the stored rotation. The copy turns when the next `Show` reaches `Fit`.
void ConstructionPreviewService::Rotate(bool toRight) {
    if (!piece_.setting) return;
    piece_.rotationPlace =
        ConstructionPlaceUtils::RotatePlace(piece_.setting->sectionType, piece_.rotationPlace, toRight);
}

// --- placing ---

void PlacementService::BeginPlacementItem(EObjectType objectType) {
    placementObject_ = objectType;
    preview_.IsRoof(false); // until `IsRoof` is called
}

void PlacementService::BeginPlacementItemById(Uid changePlaceObjectUid) {
    changePlaceObjectUid_ = changePlaceObjectUid;
    GameEntity* construction = game_.GetEntityWithUid(changePlaceObjectUid);
    if (!construction) return;
    construction->isHidden(true);
    // A piece that stands above the lowest storey counts as a roof: one at (3, 1, 2) does, one at
    // (3, 0, 2) does not.
    preview_.IsRoof(construction->hasPlace() && construction->place().y > 0);
}

void PlacementService::EndPlacement() {
    placementObject_ = EObjectType::None;
    changePlaceObjectUid_.reset();
    preview_.Hide();
}

DoPlacementResponse PlacementService::DoPlacement() {
    // The container is looked up by its uid, so it may be gone since the last `Show`. Both ways of
    // placing dereference it without another check.
    if (!preview_.IsValidPlacement() || !preview_.ContainerEntity()) return DoPlacementResponse::Fail();
    // A piece that is being moved takes precedence over `placementObject_`. `EndPlacement` clears
    // both.
    return changePlaceObjectUid_ ? DoChangePlaceOldObject(*changePlaceObjectUid_) : DoPlaceNewObject();
}

DoPlacementResponse PlacementService::Placed(EObjectType type) {
    ConstructionPlace place = preview_.Place();
    preview_.Occupy();
    signal_.CreateEntity().AddSignalPlaceObject(type, place);
    return {type, place.x, place.y, place.z, true};
}

DoPlacementResponse PlacementService::DoPlaceNewObject() {
    if (placementObject_ == EObjectType::None) return DoPlacementResponse::Fail();
    Log::Info("[PlacementService] Builds at {0}", ToText(preview_.Place()));
    furniture_.Create(*preview_.ContainerEntity(), placementObject_, preview_.Place(), preview_.Rotation());
    return Placed(placementObject_);
}

DoPlacementResponse PlacementService::DoChangePlaceOldObject(Uid uid) {
    GameEntity* construction = game_.GetEntityWithUid(uid);
    if (!construction) return DoPlacementResponse::Fail(); // it was destroyed in the meantime
    // Frees the old cell, but only if it still holds this very piece, so that another piece's
    // entry is not removed. This must come before `ReplacePlace`, because it needs the old place.
    if (GameEntity* old = ParentOf(game_, *construction);
        old && old->hasConstructionsMap() && construction->hasPlace() &&
        old->constructionsMap().ContainObject(construction->place(), uid))
        Silently(old->constructionsMap()).Remove(construction->place());

    construction->isHidden(false);
    construction->ReplacePlace(preview_.Place());
    construction->ReplaceRotation(preview_.Rotation());
    Uid container = preview_.ContainerEntity()->uid();
    if (!construction->hasParent() || construction->parent().Uid != container) construction->ReplaceParent(container);
    return Placed(construction->objectType());
}

// --- calls to listeners ---

void PlacementServiceProxy::BeginPlacementItem(EObjectType objectType) {
    static const MethodInfo info{"BeginPlacementItem"};
    Call(info, &IPlacementService::BeginPlacementItem, objectType);
}
void PlacementServiceProxy::BeginPlacementItemById(Uid changePlaceObjectUid) {
    static const MethodInfo info{"BeginPlacementItemById"};
    Call(info, &IPlacementService::BeginPlacementItemById, changePlaceObjectUid);
}
DoPlacementResponse PlacementServiceProxy::DoPlacement() {
    // Only this call carries analytics. "Success" matches the name of a field in
    // `DoPlacementResponse`, so rename them together.
    static const MethodInfo info{"DoPlacement", Analytics("place_object").SendIf("Success").Ignore(EAnalyst::Maker)};
    return Call(info, &IPlacementService::DoPlacement);
}
void PlacementServiceProxy::EndPlacement() {
    static const MethodInfo info{"EndPlacement"};
    Call(info, &IPlacementService::EndPlacement);
}

REGISTER_MATCH_SERVICE(ConstructionPreviewService)
