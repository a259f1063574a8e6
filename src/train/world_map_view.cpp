/*
 * Shows the travel map and loads it on demand. The holder queues requests, puts up the loading
 * window, creates the map and hands it, still hidden, to those who waited. The view keeps the
 * markers whose location has settings and centres the camera on the current one. A drag moves the
 * camera at once and also builds up inertia, which `AfterFrame` uses up within the same bounds.
 * While a trip is shown, drags go to the ride instead.
 */
#include "train/world_map_view.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/loading/loading_progress.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "engine/time/timers.h"
#include "environment/water_effects.h"
#include "places/location_settings.h"
#include "train/resource_links.h"
#include "world/presentation.h"

struct LoadingWindow;

REGISTER_COMPONENT(WorldMapMarker)
REGISTER_COMPONENT(MapCameraHandler)
REGISTER_COMPONENT(WorldMapView)

// --- its camera ---

void MapCameraHandler::MoveTo(const Vector3& position) {
    constexpr float Usual = 16.f / 9; // the shape for which the map was made
    const ScreenInfo& screen = GetEngine().device.Screen();
    float shape = static_cast<float>(std::max(screen.width, 1)) / static_cast<float>(std::max(screen.height, 1));
    // A screen narrower than 16:9 would show less of the sides, so the target is scaled up: at 4:3
    // by 1.78 / 1.33 = 1.33. Wider screens keep 1.
    cameraTarget->LocalScale(Vector3::One() * std::max(1.f, Usual / shape));
    cameraTarget->Position(position);
}
void MapCameraHandler::Move(const Vector2& drag) {
    // Turned by the camera's yaw, so that a drag follows the axes of the screen, and subtracted
    // below, so that the land moves along with the drag.
    Vector3 way = Quaternion::Euler(0, cameraTarget->EulerAngles().y, 0) * Vector3{drag.x, 0, drag.y} * cameraSpeed;
    Vector3 place = cameraTarget->Position() - way, center = GetTransform().Position();
    Vector3 min = center + mapBounds.Min(), max = center + mapBounds.Max();
    const ScreenInfo& screen = GetEngine().device.Screen();
    float width = static_cast<float>(std::max(screen.width, 1)),
          height = static_cast<float>(std::max(screen.height, 1));
    float sides = baseOffsetFromSides * width / height, top = baseOffsetFromTop * height / width;
    // If a wide screen leaves no room between the bounds, the lower one wins.
    auto within = [](float value, float low, float high) {
        // `std::clamp` is undefined when the low bound exceeds the high one, which the offsets can
        // cause. With low 5 and high 3, both 4 and 6 give 5.
        return value < low ? low : std::max(low, std::min(value, high));
    };
    cameraTarget->Position(
        {within(place.x, min.x + sides, max.x - sides), place.y, within(place.z, min.z, max.z - top)});
}

// --- the map ---

std::vector<WorldMapMarker*> WorldMapView::Markers() const {
    std::vector<WorldMapMarker*> found;
    for (auto& marker : valid_) found.push_back(marker.Get());
    return found;
}

WorldMapMarker* WorldMapView::MarkerOf(ELocationType locationType) const {
    for (auto& marker : valid_)
        if (marker->locationType == locationType) return marker.Get();
    return nullptr;
}

void WorldMapView::Init(ILocationSettingsBase& locationSettings) {
    valid_.clear();
    for (auto& marker : markers) {
        bool isValid = locationSettings.TryGetSettings(marker->locationType);
        marker->GetObject().SetActive(isValid);
        if (isValid) valid_.push_back(marker);
    }
}

void WorldMapView::Enable() {
    GetObject().SetActive(true);
    if (current_) MoveCameraToMarker(current_->Position());
}
void WorldMapView::Disable() {
    GetObject().SetActive(false);
    inertia_ = {};
}

void WorldMapView::MoveCamera(const Vector2& dragDelta) {
    if (ride->GetObject().ActiveSelf()) return ride->MoveEye(dragDelta.x);
    cameraHandler->Move(dragDelta);
    inertia_ = inertia_ + dragDelta;
}
void WorldMapView::MoveCameraToMarker(const Vector3& markerPosition) {
    cameraHandler->MoveTo(markerPosition);
    inertia_ = {};
}
void WorldMapView::AfterFrame() {
    constexpr float Damping = 8, Rest = 1e-10f, FramesASecond = 30; // the frame rate for which `Damping` was chosen
    if (inertia_.x * inertia_.x + inertia_.y * inertia_.y < Rest) return;
    float seconds = GetEngine().clock.DeltaTime();
    // In 0.02 s an inertia of 100 falls to 84 and moves the camera like a drag of 84 * 0.6 = 50.4.
    // A frame of 1/8 s or more stops it, while without the clamp a longer one would reverse it.
    inertia_ = inertia_ * (1 - std::clamp(seconds * Damping, 0.f, 1.f));
    cameraHandler->Move(inertia_ * (seconds * FramesASecond));
}

void WorldMapView::SetCurrentMarker(ELocationType locationType) {
    current_ = nullptr;
    for (auto& marker : valid_) {
        if (marker->locationType != locationType) continue;
        if (current_) Log::Error("[MapView] Marker for {0} already exists", NameOf(locationType));
        else current_ = marker;
    }
    // A hidden map just remembers the marker, and `Enable` moves the camera later. The fallback to
    // the first marker is not remembered.
    if (!GetObject().ActiveInHierarchy() || valid_.empty()) return;
    MoveCameraToMarker((current_ ? current_ : valid_.front())->Position());
}

// --- what loads it ---

namespace {

/// Loads the map on the first request, behind the loading window.
struct WorldMapHolder final : Implements<IWorldMapHolder, IInitializable, IDisposable> {
    void Initialize() override { link_ = links_.GetLink(ResourceLinks::WORLD_MAP); }
    // The callbacks for the next frame hold `this`, so they must not outlive the holder.
    void Dispose() override {
        loading_.End();
        shown_.End();
    }
    IWorldMapView* TryGetMap() override { return map_.Get(); }
    void LoadImmediate(std::function<void(IWorldMapView&)> onComplete) override {
        if (map_) return onComplete(*map_);
        waiting_.push_back(std::move(onComplete));
        if (waiting_.size() > 1) return; // the map is being loaded already
        // One frame passes between opening the window and loading, so the window can be drawn
        // before the load holds everything up.
        loading_ = timers_.NextFrame([this] {
            shown_ = progress_.Show(std::make_shared<Progressable>([] { return 0.53f; }));
            OpenWindow<LoadingWindow>(bus_, EWindowLayer::Project);
            loading_ = timers_.NextFrame([this] { Load(); });
        });
    }

    void Load() {
        constexpr Vector3 FarFromAllLocations{1500, 500, 1500};
        map_ = container_.InstantiateTemplate(link_, {.position = FarFromAllLocations}).Get<WorldMapView>();
        map_->Init(locations_);
        map_->Disable();
        shown_.End();
        CloseWindow<LoadingWindow>(bus_, EWindowLayer::Project);
        // `map_` is set by now, so a callback that calls `LoadImmediate` again is answered at
        // once. The queue is emptied first, so the loop runs over a list that nobody else can
        // change.
        for (auto& onComplete : std::exchange(waiting_, {})) onComplete(*map_);
    }

    Container& container_ = Need();
    Timers& timers_ = Need();
    SignalBus& bus_ = Need();
    IResourceLinksDatabase& links_ = Need();
    ILoadingProgressHolder& progress_ = Need();
    ILocationSettingsBase& locations_ = Need();

    std::string link_;
    Ref<WorldMapView> map_;
    std::vector<std::function<void(IWorldMapView&)>> waiting_;
    Subscription loading_, shown_;
};
REGISTER_SERVICE(WorldMapHolder)

} // namespace
