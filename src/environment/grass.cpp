/*
 * Grows tufts of grass as particles around a target and removes them when it moves away.
 * Initialize() cuts the ground into triangles and sorts them into the chunks of a tree. Frame()
 * then compares the visible window with the target's position, queues new chunks and grows them
 * bit by bit. Tufts are not linked to their chunk, so they are found again by position. Placing an
 * object starts a short countdown, after which covered grass nearby is removed.
 */
#include "environment/grass.h"

#include "engine/engine.h"
#include "environment/job_random.h"
#include "model/signals/items.h"

REGISTER_COMPONENT(GrassEngine)

namespace {

/// Adds the upper side of a box, in pieces as small as those of a terrain.
void AddTop(const BoxCollider& box, const std::function<void(const Vector3&, const Vector3&, const Vector3&)>& add) {
    constexpr float Piece = 2;
    Bounds bounds = box.Bounds();
    Vector3 min = bounds.Min(), size = bounds.Size();
    // A side of 5.2 metres gives 3 pieces. One of 0.6 would round to 0, so there is at least one.
    int columns = std::max(1, RoundToInt(size.x / Piece)), rows = std::max(1, RoundToInt(size.z / Piece));
    auto corner = [&](int column, int row) {
        // Neighbouring pieces compute a shared corner from the same numbers, so no gaps appear
        // between them.
        return Vector3{min.x + size.x * static_cast<float>(column) / static_cast<float>(columns), min.y + size.y,
                       min.z + size.z * static_cast<float>(row) / static_cast<float>(rows)};
    };
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            add(corner(column, row), corner(column, row + 1), corner(column + 1, row + 1));
            add(corner(column, row), corner(column + 1, row + 1), corner(column + 1, row));
        }
}

uint32_t WhatCovers() {
    static const uint32_t mask = Layers::Mask({"Default", "Floor", "Interactable"});
    return mask;
}

} // namespace

void GrassEngine::Construct(SignalBus& bus) {
    // Frame() counts this down and mows in the third frame. Another object placed meanwhile starts
    // the count again.
    building_ = bus.Subscribe<SignalPlaceObject>([this](auto&) { framesToMow_ = 3; });
}

void GrassEngine::Initialize() {
    // The tree also marks that the work is done, so a second call changes nothing.
    if (tree_) return;
    // The signs are the characters of the detail map, and longer ones are ignored. The cast keeps
    // the index from being negative where char is signed.
    for (auto& [sign, amounts] : grassSetting_.amounts)
        if (sign.size() == 1) amounts_[static_cast<unsigned char>(sign[0])] = amounts;
    // Has to come before the tree, which is built over the area found here.
    ReadGround();
    tree_.emplace(ground2D_, sliceDepth_);
    // The number of a rectangle becomes its data and leads to its list in chunks_. This relies on
    // the numbers counting up from 0.
    tree_->FillRects([this](int index) {
        chunks_.emplace_back();
        return index;
    });
    std::vector<CustomRectTree<int>::Chunk> crossed;
    for (size_t i = 0; i < triangles_.size(); i++) {
        auto& [a, b, c] = triangles_[i];
        Vector2 min{std::min({a.x, b.x, c.x}), std::min({a.z, b.z, c.z})},
            max{std::max({a.x, b.x, c.x}), std::max({a.z, b.z, c.z})};
        // The y of these flat vectors is the z of the world. A triangle on a border is listed in
        // each chunk its rectangle touches.
        tree_->GetIntersected({min.x, min.y, max.x - min.x, max.y - min.y}, crossed);
        for (auto& chunk : crossed) chunks_[*chunk.Data].push_back(static_cast<int>(i));
    }
}

void GrassEngine::ReadGround() {
    auto add = [this](const Vector3& a, const Vector3& b, const Vector3& c) { triangles_.push_back({a, b, c}); };
    for (auto& collider : ground_) {
        if (auto* box = dynamic_cast<BoxCollider*>(collider.Get())) AddTop(*box, add);
        auto* mesh = dynamic_cast<MeshCollider*>(collider.Get());
        if (!mesh) continue;
        const Transform& place = mesh->GetTransform();
        auto& corners = mesh->Triangles();
        // Adding to i instead of subtracting from the size avoids a wrap below zero for an empty
        // mesh. Leftover corners that make no triangle are skipped.
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            add(place.TransformPoint(corners[i]), place.TransformPoint(corners[i + 1]),
                place.TransformPoint(corners[i + 2]));
    }
    if (triangles_.empty()) return;
    // Starts at a real corner, since bounds that start at the origin would stretch the area to it.
    Bounds bounds{triangles_.front().a, {}};
    for (auto& [a, b, c] : triangles_)
        for (auto& corner : {a, b, c}) bounds.Encapsulate(corner);
    Vector3 min = bounds.Min(), size = bounds.Size();
    // The tree covers a square: ground of 100 by 60 metres gets a side of 100. The detail map is
    // spread over this square too.
    float side = std::max(size.x, size.z);
    ground2D_ = {min.x, min.z, side, side};
}

void GrassEngine::Frame() {
    if (!target_ || !tree_) return;
    Vector3 position = target_->Position();
    // Height is left out, so jumping or climbing alone does not update the grass.
    position.y = 0;
    // Without a previous position the whole window counts as the way, which starts the first
    // update if it is larger than updateDistance_.
    float way = previousPosition_ ? (position - *previousPosition_).Magnitude() : visibleRectSize_;
    if (way > updateDistance_) {
        // Set first, because UpdateVisible() places the window around it.
        previousPosition_ = position;
        UpdateVisible();
    }
    // Grows one chunk in each frame while the player walks. After an arrival there are many: the nearest grow at once,
    // and the rest within half a second.
    for (size_t count = (waiting_.size() + 9) / 10; count > 0; count--) GrowNext();
    if (framesToMow_ > 0 && --framesToMow_ == 0) Mow();
}

void GrassEngine::Mow() {
    constexpr float Reach = 8; // metres; players cannot build further away
    for (auto& layer : grassSetting_.layers)
        if (layer.particleSystem)
            std::erase_if(layer.particleSystem->Particles(), [&](const Particle& tuft) {
                // The distance is tested first, so that the costlier physics queries run for near
                // tufts alone. The position is the middle of a tuft, and half its size lower is
                // its foot.
                return Distance(tuft.position, target_->Position()) < Reach &&
                       IsCovered(tuft.position - Vector3::Up() * (tuft.size / 2));
            });
}

bool GrassEngine::IsCovered(const Vector3& place) const {
    Physics& physics = GetEngine().physics;
    constexpr Vector3 Root{0, -0.1f, 0}; // metres, so that it is below floors, which are sunk into the ground
    RaycastHit roof;
    std::array<Collider*, 1> above;
    // Looks for a roof up to 5 metres above the root, then for something close above the ground,
    // between 0.1 and 0.3 metres.
    return physics.Raycast(place + Root, Vector3::Up(), roof, 5, WhatCovers(), Triggers::Ignore) ||
           physics.OverlapSphere(place + Vector3::Up() * 0.2f, 0.1f, above, WhatCovers(), Triggers::Ignore);
}

void GrassEngine::GrowNext() {
    // The nearest chunk is at the back. Callers have to make sure that one is waiting.
    int chunk = waiting_.back();
    waiting_.pop_back();
    for (int triangle : chunks_[chunk]) Grow(triangle, visible_.at(chunk));
}

void GrassEngine::UpdateVisible() {
    Rect window{previousPosition_->x - visibleRectSize_ / 2, previousPosition_->z - visibleRectSize_ / 2,
                visibleRectSize_, visibleRectSize_};
    std::vector<Rect> gone;
    // The rectangles are saved before they are erased, because they are needed below to find the
    // tufts that stood in them.
    std::erase_if(visible_, [&](auto& chunk) {
        bool isGone = !IsIntersect(chunk.second, window);
        if (isGone) gone.push_back(chunk.second);
        return isGone;
    });
    // A chunk can leave the window before it has grown. If it stayed here, visible_.at() would
    // throw for it.
    std::erase_if(waiting_, [&](int chunk) { return !visible_.contains(chunk); });
    for (auto& layer : grassSetting_.layers)
        if (!gone.empty() && layer.particleSystem)
            std::erase_if(layer.particleSystem->Particles(), [&](const Particle& tuft) {
                return std::ranges::any_of(gone, [&](const Rect& chunk) {
                    return chunk.Contains({tuft.position.x, tuft.position.z});
                });
            });

    std::vector<CustomRectTree<int>::Chunk> seen;
    tree_->GetIntersected(window, seen);
    // A chunk that is already visible is not inserted again, so it does not grow twice.
    for (auto& chunk : seen)
        if (visible_.emplace(*chunk.Data, chunk.Rect).second) waiting_.push_back(*chunk.Data);
    auto distance = [&](int chunk) {
        const Rect& rect = visible_.at(chunk);
        return Distance({rect.x + rect.width / 2, 0, rect.y + rect.height / 2}, *previousPosition_);
    };
    // The farthest come first, so that GrowNext() can take the nearest cheaply from the end.
    std::sort(waiting_.begin(), waiting_.end(), [&](int a, int b) { return distance(a) > distance(b); });
}

std::span<const float> GrassEngine::AmountsAt(const Vector3& point) const {
    auto& rows = grassSetting_.grassDetailMap;
    // Without a map, the first layer grows everywhere with the full amount.
    static constexpr float everywhere[]{1};
    if (rows.empty()) return everywhere;
    auto pick = [](float part, size_t count) {
        // With 4 entries, a part of 0.5 gives 2. A part of 1 would give 4 and is held at 3. The
        // count must not be 0.
        return std::min(static_cast<size_t>(Clamp01(part) * static_cast<float>(count)), count - 1);
    };
    // The first row of the map lies at the largest z, hence the reversed part.
    auto& row = rows[pick(1 - (point.z - ground2D_.y) / ground2D_.height, rows.size())];
    if (row.empty()) return {};
    return amounts_[static_cast<unsigned char>(row[pick((point.x - ground2D_.x) / ground2D_.width, row.size())])];
}

void GrassEngine::Grow(int index, const Rect& chunk) {
    const Triangle& triangle = triangles_[index];
    // Filled when the first tuft needs it, and then used for the whole triangle. Under an open sky
    // this saves a query for each tuft.
    std::optional<bool> isOpen;
    auto findOutWhetherOpen = [&] {
        Vector3 middle = (triangle.a + triangle.b + triangle.c) / 3;
        std::array<Collider*, 1> above;
        return !GetEngine().physics.OverlapBox(middle + Vector3::Up() * 2.2f, {1.2f, 2.2f, 1.2f}, above, {},
                                               WhatCovers(), Triggers::Ignore);
    };
    // The seed is the triangle, so its tufts come back in the same places. Chunks that share a
    // triangle also agree on its tufts, and each one keeps those on its own ground.
    JobRandom random(index);
    std::vector<int> grown(grassSetting_.layers.size()); // for each layer
    for (int attempt = 0; attempt < grassDensity_; attempt++) {
        float a = random.Value(), b = random.Value(), c = random.Value();
        // Takes a point on each of two sides and then one between them, so the place stays inside
        // the triangle.
        Vector3 place = Lerp(Lerp(triangle.b, triangle.a, a), Lerp(triangle.c, triangle.a, b), c);
        std::span<const float> amounts = AmountsAt(place);
        // Amounts without a matching layer are dropped, so that `kind` fits both lists.
        amounts = amounts.first(std::min(amounts.size(), grown.size()));

        // The more there is of a layer, the likelier it is chosen.
        float pick = random.Value() * std::accumulate(amounts.begin(), amounts.end(), 0.f);
        size_t kind = 0;
        while (kind < amounts.size() && pick >= amounts[kind]) pick -= amounts[kind++];
        // Happens when there are no amounts here or all of them are 0.
        if (kind == amounts.size()) continue;
        auto& [system, settings] = grassSetting_.layers[kind];
        if (!system || grown[kind] == settings.density) continue;
        // Counted before the test for the chunk, so the limit is reached at the same tuft
        // whichever chunk is growing.
        grown[kind]++;

        float amount = amounts[kind], chance = random.Value(),
              shade = Lerp(0.84f, 1.06f, chance); // taller tufts get more light
        Particle tuft;
        // The amount sets the range and chance picks within it. With ranges of 1 to 2 and 3 to 4,
        // an amount of 0.5 gives 2 to 3, and a chance of 0.5 then gives 2.5, times the scale.
        tuft.size = settings.scale * Lerp(Lerp(settings.minScaleRange.x, settings.maxScaleRange.x, amount),
                                          Lerp(settings.minScaleRange.y, settings.maxScaleRange.y, amount), chance);
        tuft.color = {shade, shade, shade};
        // Raised by half its size, so that the tuft stands on the ground. Mow() takes this off
        // again.
        tuft.position = place + Vector3::Up() * (tuft.size / 2);
        if (!chunk.Contains({place.x, place.z})) continue; // the tuft grows with the neighbouring chunk
        if (!isOpen) isOpen = findOutWhetherOpen();
        if (*isOpen || !IsCovered(place)) system->Emit(tuft);
    }
}
