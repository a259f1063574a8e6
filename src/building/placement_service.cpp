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

/// Where nobody can see it.
constexpr Vector3 InvisiblePoint{0, -9000, 0};

} // namespace

PreviewObject::PreviewObject(SceneObject& object)
    : object_(&object), trigger_(object.GetInChildren<BuildingTriggerView>(true)),
      isDoor_(object.GetInChildren<DoorwayView>(true)) {
    constexpr float Over = 1.02f; // covers an equal piece in the same place, so that no stripes show
    for (Model* model : object.GetAllInChildren<Model>()) {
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
    float by = height - std::exchange(lifted_, height);
    for (Ref<Model>& model : models_)
        if (model) model->offset.y += by;
}

namespace {

struct ConstructionPreviewFactory final : Implements<IConstructionPreviewFactory> {
    PreviewObject& Create(EObjectType type) override {
        auto found = previews_.find(type);
        if (found == previews_.end() || !found->second.GetTransform()) { // it may have been destroyed with its scene
            SceneObject& object = container_.InstantiateTemplate(objects_.Get(type).name, {.position = InvisiblePoint});
            int trigger = Layers::ByName("BuildingTrigger");
            for (Collider* collider : object.GetAllInChildren<Collider>(true))
                if (collider->GetObject().Layer() != trigger) collider->Destroy();
            for (NavMeshObstacle* obstacle : object.GetAllInChildren<NavMeshObstacle>(true)) obstacle->Destroy();
            for (ParticleSystem* particles : object.GetAllInChildren<ParticleSystem>(true)) particles->Destroy();
            found = previews_.insert_or_assign(type, PreviewObject(object)).first;
        }
        found->second.Initialize();
        return found->second;
    }

    Container& container_ = Need();
    IObjectBase& objects_ = Need();
    std::map<EObjectType, PreviewObject> previews_;
};
REGISTER_SERVICE(ConstructionPreviewFactory)

} // namespace

// --- its position ---

GameEntity* ConstructionPreviewService::ContainerEntity() const { return game_.GetEntityWithUid(container_); }

std::optional<Ray> ConstructionPreviewService::OwnLook() const {
    const GameEntity *player = game_.playerEntity(), *camera = game_.cameraEntity();
    if (!player || !player->hasLookPoint() || !player->lookPoint() || !camera || !camera->hasLookDirection()) return {};
    return Ray{player->lookPoint()->Position(), camera->lookDirection()};
}

std::optional<Ray> ConstructionPreviewService::Look() const {
    auto look = OwnLook();
    if (!look || !game_.cameraEntity()->hasTransform()) return look;
    // The camera looks past the player's shoulder, and players aim with the middle of the screen.
    Vector3 aside = game_.cameraEntity()->transform()->Position() - look->origin;
    look->origin += aside - look->direction * aside.Dot(look->direction);
    return look;
}

Vector3 ConstructionPreviewService::EyesOn(const Transform& grid) const {
    return grid.InverseTransformPoint(game_.playerEntity()->lookPoint()->Position());
}

static Ray OnGrid(const Transform& grid, const Ray& look) {
    return {grid.InverseTransformPoint(look.origin), grid.InverseTransformDirection(look.direction)};
}

/// Points on the way, all at the height of the aim, beginning with the aim.
static std::array<Vector3, 9> Way(const Vector3& from, const Vector3& aim) {
    std::array<Vector3, 9> points;
    for (size_t i = 0; i < points.size(); i++) {
        points[i] = aim + (from - aim) * (static_cast<float>(i) / (points.size() - 1));
        points[i].y = aim.y;
    }
    return points;
}

GameEntity* ConstructionPreviewService::LookedAt(const Ray& look) const {
    using M = GameMatcher;
    GameEntity* closest = service_.GetClosestContainer();
    if (!closest || !closest->isOnGround()) return closest;
    for (GameEntity* deck : game_.GetGroup(
             M::AllOf(M::ConstructionContainer(), M::Transform(), M::Bounds()).NoneOf(M::OnGround(), M::Destroyed()))) {
        Vector3 eyes = EyesOn(*deck->transform());
        auto isOnDeck = [&](const Vector3& point) { return deck->bounds().Contains(point); };
        if (eyes.y > 0 && std::ranges::any_of(Way(eyes, Aim(*deck, look)), isOnDeck)) return deck;
    }
    return closest;
}

/// The ends of a deck are too narrow for a tile. If players look there, the last tile is used.
static Vector3 OnTiles(const Bounds& deck, Vector3 point) {
    constexpr float Tile = 3, Within = 1.2f; // metres from its middle
    auto clamp = [](float value, float least, float most) {
        return std::clamp(value, std::ceil(least / Tile) * Tile - Within, std::floor(most / Tile) * Tile + Within);
    };
    Vector3 least = deck.Min(), most = deck.Max();
    return {clamp(point.x, least.x, most.x), point.y, clamp(point.z, least.z, most.z)};
}

Vector3 ConstructionPreviewService::Aim(const GameEntity& container, const Ray& look) const {
    const Transform& grid = *container.transform();
    Vector3 aim = EndOfLook(grid, look, ConstructionPlaceUtils::Cast(setting_->sectionType, OnGrid(grid, look)));
    bool isOnDeck = !container.isOnGround() && container.bounds().Contains(aim);
    return isOnDeck ? OnTiles(container.bounds(), aim) : aim;
}

Vector3 ConstructionPreviewService::EndOfLook(const Transform& grid, const Ray& look, const Vector3& aim) const {
    static const uint32_t walls = Layers::Mask({"Default", "Interactable"}), floors = Layers::Mask({"Floor"});
    constexpr float Gap = 0.1f, Edge = 0.4f; // players who look that close to its edge mean the floor
    if (!rays_ || ConstructionPlaceUtils::LooksUp(look.direction)) return aim;
    RaycastHit hit;
    if (rays_->SphereCast(look.origin, Edge, look.direction, hit, ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE,
                          floors, Triggers::Ignore)) {
        Vector3 floor = grid.InverseTransformPoint(hit.point);
        if (floor.y > aim.y + 1) return {floor.x, ToVector3(ToClosestPlace(floor, ESectionType::Floor)).y, floor.z};
    }
    if (setting_->sectionType == ESectionType::Wall) return aim; // the player may look at the last wall they built
    Vector3 eyes = EyesOn(grid);
    Vector3 way{aim.x - eyes.x, 0, aim.z - eyes.z}, ahead = way.Normalized();
    if (!rays_->Raycast(grid.TransformPoint(eyes), grid.TransformDirection(ahead), hit, way.Magnitude(), walls,
                        Triggers::Ignore))
        return aim;
    Vector3 before = eyes + ahead * std::max(hit.distance - Gap, 0.f);
    return {before.x, aim.y, before.z};
}

Vector3 ConstructionPreviewService::OnItsWay(GameEntity& container, const Vector3& from, const Vector3& aim,
                                             std::optional<Uid> ignoreAttachedObjectUid) const {
    for (const Vector3& point : Way(from, aim)) {
        ConstructionPlace place = ToPossiblePlace(point, setting_->sectionType);
        FindContainerResult result;
        if (built_ == place || // shows that it stands, not that it blocks the next one
            service_.CanBuild(container, type_, place, rotationPlace_, result, ignoreAttachedObjectUid))
            return point;
    }
    return aim;
}

namespace {

/// An edge of a tile, which is as long as a wall.
struct Border {
    static constexpr float HalfTile = 1.5f, Storey = 3; // metres

    Vector3 middle;
    bool isAcross; // runs along z

    explicit Border(const ConstructionPlace& place) : middle(ToVector3(place)), isAcross(place.IsWallPlaceXAxis()) {}
    float Through(const Vector3& way) const { return isAcross ? way.x : way.z; }
    float Along(const Vector3& way) const { return std::abs(isAcross ? way.z : way.x); }

    float DistanceTo(const Vector3& point) const {
        Vector3 way = point - middle;
        return Vector2{Through(way), std::max(Along(way) - HalfTile, 0.f)}.Magnitude();
    }
    /// Returns how far along the line of sight a wall there would be. None if the player looks past it.
    std::optional<float> Crosses(const Ray& look, float floor) const {
        float far = (Through(middle) - Through(look.origin)) / Through(look.direction); // infinite or NaN along it
        Vector3 point = look.origin + look.direction * far;
        bool isHit = Along(point - middle) < HalfTile && point.y > floor && point.y < floor + Storey;
        return isHit ? std::optional(far) : std::nullopt;
    }
};

} // namespace

std::vector<ConstructionPlace>
ConstructionPreviewService::BordersAround(GameEntity& container, const Vector3& place,
                                          std::optional<Uid> ignoreAttachedObjectUid) const {
    constexpr int ToBorder = 3, Around = 12; // cells
    ConstructionPlace own = ToClosestPlace(place, ESectionType::Floor);
    std::vector<ConstructionPlace> borders;
    for (int x = -Around; x <= Around; x += ToBorder)
        for (int z = -Around; z <= Around; z += ToBorder) {
            ConstructionPlace border = own + ConstructionPlace{x, 0, z};
            if (!border.IsWall()) continue;
            FindContainerResult result;
            bool isBuilt = container.hasConstructionsMap() && !container.constructionsMap().IsEmpty(border);
            if (isBuilt || service_.CanBuild(container, type_, border, 0, result, ignoreAttachedObjectUid))
                borders.push_back(border);
        }
    return borders;
}

std::optional<Vector3> ConstructionPreviewService::OnBorder(GameEntity& container, const Ray& look, float height,
                                                            std::optional<Uid> ignoreAttachedObjectUid) const {
    constexpr float AtIt = 0.6f, Far = Border::HalfTile * 1.5f, InIt = 0.45f; // metres
    const Vector3 &eyes = look.origin, &ahead = look.direction;
    float pace = ahead.Flat().Magnitude();
    float reach = pace > 0 ? ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE / pace : std::numeric_limits<float>::max();
    float toFloor = ahead.y < 0 ? (height - eyes.y) / ahead.y : reach;
    bool meetsFloor = toFloor > 0 && toFloor < reach;
    Vector3 end = eyes + ahead * (meetsFloor ? toFloor : reach);

    std::optional<Vector3> nearest, first;
    float least = Far, soonest = reach;
    for (const ConstructionPlace& place : BordersAround(container, {eyes.x, height, eyes.z}, ignoreAttachedObjectUid)) {
        Border border(place);
        if (float off = border.DistanceTo(end); off < least) {
            least = off;
            nearest = border.middle;
        }
        auto crossed = border.Crosses(look, height);
        if (crossed && *crossed * pace > InIt && *crossed < soonest) {
            soonest = *crossed;
            first = border.middle;
        }
    }
    return first && !(meetsFloor && least < AtIt) ? first : nearest;
}

std::optional<Vector3> ConstructionPreviewService::OnBuilt(GameEntity& container, const Ray& look, float height,
                                                           std::optional<Uid> ignoreAttachedObjectUid) const {
    auto border = OnBorder(container, look, height, ignoreAttachedObjectUid);
    bool isBuilt = border && container.hasConstructionsMap() &&
                   !container.constructionsMap().IsEmpty(ToPossiblePlace(*border, ESectionType::Wall));
    return isBuilt ? border : std::nullopt;
}

bool ConstructionPreviewService::IsOverRoom(const GameEntity& container, const ConstructionPlace& roof) const {
    const ConstructionsMap& built = container.constructionsMap();
    const GameEntity* middle = game_.GetEntityWithUid(built.GetAttachedObject(roof + ConstructionPlace{0, -1, 0}));
    bool isOverStairs = middle && constructions_.Get(middle->objectType()).sectionType == ESectionType::Stairs;
    return !isOverStairs && (!container.isOnGround() || !built.IsEmpty(roof + ConstructionPlace{0, -2, 0}));
}

bool ConstructionPreviewService::IsRoom(const GameEntity& container, const ConstructionPlace& roof) {
    constexpr ConstructionPlace borders[] = {{3, -2, 0}, {-3, -2, 0}, {0, -2, 3}, {0, -2, -3}};
    return std::ranges::count_if(borders, [&](const ConstructionPlace& border) {
               return !container.constructionsMap().IsEmpty(roof + border);
           }) >= 3;
}

Vector3 ConstructionPreviewService::OnWalls(GameEntity& container, const Ray& look, const Vector3& aim,
                                            std::optional<Uid> ignoreAttachedObjectUid) const {
    constexpr int Tile = 6, Around = 2 * Tile;
    constexpr float Reach = ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE + 1.5f; // to the middle of a tile
    constexpr Vector3 Storey{0, 3, 0};
    bool looksUp = ConstructionPlaceUtils::LooksUp(look.direction);
    if (looksUp) {
        Vector3 feet = EyesOn(*container.transform());
        ConstructionPlace own = ToClosestPlace({feet.x, aim.y, feet.z}, ESectionType::Floor);
        FindContainerResult result;
        if (IsRoom(container, own) && service_.CanBuild(container, type_, own, 0, result, ignoreAttachedObjectUid))
            return ToVector3(own);
    }
    std::optional<Vector3> best;
    auto search = [&](const Vector3& over) {
        ConstructionPlace own = ToClosestPlace({look.origin.x, over.y, look.origin.z}, ESectionType::Floor);
        for (int x = -Around; x <= Around; x += Tile)
            for (int z = -Around; z <= Around; z += Tile) {
                ConstructionPlace tile = own + ConstructionPlace{x, 0, z};
                Vector3 middle = ToVector3(tile), way = middle - look.origin;
                FindContainerResult result;
                if (tile.y > 0 && (looksUp || IsOverRoom(container, tile)) && way.Flat().Magnitude() < Reach &&
                    (!best || Distance(middle, over) < Distance(*best, over)) &&
                    service_.CanBuild(container, type_, tile, 0, result, ignoreAttachedObjectUid))
                    best = middle;
            }
    };
    if (!looksUp) search(aim + Storey);
    if (!best) search(aim); // the player is on a roof, or points at one
    if (best) return *best;
    return looksUp || ignoreAttachedObjectUid ? aim : aim + Storey; // a floor that is moved may also lie on the ground
}

void ConstructionPreviewService::Show(EObjectType type, const Quaternion& objectRotation,
                                      std::optional<Uid> ignoreAttachedObjectUid) {
    if (type != type_ || !preview_ || !preview_->GetTransform()) {
        Hide();
        setting_ = &constructions_.Get(type);
        preview_ = &previews_.Create(type);
        type_ = type;
        place_ = ToClosestPlace(InvisiblePoint, setting_->sectionType);
        rotationPlace_ =
            ConstructionPlaceUtils::GetRotationFromQuaternion(setting_->sectionType, place_, objectRotation);
    }
    auto look = Look();
    if (!look) return;
    GameEntity* container = LookedAt(*look);
    container_ = container ? container->uid() : Uid::Empty();
    Transform& preview = *preview_->GetTransform();
    if (container) {
        const Transform& grid = *container->transform();
        Ray onGrid = OnGrid(grid, *look);
        bool isRoof = isRoof_ && setting_->sectionType == ESectionType::Floor;
        Vector3 aim = Aim(*container, *look);
        if (isRoof) aim = OnWalls(*container, onGrid, aim, ignoreAttachedObjectUid);
        else if (setting_->sectionType == ESectionType::Wall) {
            auto border = OnBorder(*container, onGrid, aim.y, ignoreAttachedObjectUid);
            if (!border) border = OnBuilt(*container, onGrid, aim.y - Border::Storey, ignoreAttachedObjectUid);
            aim = border.value_or(aim);
        } else aim = OnItsWay(*container, EyesOn(grid), aim, ignoreAttachedObjectUid);
        Vector3 place = Fit(*container, aim, ignoreAttachedObjectUid);
        preview.Place(grid.TransformPoint(place), grid.Rotation() * rotation_);
    } else {
        Judge("Nothing can be built here");
        preview.Place(ConstructionPlaceUtils::Cast(setting_->sectionType, *look), rotation_);
    }
    preview_->Lift(state_ == EState::CanStand ? 0 : Covered(preview.Position(), look->origin.y));
    Paint();
}

std::string_view ConstructionPreviewService::WhyNot() const {
    return IsDone() ? "Done. Look where the next one should go" : std::string_view(whyNot_);
}

bool ConstructionPreviewService::HasLookedOn() const {
    constexpr float Elsewhere = 0.7f; // metres, at the end of the player's reach
    auto end = [](const Ray& look) {
        return look.origin + look.direction * ConstructionPlaceUtils::MAX_PLACEMENT_DISTANCE;
    };
    auto look = OwnLook();
    return !look_ || !look || Distance(end(*look), end(*look_)) > Elsewhere;
}

void ConstructionPreviewService::Paint() {
    preview_->Show(!IsDone()); // shows a piece that was just placed as it is
    bool canBuild = state_ == EState::CanStand && !lacksMaterial_;
    preview_->SetMaterial(canBuild ? constructions_.PreviewSuccess() : constructions_.PreviewFail());
}

void ConstructionPreviewService::Occupy() {
    built_ = place_;
    look_ = OwnLook();
    state_ = EState::Done;
    if (preview_) Paint();
}

/// "The chest is ", but "The stairs are ".
static std::string ItIs(const std::string& name) { return name + (name.ends_with('s') ? " are " : " is "); }

void ConstructionPreviewService::Judge(std::string whyNot) {
    state_ = whyNot.empty() ? EState::CanStand : EState::Blocked;
    whyNot_ = std::move(whyNot);
}

Vector3 ConstructionPreviewService::Fit(GameEntity& container, const Vector3& point,
                                        std::optional<Uid> ignoreAttachedObjectUid) {
    ConstructionPlace place = ToPossiblePlace(point, setting_->sectionType);
    rotation_ = ConstructionPlaceUtils::GetRotationBySection(setting_->sectionType, place, rotationPlace_);
    FindContainerResult result;
    bool canBuild = service_.CanBuild(container, type_, place, rotationPlace_, result, ignoreAttachedObjectUid);
    container_ = result.ContainerEntity ? result.ContainerEntity->uid() : Uid::Empty();
    if (place_ != result.LocalPlace) Log::Info("[ConstructionPreviewService] The preview moves to {0}", ToText(place));
    place_ = result.LocalPlace;
    Judge(canBuild          ? WhatStopsIt(container)
          : result.Occupant ? ItIs(NameOf(result.Occupant)) + "there already"
                            : std::string(result.WhyNot));
    if (built_ != place_) built_.reset(); // the player looks at the next place
    else if (state_ == EState::Blocked) state_ = EState::Done;
    return canBuild ? ToVector3(place) : point;
}

std::string ConstructionPreviewService::WhatStopsIt(const GameEntity& container) const {
    auto entityOf = [](const Collider& thing) {
        auto* view = thing.GetObject().GetInParent<ObjectView>();
        return view ? view->LinkedEntity() : nullptr;
    };
    if (container.isOnGround() && preview_->IsOnRails()) return "The train runs here. Climb aboard to build on it";
    if (const Collider* thing = preview_->InTheWay())
        return preview_->HasPlayer() ? "You are standing in the way" : ItIs(NameOf(entityOf(*thing))) + "in the way";
    if (const Collider* thing = preview_->IsDoor() ? BeforeDoor(*container.transform()) : nullptr)
        return NameOf(entityOf(*thing)) + " would block this door";
    return BlocksDoor() ? "It would block the door" : "";
}

/// Returns things right in front of or behind a door.
static std::vector<Collider*> BesideDoor(IRayCastProvider* rays, const Vector3& door, const Quaternion& turn,
                                         uint32_t layers, Triggers triggers) {
    constexpr Vector3 Half{0.25f, 0.4f, 0.15f}; // half the space that a person there needs
    std::vector<Collider*> things;
    if (!rays) return things;
    for (float side : {-0.5f, 0.5f}) {
        std::array<Collider*, 16> found;
        int count = rays->OverlapBoxNonAlloc(door + turn * Vector3{0, 1, side}, Half, found, turn, layers, triggers);
        things.insert(things.end(), found.begin(), found.begin() + count);
    }
    return things;
}

const Collider* ConstructionPreviewService::BeforeDoor(const Transform& grid) const {
    static const uint32_t solid = Layers::Mask({"Default", "Interactable", "Train"});
    for (const Collider* thing : BesideDoor(rays_, grid.TransformPoint(ToVector3(place_)), grid.Rotation() * rotation_,
                                            solid, Triggers::Ignore))
        if (thing->GetObject().Tag() != "Railing") return thing;
    return nullptr;
}

bool ConstructionPreviewService::BlocksDoor() const {
    static const uint32_t rooms = Layers::Mask({"BuildingTrigger"});
    if (setting_->sectionType != ESectionType::None) return false;
    using M = GameMatcher;
    for (const GameEntity* door : game_.GetGroup(M::AllOf(M::Door(), M::Place(), M::Transform())))
        for (const Collider* room :
             BesideDoor(rays_, door->transform()->Position(), door->transform()->Rotation(), rooms, Triggers::Collide))
            if (preview_->IsRoom(*room)) return true;
    return false;
}

std::string ConstructionPreviewService::NameOf(const GameEntity* thing) const {
    if (thing && thing->hasDoor()) return "The door";
    bool hasName = texts_ && thing && thing->hasObjectType() && thing->objectType() != EObjectType::None &&
                   (thing->hasPlace() || thing->hasStation() || thing->isChest());
    if (!hasName) return "Something";
    std::string title = texts_->GetLocalization(thing->objectType()).title;
    title[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(title[0])));
    return "The " + title;
}

float ConstructionPreviewService::Covered(const Vector3& place, float eyes) const {
    static const uint32_t scenery = Layers::Mask({"Default", "Floor", "Ground", "Train"});
    constexpr float Above = 0.1f; // metres, so that the two do not flicker
    RaycastHit hit;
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
    setting_ = nullptr;
    type_ = EObjectType::None;
    Judge({});
    built_.reset();
    look_.reset();
    rotationPlace_ = 0;
    rotation_ = {};
}

void ConstructionPreviewService::Rotate(bool toRight) {
    if (setting_) rotationPlace_ = ConstructionPlaceUtils::RotatePlace(setting_->sectionType, rotationPlace_, toRight);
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
    preview_.IsRoof(construction->hasPlace() && construction->place().y > 0);
}

void PlacementService::EndPlacement() {
    placementObject_ = EObjectType::None;
    changePlaceObjectUid_.reset();
    preview_.Hide();
}

DoPlacementResponse PlacementService::DoPlacement() {
    if (!preview_.IsValidPlacement() || !preview_.ContainerEntity()) return DoPlacementResponse::Fail();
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
    // The old cell becomes free.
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
    static const MethodInfo info{"DoPlacement", Analytics("place_object").SendIf("Success").Ignore(EAnalyst::Maker)};
    return Call(info, &IPlacementService::DoPlacement);
}
void PlacementServiceProxy::EndPlacement() {
    static const MethodInfo info{"EndPlacement"};
    Call(info, &IPlacementService::EndPlacement);
}

REGISTER_SERVICE(ConstructionPreviewService)
