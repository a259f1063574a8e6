#include "engine/display/painter/painter.h"

#include "engine/display/atlas.h"

static const Points& BestPoints() {
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma")) return WidePoints;
#endif
    return PlainPoints;
}

Painter::Painter() : Painter(BestPoints()) {}
Painter::Painter(const Points& points) : points_(points), shadows_(ShadowMap::Side * ShadowMap::Side + 1) {}

void Painter::Resize(int width, int height) {
    if (scene_.width == width && scene_.height == height) return;
    scene_.width = width, scene_.height = height;
    scene_.across = (width + Tile::Width - 1) / Tile::Width;
    scene_.along = (height + Tile::Height - 1) / Tile::Height;
    size_t tiles = static_cast<size_t>(scene_.across * scene_.along);
    if (tiles_.size() < tiles) { // a smaller picture often stands before a larger one
        tiles_.resize(tiles);
        colors_.resize(tiles * Tile::Points);
    }
    // A small picture is sooner drawn than handed round.
    constexpr int TilesForEach = 50;
    int hands = std::min(Crew::Cores(), 1 + static_cast<int>(tiles) / TilesForEach);
    if (!crew_ || crew_->Hands() < hands) crew_ = std::make_unique<Crew>(hands);
    scene_.tiles = tiles_.data();
    scene_.colors = colors_.data();

    Nooks& nooks = scene_.nooks;
    int part = std::max(width / 240, 2); // each of them is dear
    nooks.width = width / part, nooks.height = height / part;
    nooks.stride = (nooks.width / Nooks::Margin + 3) * Nooks::Margin;
    for (auto& one : nooks_) one.assign(static_cast<size_t>(nooks.stride * nooks.height + Nooks::Margin), 1);
    nooks.away = nooks_[0].data(), nooks.rough = nooks_[1].data(), nooks.light = nooks_[2].data();
}

const Shape& Painter::ShapeOf(const std::shared_ptr<const Mesh>& mesh) {
    auto& shape = shapes_[mesh.get()];
    if (!shape) shape = std::make_unique<Shape>(mesh);
    return *shape;
}

void Painter::Draw(const Sight& sight, const Atlas& atlas, int width, int height, bool isAlone) {
    Resize(width, height);
    scene_.light = sight.light;
    scene_.forward = sight.forward, scene_.side = sight.side, scene_.top = sight.top;
    scene_.wide = sight.wide, scene_.high = sight.high;
    scene_.nearest = sight.view.nearDistance;
    scene_.toAttacker = sight.toAttacker, scene_.clearing = sight.clearing;
    scene_.images = reinterpret_cast<const uint32_t*>(atlas.Content().data.data());
    scene_.imagesSide = Atlas::Side;
    scene_.shadows = {shadows_.data(), sight.lightView};
    scene_.hasSky = !isAlone;
    scene_.hasNooks = sight.light.shadowStrength > 0 && std::min(scene_.nooks.width, scene_.nooks.height) > 1;

    Find(sight, isAlone);
    int tiles = scene_.across * scene_.along;
    crew_->Share(tiles + (sight.light.HasShadows() ? ShadowMap::Along : 0),
                 [&](int tile) { tile < tiles ? FillTile(tile) : FillShadows(tile - tiles); });
    if (scene_.hasNooks) {
        crew_->Share(scene_.nooks.height, [&](int row) { points_.findNooks(scene_, row); });
        crew_->Share(scene_.nooks.height, [&](int row) { points_.smoothNooks(scene_, row); });
    }
    crew_->Share(tiles, [&](int tile) { FinishTile(tile); });
    // Meshes that nobody else holds any more were replaced.
    std::erase_if(shapes_, [](auto& known) { return known.second->mesh.use_count() == 1; });
}

void Painter::Find(const Sight& sight, bool isAlone) {
    struct Part {
        enum Kind { Shadow, Solid, Glass, Plants, Particles } kind;
        const WorldBatch::Run* run;
        const Shape* shape;
        size_t first; // instance or corner
        size_t work;
    };
    std::vector<Part> parts;
    size_t work = 0;
    auto add = [&](Part::Kind kind, const std::vector<WorldBatch::Run>& runs) {
        for (const WorldBatch::Run& run : runs)
            for (size_t i = 0; i < run.count; i++) {
                const Shape& shape = ShapeOf(run.mesh);
                parts.push_back({kind, &run, &shape, run.first + i, shape.faces.size()});
            }
    };
    constexpr size_t Corners = 4 * 64; // of so many particles at once
    if (sight.light.HasShadows()) add(Part::Shadow, sight.batch.Shadows());
    add(Part::Solid, sight.batch.Solid());
    add(Part::Glass, sight.batch.Transparent());
    for (size_t i = 0; i < sight.particles.size() && !isAlone;
         i = i < sight.plants ? std::min(i + Corners, sight.plants) : i + Corners)
        parts.push_back({i < sight.plants ? Part::Plants : Part::Particles, nullptr, nullptr, i, Corners});

    // Each hand takes some in a row.
    for (const Part& part : parts) work += part.work;
    size_t hands = crew_->Hands() == 1 ? 1 : static_cast<size_t>(crew_->Hands()) * 3, done = 0;
    std::vector<size_t> ends;
    for (size_t i = 0; i < parts.size(); i++) {
        done += parts[i].work;
        if (done * hands >= work * (ends.size() + 1)) ends.push_back(i + 1);
    }
    finds_.resize(ends.size());
    Projection toScreen = Projection::ToScreen(sight, scene_.width, scene_.height),
               toShadows = Projection::ToShadows(sight.lightView);
    crew_->Share(static_cast<int>(ends.size()), [&](int number) {
        auto hand = static_cast<size_t>(number);
        Finds& finds = finds_[hand];
        finds.Clear(toScreen, toShadows);
        for (size_t i = hand ? ends[hand - 1] : 0; i < ends[hand]; i++) {
            const Part& part = parts[i];
            if (part.run) {
                const WorldBatch::Instance& instance = sight.batch.Instances()[part.first];
                if (part.kind == Part::Shadow) finds.AddShadow(*part.shape, instance, part.run->mirrored);
                else if (part.kind == Part::Solid)
                    finds.AddSolid(*part.shape, instance, part.run->mirrored, part.run->fades);
                else finds.AddGlass(*part.shape, instance, part.run->mirrored);
                continue;
            }
            size_t end =
                std::min(part.first + Corners, part.kind == Part::Plants ? sight.plants : sight.particles.size());
            for (size_t corner = part.first; corner < end; corner += 4)
                finds.AddParticle(&sight.particles[corner], sight.view.position, part.kind == Part::Plants);
        }
        for (auto quads : {finds.plants.All(), finds.particles.All()})
            points_.tintQuads(sight.light, quads.data(), quads.size());
    });
}

void Painter::FillShadows(int row) {
    constexpr size_t Points = ShadowMap::Side * Tile::Height; // of the row
    std::fill_n(shadows_.begin() + static_cast<ptrdiff_t>(row * Points), Points, uint16_t{0});
    for (int tile = row * ShadowMap::Across; tile < (row + 1) * ShadowMap::Across; tile++)
        for (const Finds& finds : finds_) points_.drawShadows(scene_.shadows, tile, finds.shadows.In(tile));
}

void Painter::FillTile(int tile) {
    points_.clearTile(scene_, tile);
    for (const Finds& finds : finds_) points_.drawFaces(scene_, tile, finds.faces.In(tile));
    for (const Finds& finds : finds_) points_.drawSolidSheers(scene_, tile, finds.solid.In(tile));
}

void Painter::FinishTile(int tile) {
    points_.lightTile(scene_, tile);
    for (const Finds& finds : finds_) points_.drawQuads(scene_, tile, finds.plants.In(tile), true);
    for (const Finds& finds : finds_) points_.drawSheers(scene_, tile, finds.glass.In(tile), Glass);
    for (const Finds& finds : finds_) points_.drawQuads(scene_, tile, finds.particles.In(tile), false);
    for (const Finds& finds : finds_) points_.hideBehind(scene_, tile, finds.fading.In(tile));
    for (const Finds& finds : finds_) points_.drawSheers(scene_, tile, finds.fading.In(tile), Fading);
}
