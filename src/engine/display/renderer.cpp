#include "engine/display/renderer.h"

#include "engine/data/text.h"
#include "engine/display/canvas_batch.h"
#include "engine/display/gl.h"
#include "engine/display/heaven.h"
#include "engine/display/painter/painter.h"
#include "engine/display/screen_parts.h"
#include "engine/display/shaders.h"
#include "engine/display/world_batch.h"

namespace {

// Inputs of the programs, by number. The world's instances follow its corners.
constexpr std::initializer_list<const char*> WorldInputs = {"corner", "normal", "color",     "place", "row0", "row1",
                                                            "row2",   "tint",   "imageRect", "light", "whose"};
constexpr std::initializer_list<const char*> ParticleInputs = {"corner", "place", "color"};
constexpr std::initializer_list<const char*> CanvasInputs = {"position", "image", "color", "place", "extent", "edge"};

template <class T>
void Input(GLuint number, int size, T*, size_t stride, size_t offset, bool perInstance = false) {
    constexpr GLenum type = std::is_same_v<T, float>     ? GL_FLOAT
                            : std::is_same_v<T, int8_t>  ? GL_BYTE
                            : std::is_same_v<T, uint8_t> ? GL_UNSIGNED_BYTE
                                                         : GL_UNSIGNED_SHORT;
    gl::EnableVertexAttribArray(number);
    gl::VertexAttribPointer(number, size, type, type != GL_FLOAT, static_cast<GLsizei>(stride),
                            reinterpret_cast<void*>(offset));
    gl::VertexAttribDivisor(number, perInstance ? 1 : 0);
}
#define INPUT(number, size, kind, Type, member, ...)                                                                   \
    Input(number, size, static_cast<kind*>(nullptr), sizeof(Type), offsetof(Type, member) __VA_OPT__(, ) __VA_ARGS__)

/// A list of corners with its layout, and the numbers of those that make triangles.
struct Buffers {
    GLuint layout = 0, corners = 0, indices = 0;

    Buffers() { gl::GenVertexArrays(1, &layout), gl::GenBuffers(1, &corners), gl::GenBuffers(1, &indices); }
    Buffers(const Buffers&) = delete;
    ~Buffers() { gl::DeleteVertexArrays(1, &layout), gl::DeleteBuffers(1, &corners), gl::DeleteBuffers(1, &indices); }

    void Use() const {
        gl::BindVertexArray(layout);
        gl::BindBuffer(GL_ARRAY_BUFFER, corners);
        gl::BindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    }
    template <class T>
    void Fill(const std::vector<T>& newCorners, const std::vector<uint32_t>& newIndices, GLenum use) const {
        Use();
        gl::BufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(newCorners.size() * sizeof(T)), newCorners.data(), use);
        gl::BufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(newIndices.size() * sizeof(uint32_t)),
                       newIndices.data(), use);
    }
};

/// A mesh as the card wants it. A face takes its normal and colour from its last corner alone, so faces share the
/// others.
struct CardMesh {
    struct Corner {
        Vector3 place;
        std::array<int8_t, 4> normal;
        std::array<uint8_t, 4> color;
        std::array<uint16_t, 2> image;
        bool operator==(const Corner&) const = default;
    };
    std::shared_ptr<const Mesh> mesh; // held, so that no other takes its address
    Buffers buffers;
    GLsizei count = 0;

    explicit CardMesh(std::shared_ptr<const Mesh> source) : mesh(std::move(source)) {
        std::vector<Corner> corners;
        std::vector<uint32_t> indices;
        std::vector<bool> taken; // by a face that it speaks for
        std::map<std::array<float, 3>, std::vector<uint32_t>> places, imagePlaces;

        auto add = [&](const Corner& corner) {
            corners.push_back(corner);
            taken.push_back(false);
            return static_cast<uint32_t>(corners.size() - 1);
        };
        for (auto& face : mesh->faces) {
            Vector3 n = (face.corners[1] - face.corners[0]).Cross(face.corners[2] - face.corners[0]).Normalized() * 127;
            auto byte = [](float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); };
            Corner look{{},
                        {static_cast<int8_t>(n.x), static_cast<int8_t>(n.y), static_cast<int8_t>(n.z),
                         static_cast<int8_t>(face.image ? 127 : 0)},
                        {byte(face.color.r), byte(face.color.g), byte(face.color.b), byte(face.glow)},
                        {}};
            if (face.image) {
                for (int i = 0; i < 3; i++) {
                    look.place = face.corners[i];
                    Vector2 at = (*face.image)[i];
                    look.image = {static_cast<uint16_t>(at.x * 65535), static_cast<uint16_t>(at.y * 65535)};
                    auto& here = imagePlaces[{look.place.x, look.place.y, look.place.z}];
                    auto same =
                        std::find_if(here.begin(), here.end(), [&](uint32_t known) { return corners[known] == look; });
                    if (same == here.end()) same = here.insert(here.end(), add(look));
                    indices.push_back(*same);
                }
                continue;
            }
            std::array<uint32_t, 3> numbers;
            int last = -1;
            for (int i = 0; i < 3; i++) {
                const Vector3& p = face.corners[i];
                auto& here = places[{p.x, p.y, p.z}];
                if (here.empty()) here.push_back(add({p, {}, {}, {}}));
                numbers[i] = here.front();
                for (uint32_t known : here)
                    if (last < 0 &&
                        (!taken[known] || (corners[known].normal == look.normal && corners[known].color == look.color)))
                        last = i, numbers[i] = known;
            }
            look.place = face.corners[last < 0 ? 2 : last];
            if (last < 0) {
                last = 2;
                numbers[2] = add(look);
                places[{look.place.x, look.place.y, look.place.z}].push_back(numbers[2]);
            }
            corners[numbers[last]] = look;
            taken[numbers[last]] = true;
            for (int i = 1; i <= 3; i++) indices.push_back(numbers[(last + i) % 3]);
        }
        buffers.Fill(corners, indices, GL_STATIC_DRAW);
        INPUT(0, 3, float, Corner, place);
        INPUT(1, 4, int8_t, Corner, normal);
        INPUT(2, 4, uint8_t, Corner, color);
        INPUT(3, 2, uint16_t, Corner, image);
        count = static_cast<GLsizei>(indices.size());
    }
};

GLuint NewTexture(GLint kind, int width, int height, GLenum format, GLenum type, GLint filter) {
    GLuint texture;
    gl::GenTextures(1, &texture);
    gl::BindTexture(GL_TEXTURE_2D, texture);
    gl::TexImage2D(GL_TEXTURE_2D, 0, kind, width, height, 0, format, type, nullptr);
    for (GLenum what : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) gl::TexParameteri(GL_TEXTURE_2D, what, filter);
    for (GLenum what : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) gl::TexParameteri(GL_TEXTURE_2D, what, GL_CLAMP_TO_EDGE);
    return texture;
}

GLuint NewDepth(int width, int height, GLint filter) {
    return NewTexture(GL_DEPTH_COMPONENT24, width, height, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, filter);
}

/// Something to draw into: colours, a depth, or both.
struct Target {
    int width, height;
    GLuint buffer = 0, color = 0, depth = 0, colorBuffer = 0, depthTexture = 0;

    enum Parts { Colors, ColorsAndDepth, Shadows, Depths, Surfaces, Distances };
    Target(int w, int h, Parts parts, int samples = 0) : width(w), height(h) {
        gl::GenFramebuffers(1, &buffer);
        gl::BindFramebuffer(GL_FRAMEBUFFER, buffer);
        if (parts == Shadows) {
            depthTexture = NewDepth(w, h, GL_LINEAR);
            gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
            gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
        } else if (parts == Depths) {
            depthTexture = NewDepth(w, h, GL_NEAREST);
        } else if (parts == Surfaces) {
            color = NewTexture(GL_RG32UI, w, h, GL_RG_INTEGER, GL_UNSIGNED_INT, GL_NEAREST);
            gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
        } else if (parts == Distances) {
            color = NewTexture(GL_R32UI, w, h, GL_RED_INTEGER, GL_UNSIGNED_INT, GL_NEAREST);
            gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
        } else if (samples) {
            NewBuffer(colorBuffer, GL_RGBA8, samples, GL_COLOR_ATTACHMENT0);
        } else {
            color = NewTexture(GL_RGBA8, w, h, GL_RGBA, GL_UNSIGNED_BYTE, GL_LINEAR);
            gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
        }
        if (parts == ColorsAndDepth) {
            if (samples) NewBuffer(depth, GL_DEPTH_COMPONENT24, samples, GL_DEPTH_ATTACHMENT);
            else depthTexture = NewDepth(w, h, GL_NEAREST);
        }
        if (depthTexture) gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depthTexture, 0);
        if (parts == Shadows || parts == Depths) {
            GLenum none = GL_NONE;
            gl::DrawBuffers(1, &none);
        }
        if (gl::CheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
            throw std::runtime_error("OpenGL refuses the framebuffer");
    }
    Target(const Target&) = delete;
    ~Target() {
        gl::DeleteFramebuffers(1, &buffer);
        gl::DeleteTextures(1, &color), gl::DeleteTextures(1, &depthTexture);
        gl::DeleteRenderbuffers(1, &depth), gl::DeleteRenderbuffers(1, &colorBuffer);
    }
    void NewBuffer(GLuint& number, GLenum kind, int samples, GLenum place) const {
        gl::GenRenderbuffers(1, &number);
        gl::BindRenderbuffer(GL_RENDERBUFFER, number);
        gl::RenderbufferStorageMultisample(GL_RENDERBUFFER, samples, kind, width, height);
        gl::FramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, number);
    }
    /// What is drawn here hides what is drawn there, too.
    void ShareDepth(const Target& with) const {
        gl::BindFramebuffer(GL_FRAMEBUFFER, buffer);
        gl::FramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, with.depthTexture, 0);
    }
    void Use() const {
        gl::BindFramebuffer(GL_FRAMEBUFFER, buffer);
        gl::Viewport(0, 0, width, height);
    }
};

void Copy(const Target& from, const Target& to, GLbitfield what = GL_COLOR_BUFFER_BIT) {
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, from.buffer);
    gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, to.buffer);
    GLenum filter = from.width == to.width || what == GL_DEPTH_BUFFER_BIT ? GL_NEAREST : GL_LINEAR;
    gl::BlitFramebuffer(0, 0, from.width, from.height, 0, 0, to.width, to.height, what, filter);
}

void Switch(GLenum what, bool on) { on ? gl::Enable(what) : gl::Disable(what); }

// How solid something is that is as good as gone, or as good as whole.
constexpr float Gone = 0.03f, Whole = 0.99f;

/// Without a card each number of a uniform costs a point as much as thirty sums; one that its face brings along costs
/// next to nothing. So the corners hand on all that `fragment` asks for. Dear only where there are many corners.
gl::Program BringingProgram(std::string vertex, std::string fragment, std::initializer_list<const char*> inputs) {
    auto each = [](const std::string& text, auto take) { // declaration: where it stands, its type and names
        for (size_t at = 0, end; (at = text.find("uniform ", at)) != text.npos; at = end) {
            end = text.find(';', at) + 1;
            std::istringstream words(text.substr(at + 8, end - at - 9));
            std::string type;
            words >> type;
            if (type == "highp" || type.find("sampler") != type.npos) continue;
            std::vector<std::string> names;
            for (std::string name; words >> name;) names.push_back(name.substr(0, name.find(',')));
            take(at, end, type, names);
        }
    };
    std::set<std::string> known;
    each(vertex, [&](size_t, size_t, auto&, auto& names) { known.insert(names.begin(), names.end()); });
    std::string taken, declared, handedOn;
    size_t done = 0;
    each(fragment, [&](size_t at, size_t end, auto& type, auto& names) {
        taken += fragment.substr(done, at - done);
        done = end;
        for (auto& name : names) {
            taken += Format("\nflat in {0} {1}Here;\n#define {1} {1}Here\n", type, name);
            if (!known.contains(name)) declared += Format("uniform {0} {1};\n", type, name);
            declared += Format("flat out {0} {1}Here;\n", type, name);
            handedOn += Format("    {0}Here = {0};\n", name);
        }
    });
    vertex.insert(vertex.rfind('}'), handedOn);
    return {vertex.insert(vertex.find("void main()"), declared), taken + fragment.substr(done), inputs};
}

gl::Program ScreenProgram(const std::string& fragment) { return BringingProgram(shaders::ScreenVertex, fragment, {}); }

/// As light, which adds up.
Vector3 Light(const Color& c, float strength = 1) { return Vector3{c.r * c.r, c.g * c.g, c.b * c.b} * strength; }
Color Light4(const Color& c) { return {c.r * c.r, c.g * c.g, c.b * c.b, c.a}; }

} // namespace

struct Renderer::State {
    State(const Art& art, bool smooth) : theArt(art), smooth(smooth), atlas(art.images), worldBatch(art.meshes) {}

    const Art& theArt; const bool smooth;
    const int shadowPixels = smooth ? 2048 : 1536;
    Atlas atlas;
    CanvasBatch canvasBatch;
    WorldBatch worldBatch;

    static gl::Program WorldProgram(std::string with, const std::string& fragment, bool brings) {
        // A few points may have all of it.
        with += "#define LAMP\n#define LANTERNS\n#define TORCH\n#define WATER\n#define UNDER_WATER\n";
        std::string vertex = with + shaders::FaceLight + shaders::Surface + shaders::WorldVertex,
                    point = with + shaders::Air + shaders::FaceLight + shaders::Surface + shaders::Fading +
                            shaders::PointLight + fragment;
        if (brings) return BringingProgram(vertex, point, WorldInputs);
        return {vertex, point, WorldInputs};
    }
    /// For each kind of thing in the world: with an image or without, fading or not.
    struct WorldPrograms {
        gl::Program plain, image, fading, fadingImage;
        /// Few things are seen through or fade.
        WorldPrograms(const std::string& with, const std::string& fragment, bool hasCard, bool isForFew)
            : plain(WorldProgram(with, fragment, !hasCard && isForFew)),
              image(WorldProgram(with + "#define IMAGES\n", fragment, !hasCard && isForFew)),
              fading(WorldProgram(with + "#define FADES\n", fragment, !hasCard)),
              fadingImage(WorldProgram(with + "#define IMAGES\n#define FADES\n", fragment, !hasCard)) {}
        const gl::Program& For(const WorldBatch::Run& run) const {
            return run.fades ? run.hasImage ? fadingImage : fading : run.hasImage ? image : plain;
        }
    };
    // Without a card the first are for what is seen through.
    WorldPrograms world{"", shaders::WorldFragment, smooth, true},
        surface{"#define SURFACES\n", shaders::SurfaceFragment, smooth, false};
    gl::Program fadingDepth = WorldProgram("#define FADES\n#define ONLY_DEPTH\n", shaders::WorldFragment, !smooth);
    std::map<std::string, std::unique_ptr<gl::Program>> lights; // for what a part of the screen needs
    int triedLights = 0;
    gl::Program shadow{shaders::ShadowVertex, shaders::ShadowFragment, WorldInputs};
    static gl::Program SkyProgram(const std::string& with) {
        return {with + shaders::Air + shaders::SkyVertex, with + shaders::Air + shaders::SkyFragment, {}};
    }
    gl::Program wetSky = SkyProgram("#define WATER\n#define UNDER_WATER\n"), drySky = SkyProgram("");
    gl::Program particle{std::string(shaders::Air) + shaders::ParticleVertex, shaders::ParticleFragment,
                         ParticleInputs};
    gl::Program distance = ScreenProgram(std::string(shaders::Coarse) + shaders::DistanceFragment);
    gl::Program nook = ScreenProgram(std::string(shaders::Coarse) + shaders::NookFragment);
    gl::Program smoothNook = ScreenProgram(shaders::SmoothNookFragment);
    gl::Program blur = ScreenProgram(shaders::BlurFragment);
    gl::Program copy = ScreenProgram(shaders::CopyFragment);
    gl::Program canvas{shaders::CanvasVertex, shaders::CanvasFragment, CanvasInputs};

    std::unordered_map<const Mesh*, std::unique_ptr<CardMesh>> meshes;
    Buffers instances, particles, canvasBuffers, screen;
    std::unique_ptr<Target> target, small[2], nooks[2];
    std::unique_ptr<Target> samples;   // where the world is drawn first, if edges are smooth or it is smaller
    std::unique_ptr<Target> depths;    // a copy of the world's, if its own can't be read
    std::unique_ptr<Target> distances; // of some of its points
    std::unique_ptr<Target> surfaces;  // of the world, if they are lit after they are drawn
    int sampleCount = 0;               // as wanted
    float scale = 1;
    Target shadowTarget{shadowPixels, shadowPixels, Target::Shadows};
    GLuint atlasTexture = NewTexture(GL_RGBA8, Atlas::Side, Atlas::Side, GL_RGBA, GL_UNSIGNED_BYTE, GL_LINEAR);

    ~State() { gl::DeleteTextures(1, &atlasTexture); }

    struct Particle {
        Vector3 corner;
        Vector2 image;
        std::array<uint8_t, 4> color;
    };
    std::vector<Particle> particleCorners;
    std::vector<uint32_t> particleIndices;
    size_t plants = 0; // of these indices, the first ones

    Painter painter; const Meshes* known; const Picture* now; const Clearing* clear;
    Water water;
    Vector3 toSun, toLight, sunLight;
    Matrix44 camera, light;
    Matrix44 shadowLight{}; // in which the present shadows were drawn
    bool keepsShadows = false;
    std::vector<ScreenPart> parts;

    const Target& World() const { return samples ? *samples : *target; }
    GLuint Depths() const { return depths ? depths->depthTexture : World().depthTexture; }
    void Resize(int width, int height, int wantedSamples, float wantedScale);
    void Prepare(const Picture& picture, const Clearing& clearing, float aspect);
    void PrepareParticles(const Picture& picture, float aspect);
    void SetAir(const gl::Program& program, const Picture& picture) const;
    void DrawRuns(const std::vector<WorldBatch::Run>& runs, const WorldPrograms& programs);
    void DrawRun(const WorldBatch::Run& run);
    void DrawParticles(const Picture& picture, size_t first, size_t end);
    void DrawWorld(const Picture& picture, float aspect);
    void DrawShadows(const Picture& picture);
    void DrawBefore(const Picture& picture, float aspect);
    void BeginWorld();
    void SetWorld(const Picture& picture);
    void DrawSolid(const WorldPrograms& programs);
    std::vector<const gl::Program*> FadingPrograms() const;
    void SetLight(const gl::Program& program, const Picture& picture) const;
    void LightSurfaces(const Picture& picture, float aspect);
    const gl::Program& LightProgram(const ScreenNeeds& needs);
    void DrawFading();
    void ShowFading(Vector2 drawn) const;
    void FindNooks(const Picture& picture, float aspect);
    void CoverScreen(const Target& to, GLuint from) const;
    static void SetRays(const gl::Program& program, const Picture::View& view, float aspect);
    void DarkenNooks();
    void DrawSky(const Picture& picture, float aspect);
    void Blur(float strength);
    void DrawCanvas();
    void UploadAtlas();
};

Renderer::Renderer(const Art& art, bool smooth) : state_(std::make_unique<State>(art, smooth)) {}
Renderer::~Renderer() = default;

void Renderer::Draw(const Picture& picture, const Picture* before, const Clearing& clearing, int width, int height,
                    float scale) {
    State& s = *state_;
    if (!s.smooth && picture.blur >= 1) scale = std::min(scale, 0.5f); // nobody sees the difference
    s.Resize(width, height, s.smooth ? picture.samples : 0, scale);
    s.keepsShadows = scale < 1 && !s.keepsShadows && s.shadowLight != Matrix44{};
    s.water = clearing.water;
    float aspect = static_cast<float>(width) / static_cast<float>(height);

    auto prepare = [&] {
        s.known = &s.theArt.meshes; s.now = &picture; s.clear = &clearing;
        if (picture.hasWorld && !std::getenv("PAINTER")) s.Prepare(picture, clearing, aspect);
        s.canvasBatch.Build(picture, {static_cast<float>(width), static_cast<float>(height)}, s.atlas);
    };
    prepare();
    if (s.atlas.Full()) { // keeps only what this picture needs
        s.atlas.Clear();
        prepare();
    }
    s.UploadAtlas();

    if (picture.hasWorld) {
        s.DrawWorld(picture, aspect);
        if (picture.blur > 0) s.Blur(std::min(picture.blur, 1.f));
        if (before) s.DrawBefore(*before, aspect);
    } else {
        s.target->Use();
        gl::ClearColor(picture.backdrop.r, picture.backdrop.g, picture.backdrop.b, 1);
        gl::Clear(GL_COLOR_BUFFER_BIT);
    }
    s.DrawCanvas();

    // Meshes that nobody else holds any more were replaced.
    std::erase_if(s.meshes, [](auto& known) { return known.second->mesh.use_count() == 1; });
}

void Renderer::State::Resize(int width, int height, int wantedSamples, float wantedScale) {
    if (target && target->width == width && target->height == height && sampleCount == wantedSamples &&
        scale == wantedScale)
        return;
    sampleCount = wantedSamples;
    scale = wantedScale;
    target = std::make_unique<Target>(width, height, Target::ColorsAndDepth);
    samples.reset();
    for (int count = wantedSamples; count && !samples; count /= 2) {
        try {
            samples = std::make_unique<Target>(width, height, Target::ColorsAndDepth, count);
        } catch (const std::runtime_error&) { // more than the card can do
        }
    }
    if (scale < 1) {
        auto part = [this](int side) { return std::max(RoundToInt(static_cast<float>(side) * scale), 1); };
        samples = std::make_unique<Target>(part(width), part(height), Target::ColorsAndDepth);
    }
    for (auto& one : small)
        one = std::make_unique<Target>(std::max(width / 4, 1), std::max(height / 4, 1), Target::Colors);
    const Target& world = World();
    int part = smooth ? 2 : std::max(world.width / 240, 2); // without a card each point of them is dear
    for (auto& one : nooks)
        one =
            std::make_unique<Target>(std::max(world.width / part, 1), std::max(world.height / part, 1), Target::Colors);
    distances = std::make_unique<Target>(nooks[0]->width, nooks[0]->height, Target::Distances);
    depths.reset();
    if (!world.depthTexture) depths = std::make_unique<Target>(world.width, world.height, Target::Depths);
    if (smooth) return; // a card has the time, and an edge has several surfaces
    surfaces = std::make_unique<Target>(world.width, world.height, Target::Surfaces);
    surfaces->ShareDepth(world);
}

void Renderer::State::UploadAtlas() {
    auto [first, end] = atlas.TakeChanges();
    gl::ActiveTexture(GL_TEXTURE0);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
    if (first < end)
        gl::TexSubImage2D(GL_TEXTURE_2D, 0, 0, first, Atlas::Side, end - first, GL_RGBA, GL_UNSIGNED_BYTE,
                          &atlas.Content().data[static_cast<size_t>(first) * Atlas::Side]);
}

void Renderer::State::Prepare(const Picture& picture, const Clearing& clearing, float aspect) {
    toSun = -picture.sun.direction.Normalized();
    bool isMoon = toSun.y < 0;
    toLight = {toSun.x, std::abs(toSun.y), toSun.z};
    // Just at the horizon it lights nothing, so that the change from sun to moon is never seen.
    float rise = Clamp01(toLight.y / 0.12f);
    static constexpr Color moon{0.55f, 0.66f, 0.85f};
    sunLight = Light(isMoon ? moon : picture.sun.color, picture.sun.strength * rise * (isMoon ? 1.1f : 1.f));

    camera = ViewProjection(picture.view, aspect);
    light = keepsShadows ? shadowLight : ShadowProjection(picture.view, toLight, shadowPixels);
    worldBatch.Build(picture, clearing, camera, light, atlas, !keepsShadows);
    if (worldBatch.Fades())
        for (const gl::Program* program : FadingPrograms()) {
            program->Use();
            program->Set("toAttacker", clearing.attacker - picture.view.position);
            program->Set("clearing", clearing.radius);
        }
    PrepareParticles(picture, aspect);
}

void Renderer::State::PrepareParticles(const Picture& picture, float aspect) {
    particleCorners.clear();
    particleIndices.clear();
    const Picture::View& view = picture.view;
    Vector3 forward = view.rotation * Vector3::Forward(), right = view.rotation * Vector3::Right(),
            up = view.rotation * Vector3::Up();
    Vector3 ground = Light(picture.ambient.sky) + sunLight * toLight.y;
    std::string known; // by its name: thousands of tufts stand one after another
    Rect image;
    auto add = [&](const Picture::Particle& one) {
        if (one.image != known) image = atlas.Image(known = one.image, 64).Part();
        auto byte = [](float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); };
        Color c = one.color;
        if (one.lit) c = {c.r * std::sqrt(ground.x), c.g * std::sqrt(ground.y), c.b * std::sqrt(ground.z), c.a};
        // A raindrop right before the lens would be a pillar of light.
        if (one.upright && !one.lit) c.a *= Clamp01((Distance(one.position, view.position) / one.size - 3) / 4);
        std::array<uint8_t, 4> color{byte(c.r * c.a), byte(c.g * c.a), byte(c.b * c.a),
                                     one.shining ? uint8_t{0} : byte(c.a)};
        // A particle comes a little nearer, smaller to look the same, so that the ground doesn't cut it in half; not so
        // much that it would come through a wall.
        constexpr float MostNearer = 0.3f; // metres
        float distance = Distance(one.position, view.position),
              nearer = std::max(1 - std::min(one.size * 0.5f, MostNearer) / distance, 0.3f);
        Vector3 middle = view.position + (one.position - view.position) * nearer;
        float half = one.size / 2 * nearer, sine = std::sin(one.turn * Deg2Rad) * half,
              cosine = std::cos(one.turn * Deg2Rad) * half;
        Vector3 top = one.upright ? Vector3::Up() : up;
        Vector3 x = right * cosine + top * sine, y = top * cosine - right * sine;
        auto first = static_cast<uint32_t>(particleCorners.size());
        particleCorners.push_back({middle - x - y, {image.x, image.y}, color});
        particleCorners.push_back({middle - x + y, {image.x, image.y + image.height}, color});
        particleCorners.push_back({middle + x + y, {image.x + image.width, image.y + image.height}, color});
        particleCorners.push_back({middle + x - y, {image.x + image.width, image.y}, color});
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) particleIndices.push_back(first + corner);
    };

    std::vector<std::pair<float, const Picture::Particle*>> sorted;
    float high = std::tan(view.fieldOfView * Deg2Rad / 2), wide = high * aspect;
    for (auto& one : picture.particles) {
        Vector3 way = one.position - view.position;
        float depth = way.Dot(forward), edge = one.size * 1.5f;
        bool isBeside = std::abs(way.Dot(right)) > depth * wide + edge || std::abs(way.Dot(up)) > depth * high + edge;
        if (depth > view.nearDistance && !isBeside) sorted.emplace_back(depth, &one);
    }
    std::stable_sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) { return a.first > b.first; });
    auto isPlant = [](const Picture::Particle& one) { return one.upright && one.lit; };
    for (auto& [depth, one] : sorted)
        if (isPlant(*one)) add(*one);
    plants = particleIndices.size();
    for (auto& one : LightsInTheSky(picture))
        if ((one.position - view.position).Dot(forward) > 0) add(one);
    for (auto& [depth, one] : sorted)
        if (!isPlant(*one)) add(*one);
}

void Renderer::State::SetAir(const gl::Program& program, const Picture& picture) const {
    const Picture::Fog& fog = picture.fog;
    program.Set("eye", picture.view.position);
    program.Set("far", picture.view.farDistance);
    program.Set("fogColor", Light4(fog.color));
    program.Set("fogDeep", Light4(fog.deepColor));
    program.Set("fogShape", Color{fog.top, 1 / std::max(fog.edge, 0.01f), 1 / std::max(fog.depth, 0.01f),
                                  3 * fog.strength / picture.view.farDistance});
    constexpr float Murk = 0.16f; // of a metre of water
    program.Set("water", Light4(water.color).WithAlpha(water.color.a > 0 ? Murk : 0));
    program.Set("waves", Vector2{water.surface, water.time});
    program.Set("shores",
                Color{water.area.x, water.area.y, water.area.x + water.area.width, water.area.y + water.area.height});
}

void Renderer::State::DrawRuns(const std::vector<WorldBatch::Run>& runs, const WorldPrograms& programs) {
    for (auto& run : runs) {
        programs.For(run).Use();
        DrawRun(run);
    }
}

void Renderer::State::DrawRun(const WorldBatch::Run& run) {
    using Instance = WorldBatch::Instance;
    auto& mesh = meshes[run.mesh.get()];
    if (!mesh) mesh = std::make_unique<CardMesh>(run.mesh);
    gl::BindVertexArray(mesh->buffers.layout);
    gl::BindBuffer(GL_ARRAY_BUFFER, instances.corners);
    size_t start = run.first * sizeof(Instance);
    auto input = [&](GLuint number, int size, size_t offset) {
        Input(number, size, static_cast<float*>(nullptr), sizeof(Instance), start + offset, true);
    };
    for (GLuint row = 0; row < 3; row++) input(4 + row, 4, offsetof(Instance, matrix) + row * 4 * sizeof(float));
    input(7, 4, offsetof(Instance, color));
    input(8, 4, offsetof(Instance, image));
    input(9, 4, offsetof(Instance, glow));
    input(10, 2, offsetof(Instance, isPlayer));
    gl::FrontFace(run.mirrored ? GL_CCW : GL_CW);
    gl::DrawElementsInstanced(GL_TRIANGLES, mesh->count, GL_UNSIGNED_INT, nullptr, static_cast<GLsizei>(run.count));
    gl::FrontFace(GL_CW);
}

void Renderer::State::BeginWorld() {
    gl::BindBuffer(GL_ARRAY_BUFFER, instances.corners);
    gl::BufferData(GL_ARRAY_BUFFER,
                   static_cast<GLsizeiptr>(worldBatch.Instances().size() * sizeof(WorldBatch::Instance)),
                   worldBatch.Instances().data(), GL_STREAM_DRAW);

    Switch(GL_DEPTH_TEST, true);
    Switch(GL_CULL_FACE, true);
    gl::FrontFace(GL_CW);
    Switch(GL_BLEND, false);
    Switch(GL_SCISSOR_TEST, false);
    gl::DepthMask(GL_TRUE);
    gl::DepthFunc(GL_LEQUAL);
}

void Renderer::State::DrawShadows(const Picture& picture) {
    shadowTarget.Use();
    gl::Clear(GL_DEPTH_BUFFER_BIT);
    shadowLight = light;
    if (picture.sun.shadow > 0 && sunLight != Vector3{}) {
        Switch(GL_POLYGON_OFFSET_FILL, true);
        gl::PolygonOffset(2, 4);
        shadow.Use();
        shadow.Set("lightView", light);
        for (auto& run : worldBatch.Shadows()) DrawRun(run);
        Switch(GL_POLYGON_OFFSET_FILL, false);
    }
}

void Renderer::State::DrawParticles(const Picture& picture, size_t first, size_t end) {
    if (first == end) return;
    Switch(GL_CULL_FACE, false);
    particle.Use();
    particle.Set("camera", camera);
    particle.Set("atlas", 0);
    SetAir(particle, picture);
    particles.Use();
    INPUT(0, 3, float, Particle, corner);
    INPUT(1, 2, float, Particle, image);
    INPUT(2, 4, uint8_t, Particle, color);
    gl::DrawElements(GL_TRIANGLES, static_cast<GLsizei>(end - first), GL_UNSIGNED_INT,
                     reinterpret_cast<void*>(first * sizeof(uint32_t)));
    Switch(GL_CULL_FACE, true);
}

void Renderer::State::DrawWorld(const Picture& picture, float aspect) {
    if (std::getenv("PAINTER")) {
        static Sight* sight;
        if (!sight) sight = new Sight(*known);
        sight->Take(*now, *clear, aspect, ShadowMap::Side, atlas);
        UploadAtlas();
        painter.Draw(*sight, atlas, World().width, World().height, false);
        gl::PixelStorei(GL_UNPACK_ROW_LENGTH, painter.Stride());
        gl::BindTexture(GL_TEXTURE_2D, World().color);
        gl::TexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, World().width, World().height, GL_RGBA, GL_UNSIGNED_BYTE, painter.Colors());
        gl::PixelStorei(GL_UNPACK_ROW_LENGTH, 0);
        gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
        return;
    }
    BeginWorld();
    if (!keepsShadows) DrawShadows(picture);

    (surfaces ? *surfaces : World()).Use();
    gl::Clear(GL_DEPTH_BUFFER_BIT);
    SetWorld(picture);
    DrawSolid(surfaces ? surface : world);
    FindNooks(picture, aspect);
    parts = PartsOfScreen(picture, water, aspect, World().width, World().height);
    surfaces ? LightSurfaces(picture, aspect) : DarkenNooks();
    DrawSky(picture, aspect);

    Switch(GL_BLEND, true);
    gl::BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    particles.Fill(particleCorners, particleIndices, GL_STREAM_DRAW);
    DrawParticles(picture, 0, plants); // what one can see through stands before them or behind
    gl::DepthMask(GL_FALSE);
    if (worldBatch.Fades()) ShowFading({Gone, 1});
    DrawRuns(worldBatch.Transparent(), world);
    DrawParticles(picture, plants, particleIndices.size());
    gl::DepthMask(GL_TRUE);
    if (worldBatch.Fades()) DrawFading();
    if (samples) Copy(*samples, *target);
}

void Renderer::State::DrawBefore(const Picture& picture, float aspect) {
    bool keeps = std::exchange(keepsShadows, false); // those of the world
    water = {};
    Prepare(picture, {}, aspect);
    UploadAtlas();
    BeginWorld();
    target->Use();
    gl::Clear(GL_DEPTH_BUFFER_BIT);
    SetWorld(picture);
    DrawSolid(world);
    keepsShadows = keeps;
}

void Renderer::State::SetWorld(const Picture& picture) {
    std::vector<const gl::Program*> programs{&world.plain, &world.image};
    if (surfaces) programs.insert(programs.end(), {&surface.plain, &surface.image});
    if (worldBatch.Fades()) std::ranges::copy(FadingPrograms(), std::back_inserter(programs));
    for (const gl::Program* program : programs) {
        program->Use();
        program->Set("camera", camera);
        program->Set("nothing", atlas.Nothing());
        program->Set("atlas", 0);
        SetLight(*program, picture);
    }
    gl::ActiveTexture(GL_TEXTURE1);
    gl::BindTexture(GL_TEXTURE_2D, shadowTarget.depthTexture);
    gl::ActiveTexture(GL_TEXTURE0);
}

void Renderer::State::SetLight(const gl::Program& program, const Picture& picture) const {
    const Picture::Lamp& lamp = picture.lamp;
    std::array<float, 16> lanterns{};
    int burning = 0;
    for (size_t i = 0; i < picture.lanterns.size(); i++) {
        const Picture::Lantern& lantern = picture.lanterns[i];
        if (lantern.strength == 0) continue;
        Vector3 place = lantern.position - picture.view.position;
        std::ranges::copy(std::array{place.x, place.y, place.z, lantern.strength}, &lanterns[4 * burning++]);
    }
    program.Set("lightView", light);
    program.Set("toLight", toLight);
    program.Set("sun", sunLight);
    program.Set("skyLight", Light(picture.ambient.sky));
    program.Set("equatorLight", Light(picture.ambient.equator));
    program.Set("groundLight", Light(picture.ambient.ground));
    program.Set("shadowStrength", picture.sun.shadow);
    program.Set("shadowGrain", 2 * ShadowReach / static_cast<float>(shadowPixels));
    program.Set("shadowPixel", 1 / static_cast<float>(shadowPixels));
    program.Set("lampLight", Light(lamp.color));
    program.Set("lampPlace", lamp.position - picture.view.position);
    program.Set("roomAcross", lamp.rotation * Vector3{2 / lamp.room.x, 0, 0});
    program.Set("roomAlong", lamp.rotation * Vector3{0, 0, 2 / lamp.room.z});
    program.Set("roomFloor", -lamp.room.y);
    program.Set("lanterns", lanterns);
    Vector3 torch = picture.torch.position - picture.view.position;
    program.Set("torch", Color{torch.x, torch.y, torch.z, picture.torch.strength});
    program.Set("torchWay", picture.torch.way);
    program.Set("shadows", 1);
    SetAir(program, picture);
}

void Renderer::State::DrawSolid(const WorldPrograms& programs) {
    if (worldBatch.Fades()) ShowFading({Whole, 1});
    DrawRuns(worldBatch.Solid(), programs);
}

const gl::Program& Renderer::State::LightProgram(const ScreenNeeds& needs) {
    std::string with = needs.lamp ? "#define LAMP\n" : "";
    if (needs.lanterns) with += "#define LANTERNS\n";
    if (needs.torch) with += "#define TORCH\n";
    if (needs.water != ScreenNeeds::None) with += "#define WATER\n";
    if (needs.water == ScreenNeeds::FromBelow) with += "#define UNDER_WATER\n";
    auto& program = lights[with];
    if (!program)
        program.reset(new gl::Program(ScreenProgram(with + shaders::Air + shaders::FaceLight + shaders::Surface +
                                                    shaders::PointLight + shaders::LightFragment)));
    return *program;
}

/// Once for each point, in place of once for each face that was drawn there.
void Renderer::State::LightSurfaces(const Picture& picture, float aspect) {
    // Each further program that asks for the depths keeps the driver waiting until the one before has drawn.
    std::map<ScreenNeeds, std::vector<const ScreenPart*>> alike;
    for (const ScreenPart& part : parts) alike[part.needs].push_back(&part);
    // A program takes the driver a while when it first draws. The first pictures get one ready each, so that nobody
    // waits for it in a doorway.
    const ScreenPart nowhere{};
    if (triedLights < 12) {
        ScreenNeeds needs{triedLights % 2 > 0, triedLights / 2 % 2 > 0,
                          static_cast<ScreenNeeds::Water>(triedLights / 4)};
        alike[needs].push_back(&nowhere);
        triedLights++;
    }
    World().Use();
    auto bind = [](GLenum place, GLuint texture) {
        gl::ActiveTexture(place);
        gl::BindTexture(GL_TEXTURE_2D, texture);
    };
    bind(GL_TEXTURE3, nooks[1]->color);
    bind(GL_TEXTURE2, Depths()); // also what is tested against; nobody writes it meanwhile
    bind(GL_TEXTURE0, surfaces->color);
    gl::BindVertexArray(screen.layout);
    gl::DepthFunc(GL_GREATER); // not where the sky is
    gl::DepthMask(GL_FALSE);
    Switch(GL_SCISSOR_TEST, true);
    for (auto& [needs, all] : alike) {
        const gl::Program& program = LightProgram(needs);
        program.Use();
        SetLight(program, picture);
        SetRays(program, picture.view, aspect);
        program.Set("planes", Vector2{picture.view.nearDistance, picture.view.farDistance});
        program.Set("surfaces", 0);
        program.Set("depths", 2);
        program.Set("nooks", 3);
        for (const ScreenPart* part : all) {
            gl::Scissor(part->left, part->bottom, part->width, part->height);
            gl::DrawArrays(GL_TRIANGLES, 0, 3);
        }
    }
    Switch(GL_SCISSOR_TEST, false);
    gl::DepthMask(GL_TRUE);
    gl::DepthFunc(GL_LEQUAL);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
}

std::vector<const gl::Program*> Renderer::State::FadingPrograms() const {
    std::vector<const gl::Program*> programs{&world.fading, &world.fadingImage, &fadingDepth};
    if (surfaces) programs.insert(programs.end(), {&surface.fading, &surface.fadingImage});
    return programs;
}

void Renderer::State::ShowFading(Vector2 drawn) const {
    for (const gl::Program* program : FadingPrograms()) {
        program->Use();
        program->Set("drawn", drawn);
    }
}

/// The parts that are seen through, over all that lies behind them. Their depth comes first, so that each shows only
/// its nearest face, in whatever order they are drawn.
void Renderer::State::DrawFading() {
    ShowFading({Gone, Whole});
    Switch(GL_CULL_FACE, true);
    Switch(GL_BLEND, false);
    gl::ColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    fadingDepth.Use();
    for (auto& run : worldBatch.Solid())
        if (run.fades) DrawRun(run);
    gl::ColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    gl::DepthMask(GL_FALSE);
    Switch(GL_BLEND, true);
    for (auto& run : worldBatch.Solid())
        if (run.fades) {
            world.For(run).Use();
            DrawRun(run);
        }
    gl::DepthMask(GL_TRUE);
}

void Renderer::State::FindNooks(const Picture& picture, float aspect) {
    const Picture::View& view = picture.view;
    auto& [one, other] = nooks;
    if (picture.sun.shadow == 0) { // nor has the light that comes from everywhere
        other->Use();
        gl::ClearColor(1, 1, 1, 1);
        gl::Clear(GL_COLOR_BUFFER_BIT);
        if (!surfaces) return;
    }
    if (depths) Copy(World(), *depths, GL_DEPTH_BUFFER_BIT);
    if (picture.sun.shadow == 0) return;

    Switch(GL_DEPTH_TEST, false);
    auto sizeOf = [](const Target& target) {
        return Vector2{static_cast<float>(target.width), static_cast<float>(target.height)};
    };
    auto pixelOf = [](const Target& target) {
        return Vector2{1 / static_cast<float>(target.width), 1 / static_cast<float>(target.height)};
    };
    float reach = std::tan(view.fieldOfView * Deg2Rad / 2);
    for (const gl::Program* program : {&distance, &nook}) {
        program->Use();
        program->Set("depths", 0);
        program->Set("size", sizeOf(World()));
        program->Set("pixel", pixelOf(World()));
        program->Set("stride", sizeOf(World()) * pixelOf(*one));
        program->Set("planes", Vector2{view.nearDistance, view.farDistance});
    }
    distance.Use();
    CoverScreen(*distances, Depths());
    nook.Use();
    nook.Set("distances", 5);
    nook.Set("few", sizeOf(*one));
    nook.Set("reach", Vector2{reach * aspect, reach});
    gl::ActiveTexture(GL_TEXTURE5);
    gl::BindTexture(GL_TEXTURE_2D, distances->color);
    gl::ActiveTexture(GL_TEXTURE0);
    CoverScreen(*one, Depths());
    smoothNook.Use();
    smoothNook.Set("source", 0);
    smoothNook.Set("pixel", pixelOf(*one));
    CoverScreen(*other, one->color);
    Switch(GL_DEPTH_TEST, true);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
}

void Renderer::State::DarkenNooks() {
    Switch(GL_DEPTH_TEST, false);
    Switch(GL_BLEND, true);
    gl::BlendFunc(GL_ZERO, GL_SRC_COLOR);
    copy.Use();
    copy.Set("source", 0);
    copy.Set("strength", 1.f);
    CoverScreen(World(), nooks[1]->color);
    Switch(GL_BLEND, false);
    Switch(GL_DEPTH_TEST, true);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
}

void Renderer::State::CoverScreen(const Target& to, GLuint from) const {
    to.Use();
    gl::BindTexture(GL_TEXTURE_2D, from);
    gl::BindVertexArray(screen.layout);
    gl::DrawArrays(GL_TRIANGLES, 0, 3);
}

void Renderer::State::SetRays(const gl::Program& program, const Picture::View& view, float aspect) {
    ScreenRays rays(view, aspect);
    program.Set("forward", rays.forward);
    program.Set("side", rays.side);
    program.Set("top", rays.top);
}

void Renderer::State::DrawSky(const Picture& picture, float aspect) {
    int shore = 0; // pixels, from below, up to where one may see through water
    for (const ScreenPart& part : parts)
        if (part.needs.water != ScreenNeeds::None) shore = std::max(shore, part.bottom + part.height);
    gl::BindVertexArray(screen.layout);
    Switch(GL_SCISSOR_TEST, true);
    for (bool isWet : {true, false}) {
        auto& sky = isWet ? wetSky : drySky;
        sky.Use();
        SetRays(sky, picture.view, aspect);
        sky.Set("zenith", Light(picture.sky.zenith));
        sky.Set("horizon", Light(picture.sky.horizon));
        sky.Set("below", Light(picture.sky.ground));
        sky.Set("sunColor", Light(picture.sun.color));
        sky.Set("toSun", toSun);
        sky.Set("sunSize", picture.sky.sunSize);
        SetAir(sky, picture);
        gl::Scissor(0, isWet ? 0 : shore, World().width, isWet ? shore : std::max(World().height - shore, 0));
        gl::DrawArrays(GL_TRIANGLES, 0, shaders::SkyCorners);
    }
    Switch(GL_SCISSOR_TEST, false);
}

void Renderer::State::Blur(float strength) {
    Switch(GL_DEPTH_TEST, false);
    Switch(GL_CULL_FACE, false);
    Switch(GL_BLEND, false);
    auto& [one, other] = small;
    Copy(*target, *one);

    blur.Use();
    blur.Set("source", 0);
    gl::BindVertexArray(screen.layout);
    auto pass = [&](const Target& from, const Target& to, Vector2 stride) {
        to.Use();
        gl::BindTexture(GL_TEXTURE_2D, from.color);
        blur.Set("stride", stride);
        gl::DrawArrays(GL_TRIANGLES, 0, 3);
    };
    Vector2 pixel{1.f / static_cast<float>(one->width), 1.f / static_cast<float>(one->height)};
    for (int i = 0; i < 2; i++) {
        pass(*one, *other, {pixel.x, 0});
        pass(*other, *one, {0, pixel.y});
    }
    // A weaker blur lets the sharp picture through.
    Switch(GL_BLEND, true);
    copy.Use();
    copy.Set("source", 0);
    copy.Set("strength", strength);
    target->Use();
    gl::BindTexture(GL_TEXTURE_2D, one->color);
    gl::DrawArrays(GL_TRIANGLES, 0, 3);
    gl::BindTexture(GL_TEXTURE_2D, atlasTexture);
}

void Renderer::State::DrawCanvas() {
    if (canvasBatch.Indices().empty()) return;
    using Vertex = CanvasBatch::Vertex;
    target->Use();
    Switch(GL_DEPTH_TEST, false);
    Switch(GL_CULL_FACE, false);
    Switch(GL_BLEND, true);
    gl::BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    canvas.Use();
    canvas.Set("screen", Vector2{static_cast<float>(target->width), static_cast<float>(target->height)});
    canvas.Set("atlas", 0);
    canvasBuffers.Fill(canvasBatch.Vertices(), canvasBatch.Indices(), GL_STREAM_DRAW);
    INPUT(0, 2, float, Vertex, position);
    INPUT(1, 2, float, Vertex, image);
    INPUT(2, 4, uint8_t, Vertex, color);
    INPUT(3, 2, float, Vertex, place);
    INPUT(4, 2, float, Vertex, half);
    INPUT(5, 3, float, Vertex, rounding);
    for (auto& run : canvasBatch.Runs()) {
        Switch(GL_SCISSOR_TEST, run.clip.has_value());
        if (run.clip) {
            int left = RoundToInt(run.clip->x), bottom = RoundToInt(run.clip->y);
            int right = RoundToInt(run.clip->x + run.clip->width), top = RoundToInt(run.clip->y + run.clip->height);
            gl::Scissor(left, bottom, std::max(right - left, 0), std::max(top - bottom, 0));
        }
        gl::DrawElements(GL_TRIANGLES, static_cast<GLsizei>(run.count), GL_UNSIGNED_INT,
                         reinterpret_cast<void*>(run.first * sizeof(uint32_t)));
    }
    Switch(GL_SCISSOR_TEST, false);
}

void Renderer::Show() const {
    const Target& target = *state_->target;
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, target.buffer);
    gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    gl::BlitFramebuffer(0, 0, target.width, target.height, 0, 0, target.width, target.height, GL_COLOR_BUFFER_BIT,
                        GL_NEAREST);
}

Pixels Renderer::Read() const {
    const Target& target = *state_->target;
    Pixels pixels{target.width, target.height, {}};
    pixels.data.resize(static_cast<size_t>(target.width) * target.height);
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, target.buffer);
    gl::ReadPixels(0, 0, target.width, target.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data.data());
    for (auto& pixel : pixels.data) pixel[3] = 255;
    return pixels;
}
