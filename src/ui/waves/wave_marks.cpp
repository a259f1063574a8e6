// Markers for the enemies of a wave that the player does not see.
#include "engine/ecs/interval_execute_system.h"
#include "engine/scene/camera.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/marker.h"
#include "model/records/marker_types.h"
#include "world/camera_holders.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"
#include "world/screen_positions.h"

namespace {

/// Enemies that are clearly in sight need no marker. Of the others, only the nearest few get one, and enemies that are
/// close together share it. In a fight, distant enemies get none.
struct WaveMarksSystem final : IExecuteSystem {
    void Execute() override {
        const Camera* camera = camera_.GetCamera();
        if (!camera) return;
        eye_ = camera->GetTransform().Position();
        float nearest = Far;
        for (MarkerEntity* marker : markers_) {
            const GameEntity* enemy = game_.GetEntityWithUid(marker->owner().Uid);
            if (!enemy || !enemy->isAi() || !enemy->hasPosition() || !enemy->hasLookPoint() || !enemy->lookPoint())
                continue;
            marker->isControlVisibleManual(true);
            Vector3 head = enemy->lookPoint()->Position();
            float& unseen = nextUnseen_[marker->uid()];
            if (auto before = unseen_.find(marker->uid()); before != unseen_.end() && !IsPlain(*camera, head, *marker))
                unseen = before->second + time_.DeltaTime();
            float away = Distance(head, eye_);
            nearest = std::min(nearest, away);
            if (unseen > Glance && (!isFighting_ || away < Far)) Ask(*marker, *enemy, head);
            else if (marker->isVisible()) marker->isVisible(false);
        }
        unseen_.swap(nextUnseen_);
        nextUnseen_.clear();
        constexpr float Close = 10; // in metres
        isFighting_ = nearest < Close;
        Choose();
    }

    static constexpr float Glance = 0.3f; // seconds; an enemy behind a post for so short a time needs no marker
    static constexpr float Far = 25;      // in metres
    static constexpr size_t Most = 4;

    struct Unseen {
        MarkerEntity* marker;
        Vector3 head;
        Vector2 onScreen;
        float matters; // distance in metres; the smallest comes first
    };

    bool IsPlain(const Camera& camera, const Vector3& head, const MarkerEntity& marker) {
        constexpr float Border = 0.02f; // share of the picture
        auto at = camera.WorldToViewport(head);
        bool isInPicture = at && at->z > 0 && std::min(at->x, at->y) > Border && std::max(at->x, at->y) < 1 - Border;
        Vector3 way = head - eye_;
        if (!isInPicture || way.Magnitude() > Far + (marker.isVisible() ? 0 : 3)) return false;
        static const uint32_t solid = Layers::Mask({"Default", "Interactable", "Ground", "Floor"});
        RaycastHit hit;
        return !rays_.Raycast(eye_, way.Normalized(), hit, way.Magnitude(), solid, Triggers::Ignore);
    }
    void Ask(MarkerEntity& marker, const GameEntity& enemy, const Vector3& head) {
        constexpr float Above = 0.4f, // metres between the head and its marker
            Steady = 2; // metres by which an enemy with a marker counts as nearer, so that it keeps the marker
        Vector3 offset{0, head.y - enemy.position().y + Above, 0};
        if (!marker.hasOffset() || marker.offset() != offset) marker.ReplaceOffset(offset);
        waiting_.push_back({&marker, head,
                            screen_.GetMarkerScreenPositionClampByEllipse(enemy.position() + offset).Value,
                            Distance(head, eye_) - (marker.isVisible() ? Steady : 0)});
    }
    void Choose() {
        std::ranges::sort(waiting_, {}, &Unseen::matters);
        size_t shown = 0;
        for (const Unseen& next : waiting_) {
            auto first = waiting_.begin(), last = first + static_cast<ptrdiff_t>(shown);
            bool isShown =
                shown < Most && std::none_of(first, last, [&](const Unseen& other) { return IsBeside(next, other); });
            if (next.marker->isVisible() != isShown) next.marker->isVisible(isShown);
            if (isShown) waiting_[shown++] = next;
        }
        waiting_.clear();
    }

    /// Whether the enemies or their markers are close together.
    bool IsBeside(const Unseen& one, const Unseen& other) const {
        constexpr float Group = 5;  // metres between the enemies
        constexpr float Turn = 45;  // degrees between them, as seen by the player
        constexpr float Icon = 125; // canvas units between their markers
        return Distance(one.onScreen, other.onScreen) < Icon ||
               (Distance(one.head, other.head) < Group && Angle(one.head - eye_, other.head - eye_) < Turn);
    }

    GameContext& game_ = Need();
    MarkerContext& marker_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    IMarkerService& screen_ = Need();
    IRayCastProvider& rays_ = Need();
    ITimeProvider& time_ = Need();
    Group<MarkerEntity> markers_ =
        marker_.GetGroup(MarkerMatcher::AllOf(MarkerMatcher::Owner()).NoneOf(MarkerMatcher::Destroyed()));
    std::unordered_map<Uid, float> unseen_, nextUnseen_; // seconds out of sight, by marker
    std::vector<Unseen> waiting_;                        // enemies that want a marker, then those that get one
    Vector3 eye_;
    bool isFighting_ = false;
};
REGISTER_GAME_SYSTEM(WaveMarksSystem)

} // namespace
