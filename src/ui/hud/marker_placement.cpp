// Positions the markers on the screen after every frame.

#include "engine/canvas/written_places.h"
#include "engine/ecs/events.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/scene/transform.h"
#include "interaction/detect_services.h"
#include "interaction/interact_parameters.h"
#include "items/containers.h"
#include "missions/mission_entities.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/events/marker.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/marker.h"
#include "model/mission.h"
#include "model/records/marker_types.h"
#include "ui/hud/marker_rules.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/hunters.h"
#include "world/layer_masks.h"
#include "world/linkable.h"
#include "world/presentation.h"
#include "world/ray_cast_provider.h"
#include "world/screen_positions.h"

namespace {

Group<MarkerEntity> ShownMarkers(MarkerContext& marker) {
    return marker.GetGroup(
        MarkerMatcher::AllOf(MarkerMatcher::Owner(), MarkerMatcher::Link()).NoneOf(MarkerMatcher::Destroyed()));
}

bool HasPlace(const GameEntity& entity) { return entity.hasPosition() || entity.hasTransform(); }

struct MarkerDistanceSystem final : ILateSystem {
    void Late() override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasPosition()) return;
        for (MarkerEntity* marker : markers_) {
            GameEntity* owner = game_.GetEntityWithUid(marker->owner().Uid);
            if (owner && HasPlace(*owner))
                marker->ReplaceDistance(Distance(player->position(), GameEntityExtensions::GetPosition(*owner)));
        }
    }

    MarkerContext& marker_ = Need();
    Group<MarkerEntity> markers_ =
        marker_.GetGroup(MarkerMatcher::AllOf(MarkerMatcher::Distance(), MarkerMatcher::Owner(), MarkerMatcher::Link())
                             .NoneOf(MarkerMatcher::Destroyed()));
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(MarkerDistanceSystem)

/// The area that a marker covers, relative to its position.
Rect ShapeOf(const MarkerEntity& marker, bool isInSight) {
    constexpr Rect above{-40, -6, 80, 116};
    switch (marker.markerType()) {
    case EMarkerType::Circle: return above; // including its arrow
    case EMarkerType::Quest: return isInSight ? above : Rect{-40, -40, 80, 80};
    case EMarkerType::Interactable: return {-36, -36, 72, 72};
    default: return {-40, -70, 80, 104}; // including the text below the icon
    }
}

class AMarkerPositionSystem : public ILateSystem {
public:
    void Late() final {
        texts_.clear();
        for (MarkerEntity* marker : markers_) {
            if (marker->visibilityType() != MarkerVisibilityType()) continue;
            GameEntity* owner = game_.GetEntityWithUid(marker->owner().Uid);
            if (!owner) continue;
            if (HasPlace(*owner)) UpdatePosition(*owner, *marker);
            else marker->isActive(false);
        }
        Finish();
    }

protected:
    virtual EMarkerVisibilityType MarkerVisibilityType() const = 0;
    virtual void UpdatePosition(const GameEntity& owner, MarkerEntity& marker) = 0;
    /// Called after all markers were updated.
    virtual void Finish() {}

    static Vector3 WorldPoint(const GameEntity& owner, const MarkerEntity& marker) {
        return GameEntityExtensions::GetPosition(owner) + MarkerEntityExtensions::GetOffset(marker);
    }
    /// Moves a marker aside from texts. Returns false if it must be hidden instead: a sign above an enemy or on a
    /// usable object would be wrong elsewhere.
    bool Uncover(const MarkerEntity& marker, ScreenPositionResult& screen) {
        if (texts_.empty()) texts_ = view_.Texts();
        Rect shape = ShapeOf(marker, screen.IsTargetFront);
        Vector2 free = Beside(texts_, shape, screen.Value, view_.LayerRect().Rect());
        bool isOnItsOwner = marker.markerType() == EMarkerType::Interactable ||
                            (marker.markerType() == EMarkerType::Circle && !marker.hasInQuest());
        if (screen.IsTargetFront && isOnItsOwner) return free == screen.Value;
        screen.Value = free;
        texts_.push_back({free.x + shape.x, free.y + shape.y, shape.width, shape.height}); // others avoid this marker
        return true;
    }
    /// Notifies the views directly, so that systems do not react to a change in every frame.
    static void Place(MarkerEntity& marker, const ScreenPositionResult& screen, bool isActive) {
        marker.isFront(screen.IsTargetFront);
        Vector3 position{screen.Value.x, screen.Value.y, 0};
        Silently(marker.position()) = position;
        marker.isActive(isActive);
        EachListener<IMarkerPositionListener>(
            marker, MarkerComponentsLookup::MarkerPositionListener,
            [&](IMarkerPositionListener& listener) { listener.OnPosition(marker, position); });
    }

    IMarkerService& service_ = Need();
    IMarkerView& view_ = Need();

private:
    MarkerContext& marker_ = Need();
    Group<MarkerEntity> markers_ = ShownMarkers(marker_);
    GameContext& game_ = Need();
    std::vector<Rect> texts_; // areas to avoid in this frame: texts and placed markers
};

/// Places the markers that are always on the screen.
/// - Markers that would overlap are moved side by side.
/// - Of the places that are out of sight, only the nearest one is marked, and also the nearest one of the running
/// quest.
/// - If enemies are near during a mission, markers of other missions turn pale, because they may cover an enemy.
/// - Containers that the player knows to be empty are not marked.
struct AlwaysOnScreenMarkerPositionSystem final : AMarkerPositionSystem {
    EMarkerVisibilityType MarkerVisibilityType() const override { return EMarkerVisibilityType::AlwaysOnScreen; }
    void UpdatePosition(const GameEntity& owner, MarkerEntity& marker) override {
        if (marker.hasInQuest() && ContainerExtensions::IsKnownToBeEmpty(owner, container_, containerItem_))
            return marker.isActive(false);
        constexpr float Pale = 0.35f;
        bool waits = marker.markerType() == EMarkerType::Quest && !marker.hasInQuest() &&
                     MissionExtensions::GetRunningMission(mission_) && hunters_.AreWithin(TooNearToRead);
        if (float fade = waits ? Pale : 1; marker.fade() != fade) marker.ReplaceFade(fade);
        if (!marker.isVisible()) return marker.isActive(true); // positioned once it is visible

        auto screen = service_.GetMarkerScreenPositionClampByEllipse(WorldPoint(owner, marker));
        shown_.push_back({&marker, screen, marker.hasDistance() ? marker.distance() : 0});
    }
    void Finish() override {
        HideFartherPlaces(true);
        HideFartherPlaces(false);
        for (int round = 0; round < 6 && SpreadOut(); round++) {}
        for (auto& [marker, screen, away] : shown_) {
            bool isFree = Uncover(*marker, screen);
            Place(*marker, screen, isFree);
        }
        shown_.clear();
    }

    struct Shown {
        MarkerEntity* marker;
        ScreenPositionResult screen;
        float away; // in metres from the player, because the camera moves around them

        bool IsUnseenPlace(bool ofTask) const {
            return marker->markerType() == EMarkerType::Quest && !screen.IsTargetFront &&
                   marker->hasInQuest() == ofTask;
        }
    };

    void HideFartherPlaces(bool ofTask) {
        auto nearest = shown_.end();
        for (auto it = shown_.begin(); it != shown_.end(); ++it)
            if (it->IsUnseenPlace(ofTask) && (nearest == shown_.end() || it->away < nearest->away)) nearest = it;
        if (nearest == shown_.end()) return;
        std::erase_if(shown_, [ofTask, kept = nearest->marker](const Shown& shown) {
            bool isFarther = shown.IsUnseenPlace(ofTask) && shown.marker != kept;
            if (isFarther) Place(*shown.marker, shown.screen, false);
            return isFarther;
        });
    }
    /// Returns false if no markers overlapped.
    bool SpreadOut() {
        constexpr Vector2 room{88, 112}; // an icon with the text below it
        bool moved = false;
        for (size_t i = 0; i < shown_.size(); i++)
            for (size_t j = i + 1; j < shown_.size(); j++) {
                Vector2 &one = shown_[i].screen.Value, &other = shown_[j].screen.Value;
                Vector2 way{(other.x - one.x) / room.x, (other.y - one.y) / room.y};
                float distance = way.Magnitude();
                if (distance > 0.99f) continue;
                way = distance > 0.01f ? way / distance : Vector2{1, 0};
                Vector2 push = way * room * ((1 - distance) / 2);
                one = OnEdge(shown_[i], one - push);
                other = OnEdge(shown_[j], other + push);
                moved = true;
            }
        return moved;
    }
    /// A marker whose owner is out of sight stays on the edge.
    Vector2 OnEdge(const Shown& shown, Vector2 point) const {
        if (shown.screen.IsTargetFront) return point;
        Ellipse visible = view_.VisibilityEllipse();
        Vector2 way{(point.x - visible.x) / visible.width, (point.y - visible.y) / visible.height};
        return visible.NormalizedToPointOnEllipse(way.Normalized());
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    MissionContext& mission_ = Need();
    Hunters hunters_;
    std::vector<Shown> shown_;
};
REGISTER_GAME_SYSTEM(AlwaysOnScreenMarkerPositionSystem)

struct ShowClosestInFocusHideOverScreenMarkerPositionSystem final : AMarkerPositionSystem {
    EMarkerVisibilityType MarkerVisibilityType() const override {
        return EMarkerVisibilityType::ShowClosestInFocusHideOverScreen;
    }
    void UpdatePosition(const GameEntity& owner, MarkerEntity& marker) override {
        auto screen = service_.GetMarkerScreenPositionWithoutClamp(WorldPoint(owner, marker));
        Place(marker, screen, screen.IsTargetFront && (!marker.isVisible() || Uncover(marker, screen)));
    }
};
REGISTER_GAME_SYSTEM(ShowClosestInFocusHideOverScreenMarkerPositionSystem)

/// The direction from the middle of the screen to a marker at its edge, or down if the owner is in sight. Notifies the
/// views directly.
struct MarkerDirectionSystem final : ILateSystem {
    void Late() override {
        Vector2 middle = canvas_.GetRect().Center();
        for (MarkerEntity* marker : markers_) {
            if (!marker->isActive() || !marker->isVisible()) continue;
            Vector3 position = marker->position();
            Vector2 way = marker->isFront() ? Vector2{0, -1} : (Vector2{position.x, position.y} - middle).Normalized();
            Silently(marker->direction()) = way;
            EachListener<IDirectionListener>(*marker, MarkerComponentsLookup::DirectionListener,
                                             [&](IDirectionListener& view) { view.OnDirection(*marker, way); });
        }
    }

    MarkerContext& marker_ = Need();
    Group<MarkerEntity> markers_ = ShownMarkers(marker_);
    ICanvasHolder& canvas_ = Need();
};
REGISTER_GAME_SYSTEM(MarkerDirectionSystem)

/// Shows a usable object once the player has looked at it for a while. The marker fades with the distance and towards
/// the edge of the screen.
class ShowInFocusInteractableMarkerSystem final : public ILateSystem, ADetectService {
public:
    void Late() override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasLink() || !player->hasLookPoint() || !player->lookPoint()) return;
        eyes_ = player->lookPoint()->Position();
        Uid offered = OfferedThing(game_);
        for (MarkerEntity* marker : markers_) {
            if (marker->markerType() != EMarkerType::Interactable) continue;
            bool isOffered = marker->owner().Uid == offered;
            if (offered != Uid::Empty() && !isOffered) marker->isVisible(false); // the button is for another object
            else Update(*marker, isOffered);
        }
        focused_.swap(stillFocused_);
        stillFocused_.clear();
    }

private:
    /// The object that the button offers is marked at once.
    void Update(MarkerEntity& marker, bool isOffered) {
        auto& settings = effects_.InteractableMarkerSettings();
        GameEntity* owner = game_.GetEntityWithUid(marker.owner().Uid);
        if (!marker.isFront() || !owner || !owner->hasLink()) return marker.isVisible(false);
        Vector3 place = GameEntityExtensions::GetPosition(*owner);
        float distance = Distance(eyes_, place);
        if (distance >= settings.visibilityDistance + settings.hideOutDistance) return marker.isVisible(false);

        Vector3 position = marker.position();
        bool isNear = distance <= settings.visibilityDistance;
        bool isWanted = marker.isVisible() || isOffered ||
                        (isNear && IsSeen(place, settings.visibilityDistance) && service_.MarkerInFocus(position));
        if (!isWanted) return; // so its time in focus starts again from 0

        auto before = focused_.find(marker.uid());
        float inFocus = before == focused_.end() ? 0 : before->second + time_.DeltaTime();
        stillFocused_[marker.uid()] = inFocus;
        if (!isOffered && (before == focused_.end() || inFocus <= settings.showAfterFocusTimeS)) return;
        marker.isVisible(true);
        float nearness = isNear ? 1 : 1 - (distance - settings.visibilityDistance) / settings.hideOutDistance;
        marker.ReplaceHideLerp(std::min(nearness, CloseToMiddle({position.x, position.y})));
    }
    /// Scenery without an entity hides the objects behind it.
    bool IsSeen(const Vector3& place, float distance) {
        RaycastHit hit;
        return rays_.Raycast(eyes_, (place - eyes_).Normalized(), hit, distance, LayerMasks::All, Triggers::Ignore) &&
               GetEntityByTransform(&hit.object->GetTransform());
    }
    /// 1 in the visible area, falling to 0 at the outer edge.
    float CloseToMiddle(Vector2 position) const {
        Ellipse visible = view_.VisibilityEllipse();
        if (visible.Contains(position)) return 1;
        Vector2 middle = view_.CenterPosition(), way = (position - middle).Normalized();
        float edge = Distance(visible.NormalizedToPointOnEllipse(way), middle),
              end = Distance(view_.HideOutEllipse().NormalizedToPointOnEllipse(way), middle);
        return end > edge ? 1 - (Distance(position, middle) - edge) / (end - edge) : 0;
    }

    MarkerContext& marker_ = Need();
    Group<MarkerEntity> markers_ = ShownMarkers(marker_);
    GameContext& game_ = Need();
    IMarkerService& service_ = Need();
    ITimeProvider& time_ = Need();
    IRayCastProvider& rays_ = Need();
    IEffectSettingsDatabase& effects_ = Need();
    IMarkerView& view_ = Need();
    Vector3 eyes_;
    std::unordered_map<Uid, float> focused_, stillFocused_; // seconds in focus, by marker
};
REGISTER_GAME_SYSTEM(ShowInFocusInteractableMarkerSystem)

} // namespace
