// The icons on the HUD for things in the world. Each follows its marker entity.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/canvas/written_places.h"
#include "engine/tween/tween.h"
#include "engine/windows/window.h"
#include "model/events/marker.h"
#include "model/marker.h"
#include "model/records/marker_types.h"
#include "ui/framework/linkable_ui_view.h"
#include "ui/hud/touchpad.h"
#include "world/screen_positions.h"

// Base of the marker views. A marker can be hidden in two independent ways: SetActive switches the
// root object on or off, while SetVisible keeps it and changes alpha and input. The entity's
// events arrive at the public On methods, which pass them to the virtual methods below, so a
// derived view changes its behaviour by overriding those.
class AMarkerLinkableUiView : public LinkableUiView<MarkerEntity>,
                              public IMarkerPositionListener,
                              public IDirectionListener,
                              public IActiveListener,
                              public IActiveRemovedListener,
                              public IVisibleListener,
                              public IVisibleRemovedListener {
public:
    bool IsActiveSelf() const { return root->ActiveSelf(); }
    // Drops the subscriptions first, so that no event can switch the view on again after it has
    // been switched off.
    void Reset() override {
        listening_.Clear();
        SetActive(false);
    }

    // Moves the view's own transform, not root. A quest marker shifts root in addition, and the
    // two offsets do not overwrite each other.
    void OnPosition(MarkerEntity&, Vector3 value) override { GetTransform().LocalPosition(value); }
    void OnDirection(MarkerEntity&, Vector2 value) override { Point(value); }
    void OnActive(MarkerEntity&) override { SetActive(true); }
    void OnActiveRemoved(MarkerEntity&) override { SetActive(false); }
    void OnVisible(MarkerEntity& entity) override { SetVisible(entity, true); }
    void OnVisibleRemoved(MarkerEntity& entity) override { SetVisible(entity, false); }

    DERIVED_FIELDS(AMarkerLinkableUiView, LinkableUiView, (root, Required()), pointerRectTransform,
                   (touchImage, Required()), (canvasGroup, Near()))

protected:
    // An override calls this one first and then applies the values it shows itself, because the
    // base knows nothing of sprites, distances or types.
    void Listen(MarkerEntity& entity) override;
    void Unlisten(MarkerEntity& entity) override;
    // A direction with y of -1 or less, such as (0, -1), means that the target is in sight; other
    // values tell which way it lies.
    virtual void Point(Vector2 direction);
    virtual void SetActive(bool active) { root->SetActive(active); }
    // Sets alpha to 0 for a hidden marker, else to the entity's fade, or to 1 if it has none.
    // Input follows visible alone, whatever the fade.
    virtual void SetVisible(MarkerEntity& entity, bool visible);

    Ref<SceneObject> root;
    Ref<::RectTransform> pointerRectTransform; // an arrow that points down; not every marker has one
    Ref<Image> touchImage;
    Ref<CanvasGroup> canvasGroup;

private:
    // Holds both the entity's events and the click on touchImage, so one Clear in Unlisten or
    // Reset ends both.
    Subscriptions listening_;
};

class CircleLinkableItemMarkerView final : public AMarkerLinkableUiView, public ISpriteListener {
public:
    void OnSprite(MarkerEntity&, const std::shared_ptr<const Sprite>& value) override { itemImage->Sprite(value); }
    DERIVED_FIELDS(CircleLinkableItemMarkerView, AMarkerLinkableUiView, (itemImage, Required()))

protected:
    void Listen(MarkerEntity& entity) override;
    void Point(Vector2 direction) override;

private:
    Ref<Image> itemImage;
};

class DistanceLinkableItemMarkerView final : public AMarkerLinkableUiView,
                                             public IDistanceListener,
                                             public ISpriteListener {
public:
    void OnDistance(MarkerEntity&, float value) override;
    void OnSprite(MarkerEntity&, const std::shared_ptr<const Sprite>& value) override {
        // A null sprite brings back the default one instead of leaving the image empty.
        itemImage->Sprite(value ? value : defaultSprite_);
    }
    DERIVED_FIELDS(DistanceLinkableItemMarkerView, AMarkerLinkableUiView, (distanceText, Required()),
                   (itemImage, Required()))

protected:
    // Read here, before a marker can replace the sprite, since the image is the sole source of the
    // default.
    void OnCreated() override { defaultSprite_ = itemImage->Sprite(); }
    void Listen(MarkerEntity& entity) override;

private:
    Ref<Text> distanceText;
    Ref<Image> itemImage;
    std::shared_ptr<const Sprite> defaultSprite_;
};

// Adds nothing to the base, but as a type of its own it gets its own collection and registration.
class ExclamationLinkableItemMarkerView final : public AMarkerLinkableUiView {};

/// Shows the distance if the target is in sight, or else its direction at the edge of the screen. Markers of missions
/// that have not begun are pale.
class QuestLinkableItemMarkerView final : public AMarkerLinkableUiView,
                                          public IDistanceListener,
                                          public IFadeListener,
                                          public ISpriteListener {
public:
    void OnDistance(MarkerEntity& entity, float value) override;
    // The new number is ignored; SetVisible reads the fade from the entity again. A hidden marker
    // therefore stays at alpha 0 when its fade becomes 0.3, and a visible one goes to 0.3.
    void OnFade(MarkerEntity& entity, float) override { SetVisible(entity, entity.isVisible()); }
    void OnSprite(MarkerEntity&, const std::shared_ptr<const Sprite>& value) override { markerImage->Sprite(value); }
    DERIVED_FIELDS(QuestLinkableItemMarkerView, AMarkerLinkableUiView, (markerImage, Required()),
                   (distanceText, Required()), taskColor, openColor)

protected:
    void Listen(MarkerEntity& entity) override;
    void Point(Vector2 direction) override;

private:
    Ref<Image> markerImage;
    Ref<Text> distanceText;
    // The colour is picked once, when the marker is linked: taskColor if the entity has InQuest,
    // else openColor.
    Color taskColor, openColor;
};

// Scale and alpha have two writers here: the pop-up that SetVisible starts, and OnHideLerp, which
// shrinks and fades the marker by its place in the range. OnHideLerp gives way as long as
// appearing_ runs.
class InteractableMarkerLinkableItemView final : public AMarkerLinkableUiView,
                                                 public IInteractableTypeListener,
                                                 public IHideLerpListener {
public:
    struct InteractableSettings {
        EInteractableType interactableType{};
        std::shared_ptr<const Sprite> sprite;
        FIELDS(InteractableSettings, interactableType, sprite)
    };
    /// How a marker pops up, and how small it gets at the end of its range.
    struct VisibleAnimationSettings {
        // With these defaults the icon grows from 0.4 to 1.2 in 0.15 s and settles at 1 after
        // another 0.1 s, while the alpha rises from 0 to 1 over the whole 0.25 s.
        float fromScale = 0.4f, toMiddleScaleTimeS = 0.15f, middleScale = 1.2f, toFinishScaleTimeS = 0.1f;
        // The values at the low end, where the lerp is 0; at 1 both scale and alpha reach 1,
        // unless the entity's fade is lower.
        float hideOutScale = 0.5f, hideOutFade = 0;
        FIELDS(VisibleAnimationSettings, fromScale, toMiddleScaleTimeS, middleScale, toFinishScaleTimeS, hideOutScale,
               hideOutFade)
    };

    void Reset() override;
    void OnInteractableType(MarkerEntity&, EInteractableType value) override;
    void OnHideLerp(MarkerEntity& entity, float value) override;
    DERIVED_FIELDS(InteractableMarkerLinkableItemView, AMarkerLinkableUiView, (icon, Required()), defaultIcon,
                   interactableSettings, visibleAnimationSettings)

protected:
    void OnStarted() override { Shrink(); }
    void Listen(MarkerEntity& entity) override;
    void SetVisible(MarkerEntity& entity, bool visible) override;

private:
    // Sets the state from which the pop-up starts: scale fromScale, alpha 0.
    void Shrink();

    Ref<Image> icon;
    std::shared_ptr<const Sprite> defaultIcon;
    std::vector<InteractableSettings> interactableSettings;
    VisibleAnimationSettings visibleAnimationSettings;
    // Kept so that hiding, resetting or showing the marker again can stop a pop-up that is still
    // running.
    Tween appearing_;
};

/// A list that reuses the views of removed markers.
template <class TView>
class MarkerUiCollection final : public UiListCollection<TView> {
public:
    // Returns the first view without a linked entity and creates one if there is none. The view
    // counts as free until it is linked, so two calls in a row without a link between them return
    // the same view. A reused view keeps what it last displayed until Listen sets it anew.
    TView& Take() {
        auto free = std::find_if(this->begin(), this->end(), [](TView* view) { return !view->LinkedEntity(); });
        return free == this->end() ? this->Create() : **free;
    }
};
using CircleMarkerUiCollection = MarkerUiCollection<CircleLinkableItemMarkerView>;
using DistanceMarkerUiCollection = MarkerUiCollection<DistanceLinkableItemMarkerView>;
using ExclamationMarkerUiCollection = MarkerUiCollection<ExclamationLinkableItemMarkerView>;
using QuestMarkerUiCollection = MarkerUiCollection<QuestLinkableItemMarkerView>;
using InteractableMarkerUiCollection = MarkerUiCollection<InteractableMarkerLinkableItemView>;

/// The layer with all markers.
class MarkerView final : public Extends<UiView, IMarkerView> {
public:
    ::RectTransform& LayerRect() const override { return Rectangle(); }
    // Goes by way of screen coordinates, because markerRect measures its centre in its own space
    // and callers need it in the space of this layer. Falls back to (0, 0) if the point cannot be
    // converted.
    Vector2 CenterPosition() const override;
    Ellipse VisibilityEllipse() const override { return {CenterPosition(), markerRect->Size()}; }
    // Shares its centre with VisibilityEllipse but spans the whole layer, with full width and
    // height rather than half axes: a layer of 1920 by 1080 gives Ellipse(0, 0, 1920, 1080).
    Ellipse HideOutEllipse() const override { return {CenterPosition(), Rectangle().Size()}; }
    // Covers more than texts: also the panel behind a text, buttons that cannot be seen, and
    // objects with KeptFree.
    const std::vector<Rect>& Texts() override { return texts_.SeenFrom(Rectangle()); }

    Ref<::RectTransform> markerRect; // things inside this part of the screen are in sight
    Ref<CircleMarkerUiCollection> circleMarkerCollection;
    Ref<DistanceMarkerUiCollection> distanceMarkerCollection;
    Ref<ExclamationMarkerUiCollection> exclamationMarkerCollection;
    Ref<QuestMarkerUiCollection> questMarkerCollection;
    Ref<InteractableMarkerUiCollection> interactableMarkerCollection;
    DERIVED_FIELDS(MarkerView, Component, (markerRect, Required()), (circleMarkerCollection, Near()),
                   (distanceMarkerCollection, Near()), (exclamationMarkerCollection, Near()),
                   (questMarkerCollection, Near()), (interactableMarkerCollection, Near()))

private:
    WrittenPlaces texts_;
};

/// Lets a drag that begins on a marker turn the camera.
class MarkerViewController final : public Extends<UiController<MarkerView>, IMarkerViewController, IInitializable> {
public:
    void Initialize() override;
    // The returned view is not linked yet; the caller links it before asking for another of the
    // same type. Throws std::out_of_range for an unknown type.
    ILinkable& CreateMarker(EMarkerType type) override;

private:
    Lazy<TouchpadViewController> touchpad_ = Need();
    // The handler captures the controller, so the subscription must not outlast it.
    Subscription dragging_;
};
