/*
 * Draws a picture of the world in passes that build on each other. `Draw` fits the targets to the
 * window, then `Begin` uploads the instances and sets the programs' values, on which `DrawRun`
 * depends. The shadow map comes first because the lit programs read it; then come solid things,
 * the darkening of nooks, the sky, particles, transparent things and at last those that fade. The
 * passes share OpenGL's state, such as blending, culling, depth writing and the texture on unit 0,
 * so a pass must leave behind what the next one relies on.
 */
#include "engine/display/card_world.h"

#include "engine/display/card_mesh.h"
#include "engine/display/shaders.h"

namespace {

// The programs' inputs, by number. The fields of instances follow those of corners.
constexpr std::initializer_list<const char*> WorldInputs = {"corner", "normal", "color",     "place", "row0",  "row1",
                                                            "row2",   "tint",   "imageRect", "light", "atHand"};
// `FillParticles` passes places in this list to `INPUT`, so both must change together: "lit", for
// example, is 3.
constexpr std::initializer_list<const char*> ParticleInputs = {"corner", "place", "color", "lit", "middle"};

gl::Program WorldProgram(const std::string& with, const std::string& fragment) {
    return {with + shaders::FaceLight + shaders::WorldVertex,
            with + shaders::Air + shaders::Fading + shaders::FlameLight + shaders::Shadows + shaders::PointLight +
                fragment,
            WorldInputs};
}
gl::Program ScreenProgram(const std::string& fragment) { return {shaders::ScreenVertex, fragment, {}}; }

// Leaves the program in use, so that a caller can go on to set its own values. `DrawSky` and
// `DrawParticles` rely on this.
void SetLight(const gl::Program& program, const Sight& sight) {
    const WorldLight& l = sight.light;
    program.Use();
    program.Set("eye", l.eye);
    program.Set("far", l.far);
    program.Set("fogColor", l.fogColor);
    program.Set("fogDeep", l.fogDeep);
    program.Set("fogTop", l.fogTop);
    program.Set("fogEdge", l.fogEdge);
    program.Set("fogDepth", l.fogDepth);
    program.Set("fogStrength", l.fogStrength);
    program.Set("waterColor", l.waterColor);
    program.Set("murk", l.murk);
    program.Set("waterLevel", l.waterLevel);
    program.Set("waterSeconds", l.waterSeconds);
    program.Set("shoreLeast", l.shoreLeast);
    program.Set("shoreMost", l.shoreMost);

    program.Set("zenith", l.zenith);
    program.Set("horizon", l.horizon);
    program.Set("below", l.below);
    program.Set("sunColor", l.sunColor);
    program.Set("toSun", l.toSun);
    program.Set("sunGlow", l.sunGlow);

    program.Set("toLight", l.toLight);
    program.Set("sun", l.sun);
    program.Set("skyLight", l.skyLight);
    program.Set("equatorLight", l.equatorLight);
    program.Set("groundLight", l.groundLight);
    program.Set("lightView", sight.lightView);
    program.Set("shadowStrength", l.shadowStrength);
    // The width in the world of one point of a shadow map that reaches `ShadowReach` to both
    // sides. The next value is the same step as a part of the texture.
    program.Set("shadowGrain", 2 * ShadowReach / CardWorld::ShadowPoints);
    program.Set("shadowPixel", 1.f / CardWorld::ShadowPoints);
    program.Set("lampLight", l.lampLight);
    program.Set("lampPlace", l.lampPlace);
    program.Set("roomAcross", l.roomAcross);
    program.Set("roomAlong", l.roomAlong);
    program.Set("roomFloor", l.roomFloor);
    program.Set("lanterns", std::bit_cast<Matrix44>(l.lanterns));
    program.Set("torch", std::bit_cast<Color>(l.torch));
    program.Set("torchWay", l.torchWay);
}

} // namespace

struct CardWorld::State {
    explicit State(GLuint atlas) : atlas(atlas) {}

    const GLuint atlas;
    /// One for each type of face: with an image or without, fading or not.
    gl::Program plain = WorldProgram("", shaders::WorldFragment),
                image = WorldProgram("#define IMAGES\n", shaders::WorldFragment),
                fading = WorldProgram("#define FADES\n", shaders::WorldFragment),
                fadingImage = WorldProgram("#define IMAGES\n#define FADES\n", shaders::WorldFragment),
                fadingDepth = WorldProgram("#define FADES\n#define ONLY_DEPTH\n", shaders::WorldFragment);
    // Has the inputs of the world's programs, because `DrawRun` sets up the same ones for both.
    gl::Program shadow{shaders::ShadowVertex, shaders::ShadowFragment, WorldInputs};
    gl::Program sky{
        std::string(shaders::Air) + shaders::SkyVertex, std::string(shaders::Air) + shaders::SkyFragment, {}};
    gl::Program particle{std::string(shaders::Air) + shaders::FaceLight + shaders::FlameLight + shaders::Shadows +
                             shaders::ParticleVertex,
                         shaders::ParticleFragment, ParticleInputs};
    gl::Program distance = ScreenProgram(std::string(shaders::Coarse) + shaders::DistanceFragment);
    gl::Program nook = ScreenProgram(std::string(shaders::Coarse) + shaders::NookFragment);
    gl::Program smoothNook = ScreenProgram(shaders::SmoothNookFragment);
    gl::Program copy = ScreenProgram(shaders::CopyFragment);

    // Filled by `DrawRun` when a mesh is first drawn. `Draw` removes an entry once nothing else
    // holds its mesh.
    std::unordered_map<const Mesh*, std::unique_ptr<CardMesh>> meshes;
    Buffers instances, particles, screen;
    std::unique_ptr<Target> smooth;    // the world is drawn here first if its edges are smooth
    std::unique_ptr<Target> depths;    // a separate copy that can be read
    std::unique_ptr<Target> distances; // how far away some of the points are
    // Half as wide and high as the world. The first takes the raw darkness, the second the
    // smoothed one.
    std::unique_ptr<Target> nooks[2];
    int width = 0, height = 0, samples = 0; // of the last call of `Resize`
    Target shadows{ShadowPoints, ShadowPoints, Target::Shadows};

    void Resize(const Target& to, int wantedSamples);
    void Begin(const Sight& sight);
    void DrawShadows(const Sight& sight);
    void DrawRun(const WorldBatch::Run& run);
    void DrawRuns(const std::vector<WorldBatch::Run>& runs);
    void ShowFading(Vector2 drawn) const;
    void DrawSolid(const Sight& sight);
    /// Draws transparent parts over everything behind them. Writes their depth first, so that each thing shows only its
    /// nearest face, whatever the order.
    void DrawFading(const Sight& sight, Vector2 drawn);
    void DrawSky(const Sight& sight) const;
    void FillParticles(const std::vector<Sight::ParticleCorner>& corners) const;
    void DrawParticles(const Sight& sight, size_t firstCorner, size_t endCorner) const;
    void DarkenNooks(const Sight& sight, const Target& world) const;

    const gl::Program& For(const WorldBatch::Run& run) const {
        return run.fades ? run.hasImage ? fadingImage : fading : run.hasImage ? image : plain;
    }
};

CardWorld::CardWorld(GLuint atlas) : state_(std::make_unique<State>(atlas)) {}
CardWorld::~CardWorld() = default;

void CardWorld::Draw(const Sight& sight, const Target& to, int samples) {
    State& s = *state_;
    s.Resize(to, samples);
    s.Begin(sight);
    s.DrawShadows(sight);
    const Target& world = s.smooth ? *s.smooth : to;
    world.Use();
    gl::Clear(GL_DEPTH_BUFFER_BIT);
    s.DrawSolid(sight);
    // Comes before the sky and the particles, because it multiplies the colours that are already
    // there and must darken only solid things.
    s.DarkenNooks(sight, world);
    s.DrawSky(sight);

    Switch(GL_BLEND, true);
    // Expects colours already multiplied by their own solidity: 0.2 with solidity 0.5 over 0.6
    // gives 0.2 + 0.6 * 0.5 = 0.5.
    gl::BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    s.FillParticles(sight.particles);
    s.DrawParticles(sight, 0, sight.plants); // before transparent things, which may be in front of them or behind
    gl::DepthMask(GL_FALSE);
    // `DrawSolid` has left a range of almost solid things only, but transparent runs need
    // everything from `Gone` up.
    s.ShowFading({Clearing::Gone, 1});
    s.DrawRuns(sight.batch.Transparent());
    s.DrawParticles(sight, sight.plants, sight.particles.size());
    gl::DepthMask(GL_TRUE);
    // Two rounds, from 0.3 to 0.99 and then from 0.03 to 0.3. A character at 0.6 is drawn in the
    // first, so a wall at 0.1 in front of it blends over it in the second, instead of hiding it by
    // its depth.
    if (sight.batch.Fades())
        for (Vector2 drawn : {Vector2{Clearing::Faint, Clearing::Whole}, {Clearing::Gone, Clearing::Faint}})
            s.DrawFading(sight, drawn);
    if (s.smooth) Copy(*s.smooth, to);
    // Removes meshes that have been replaced, and are held only here.
    std::erase_if(s.meshes, [](auto& known) { return known.second->mesh.use_count() == 1; });
}

// Clears the depth but not the colours, so what is drawn here covers the content of `to`, whatever
// its distance. Meshes that it adds stay at least until the next `Draw` checks them.
void CardWorld::DrawBefore(const Sight& sight, const Target& to) {
    State& s = *state_;
    s.Begin(sight);
    to.Use();
    gl::Clear(GL_DEPTH_BUFFER_BIT);
    s.DrawSolid(sight);
}

void CardWorld::State::Resize(const Target& to, int wantedSamples) {
    if (width == to.width && height == to.height && samples == wantedSamples) return;
    width = to.width;
    height = to.height;
    // Keeps the wanted number even if fewer samples are used below. Otherwise, a card that cannot
    // do 8 would get new targets for each picture.
    samples = wantedSamples;
    smooth.reset();
    // Halves the number until a target can be made: 8, 4, 2, 1. With 0, or if all of them fail,
    // `smooth` stays null and the world is drawn straight to its target.
    for (int count = samples; count && !smooth; count /= 2) {
        try {
            smooth = std::make_unique<Target>(width, height, Target::ColorsAndDepth, count);
        } catch (const std::runtime_error&) { // tries again with fewer samples
        }
    }
    for (auto& one : nooks)
        one = std::make_unique<Target>(std::max(width / 2, 1), std::max(height / 2, 1), Target::Colors);
    distances = std::make_unique<Target>(nooks[0]->width, nooks[0]->height, Target::Distances);
    depths.reset();
    if (smooth) depths = std::make_unique<Target>(width, height, Target::Depths);
}

void CardWorld::State::Begin(const Sight& sight) {
    auto& all = sight.batch.Instances();
    gl::BindBuffer(GL_ARRAY_BUFFER, instances.corners);
    gl::BufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(all.size() * sizeof(WorldBatch::Instance)), all.data(),
                   GL_STREAM_DRAW);
    Switch(GL_DEPTH_TEST, true);
    Switch(GL_CULL_FACE, true);
    gl::FrontFace(GL_CW);
    Switch(GL_BLEND, false);
    Switch(GL_SCISSOR_TEST, false);
    gl::DepthMask(GL_TRUE);
    // Equal depth must pass: `DrawFading` draws the same faces twice, first for depth and then for
    // colour, and the second time they are exactly as far away.
    gl::DepthFunc(GL_LEQUAL);

    for (const gl::Program* program : {&plain, &image, &fading, &fadingImage, &fadingDepth}) {
        SetLight(*program, sight);
        program->Set("camera", sight.camera);
        program->Set("nothing", Atlas::Nothing());
        program->Set("atlas", 0);
        program->Set("shadows", 1);
    }
    gl::ActiveTexture(GL_TEXTURE1);
    gl::BindTexture(GL_TEXTURE_2D, shadows.depthTexture);
    gl::ActiveTexture(GL_TEXTURE0);
    gl::BindTexture(GL_TEXTURE_2D, atlas);
}

// Draws all instances of one run at once with the program in use, which the caller must choose. So
// shadows, depth and colour can share this method.
void CardWorld::State::DrawRun(const WorldBatch::Run& run) {
    using Instance = WorldBatch::Instance;
    auto& mesh = meshes[run.mesh.get()];
    if (!mesh) mesh = std::make_unique<CardMesh>(run.mesh);
    gl::BindVertexArray(mesh->buffers.layout);
    gl::BindBuffer(GL_ARRAY_BUFFER, instances.corners);
    // The call that draws instances cannot start at a later one, so the inputs are set to begin
    // there: a `first` of 10 skips the bytes of 10 instances.
    size_t start = run.first * sizeof(Instance);
    auto input = [&](GLuint number, int size, size_t offset) {
        Input(number, size, static_cast<float*>(nullptr), sizeof(Instance), start + offset, true);
    };
    // The matrix takes inputs 4 to 6, which start 0, 16 and 32 bytes into it. The numbers here
    // must match `WorldInputs`.
    for (GLuint row = 0; row < 3; row++) input(4 + row, 4, offsetof(Instance, matrix) + row * 4 * sizeof(float));
    input(7, 4, offsetof(Instance, color));
    input(8, 4, offsetof(Instance, image));
    input(9, 4, offsetof(Instance, glow));
    input(10, 1, offsetof(Instance, isAtHand));
    // A mirrored matrix turns the order of corners around. Without the switch, culling would
    // remove the faces towards the eye and keep those behind.
    gl::FrontFace(run.mirrored ? GL_CCW : GL_CW);
    gl::DrawElementsInstanced(GL_TRIANGLES, mesh->count, GL_UNSIGNED_INT, nullptr, static_cast<GLsizei>(run.count));
    gl::FrontFace(GL_CW);
}

void CardWorld::State::DrawRuns(const std::vector<WorldBatch::Run>& runs) {
    for (auto& run : runs) {
        For(run).Use();
        DrawRun(run);
    }
}

void CardWorld::State::DrawShadows(const Sight& sight) {
    shadows.Use();
    // Cleared even without shadows, because the world's programs still have the map and could find
    // shadows of an earlier picture.
    gl::Clear(GL_DEPTH_BUFFER_BIT);
    if (!sight.light.HasShadows()) return;
    Switch(GL_POLYGON_OFFSET_FILL, true);
    // Moves the stored depth a little away from the light, so that lit faces do not shade
    // themselves.
    gl::PolygonOffset(2, 4);
    shadow.Use();
    shadow.Set("lightView", sight.lightView);
    for (auto& run : sight.batch.Shadows()) DrawRun(run);
    Switch(GL_POLYGON_OFFSET_FILL, false);
}

// Sets the range of solidity that the fading programs draw, until the next call. Leaves
// `fadingDepth` in use, so callers must choose their program afterwards.
void CardWorld::State::ShowFading(Vector2 drawn) const {
    for (const gl::Program* program : {&fading, &fadingImage, &fadingDepth}) {
        program->Use();
        program->Set("drawn", drawn);
    }
}

void CardWorld::State::DrawSolid(const Sight& sight) {
    // Of the things that can fade, only those from 0.99 up are solid enough here; `DrawFading`
    // draws the others later.
    ShowFading({Clearing::Whole, 1});
    DrawRuns(sight.batch.Solid());
}

void CardWorld::State::DrawFading(const Sight& sight, Vector2 drawn) {
    ShowFading(drawn);
    Switch(GL_CULL_FACE, true);
    Switch(GL_BLEND, false);
    gl::ColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    fadingDepth.Use();
    for (auto& run : sight.batch.Solid())
        if (run.fades) DrawRun(run);
    gl::ColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    // The nearest depth is now known, so in this second round only the nearest faces pass and
    // blend.
    gl::DepthMask(GL_FALSE);
    Switch(GL_BLEND, true);
    for (auto& run : sight.batch.Solid())
        if (run.fades) {
            For(run).Use();
            DrawRun(run);
        }
    gl::DepthMask(GL_TRUE);
}

void CardWorld::State::DrawSky(const Sight& sight) const {
    SetLight(sky, sight);
    sky.Set("forward", sight.forward);
    sky.Set("side", sight.side);
    sky.Set("top", sight.top);
    gl::BindVertexArray(screen.layout);
    gl::DrawArrays(GL_TRIANGLES, 0, shaders::SkyCorners);
}

// Must run before `DrawParticles`, which draws parts of what is stored here. A particle is four
// corners in a row, so their number must be a multiple of 4. The second particle gets the
// triangles 4, 5, 6 and 4, 6, 7.
void CardWorld::State::FillParticles(const std::vector<Sight::ParticleCorner>& corners) const {
    using Corner = Sight::ParticleCorner;
    std::vector<uint32_t> indices;
    for (uint32_t corner = 0; corner < corners.size(); corner += 4)
        for (uint32_t one : {0, 1, 2, 0, 2, 3}) indices.push_back(corner + one);
    particles.Fill(corners, indices, GL_STREAM_DRAW);
    INPUT(0, 3, float, Corner, place);
    INPUT(1, 2, float, Corner, image);
    INPUT(2, 4, uint8_t, Corner, color);
    INPUT(3, 1, float, Corner, lit);
    INPUT(4, 3, float, Corner, middle);
}

void CardWorld::State::DrawParticles(const Sight& sight, size_t firstCorner, size_t endCorner) const {
    if (firstCorner == endCorner) return;
    Switch(GL_CULL_FACE, false);
    SetLight(particle, sight);
    particle.Set("camera", sight.camera);
    particle.Set("atlas", 0);
    particle.Set("shadows", 1);
    particles.Use();
    // Four corners became six indices, so corners 8 to 20 are indices 12 to 30.
    size_t first = firstCorner / 4 * 6, end = endCorner / 4 * 6; // indices
    gl::DrawElements(GL_TRIANGLES, static_cast<GLsizei>(end - first), GL_UNSIGNED_INT,
                     reinterpret_cast<void*>(first * sizeof(uint32_t)));
    Switch(GL_CULL_FACE, true);
}

void CardWorld::State::DarkenNooks(const Sight& sight, const Target& world) const {
    if (sight.light.shadowStrength == 0) return; // light from everywhere has no shadows
    if (depths) Copy(world, *depths, GL_DEPTH_BUFFER_BIT);
    auto& [one, other] = nooks;
    Switch(GL_DEPTH_TEST, false);
    auto sizeOf = [](const Target& target) {
        return Vector2{static_cast<float>(target.width), static_cast<float>(target.height)};
    };
    auto pixelOf = [](const Target& target) {
        return Vector2{1 / static_cast<float>(target.width), 1 / static_cast<float>(target.height)};
    };
    for (const gl::Program* program : {&distance, &nook}) {
        program->Use();
        program->Set("depths", 0);
        program->Set("size", sizeOf(world));
        program->Set("pixel", pixelOf(world));
        program->Set("stride", sizeOf(world) * pixelOf(*one));
        program->Set("planes", Vector2{sight.view.nearDistance, sight.view.farDistance});
    }
    GLuint depth = depths ? depths->depthTexture : world.depthTexture;
    distance.Use();
    CoverScreen(screen, *distances, depth);
    nook.Use();
    nook.Set("distances", 5);
    nook.Set("few", sizeOf(*one));
    nook.Set("reach", Vector2{sight.wide, sight.high});
    gl::ActiveTexture(GL_TEXTURE5);
    gl::BindTexture(GL_TEXTURE_2D, distances->color);
    gl::ActiveTexture(GL_TEXTURE0);
    CoverScreen(screen, *one, depth);
    smoothNook.Use();
    smoothNook.Set("source", 0);
    smoothNook.Set("pixel", pixelOf(*one));
    CoverScreen(screen, *other, one->color);

    Switch(GL_BLEND, true);
    // Multiplies what is there by the new colour: 0.8 under a value of 0.5 becomes 0.4.
    gl::BlendFunc(GL_ZERO, GL_SRC_COLOR);
    copy.Use();
    copy.Set("source", 0);
    copy.Set("strength", 1.f);
    CoverScreen(screen, world, other->color);
    Switch(GL_BLEND, false);
    Switch(GL_DEPTH_TEST, true);
    // The steps above have put their own textures on unit 0, but the world's programs expect the
    // atlas there.
    gl::BindTexture(GL_TEXTURE_2D, atlas);
}
