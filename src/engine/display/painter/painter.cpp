/*
 * Turns a `Sight` into a picture, in steps that `Crew` shares among threads. `Draw` sets up the
 * `Painting`, `Find` sorts the world into one `Finds` for each share, and the tiles and shadow
 * rows are filled from all of these. Then particles are tinted, corners are darkened, and the
 * tiles are lit and finished. Each step reads what the one before has written for the whole
 * picture, so their order matters. Within a step, each job writes only to its own tile, row or
 * share, so no locks are needed here.
 */
#include "engine/display/painter/painter.h"

#include "engine/display/atlas.h"

static const Points& BestPoints() {
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma")) return WidePoints;
#endif
    return PlainPoints;
}

Painter::Painter() : Painter(BestPoints()) {}
// Only a reference to the table is kept, so it must outlive the painter.
Painter::Painter(const Points& points) : points_(points), shadows_(ShadowMap::Side * ShadowMap::Side + 1) {}

// Returns at once if the size is unchanged. Otherwise the pointers in `painting_` are set again,
// as growing the lists may move them.
void Painter::Resize(int width, int height) {
    if (painting_.width == width && painting_.height == height) return;
    painting_.width = width;
    painting_.height = height;
    // Rounds up, so that the last tiles may reach beyond the picture: 640 x 360 points need 10 x
    // 12 tiles.
    painting_.across = (width + Tile::Width - 1) / Tile::Width;
    painting_.along = (height + Tile::Height - 1) / Tile::Height;
    size_t tiles = static_cast<size_t>(painting_.across * painting_.along);
    if (tiles_.size() < tiles) { // never shrinks, as a smaller picture is often drawn in front of a larger one
        tiles_.resize(tiles);
        colors_.resize(tiles * Tile::Points);
    }
    // Small pictures are drawn faster by fewer threads.
    constexpr int TilesForEach = 50;
    // For example, 120 tiles get at most 1 + 120 / 50 = 3 threads.
    int hands = std::min(Crew::Cores(), 1 + static_cast<int>(tiles) / TilesForEach);
    // A larger crew is kept for smaller pictures, so it may have more threads than `hands`.
    if (!crew_ || crew_->Hands() < hands) crew_ = std::make_unique<Crew>(hands);
    painting_.tiles = tiles_.data();
    painting_.colors = colors_.data();

    Nooks& nooks = painting_.nooks;
    // At a width of 1920 this takes one of 8 points in each direction, at 640 one of 2.
    int part = std::max(width / 240, 2); // only a few points, as each takes long
    nooks.width = width / part;
    nooks.height = height / part;
    // Leaves one margin before each row and more than one after it. A width of 135 gives (16 + 3)
    // * 8 = 152: 8 before and 9 after.
    nooks.stride = (nooks.width / Nooks::Margin + 3) * Nooks::Margin;
    for (auto& one : nooks_) one.assign(static_cast<size_t>(nooks.stride * nooks.height + Nooks::Margin), 1);
    nooks.away = nooks_[0].data();
    nooks.rough = nooks_[1].data();
    nooks.light = nooks_[2].data();
}

// Makes a shape when its mesh is first seen. The shape also holds the mesh, so the address used as
// the key can't be taken by another mesh meanwhile.
const Shape& Painter::ShapeOf(const std::shared_ptr<const Mesh>& mesh) {
    auto& shape = shapes_[mesh.get()];
    if (!shape) shape = std::make_unique<Shape>(mesh);
    return *shape;
}

void Painter::Draw(const Sight& sight, const Atlas& atlas, int width, int height, bool isAlone) {
    Resize(width, height);
    painting_.light = sight.light;
    painting_.forward = sight.forward;
    painting_.side = sight.side;
    painting_.top = sight.top;
    painting_.wide = sight.wide;
    painting_.high = sight.high;
    painting_.nearest = sight.view.nearDistance;
    painting_.images = reinterpret_cast<const uint32_t*>(atlas.Content().data.data());
    painting_.imagesSide = Atlas::Side;
    painting_.shadows = {shadows_.data(), sight.lightView};
    painting_.hasSky = !isAlone;
    // `NookLight` blends two neighbouring rows and columns, so there must be at least two of each.
    painting_.hasNooks = sight.light.shadowStrength > 0 && std::min(painting_.nooks.width, painting_.nooks.height) > 1;

    Find(sight, isAlone);
    int tiles = painting_.across * painting_.along;
    // One list of jobs for both kinds: with 120 tiles and 48 rows of shadows, numbers 0 to 119 are
    // tiles and 120 to 167 are shadows.
    crew_->Share(tiles + (sight.light.HasShadows() ? ShadowMap::Along : 0),
                 [&](int tile) { tile < tiles ? FillTile(tile) : FillShadows(tile - tiles); });
    // Done for each share, not for each tile, because a particle can be in several tiles but must
    // be tinted only once.
    crew_->Share(static_cast<int>(finds_.size()), [&](int share) {
        Finds& finds = finds_[static_cast<size_t>(share)];
        for (std::span<Quad> quads : {finds.plants.All(), finds.particles.All()})
            points_.tintQuads(painting_, quads.data(), quads.size());
    });
    if (painting_.hasNooks) {
        // Looks at the nearness in neighbouring tiles too, so all tiles must be filled.
        crew_->Share(painting_.nooks.height, [&](int row) { points_.findNooks(painting_, row); });
        // Separate from the loop above, because each row also reads the two rows below and above
        // it.
        crew_->Share(painting_.nooks.height, [&](int row) { points_.smoothNooks(painting_, row); });
    }
    crew_->Share(tiles, [&](int tile) { FinishTile(tile); });
    // Removes meshes that have been replaced, and are held only here.
    std::erase_if(shapes_, [](auto& known) { return known.second->mesh.use_count() == 1; });
}

// Lists the world in the order in which it must be drawn, with the work that each part is expected
// to take. The parts point into `sight` and `shapes_`, so they are valid only while both stay
// unchanged.
std::vector<WorldPart> Painter::PartsOf(const Sight& sight, bool isAlone) {
    std::vector<WorldPart> parts;
    auto addRuns = [&](WorldPart::Kind kind, const std::vector<WorldBatch::Run>& runs) {
        for (const WorldBatch::Run& run : runs) {
            const Shape& shape = ShapeOf(run.mesh);
            for (size_t i = run.first; i < run.first + run.count; i++)
                parts.push_back({kind, i, i + 1, shape.faces.size(), &run, &shape});
        }
    };
    auto addParticles = [&](WorldPart::Kind kind, size_t first, size_t end) {
        constexpr size_t Corners = 4 * 64;
        // Splits 600 corners into 0 to 256, 256 to 512 and 512 to 600. The short last part counts
        // as full work.
        for (; first < end; first += Corners) parts.push_back({kind, first, std::min(first + Corners, end), Corners});
    };
    if (sight.light.HasShadows()) addRuns(WorldPart::Shadow, sight.batch.Shadows());
    addRuns(WorldPart::Solid, sight.batch.Solid());
    addRuns(WorldPart::Glass, sight.batch.Transparent());
    if (isAlone) return parts;
    addParticles(WorldPart::Plants, 0, sight.plants);
    addParticles(WorldPart::Particles, sight.plants, sight.particles.size());
    return parts;
}

/// Each thread takes several parts in a row, so that transparent things keep their order.
void Painter::Find(const Sight& sight, bool isAlone) {
    std::vector<WorldPart> parts = PartsOf(sight, isAlone);
    size_t all = 0, done = 0;
    for (const WorldPart& part : parts) all += part.work;
    size_t shares = crew_->Hands() == 1 ? 1 : static_cast<size_t>(crew_->Hands()) * 3;
    std::vector<size_t> ends;
    for (size_t i = 0; i < parts.size(); i++) {
        done += parts[i].work;
        // Ends a share once the work so far reaches its portion of the whole. With 6 shares and 60
        // units of work, the first ends at 10 or more, the second at 20 or more. A part is never
        // split, so a huge one makes its share larger.
        if (ends.size() + 1 < shares && done * shares >= all * (ends.size() + 1)) ends.push_back(i + 1);
    }
    // The last share takes the rest. If there are fewer parts than shares, the remaining ones are
    // empty.
    ends.resize(shares, parts.size());

    Projection toScreen = Projection::ToScreen(sight, painting_.width, painting_.height),
               toShadows = Projection::ToShadows(sight.lightView);
    // Must happen before the threads start, as each then changes its own entry.
    finds_.resize(shares);
    crew_->Share(static_cast<int>(shares), [&](int number) {
        auto share = static_cast<size_t>(number);
        Finds& finds = finds_[share];
        finds.Clear(toScreen, toShadows);
        for (size_t i = share ? ends[share - 1] : 0; i < ends[share]; i++) finds.Add(sight, parts[i]);
    });
}

// Clears and fills one row of tiles in the shadow map. Row 2 has tiles 48 to 71.
void Painter::FillShadows(int row) {
    constexpr size_t Points = ShadowMap::Side * Tile::Height; // in the row
    std::fill_n(shadows_.begin() + static_cast<ptrdiff_t>(row * Points), Points, uint16_t{0});
    for (int tile = row * ShadowMap::Across; tile < (row + 1) * ShadowMap::Across; tile++)
        for (const Finds& finds : finds_) points_.drawShadows(painting_.shadows, tile, finds.shadows.In(tile));
}

/// Calls a loop with everything that was found for a tile.
template <class Loop, class T, class... More>
void Painter::ForFinds(int tile, Loop loop, Sorted<T> Finds::*found, More... more) const {
    // Goes through the shares in order, which keeps the order of transparent things across them.
    for (const Finds& finds : finds_)
        if (Some<T> some = (finds.*found).In(tile); some.count > 0) loop(painting_, tile, some, more...);
}

void Painter::FillTile(int tile) {
    points_.clearTile(painting_, tile);
    ForFinds(tile, points_.drawFaces, &Finds::faces);
    ForFinds(tile, points_.drawSolidSheers, &Finds::solid);
}

// Lighting replaces the colours of the whole tile, so it comes first, and everything else is
// blended over it.
void Painter::FinishTile(int tile) {
    points_.lightTile(painting_, tile);
    ForFinds(tile, points_.drawQuads, &Finds::plants, true); // before transparent things
    ForFinds(tile, points_.drawSheers, &Finds::glass, Glass);
    ForFinds(tile, points_.drawQuads, &Finds::particles, false);
    // The more solid parts first, then the fainter ones. A part exactly at `Faint` belongs only to
    // the second round, as the lower limit is excluded.
    for (Solidity drawn : {Solidity{Clearing::Faint, Fading.to}, {Fading.from, Clearing::Faint}}) {
        ForFinds(tile, points_.hideBehind, &Finds::fading, drawn);
        ForFinds(tile, points_.drawSheers, &Finds::fading, drawn);
    }
}
