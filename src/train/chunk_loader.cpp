/*
 * Keeps a square of chunks loaded around the train and moves it along. `Look` shifts the square
 * and creates the missing `ChunkView` objects without loading anything; its callers then load the
 * center at once and the neighbours in the background, or only preload the center. Dropping a
 * `ChunkView` from the square destroys its chunk. The position methods and `Look` need a provider
 * to be set.
 */
#include "train/chunk_loader.h"

#include "engine/container/container.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "train/chunk_views.h"

// --- a chunk ---

ChunkView::~ChunkView() {
    // A chunk that leaves the square before its object was made has nothing to take down.
    if (!instance_) return;
    Log::Info("[ChunkLoader] Destroy: {0} : {1}", chunk_, corner_.x);
    instance_->DestroyAsync();
}

AssetHandle<Json>& ChunkView::Asset() {
    constexpr float ResourceDestroyTimeout = 60; // seconds, in case the train turns back
    if (!asset_) asset_ = resources_.GetAsset<Json>("templates/" + chunk_, ResourceDestroyTimeout);
    return *asset_;
}

void ChunkView::Make() {
    SceneObject& object = container_.InstantiateTemplate(chunk_, {.position = corner_});
    instance_ = object.Get<RootAsyncPrefabBehaviour>();
    // The callers use `instance_` right after `Make`, so a template without this component must
    // not get through.
    if (!instance_) throw std::logic_error("[ChunkLoader] No RootAsyncPrefabBehaviour in " + chunk_);
}

void ChunkView::LoadImmediate() {
    if (instance_ && instance_->IsLoaded()) return;
    Log::Info("[ChunkLoader] Immediate load: {0}", chunk_);
    // Ends the pending callback before the asset is loaded, since it would otherwise call `Make` a
    // second time.
    loading_.End();
    Asset().LoadImmediate();
    if (!instance_) Make();
    // The parts appear in the next frame, so `IsLoaded` is still false when this returns.
    instance_->InstantiateImmediate();
}

void ChunkView::LoadAsync() {
    if (isWaiting_ || instance_) return;
    // Set before `OnLoad`, so that it ends up false even if the callback runs at once.
    isWaiting_ = true;
    Log::Info("[ChunkLoader] Async load: {0}", chunk_);
    loading_ = Asset().OnLoad([this](const Json&) {
        isWaiting_ = false;
        Make();
        instance_->InstantiateAsync();
    });
}

// --- the chunks around the train ---

std::optional<int> ChunkLoader::MapView::IndexOf(ChunkPosition position) const {
    // The center lies at column 1, row 1. Around center (5, 0), chunk (4, 0) gets x = 0 and y = 1,
    // while (3, 0) gets x = -1 and has no index.
    int x = position.x - center.x + 1, y = position.y - center.y + 1;
    return x >= 0 && x < Row && y >= 0 && y < Row ? std::optional(y * Row + x) : std::nullopt;
}

ChunkLoader::ChunkLoader(Engine& engine, Container& container)
    : container_(container), resources_(engine.resources, engine.timers) {}

// Returns whether the center has changed, which is also true for the first call.
bool ChunkLoader::Look(const Vector3& position) {
    ChunkPosition center = GetChunkPosition(position);
    if (view_ && view_->center == center) return false;
    MapView next{center};
    // When the center moves from x = 5 to 6, chunk 5 goes from column 1 to column 0 and chunk 4
    // finds no place. After a jump of more than one chunk nothing is kept.
    if (view_ && std::abs(center.x - view_->center.x) <= 1 && std::abs(center.y - view_->center.y) <= 1)
        for (int i = 0; i < MapView::Count; i++)
            if (auto index = next.IndexOf(view_->PositionOf(i))) next.cells[*index] = std::move(view_->cells[i]);
    view_ = std::move(next); // drops the chunks that were not moved
    auto size = static_cast<float>(provider_->ChunkSize());
    for (int i = 0; i < MapView::Count; i++) {
        if (view_->cells[i]) continue;
        ChunkPosition at = view_->PositionOf(i);
        // Where the provider has no chunk the cell stays empty, so users of the cells have to
        // check for null.
        if (const Template* chunk = provider_->GetChunk(at))
            view_->cells[i] = std::make_unique<ChunkView>(
                resources_, container_, chunk->name,
                Vector3{size * static_cast<float>(at.x), StartTransition().y, size * static_cast<float>(at.y)});
    }
    return true;
}

void ChunkLoader::TellCenter() {
    if (auto* instance = InstanceAt(MapView::CenterIndex)) centerChanged_.Next(instance);
}

void ChunkLoader::LoadAtPosition(const Vector3& position) {
    Look(position);
    if (Center()) Center()->LoadImmediate();
    // Reports the center even if it is unchanged, as `PreloadAtPosition` may have moved the square
    // here without telling anyone.
    TellCenter();
}

void ChunkLoader::PreloadAtPosition(const Vector3& position) {
    Look(position);
    if (Center()) Center()->LoadAsync();
}

void ChunkLoader::UpdatePosition(const Vector3& position) {
    bool isChanged = Look(position);
    // The center goes first. It then has an instance, so `LoadAsync` in the loop below passes over
    // it.
    if (Center()) Center()->LoadImmediate();
    for (auto& cell : view_->cells)
        if (cell) cell->LoadAsync();
    if (isChanged) TellCenter();
}

float ChunkLoader::GetElapsedPath(const Vector3& position) const {
    // With a chunk size of 100 and a transition chunk position of 3, the path starts at x = 200: x
    // = 250 gives 50, and x = 150 gives 0.
    return std::max(
        position.x - static_cast<float>(provider_->ChunkSize() * (provider_->InTransitionChunkPosition() - 1)), 0.f);
}

bool ChunkLoader::IsTransitionCompleted(const Vector3& position) const {
    // If the last chunk is 9, this becomes true on entering chunk 10.
    return GetChunkPosition(position).x > provider_->GetLastChunkPosition().x;
}

ChunkPosition ChunkLoader::GetChunkPosition(const Vector3& position) const {
    Vector3 chunk = (position - StartTransition()) / static_cast<float>(provider_->ChunkSize());
    // The chunk's y runs along the world's z. Rounding down puts -0.2 in chunk -1; a plain cast
    // would merge it with chunk 0.
    return {static_cast<int>(std::floor(chunk.x)), static_cast<int>(std::floor(chunk.z))};
}

AsyncPrefabBehaviour* ChunkLoader::GetChunkInstanceAtPosition(const Vector3& position) const {
    auto index = view_ ? view_->IndexOf(GetChunkPosition(position)) : std::nullopt;
    return index ? InstanceAt(*index) : nullptr;
}

void ChunkLoader::SetBlockChunks(bool isBlocked) {
    if (!view_) return;
    for (int i = 0; i < MapView::Count; i++) {
        auto* chunk = InstanceAt(i);
        auto* walls = chunk ? chunk->TryGetMonoBehaviour<BlockLocationView>() : nullptr;
        if (!walls) continue;
        int sides = 0;
        ChunkPosition at = view_->PositionOf(i);
        for (auto [side, x, y] : {std::tuple(ESideFlag::Up, 0, -1),
                                  {ESideFlag::Right, 1, 0},
                                  {ESideFlag::Down, 0, 1},
                                  {ESideFlag::Left, -1, 0}}) {
            auto neighbour = view_->IndexOf({at.x + x, at.y + y});
            // A side counts when no chunk instance stands next to it, and that includes the outer
            // edge of the square. The result fits the chunks present now, so it has to be set
            // again after the square moves.
            if (!neighbour || !InstanceAt(*neighbour)) sides |= static_cast<int>(side);
        }
        walls->SetBlocked(isBlocked, static_cast<ESideFlag>(sides));
    }
}

void ChunkLoader::Clear() {
    provider_.reset();
    // Destroys all chunks through their destructors. The next `Look` needs a new provider first.
    view_.reset();
}
