/*
 * Draws the icons that follow marker entities and hands them out by type. The controller takes a
 * free view from the collection for that type. Linking it to an entity runs Listen, which
 * subscribes to changes and applies the state the entity already has. Later events reach methods
 * such as Point and SetVisible, which turn the arrow, set the alpha and decide whether taps are
 * taken. A tap travels the other way, as isPressed on the linked entity. Derived Listen methods
 * call the base first and then apply their own values.
 */
#include "ui/hud/markers.h"

#include "engine/canvas/pointer_events.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/tween/scene_tweens.h"
#include "model/components/standard.h"

REGISTER_COMPONENT(CircleLinkableItemMarkerView)
REGISTER_COMPONENT(DistanceLinkableItemMarkerView)
REGISTER_COMPONENT(ExclamationLinkableItemMarkerView)
REGISTER_COMPONENT(QuestLinkableItemMarkerView)
REGISTER_COMPONENT(InteractableMarkerLinkableItemView)
REGISTER_COMPONENT(CircleMarkerUiCollection)
REGISTER_COMPONENT(DistanceMarkerUiCollection)
REGISTER_COMPONENT(ExclamationMarkerUiCollection)
REGISTER_COMPONENT(QuestMarkerUiCollection)
REGISTER_COMPONENT(InteractableMarkerUiCollection)
REGISTER_COMPONENT(MarkerView)

// --- all markers ---

void AMarkerLinkableUiView::Listen(MarkerEntity& entity) {
    entity.ReplaceRectTransform(Rectangle());
    listening_ += entity.Listen(*this);
    listening_ += PointerEvents::Of(*touchImage).click.Add([this](PointerEvent&) {
        if (MarkerEntity* marker = LinkedEntity()) marker->isPressed(true);
    });
    // The present state is applied by hand instead of waiting for an event. SetVisible is virtual,
    // so for an interactable marker that is already visible this call starts the pop-up.
    SetVisible(entity, entity.isVisible());
    SetActive(entity.isActive());
}

void AMarkerLinkableUiView::Unlisten(MarkerEntity&) { listening_.Clear(); }

void AMarkerLinkableUiView::Point(Vector2 direction) {
    if (!pointerRectTransform) return;
    // The angle is measured from straight down, where the unturned arrow points: (1, 0) gives
    // acos(0) = 90 and (0, 1) gives acos(-1) = 180. acos covers 0 to 180, so the sign of x picks
    // the side below. The clamp keeps a rounding error just above 1 from turning into NaN.
    float angle = std::acos(std::clamp(-direction.Normalized().y, -1.f, 1.f)) * Rad2Deg;
    // A zero vector has no angle, so the arrow stays unturned.
    if (direction == Vector2()) angle = 0;
    pointerRectTransform->GetTransform().LocalEulerAngles({0, 0, direction.x >= 0 ? angle : -angle});
}

void AMarkerLinkableUiView::SetVisible(MarkerEntity& entity, bool visible) {
    canvasGroup->Alpha(!visible ? 0 : entity.hasFade() ? entity.fade() : 1);
    canvasGroup->BlocksInput(visible);
}

// --- single types ---

void CircleLinkableItemMarkerView::Listen(MarkerEntity& entity) {
    AMarkerLinkableUiView::Listen(entity);
    if (entity.hasSprite()) OnSprite(entity, entity.sprite());
}

/// Markers of quests can always be tapped. Other markers ignore taps while their owner is in sight, so that the player
/// can turn the camera there.
void CircleLinkableItemMarkerView::Point(Vector2 direction) {
    AMarkerLinkableUiView::Point(direction);
    // Visibility is tested again because a direction may arrive for a hidden marker and must not
    // turn its taps back on. With (0, -1) a marker outside a quest ignores taps; with (0.6, -0.8)
    // it takes them.
    if (const MarkerEntity* marker = LinkedEntity())
        canvasGroup->BlocksInput(marker->isVisible() && (direction.y > -1 || marker->hasInQuest()));
}

void DistanceLinkableItemMarkerView::Listen(MarkerEntity& entity) {
    AMarkerLinkableUiView::Listen(entity);
    // A reused view may still show the sprite of its former marker.
    itemImage->Sprite(defaultSprite_);
    if (entity.hasDistance()) OnDistance(entity, entity.distance());
}

void DistanceLinkableItemMarkerView::OnDistance(MarkerEntity&, float value) {
    distanceText->Value(Format("{0} m", RoundToInt(value)));
}

void QuestLinkableItemMarkerView::Listen(MarkerEntity& entity) {
    AMarkerLinkableUiView::Listen(entity);
    markerImage->Color(entity.hasInQuest() ? taskColor : openColor);
    if (entity.hasSprite()) OnSprite(entity, entity.sprite());
}

void QuestLinkableItemMarkerView::OnDistance(MarkerEntity& entity, float value) {
    // The direction comes from the entity, not from the last call of Point, so it must be stored
    // there before the distance is reported.
    bool isInSight = entity.hasDirection() && entity.direction().y <= -1;
    distanceText->GetObject().SetActive(isInSight);
    if (isInSight) distanceText->Value(Format("{0} m", RoundToInt(value)));
}

void QuestLinkableItemMarkerView::Point(Vector2 direction) {
    bool isInSight = direction.y <= -1;
    pointerRectTransform->GetObject().SetActive(!isInSight);
    constexpr float Above = 70; // the text ends above the marked object
    RectTransform::Of(*root).AnchoredPosition({0, isInSight ? Above : 0});
    // The arrow is switched off while the target is in sight, so it is turned just in the other
    // case.
    if (!isInSight) AMarkerLinkableUiView::Point(direction);
}

void InteractableMarkerLinkableItemView::Shrink() {
    icon->GetTransform().LocalScale(Vector3::One() * visibleAnimationSettings.fromScale);
    canvasGroup->Alpha(0);
}

void InteractableMarkerLinkableItemView::Reset() {
    AMarkerLinkableUiView::Reset();
    // The tween must end before Shrink, or it would go on writing scale and alpha over the start
    // values.
    appearing_.Kill();
    Shrink();
}

void InteractableMarkerLinkableItemView::Listen(MarkerEntity& entity) {
    // If the marker is visible, the base call starts the pop-up, and OnHideLerp below then returns
    // without effect.
    AMarkerLinkableUiView::Listen(entity);
    if (entity.hasInteractableType()) OnInteractableType(entity, entity.interactableType());
    if (entity.hasHideLerp()) OnHideLerp(entity, entity.hideLerp());
}

void InteractableMarkerLinkableItemView::OnInteractableType(MarkerEntity&, EInteractableType value) {
    // The first entry with this type wins; a type without an entry gets defaultIcon.
    auto found = std::find_if(interactableSettings.begin(), interactableSettings.end(),
                              [&](auto& settings) { return settings.interactableType == value; });
    icon->Sprite(found == interactableSettings.end() ? defaultIcon : found->sprite);
}

void InteractableMarkerLinkableItemView::SetVisible(MarkerEntity& entity, bool visible) {
    AMarkerLinkableUiView::SetVisible(entity, visible);
    // Killed before the check below, so that a marker hidden halfway through its pop-up is not
    // faded in again.
    appearing_.Kill();
    if (!visible) return;
    // Replaces the alpha that the base call has just set, so that the fade starts from 0.
    Shrink();
    auto& settings = visibleAnimationSettings;
    Transform& shape = icon->GetTransform();
    auto appearing = SequenceOf(*this);
    appearing.Append(ScaleTo(shape, Vector3::One() * settings.middleScale, settings.toMiddleScaleTimeS))
        .Append(ScaleTo(shape, Vector3::One(), settings.toFinishScaleTimeS))
        .Insert(0, FadeTo(*canvasGroup, 1, settings.toMiddleScaleTimeS + settings.toFinishScaleTimeS));
    appearing_ = appearing;
}

void InteractableMarkerLinkableItemView::OnHideLerp(MarkerEntity& entity, float value) {
    // While the pop-up runs it owns scale and alpha; a value that arrives then is dropped, not
    // kept for later.
    if (!entity.isVisible() || appearing_.IsRunning()) return;
    auto& settings = visibleAnimationSettings;
    // Lerp limits value to its range. With the default settings 0.5 gives a scale of 0.75 and an
    // alpha of 0.5, and -3 gives the same as 0: scale 0.5, alpha 0.
    icon->GetTransform().LocalScale(Vector3::One() * Lerp(settings.hideOutScale, 1, value));
    canvasGroup->Alpha(std::min(Lerp(settings.hideOutFade, 1, value), entity.hasFade() ? entity.fade() : 1));
}

// --- the layer ---

Vector2 MarkerView::CenterPosition() const {
    return Rectangle().FromScreen(markerRect->ToScreen(markerRect->Rect().Center())).value_or(Vector2());
}

void MarkerViewController::Initialize() {
    dragging_ =
        PointerEvents::Of(View()).drag.Add([this](PointerEvent& event) { touchpad_->SetDragPointerEventData(event); });
}

ILinkable& MarkerViewController::CreateMarker(EMarkerType type) {
    switch (type) {
    case EMarkerType::Circle: return View().circleMarkerCollection->Take();
    case EMarkerType::Distance: return View().distanceMarkerCollection->Take();
    case EMarkerType::Exclamation: return View().exclamationMarkerCollection->Take();
    case EMarkerType::Quest: return View().questMarkerCollection->Take();
    case EMarkerType::Interactable: return View().interactableMarkerCollection->Take();
    }
    // Reached by a number that matches no case, such as 9 cast to EMarkerType.
    throw std::out_of_range(Format("[MarkerViewController] No marker of type {0}", static_cast<int>(type)));
}

REGISTER_UI(MarkerViewController)
