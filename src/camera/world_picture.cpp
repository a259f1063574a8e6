#include "camera/world_picture.h"

#include "camera/camera_rig.h"
#include "camera/portrait.h"
#include "engine/animation/animator.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/render/hangs_on.h"
#include "engine/render/particle_system.h"
#include "engine/render/room_lamp.h"

namespace {

Camera* MainCamera(const std::vector<Camera*>& cameras) {
    Camera* first = nullptr;
    for (Camera* camera : cameras) {
        if (camera->ofCanvas || !camera->IsActive()) continue;
        if (camera->GetObject().Tag() == "MainCamera") return camera;
        if (!first) first = camera;
    }
    return first;
}

const Portrait* ActivePortrait(const std::vector<Portrait*>& portraits) {
    for (const Portrait* eye : portraits)
        if (eye->IsActive() && eye->subject) return eye;
    return nullptr;
}

Color Painted(const std::optional<std::string>& paint, const Palette& palette) {
    if (!paint) return {};
    auto named = palette.Find(*paint);
    return named ? *named : Color::Parse(*paint).value_or(Color());
}

Picture::Instance InstanceOf(const Model& model, const Palette& palette) {
    Picture::Instance instance{model.mesh,
                               model.GetTransform().World() * Matrix34::Trs(model.offset, {}, model.size),
                               Painted(model.paint, palette),
                               model.image,
                               model.glow,
                               model.blink};
    instance.castsShadow = model.castsShadow;
    if (const auto& worn = model.material) {
        instance.color = worn->color.WithAlpha(worn->color.a * worn->alpha);
        instance.glow = worn->glow;
    }
    return instance;
}

VirtualCamera* LiveEye(Camera& camera) {
    auto* brain = camera.GetObject().Get<CameraBrain>();
    return brain ? brain->Live() : nullptr;
}

/// Finds the whole body to which the followed object belongs.
const SceneObject& BodyOf(const Transform& followed) {
    static const uint32_t player = Layers::Mask({"Player"});
    const SceneObject* body = &followed.GetObject();
    for (const SceneObject* object = body; object; object = object->Parent())
        if (Layers::Has(player, object->Layer())) body = object;
    return *body;
}

/// The body that a camera follows. It fades as a whole if it hides an attacker, or if the camera comes close to its
/// shoulder.
struct FollowedBody {
    const SceneObject* root = nullptr;
    Vector3 head;
    Clearing::Presence presence;

    /// Includes clothes and things in the hands.
    bool Has(const SceneObject& part) const {
        for (const SceneObject* object = &part; object; object = object->Parent())
            if (object == root) return true;
        return false;
    }
    /// Whether the part is close to the eye in first person. The feet are not.
    bool IsAtHand(const Model& part, const Vector3& eye) const {
        constexpr float Inside = 0.5f, // metres: in first person, the eye is closer to the head than this
            Reach = 1;                 // metres from the eye to the part
        return root && Distance(eye, head) < Inside && Distance(eye, part.GetTransform().Position()) < Reach &&
               Has(part.GetObject());
    }
};
/// How much a body hides an attacker behind it, 0 to 1.
float Hides(const Vector3& eye, Vector3 body, Vector3 attacker) {
    constexpr float Fully = 0.2f, NotAtAll = 0.5f; // metres from the line of sight
    body = (body - eye).Flat();
    attacker = (attacker - eye).Flat();
    float part = body.Dot(attacker) / std::max(attacker.SqrMagnitude(), 0.01f);
    return part < 1 ? 1 - Clamp01(InverseLerp(Fully, NotAtAll, (body - attacker * part).Magnitude())) : 0;
}
FollowedBody FollowedBodyOf(Camera& camera) {
    VirtualCamera* live = LiveEye(camera);
    if (!live || !live->follow) return {};
    constexpr float Faint = 0.4f;               // how solid the body stays when it hides an attacker
    constexpr float Gone = 0.8f, Whole = 1.05f; // metres from the head: invisible up to `Gone`, solid from `Whole` on
    Vector3 head = live->follow->Position(), eye = camera.GetTransform().Position();
    float presence = Clamp01(InverseLerp(Gone, Whole, Distance(eye, head)));
    if (live->attacker) presence = std::min(presence, Lerp(1, Faint, Hides(eye, head, *live->attacker)));
    return {&BodyOf(*live->follow), head, {presence, presence}};
}

/// Returns the lines of sight on which things fade. Only for a camera that looks over a character's shoulder.
Clearing ClearingOf(Camera& camera) {
    VirtualCamera* live = LiveEye(camera);
    if (!live || live->clearing <= 0 || !live->follow) return {};
    Vector3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().Forward(),
            head = live->follow->Position();
    constexpr float Body = 1; // metres; keeps the followed body, and anybody face to face with it, from fading
    Vector3 way = head - eye, feet = BodyOf(*live->follow).GetTransform().Position();
    float part = std::max(1 - Body / std::max(way.Magnitude(), Body), 0.01f);
    constexpr float Sole = 0.1f;
    return {{eye + way * part, eye + ((head + feet) / 2 - eye) * part,
             eye + forward * std::max(way.Dot(forward) * part, 0.01f)},
            live->clearing,
            feet.y + Sole,
            {}};
}

/// Whether the object stops cameras. Such an object is never between the camera and the player, only beside them.
bool IsWall(const SceneObject& object) {
    for (auto& component : object.Components())
        if (auto* collider = dynamic_cast<const Collider*>(component.get()); collider && StopsCameras(*collider))
            return true;
    return std::any_of(object.Children().begin(), object.Children().end(),
                       [](auto& child) { return child->ActiveSelf() && IsWall(*child); });
}

/// Enemies that come from behind are dangerous, so they are never transparent. They disappear only when the camera
/// would be inside them.
float PresenceOfEnemy(const SceneObject& body, const Vector3& eye) {
    constexpr float Inside = 0.6f, Beside = 0.9f, // metres: invisible up to `Inside`, solid from `Beside` on
        Height = 2.3f;                            // metres: a camera above this height is not inside an enemy
    Vector3 way = eye - body.GetTransform().Position();
    return way.y > Height ? 1 : Clamp01(InverseLerp(Inside, Beside, Vector3{way.x, 0, way.z}.Magnitude()));
}

/// Returns how solid the model is when it hides the view, and when it does not.
Clearing::Presence PresenceOf(const Model& model, const Vector3& eye) {
    static const uint32_t fading = Layers::Mask({"Player", "CharacterEquipment", "Foliage"}),
                          enemies = Layers::Mask({"Ai"}), staying = Layers::Mask({"Ground", "Floor", "Train"});
    constexpr float Near = 10, // metres: things farther away do not fade
        Faint = 0.2f;          // how solid a thing in the way is
    if (!model.fades || (model.GetTransform().Position() - eye).SqrMagnitude() > Near * Near) return {};
    for (const SceneObject* object = &model.GetObject(); object; object = object->Parent())
        if (Layers::Has(fading, object->Layer())) return {Faint, 1};
        else if (Layers::Has(staying, object->Layer())) return {};
        else if (Layers::Has(enemies, object->Layer())) {
            while (object->Parent() && Layers::Has(enemies, object->Parent()->Layer())) object = object->Parent();
            float presence = PresenceOfEnemy(*object, eye);
            return {presence, presence};
        }
    return {IsWall(model.GetObject()) ? 1 : Faint, 1};
}

/// Numbers the things that fade together: a body with everything that it wears and holds, or a single piece. The bearer
/// of a thing is the object on which it hangs, or the next object above it with a model.
class FadingThings {
public:
    std::vector<int> bearers; // for each thing, as in `Clearing`

    int Of(const SceneObject& piece) {
        const Animator* body = piece.GetInParent<Animator>();
        const SceneObject& whole = body ? body->GetObject() : piece;
        auto [known, isNew] = numbers_.try_emplace(&whole, -1);
        if (!isNew) return known->second;
        const SceneObject* bearer = BearerOf(whole);
        int number = bearer ? Of(*bearer) : -1;
        bearers.push_back(number);
        return numbers_[&whole] = static_cast<int>(bearers.size()) - 1;
    }

private:
    static const SceneObject* BearerOf(const SceneObject& whole) {
        if (auto* hanging = whole.Get<HangsOn>()) return hanging->Bearer();
        const Model* above = whole.Parent() ? whole.Parent()->GetInParent<Model>() : nullptr;
        return above ? &above->GetObject() : nullptr;
    }

    std::unordered_map<const SceneObject*, int> numbers_;
};

/// Returns the nearest lamp. Its light fades when another lamp is almost as near, so that the change is smooth.
Picture::Lamp NearestLamp(const std::vector<RoomLamp*>& lamps, const Vector3& eye) {
    constexpr float Far = 14, Fading = 4; // metres: lamps beyond `Far` are dark, and fade before that
    const RoomLamp* nearest = nullptr;
    float distance = Far, next = Far;
    for (const RoomLamp* lamp : lamps) {
        if (!lamp->IsActive()) continue;
        float away = Distance(lamp->GetTransform().Position(), eye);
        next = std::min(next, std::max(away, distance));
        if (away >= distance) continue;
        nearest = lamp;
        distance = away;
    }
    if (!nearest) return {};
    const Transform& place = nearest->GetTransform();
    float part = Clamp01((next - distance) / Fading);
    return {place.Position(), place.Rotation(), nearest->room, Lerp({0, 0, 0}, nearest->color, part)};
}

/// Returns the nearest lanterns. Their light fades with the distance, so that changes are smooth.
std::array<Picture::Lantern, 4> NearestLanterns(std::vector<Lantern*> lanterns, const Vector3& eye, float night) {
    constexpr float Far = 70, Fading = 10; // metres: lanterns beyond `Far` are dark, and fade before that
    std::array<Picture::Lantern, 4> nearest;
    if (night == 0) return nearest;
    std::erase_if(lanterns, [](const Lantern* lantern) { return !lantern->IsActive(); });
    auto away = [&](const Lantern* lantern) { return Distance(lantern->GetTransform().Position(), eye); };
    std::ranges::sort(lanterns, {}, away);
    float end = lanterns.size() > nearest.size() ? std::min(away(lanterns[nearest.size()]), Far) : Far;
    for (size_t i = 0; i < std::min(lanterns.size(), nearest.size()); i++)
        nearest[i] = {lanterns[i]->GetTransform().Position(),
                      lanterns[i]->strength * night * Clamp01((end - away(lanterns[i])) / Fading)};
    return nearest;
}

Picture::Torch NearestTorch(const std::vector<Torch*>& torches, const Transform& eye, float night) {
    constexpr float Reach = 8, // metres: torches farther from the camera do not count
        Day = 0.25f;           // strength by day, as a share of the strength at night
    constexpr float Ahead = 6; // metres beyond the torch, where its beam meets the line of sight
    Picture::Torch nearest;
    float distance = Reach;
    for (const Torch* torch : torches) {
        float away = torch->IsActive() ? Distance(torch->GetTransform().Position(), eye.Position()) : Reach;
        if (away >= distance) continue;
        distance = away;
        Vector3 from = torch->GetTransform().Position(), to = eye.Position() + eye.Forward() * (away + Ahead);
        nearest = {from, (to - from).Normalized(), torch->strength * Lerp(Day, 1, night)};
    }
    return nearest;
}

/// The colour of water in this light.
Color LitWater(const Color& color, const Color& sky) {
    constexpr float Day = 0.7f; // of the sky's light at noon
    auto part = [](float own, float light) { return own * std::min(light / Day, 1.f); };
    return {part(color.r, sky.r), part(color.g, sky.g), part(color.b, sky.b), color.a};
}

/// The part of the screen below a line, as one large rectangle.
Picture::Element UnderWater(const WaterLine& water, const Color& color, Vector2 screen) {
    Vector2 from = water.from * screen, right = (water.to * screen - from).Normalized();
    if (right.x < 0) right = -right;
    Vector2 up{-right.y, right.x}, center = screen * 0.5f, toLine = (from - center) * up;
    float far = screen.x + screen.y;
    float height = std::clamp(toLine.x + toLine.y, -far, far); // deep down, the line is far above the screen
    return {{-far, -2 * far, 2 * far, 2 * far}, {center + up * height, right, up}, color};
}

bool Sees(const Camera& camera, const Component& component) {
    return component.IsActive() && Layers::Has(camera.cullingMask, component.GetObject().Layer());
}

/// Leaves out the subject of the portrait, which is drawn in front of the world.
void AddModels(Picture& picture, const std::vector<Model*>& models, const Portrait* portrait, Camera& camera,
               const Palette& palette, Clearing* clearing) {
    std::unordered_set<const Model*> portrayed;
    if (portrait)
        for (const Model* model : portrait->subject->GetAllInChildren<Model>()) portrayed.insert(model);
    if (clearing) *clearing = ClearingOf(camera);
    const Vector3 eye = camera.GetTransform().Position();
    FollowedBody followed = FollowedBodyOf(camera);
    FadingThings things;
    for (const Model* model : models) {
        if (model->mesh.empty() || portrayed.contains(model)) continue;
        const SceneObject& object = model->GetObject();
        bool isSeen = Sees(camera, *model);
        // Parts that are invisible in first person still cast a shadow.
        bool isOnlyShadow = !isSeen && clearing && model->IsActive() && followed.Has(object);
        if (!isSeen && !isOnlyShadow) continue;
        picture.instances.push_back(InstanceOf(*model, palette));
        picture.instances.back().isAtHand = followed.IsAtHand(*model, eye);
        if (!clearing) continue;
        Clearing::Presence presence;
        if (isOnlyShadow) presence = {0, 0};
        else if (clearing->radius > 0) presence = followed.Has(object) ? followed.presence : PresenceOf(*model, eye);
        clearing->presence.push_back(presence);
        clearing->things.push_back(presence.least < presence.most ? things.Of(object) : -1);
    }
    if (clearing) clearing->bearers = std::move(things.bearers);
}

void AddParticles(Picture& picture, const ParticleSystem& system, const Palette& palette) {
    Color color = Painted(system.paint, palette);
    for (const Particle& particle : system.Particles()) {
        float life = particle.age / particle.lifetime;
        Color tint{color.r * particle.color.r, color.g * particle.color.g, color.b * particle.color.b,
                   color.a * particle.color.a * Lerp(system.alphaOverLife.x, system.alphaOverLife.y, life)};
        picture.particles.push_back(
            {system.held ? system.GetTransform().TransformPoint(particle.position) : particle.position,
             particle.size * Lerp(system.scaleOverLife.x, system.scaleOverLife.y, life), particle.turn, tint,
             system.image, system.shining, system.lit, system.upright});
    }
}

void AddWater(Picture& picture, const Engine& engine, const Camera& camera, Clearing* clearing) {
    constexpr float Grey = 0.45f; // the part of the colour that a grey sky replaces
    const WaterLine& water = engine.render.water;
    Color lit = LitWater(water.color, picture.ambient.sky);
    Color color = Lerp(lit, picture.sky.horizon, Grey * picture.sky.overcast).WithAlpha(water.color.a);
    if (clearing)
        clearing->water = {color, engine.render.globals.Float("WaterSurface"), engine.clock.Time(), water.area};
    picture.canvas.push_back(UnderWater(water, color, camera.ScreenSize()));
}

} // namespace

Picture TakePicture(Engine& engine, const Palette& palette, const Daylight& daylight, Clearing* clearing) {
    Picture picture;
    const RenderSettings& settings = engine.render;
    picture.sun = settings.sun;
    picture.ambient = settings.ambient;
    picture.fog = settings.fog;
    picture.sky = settings.sky;
    picture.blur = settings.blur;
    picture.samples = settings.samples;
    picture.veil = settings.veil;
    if (settings.daylight) daylight.Color(picture);
    if (!settings.plainStars) picture.sky.stars = 0;

    auto& [cameras, lamps, lanterns, torches, portraits, models, particleSystems] =
        engine.scenes.KnownOf<Camera, RoomLamp, Lantern, Torch, Portrait, Model, ParticleSystem>();
    Camera* camera = MainCamera(cameras);
    picture.hasWorld = camera;
    if (camera) {
        const Transform& eye = camera->GetTransform();
        picture.lamp = NearestLamp(lamps, eye.Position());
        float night = Clamp01(InverseLerp(-0.08f, 0.08f, picture.sun.direction.Normalized().y));
        picture.lanterns = NearestLanterns(lanterns, eye.Position(), night);
        picture.torch = NearestTorch(torches, eye, night);
        picture.view = {eye.Position(), eye.Rotation(), camera->fieldOfView, camera->nearDistance, camera->farDistance};
        const VirtualCamera* live = LiveEye(*camera);
        picture.ears = live && live->follow ? live->follow->Position() : eye.Position();
        AddModels(picture, models, ActivePortrait(portraits), *camera, palette, clearing);
        for (const ParticleSystem* system : particleSystems)
            if (Sees(*camera, *system)) AddParticles(picture, *system, palette);
        if (settings.water.color.a > 0) AddWater(picture, engine, *camera, clearing);
    }
    picture.particles.insert(picture.particles.end(), engine.gizmos.Points().begin(), engine.gizmos.Points().end());
    engine.canvases.Draw(picture);
    return picture;
}

std::optional<Picture> TakePortrait(Engine& engine, const Palette& palette) {
    const Portrait* eye = ActivePortrait(std::get<0>(engine.scenes.KnownOf<Portrait>()));
    if (!eye) return {};
    Picture picture;
    const Transform& place = eye->GetTransform();
    picture.view = {place.Position(), place.Rotation(), eye->fieldOfView, 0.1f, 50};
    picture.sun.direction = place.Rotation() * Vector3{0.5f, -0.6f, 0.7f}; // over the viewer's shoulder
    picture.sun.shadow = 0;
    for (const Model* model : eye->subject->GetAllInChildren<Model>())
        if (model->IsActive() && !model->mesh.empty()) picture.instances.push_back(InstanceOf(*model, palette));
    return picture;
}

REGISTER_COMPONENT(Portrait)
