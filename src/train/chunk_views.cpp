/*
 * Ties chunks to what surrounds them: walls at their edges, one track for the train, and the fog
 * of the camera. The track component of a chunk hands over its path when it is enabled and takes
 * it back when it is disabled. The service keeps these paths in a deque without gaps, rebuilds the
 * joined path after a change, and shifts the train if the change was behind it. The fog follows
 * the stream of centre chunks.
 */
#include "train/chunk_views.h"

#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "engine/time/timers.h"
#include "model/game.h"
#include "train/chunk_loader.h"
#include "train/dolly_entity_extensions.h"

REGISTER_COMPONENT(BlockLocationView)
REGISTER_COMPONENT(ChunkLocomotivePathView)
REGISTER_COMPONENT(FogSettingView)

void BlockLocationView::SetBlocked(bool isBlocked, ESideFlag sides) {
    // One call sets every wall that exists, so a side missing from the mask is opened. With true
    // and Up | Left, which is 9, the walls right (2) and down (4) are switched off.
    for (auto& [block, side] : {std::pair(&upBlock_, ESideFlag::Up),
                                {&rightBlock_, ESideFlag::Right},
                                {&downBlock_, ESideFlag::Down},
                                {&leftBlock_, ESideFlag::Left}})
        if (*block) (*block)->SetActive(isBlocked && static_cast<int>(sides) & static_cast<int>(side));
}

// --- the track ---

TransitionLocomotivePathService::TransitionLocomotivePathService(Scenes& scenes, GameContext& game,
                                                                 IChunkLoader& chunks)
    : game_(game), chunks_(chunks), joined_(scenes.Create("TransitionPath").Add<::DollyPath>()) {
    scenes.KeepAlive(joined_->GetObject());
}

void TransitionLocomotivePathService::Dispose() {
    if (joined_) joined_->GetObject().Destroy();
}

int TransitionLocomotivePathService::ChunkOf(const ::DollyPath& path) const {
    return chunks_.GetChunkPosition(path.GetTransform().Position()).x;
}

void TransitionLocomotivePathService::Join() {
    std::vector<DollyPath::Waypoint> whole;
    for (auto& [chunk, path] : paths_) {
        if (!whole.empty()) whole.pop_back(); // the next path begins at the same point
        // Waypoints are relative to their own path, so its position is added before they share one
        // list.
        for (DollyPath::Waypoint point : path->Waypoints()) {
            point.position += path->GetTransform().Position();
            whole.push_back(point);
        }
    }
    if (joined_) joined_->Waypoints(std::move(whole));
}

void TransitionLocomotivePathService::MoveTrainAlong(float metres) {
    GameEntity* train = game_.locomotiveEntity();
    // On another track the position is measured from a different start, so a shift would make the
    // train jump.
    if (!train || !train->hasDollyPath() || !(train->dollyPath() == joined_)) return;
    auto [position, unit] = train->dollyPosition();
    DollyEntityExtensions::ReplaceDollyPositionImmediate(*train, position + metres, unit);
}

void TransitionLocomotivePathService::AddPath(const ::DollyPath& path) {
    int chunk = ChunkOf(path);
    // With chunks 3 to 5 joined, 6 goes to the head and 2 to the tail, while 4 or 7 throws.
    bool atHead = paths_.empty() || chunk == paths_.back().first + 1;
    if (!atHead && chunk + 1 != paths_.front().first)
        throw std::logic_error(
            Format("[TransitionLocomotivePathService] Chunk duplication or add in middle!!! {0}", chunk));
    if (atHead) paths_.emplace_back(chunk, &path);
    else paths_.emplace_front(chunk, &path);
    Join();
    // Comes after Join, as the new position counts along the new path: a train at 50 with 200 m
    // added behind it is now at 250.
    if (!atHead) MoveTrainAlong(path.PathLength());
}

void TransitionLocomotivePathService::RemovePath(const ::DollyPath& path) {
    if (paths_.empty()) return; // cleared in the meantime
    // The last remaining path is at both ends and counts as the tail, so the train is moved back
    // by its length.
    bool atTail = paths_.front().second == &path;
    if (!atTail && paths_.back().second != &path)
        throw std::logic_error(Format(
            "[TransitionLocomotivePathService] Can remove chunk from head or tail. Unknown chunk {0}", ChunkOf(path)));
    if (atTail) paths_.pop_front();
    else paths_.pop_back();
    Join();
    if (atTail) MoveTrainAlong(-path.PathLength());
}

TransitionLocomotivePathService::~TransitionLocomotivePathService() { chunks_.Clear(); }

void TransitionLocomotivePathService::Clear() {
    paths_.clear();
    Join();
}

void ChunkLocomotivePathView::OnEnabled() {
    if (paths_) paths_->AddPath(*dollyPath_);
}
void ChunkLocomotivePathView::OnDisabled() {
    if (paths_ && dollyPath_) paths_->RemovePath(*dollyPath_);
}

// --- the mist ---

void ChunkFogManager::Initialize() {
    center_ = chunks_.UpdateCenterChunk().Subscribe([this](const Ref<AsyncPrefabBehaviour>& chunk) {
        // A retry left from the previous chunk could otherwise put its fog over that of the newer
        // one.
        retry_.End();
        if (TryUpdate(chunk.Get())) return;
        retry_ = timers_.Every(
            1,
            [this, chunk] {
                if (TryUpdate(chunk.Get())) retry_.End();
            },
            TimeIn::Frames);
    });
}

void ChunkFogManager::Dispose() {
    center_.End();
    retry_.End();
}

bool ChunkFogManager::TryUpdate(const AsyncPrefabBehaviour* chunk) {
    auto* fog = scenes_.FindFirst<ICameraFogService>();
    if (!fog) return false;
    auto* wanted = chunk ? chunk->TryGetMonoBehaviour<FogSettingView>() : nullptr;
    // A chunk without settings keeps the present fog, and true ends the retries.
    if (!wanted) return true;
    Vector3 offset = chunks_.StartTransition();
    // The first fog is set at once, as there is nothing to blend from.
    if (fog->IsConfigured()) CameraFogServiceExtensions::DoSettings(tweens_, *fog, wanted->fogSettings, offset, 10);
    else CameraFogServiceExtensions::SetFogWithOffset(*fog, wanted->fogSettings, offset);
    return true;
}
