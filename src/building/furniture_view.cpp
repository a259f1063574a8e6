/*
 * Shows constructions in the scene and keeps them in step with their entities. The furniture view
 * reacts to changes of place, rotation, parent and visibility; doors and noise sources extend its
 * `OnLink` with their own parts, so the base call must come first. Whatever changes the walkable
 * space also asks for the surfaces to be rebaked. The building trigger stands apart from this: it
 * answers from the colliders inside it whether something is in the way of a new construction.
 */
#include "building/furniture_view.h"

#include "building/construction_destroy_effect.h"
#include "building/construction_place_utils.h"
#include "building/construction_settings.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/render/particle_system.h"
#include "engine/render/room_lamp.h"
#include "engine/tween/scene_tweens.h"
#include "model/action.h"
#include "model/components/constructions_map.h"
#include "model/game.h"
#include "world/sound_fx_helper.h"
#include "world/sound_settings.h"

using ConstructionPlaceVectorExtensions::ToVector3;

REGISTER_COMPONENT(BuildingTriggerView)
REGISTER_COMPONENT(DoorwayView)
REGISTER_COMPONENT(FurnitureView)
REGISTER_COMPONENT_AS(WorldChestView, ChestView)
REGISTER_COMPONENT(NoiseSourceView)

void BuildingTriggerView::Initialize() {
    GetObject().SetActive(true);
    listening_ = buildingTrigger->Listen(*this);
}

void BuildingTriggerView::Dispose() {
    listening_.End();
    // Forgotten together with the listening, or colliders from the last use would still seem to be
    // in the way the next time.
    inside_.clear();
    GetObject().SetActive(false);
}

static bool IsPlayer(const SceneObject& object) {
    // Static, so the layer is looked up by name only once.
    static const int player = Layers::ByName("Player");
    return object.Layer() == player;
}

/// Whether a floor can be placed below the object: the player, furniture or loot.
static bool StandsOnFloors(const SceneObject& object) {
    auto* view = object.GetInParent<ObjectView>();
    const GameEntity* thing = view ? view->LinkedEntity() : nullptr;
    return IsPlayer(object) || dynamic_cast<FurnitureView*>(view) || (thing && thing->isLoot());
}

// Returns the first collider that blocks, or null. Triggers and railings do not block. With
// `isUnderFeet`, neither do things that stand on floors, so a floor can be placed below a player
// who stands in its cell.
const Collider* BuildingTriggerView::InTheWay() const {
    auto found = std::ranges::find_if(inside_, [this](const Collider* collider) {
        const SceneObject& object = collider->GetObject();
        return !collider->IsTrigger() && object.Tag() != "Railing" && !(isUnderFeet && StandsOnFloors(object));
    });
    return found == inside_.end() ? nullptr : *found;
}

// With `isUnderFeet` the answer is false even if the player is inside, which matches `InTheWay`.
bool BuildingTriggerView::HasPlayer() const {
    return !isUnderFeet &&
           std::ranges::any_of(inside_, [](const Collider* collider) { return IsPlayer(collider->GetObject()); });
}

bool BuildingTriggerView::IsOnRails() const {
    // Compares with the layer of the trigger's own object. Unlike `InTheWay`, it counts trigger
    // colliders too.
    return std::ranges::any_of(
        inside_, [this](const Collider* collider) { return collider->GetObject().Layer() == GetObject().Layer(); });
}

// --- furniture ---

void FurnitureView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    entity.ReplacePivot(pivot_ ? *pivot_ : GetTransform());
    // The place may have been set before the view was linked, so it is applied here as well as in
    // `OnPlace`.
    if (entity.hasPlace()) GetTransform().LocalPosition(ToVector3(entity.place()));
}

void FurnitureView::OnPlace(GameEntity& entity, const ConstructionPlace& place) {
    TweensOf(*this).CompleteAll(GetTransform()); // it would come back to the old place if it is still shaking
    GetTransform().LocalPosition(ToVector3(place));
    IsMoved(entity);
}

/// The rotation is relative to the grid, which may move with the train.
void FurnitureView::OnRotation(GameEntity&, Quaternion value) { GetTransform().LocalRotation(value); }

void FurnitureView::OnParentTransform(GameEntity& entity, const Ref<Transform>& value) {
    GetTransform().Parent(value.Get(), false);
    IsMoved(entity);
}

// Call this after the transform has changed: `Rebake` reads the position from it.
void FurnitureView::IsMoved(GameEntity& entity) {
    WritePosition(entity);
    Rebake();
}

void FurnitureView::Rebake() { action_->CreateEntity().AddRebakeAllSurfaces(GetTransform().Position()); }

void FurnitureView::Show(bool show) {
    auto each = [&](auto parts) { // even inactive parts, as a station may show them while it is hidden
        for (auto* part : parts) part->Enabled(show);
    };
    each(GetObject().GetAllInChildren<Model>(true));
    each(GetObject().GetAllInChildren<ParticleSystem>(true));
    each(GetObject().GetAllInChildren<Lantern>(true));
    each(GetObject().GetAllInChildren<AudioSource>(true));
    each(GetObject().GetAllInChildren<Collider>(true));
    each(GetObject().GetAllInChildren<NavMeshObstacle>(true));
    // Colliders and obstacles were switched along with the visible parts, so the surfaces are out
    // of date.
    Rebake();
}

void FurnitureView::OnHidden(GameEntity&) { Show(false); }

void FurnitureView::OnHiddenRemoved(GameEntity&) { Show(true); }

void FurnitureView::OnEditingPlacement(GameEntity&) { renderer_->material = constructions_->PreviewSuccess(); }

void FurnitureView::OnEditingPlacementRemoved(GameEntity&) { renderer_->material.reset(); }

void FurnitureView::OnInteracted(GameEntity&) {
    Transform& shaken = renderer_->GetTransform();
    TweensOf(*this).CompleteAll(shaken); // back in its place, or each shot of an automatic gun would move it a little
    ShakePosition(shaken, 0.6f, 0.05f, 100, 179);
}

void FurnitureView::OnDestroyed(GameEntity& entity) {
    // Only constructions marked by `ConstructionDestroyed` get the effect: the destroyed one and
    // those that lost their support. Others disappear without it.
    if (!entity.isNoSupport()) return;
    // Without a collider, a fixed box around the object's position gives the effect its size.
    destroyEffects_->Spawn().Play(objCollider_ ? objCollider_->Bounds() : Bounds{GetTransform().Position(), {1, 1, 1}});
}

// --- doors ---

void DoorwayView::OnLink(GameEntity& entity) {
    FurnitureView::OnLink(entity);
    entity.ReplaceDoor(EDoorType::Default);
    entity.isCanBeInteracted(true);
    door_.Hang(*leaf_, audioSource_.Get());
    // Set at once, so a door that was already open when its view appeared is shown open.
    door_.SetYaw(entity.isOpened() ? -90 : 0);
}

void DoorwayView::Frame() {
    // The view can exist without an entity; the door then stays as it is.
    if (LinkedEntity()) door_.GiveWay();
}

// --- things that can be switched on ---

std::string NoiseSourceView::Name() const {
    if (!wheel.empty()) return wheel;
    return noiseType == ENoiseType::CarAlarm ? "Car alarm" : noiseType == ENoiseType::TV ? "Television" : "Radio";
}
std::string NoiseSourceView::Deed() const {
    // A wheel has the same text in any state, so the entity is not read. Otherwise the view must
    // be linked.
    if (!wheel.empty()) return "Turn";
    return LinkedEntity()->hasNoise() ? "Switch off" : "Switch on";
}

void NoiseSourceView::OnLink(GameEntity& entity) {
    FurnitureView::OnLink(entity);
    Blink(highlights_->Highlight(Renderer()));
    sound_->SetAudioSource(audioSource_.Get());
    // Dark until `OnEmitsNoise` lights it, whatever state the object has in the scene.
    if (lit_) lit_->SetActive(false);
}

void NoiseSourceView::OnUnlink(GameEntity& entity) {
    // Ends the blinking begun in `OnLink` while the entity is still linked.
    EndBlinking();
    FurnitureView::OnUnlink(entity);
}

void NoiseSourceView::OnEmitsNoise(GameEntity&) {
    if (lit_) lit_->SetActive(true);
    sound_->Play(audioSource_->clip, -1);
}

void NoiseSourceView::OnEmitsNoiseRemoved(GameEntity&) {
    if (lit_) lit_->SetActive(false);
    sound_->Stop();
}
