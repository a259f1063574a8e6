#include "engine/display/painter/painter.h"

#include "engine/display/screen_parts.h"

static const Points& BestPoints() {
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma")) return WidePoints;
#endif
    return PlainPoints;
}

Painter::Painter() : points_(BestPoints()) {}

const Shape& Painter::ShapeOf(const std::shared_ptr<const Mesh>& mesh) {
    auto& shape = shapes_[mesh.get()];
    if (!shape) shape = std::make_unique<Shape>(mesh);
    return *shape;
}

void Painter::Draw(const WorldBatch& batch, const WorldLight& light, const Picture::View& view, const Matrix44& camera,
                   const Matrix44& lightView, bool hasShadows, bool keepsShadows, int width, int height) {
    static double sums[8]; static int frames = 0; int phase = 0;
    auto now = [] { return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count(); };
    double last = now();
    auto lap = [&] { double t = now(); sums[phase++] += t - last; last = t; };
    if (width != width_ || height != height_) {
        width_ = width, height_ = height;
        across_ = (width + Tile::Width - 1) / Tile::Width, along_ = (height + Tile::Height - 1) / Tile::Height;
        tiles_.resize(static_cast<size_t>(across_ * along_));
        colors_.resize(tiles_.size() * Tile::Points);
    }
    if (shadowMap_.empty()) shadowMap_.resize(ShadowPoints * ShadowPoints + 8);
    float reach = std::tan(view.fieldOfView * Deg2Rad / 2), aspect = static_cast<float>(width) / height;
    ScreenRays rays(view, aspect);
    int part = std::max(width / 240, 2);
    Nooks nooks{std::max(width / part, 1), std::max(height / part, 1), 0, nullptr, nullptr, nullptr};
    nooks.stride = (nooks.width + 7) / 8 * 8 + 2 * Nooks::Margin;
    for (auto& one : nooks_) one.resize(static_cast<size_t>(nooks.stride * nooks.height + 16));
    nooks.away = nooks_[0].data(), nooks.light = nooks_[1].data(), nooks.smooth = nooks_[2].data();
    Scene scene{light, {rays.forward, rays.side, rays.top}, {reach * aspect, reach}, 1.001f / view.nearDistance,
                {width, height, across_, tiles_.data(), colors_.data()},
                {ShadowPoints, shadowMap_.data(), lightView}, nooks, hasShadows};

    // corners
    struct Part { const Shape* shape; size_t instance; bool mirrored, isShadow; };
    std::vector<Part> parts;
    size_t faces = 0;
    auto collect = [&](const std::vector<WorldBatch::Run>& runs, bool isShadow) {
        for (auto& run : runs) {
            if (run.fades) continue;
            const Shape& shape = ShapeOf(run.mesh);
            for (size_t i = 0; i < run.count; i++) parts.push_back({&shape, run.first + i, run.mirrored, isShadow}), faces += shape.faces.size();
        }
    };
    if (hasShadows && !keepsShadows) collect(batch.Shadows(), true);
    collect(batch.Solid(), false);
    size_t jobs = crew_.Hands() == 1 ? 1 : static_cast<size_t>(crew_.Hands()) * 3;
    std::vector<size_t> starts{0};
    size_t sum = 0;
    for (size_t i = 0; i < parts.size(); i++) {
        if (sum * jobs >= faces * starts.size()) starts.push_back(i);
        sum += parts[i].shape->faces.size();
    }
    starts.push_back(parts.size());
    jobs = starts.size() - 1;
    seen_.resize(jobs), shadows_.resize(jobs);
    Projection toScreen = Projection::Of(camera, view.nearDistance, width, height), toShadows = Projection::OfShadows(lightView, ShadowPoints);
    lap();
    crew_.Share(static_cast<int>(jobs), [&](int job) {
        seen_[job].Begin(width, height), shadows_[job].Begin(ShadowPoints, ShadowPoints);
        for (size_t i = starts[job]; i < starts[job + 1]; i++)
            (parts[i].isShadow ? shadows_ : seen_)[job].Add(*parts[i].shape, batch.Instances()[parts[i].instance], parts[i].mirrored,
                                                            parts[i].isShadow ? toShadows : toScreen, !parts[i].isShadow);
    });
    lap();
    constexpr int ShadowsAcross = ShadowPoints / Tile::Width, ShadowTiles = ShadowsAcross * ShadowPoints / Tile::Height;
    auto listsOf = [](const std::vector<Faces>& all, int tile) {
        std::vector<FaceList> lists;
        for (auto& one : all) if (FaceList list = one.In(tile); list.count) lists.push_back(list);
        return lists;
    };
    if (hasShadows && !keepsShadows)
        crew_.Share(ShadowTiles, [&](int tile) {
            auto lists = listsOf(shadows_, tile);
            points_.drawShadows(scene.shadows, tile % ShadowsAcross * Tile::Width, tile / ShadowsAcross * Tile::Height, lists.data(), lists.size());
        });
    lap();
    crew_.Share(across_ * along_, [&](int tile) {
        auto lists = listsOf(seen_, tile);
        points_.drawFaces(tiles_[tile], tile % across_ * Tile::Width, tile / across_ * Tile::Height, 1 / light.far, lists.data(), lists.size());
    });
    lap();
    crew_.Share(nooks.height, [&](int row) { points_.findDistances(scene, row); });
    crew_.Share(nooks.height, [&](int row) { points_.findNooks(scene, row); });
    crew_.Share(nooks.height, [&](int row) { points_.smoothNooks(scene, row); });
    lap();
    crew_.Share(across_ * along_, [&](int tile) { points_.light(scene, tile % across_, tile / across_); });
    lap();
    if (++frames % 50 == 0) {
        fprintf(stderr, "painter:");
        for (double& s : sums) fprintf(stderr, " %.2f", s / 50), s = 0;
        size_t a = 0, b = 0; for (auto& f : seen_) a += f.Count(); for (auto& f : shadows_) b += f.Count();
        fprintf(stderr, " faces %zu: %zu seen %zu shadows\n", faces, a, b);
    }
}
