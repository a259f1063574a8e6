// The programs that run on the graphics card. They square colours at the start and write square roots at the end, so
// that light adds up as light. Values that light or hide the world are named as in `WorldLight`. `painter/light.h` has
// the same rules, with the same function names, for machines without a card. A test compares the pictures.
#pragma once

namespace shaders {

/// The beginning of all programs that show the world.
constexpr const char* Air = R"(
uniform vec3 eye, fogColor, fogDeep, sunColor, toSun;
uniform float far, fogTop, fogEdge, fogDepth, fogStrength, sunGlow;

// Around the sun, the sky and the mist take on its colour.
vec3 Glowing(vec3 seen, vec3 way) {
    float near = max(dot(way, toSun), 0.0);
    return mix(seen, sunColor, min((0.12 * pow(near, 4.0) + 0.3 * pow(near, 40.0)) * sunGlow, 1.0));
}

// The mist between the eye and something in this direction and at this distance.
vec4 Fog(vec3 way, float distance) {
    float below = fogTop - eye.y - way.y * far;
    float near = fogStrength * distance, thick = near * near * near;
    return vec4(mix(fogColor, fogDeep, clamp(below * fogDepth, 0.0, 1.0)),
                thick / (1.0 + thick) * clamp(below * fogEdge, 0.0, 1.0));
}

uniform vec3 waterColor;
uniform float murk, waterLevel, waterSeconds;
uniform vec2 shoreLeast, shoreMost;

// Metres of water between the eye and something in this direction and at this distance.
float WaterBefore(vec3 way, float distance) {
    float deep = waterLevel - eye.y, end = deep - way.y * distance; // depths of the eye and the thing
    if (deep > 0.0) return end > 0.0 ? distance : deep / way.y;
    return end > 0.0 ? distance * end / (end - deep) : 0.0;
}

vec3 ThroughWater(vec3 seen, vec3 way, float distance) {
    if (murk == 0.0) return seen;
    float before = WaterBefore(way, distance);
    if (before <= 0.0) return seen;
    // Seen from below, the surface is a window when you look up steeply, and a mirror otherwise.
    if (eye.y < waterLevel && before < distance) {
        vec2 at = eye.xz + way.xz * before;
        float ripple = sin(at.x * 2.1 + waterSeconds * 1.3 + 1.7 * sin(at.y * 0.9 - waterSeconds * 0.7)) * sin(at.y * 2.6 - waterSeconds);
        float window = smoothstep(0.56, 0.8, way.y + 0.09 * ripple);
        seen = mix(waterColor * (1.3 + 0.3 * ripple), seen * 0.8 + waterColor * 0.5, window * 0.75);
    }
    vec3 hidden = waterColor * (0.8 + 0.4 * way.y);
    if (eye.y > waterLevel) { // far away, the water mirrors the sky
        float grazing = (1.0 + way.y) * (1.0 + way.y);
        hidden = mix(hidden, Glowing(fogColor, vec3(way.x, -way.y, way.z)), 0.8 * grazing * grazing);
    }
    return mix(hidden, seen, exp(-murk * before));
}
)";

/// How a face is lit, by its own colour and its direction.
constexpr const char* FaceLight = R"(
uniform mat4 lightView;
uniform vec3 toLight, sun, skyLight, equatorLight, groundLight;
uniform float shadowGrain; // metres for each point of the shadow map

// The colour of a face in the shadow.
vec3 InShadow(vec3 own, vec3 facing, float glow, float blink) {
    vec3 around = mix(equatorLight, facing.y > 0.0 ? skyLight : groundLight, abs(facing.y));
    around *= 1.0 + 0.2 * facing.x; // otherwise two shaded walls that meet would look like one
    return own * mix(around, vec3(1.0), glow) + blink * (own * 0.26 + vec3(0.016, 0.013, 0.008));
}
// The light that the sun adds. A face that it only grazes gets none, because its shadows would flicker.
vec3 BySun(vec3 own, vec3 facing, float glow) {
    return own * sun * max(dot(facing, toLight) - 0.06, 0.0) * 1.06 * (1.0 - glow);
}
// Starts a little in front of the face, which would otherwise be in its own shadow.
vec3 BeforeFace(vec3 facing) {
    float toSide = sqrt(max(1.0 - dot(facing, toLight) * dot(facing, toLight), 0.0));
    return mat3(lightView) * facing * (shadowGrain * toSide);
}
)";

// Needs `FaceLight` before it, but declares `eye` itself. The three rows move a corner into the
// world. The normal goes through the cross products of the axes instead, so it stays upright on
// stretched things: at double width, (1, 1, 0) becomes (1, 2, 0). The sign turns it back when a
// thing is mirrored. Things in the hands are squeezed into the nearest hundredth of the depth
// range, where 0.5 becomes -0.985, so walls don't cut them. Light is worked out here for a whole
// face, and the fragment program adds what changes from point to point.
constexpr const char* WorldVertex = R"(
in vec3 corner;
in vec4 normal; // w: the face has positions for an image
in vec4 color;  // a: glow
in vec2 place;
in vec4 row0, row1, row2, tint, imageRect;
in vec4 light; // glow, blink, and the limits of how solid it is
in float atHand; // in the viewer's hands

uniform mat4 camera;
uniform vec3 eye;
uniform vec2 nothing;

flat out vec4 always; // the face's colour in the shadow
flat out vec3 lit;    // the light that the sun adds
flat out vec3 own, facing, before;
out vec3 shadowPlace, ray;
#ifdef IMAGES
out vec2 imagePlace;
#endif
#ifdef FADES
flat out float presence;
invariant gl_Position; // another program draws its depth first
#endif

void main() {
    vec4 at = vec4(corner, 1.0);
    vec3 world = vec3(dot(row0, at), dot(row1, at), dot(row2, at));
    gl_Position = camera * vec4(world, 1.0);
    bool isAtHand = atHand > 0.0; // in front of everything, and lit like the eye itself
    if (isAtHand) gl_Position.z = mix(-gl_Position.w, gl_Position.z, 0.01);
    ray = (world - eye) * (isAtHand ? 0.1 : 1.0);
#ifdef IMAGES
    imagePlace = normal.w > 0.5 ? imageRect.xy + place * imageRect.zw : nothing;
#endif
#ifdef FADES
    presence = light.w;
#endif

    vec3 x = vec3(row0.x, row1.x, row2.x), y = vec3(row0.y, row1.y, row2.y), z = vec3(row0.z, row1.z, row2.z);
    vec3 n = mat3(cross(y, z), cross(z, x), cross(x, y)) * normal.xyz;
    n = normalize(n) * sign(dot(x, cross(y, z)));
    // A glow above 1 is stronger than the mesh's own colours, but boards must still differ from the gaps between them.
    float grey = 0.55 + 0.45 * max(color.r, max(color.g, color.b));
    vec3 seen = mix(color.rgb, vec3(grey), clamp(light.x - 1.0, 0.0, 1.0)) * tint.rgb;
    float glow = min(max(color.a, light.x), 1.0);
    own = seen * seen;
    always = vec4(InShadow(own, n, glow, light.y), tint.a);
    lit = BySun(own, n, glow);
    facing = n;
    before = BeforeFace(n);
    shadowPlace = (lightView * vec4(world, 1.0)).xyz * 0.5 + 0.5;
}
)";

/// How solid a fading thing is.
constexpr const char* Fading = R"(
#ifdef FADES
flat in float presence;
uniform vec2 drawn; // draws what is more solid than the first value, up to the second

float Fade() {
    if (presence <= drawn.x || presence > drawn.y) discard;
    return presence;
}
#endif
)";

/// The light of flames, in the world or in the viewer's hands.
constexpr const char* FlameLight = R"(
uniform mat4 lanterns; // position as seen from the eye, and strength; 0: none

vec3 LanternLight(vec3 ray, vec3 facing) {
    const float Reach = 9.0; // metres
    float sum = 0.0;
    for (int i = 0; i < 4; i++) {
        vec3 way = lanterns[i].xyz - ray; // a face that is turned away from it gets no light
        float squared = dot(way, way), near = max(1.0 - squared * (1.0 / (Reach * Reach)), 0.0);
        sum += lanterns[i].w * near * near * max(0.2 + dot(facing, way) * inversesqrt(squared), 0.0);
    }
    return vec3(0.56, 0.36, 0.17) * sum;
}

uniform vec4 torch;    // position as seen from the eye, and strength
uniform vec3 torchWay; // direction of its light

vec3 TorchLight(vec3 ray, vec3 facing) {
    vec3 way = ray - torch.xyz;
    float squared = dot(way, way), near = inversesqrt(squared);
    float beam = smoothstep(0.78, 0.96, dot(way, torchWay) * near) * max(0.3 - dot(facing, way) * near, 0.0);
    float dazzled = min(0.35 + 0.08 * squared * near, 1.0); // otherwise a wall close by would be white
    return vec3(1.1, 1.0, 0.8) * (torch.w * beam * dazzled / (1.0 + 0.006 * squared));
}
)";

/// The part of the sun's light that shadows let through.
constexpr const char* Shadows = R"(
uniform sampler2DShadow shadows;
uniform float shadowStrength, shadowPixel; // size of a point, as a part of the map's width

// Returns the share of sunlight that reaches the point. Takes more samples at the edges of shadows, to smooth them.
float Sunshine(vec3 ray, vec3 at) {
    const float Near = 16.0; // metres
    float sum = 0.0, count = 0.0, most = dot(ray, ray) > Near * Near ? 2.0 : 10.0;
    vec2 side = vec2(0.45, 1.05) * shadowPixel;
    while (count < most) {
        // On both sides of the middle, so close that no thin shadow fits between them; then across, and farther away.
        sum += textureLod(shadows, at + vec3(side, 0.0), 0.0) + textureLod(shadows, at - vec3(side, 0.0), 0.0);
        count += 2.0;
        if (count == 2.0 && (sum == 0.0 || sum == 2.0)) break;
        side = 1.15 * vec2(side.y, -side.x);
    }
    return sum / count;
}

// `before` leads from the place in the map to the point in front of the face. The map ends at some distance.
float InSun(vec3 ray, vec3 place, vec3 before, bool isLit) {
    vec2 side = abs(place.xy * 2.0 - 1.0);
    float inside = clamp((1.0 - max(side.x, side.y)) * 8.0, 0.0, 1.0);
    // Where no shadow would be visible, all points read the same corner of the map, which is fast.
    vec3 at = inside > 0.0 && isLit ? place + before : vec3(0.0);
    return 1.0 - shadowStrength * inside * (1.0 - Sunshine(ray, at));
}
)";

/// The light on a face, and how air and water change it on the way to the eye.
constexpr const char* PointLight = R"(
uniform vec3 lampLight, lampPlace;       // as seen from the eye
uniform vec3 roomAcross, roomAlong;      // 1 is the distance from the lamp to a wall
uniform float roomFloor;

// The light that a room's lamp adds to the inner walls and to everything in the room.
vec3 LampLight(vec3 ray, vec3 facing) {
    vec3 way = lampPlace - ray, inFront = facing * 0.4 - way;
    if (abs(dot(inFront, roomAcross)) > 1.0 || abs(dot(inFront, roomAlong)) > 1.0 || inFront.y > 1.0 ||
        inFront.y < roomFloor) return vec3(0.0);
    float distance = length(way), thrownBack = 0.3 * smoothstep(-0.4, 0.6, way.y);
    return lampLight * (thrownBack + max(dot(facing, way) / distance, 0.0)) / (1.0 + 0.08 * distance * distance);
}

vec3 Lit(vec3 ray, vec3 own, vec3 facing, vec3 always, vec3 lit, vec3 shadowPlace, vec3 before) {
    vec3 seen = always + lit * InSun(ray, shadowPlace, before, lit.r + lit.g + lit.b > 0.0);
    if (lampLight.r > 0.0) { // weaker by day
        vec3 lamp = own * LampLight(ray, facing);
        seen = sqrt(seen * seen + lamp * lamp);
    }
    seen += own * LanternLight(ray, facing);
    vec3 beam = own * TorchLight(ray, facing); // weaker where there is light
    return sqrt(seen * seen + beam * beam);
}

vec3 ThroughAir(vec3 seen, vec3 ray) {
    float near = inversesqrt(dot(ray, ray)), distance = 1.0 / near;
    vec3 way = ray * near;
    vec4 fog = Fog(way, distance);
    seen = mix(seen, Glowing(fog.rgb, way), fog.a);
    vec2 at = eye.xz + ray.xz;
    bool isInPit = eye.y > waterLevel && (any(lessThan(at, shoreLeast)) || any(greaterThan(at, shoreMost)));
    if (!isInPit) seen = ThroughWater(seen, way, distance);
    return seen;
}
)";

// Needs `Air`, `Fading`, `FlameLight`, `Shadows` and `PointLight` before it. `Fade` also runs with
// ONLY_DEPTH, because the depth must come from the same things that get a colour later; a presence
// of 0.5 is left out when `drawn` is (0.5, 1). The image's colour already contains its alpha:
// where both are 0, the factor is 1 and the face keeps its own colour, and a solid 0.5 leaves a
// quarter of the light. Air and water come after the image, as they lie in front of it. The root
// is taken before multiplying by alpha, so the result is ready for blending.
constexpr const char* WorldFragment = R"(
uniform sampler2D atlas;
flat in vec4 always;
flat in vec3 lit, own, facing, before;
in vec3 ray, shadowPlace;
#ifdef IMAGES
in vec2 imagePlace;
#endif
out vec4 result;

void main() {
    float alpha = always.a;
#ifdef FADES
    alpha *= Fade();
#endif
#ifndef ONLY_DEPTH
    vec3 seen = Lit(ray, own, facing, always.rgb, lit, shadowPlace, before);
#ifdef IMAGES
    vec4 image = texture(atlas, imagePlace);
    seen *= 1.0 - image.a + image.rgb * image.rgb;
#endif
    result = vec4(sqrt(ThroughAir(seen, ray)) * alpha, alpha);
#endif
}
)";

// Draws things as the light sees them. It has to use the same rows and the same `lightView` as
// `WorldVertex`, or shadows would lie beside the things that cast them. Depth is limited without
// regard to w, which fits a projection without perspective; the other programs don't divide by w
// either. A corner with z = -1.4 moves to -1 instead of being cut off, and is still in front of
// everything inside the box. Only its depth changes, not x and y, so the outline of the shadow
// stays the same.
constexpr const char* ShadowVertex = R"(
in vec3 corner;
in vec4 normal, color;
in vec2 place;
in vec4 row0, row1, row2;
uniform mat4 lightView;

void main() {
    vec4 at = vec4(corner, 1.0);
    gl_Position = lightView * vec4(dot(row0, at), dot(row1, at), dot(row2, at), 1.0);
    gl_Position.z = max(gl_Position.z, -1.0); // things in front of the box still cast a shadow
}
)";

// Empty because the shadow map holds nothing but depth, which the card writes from `gl_Position`
// by itself. `Sunshine` later compares its own depth with that value. Nothing is discarded here,
// so whatever is drawn with this program casts a whole shadow, even if it is half faded or has
// holes in its image. An added discard would also keep the card from testing depth early, which
// makes this pass slower.
constexpr const char* ShadowFragment = "void main() {}";

/// The sky's colours change slowly, so they are worked out on a grid of 12 × 16 fields over the screen.
constexpr int SkyCorners = 12 * 16 * 6;
// Needs `Air` before it and no vertex buffer, as `gl_VertexID` gives the field and the corner; so
// exactly `SkyCorners` vertices must be drawn. Vertex 80 is part 2 of field 13, the upper right
// corner of the second field in the second row, and lands at (-0.67, -0.75). Depth 1 puts the sky
// on the far plane, so the depth test must let equal values pass. `ray` is not normalized, because
// only then is it right between the corners too. The colour leaves as a square root and is
// interpolated like that.
constexpr const char* SkyVertex = R"(
uniform vec3 forward, side, top; // from the eye to the middle of the screen, and from there to its edges
uniform vec3 zenith, horizon, below;
out vec3 seen, ray;

void main() {
    int field = gl_VertexID / 6, part = gl_VertexID % 6;
    bool right = part == 2 || part > 3, upper = part == 1 || part == 2 || part == 4;
    vec2 corner = vec2(field % 12 + int(right), field / 12 + int(upper));
    corner = corner / vec2(12.0, 16.0) * 2.0 - 1.0;
    gl_Position = vec4(corner, 1.0, 1.0);

    ray = forward + side * corner.x + top * corner.y;
    vec3 way = normalize(ray);
    seen = way.y > 0.0 ? mix(horizon, zenith, sqrt(way.y)) : mix(horizon, below, min(-way.y * 6.0, 1.0));
    vec4 fog = Fog(way, far);
    seen = sqrt(Glowing(mix(seen, fog.rgb, fog.a), way));
}
)";

// Needs `Air` before it. `seen` arrives as a square root, so it is squared for the water and the
// root is taken again; without water, the test saves both steps. The ray must be normalized,
// because `WaterBefore` counts metres along it. The sky counts as being at the distance `far`:
// from 2 m above the water, with way.y = -0.5 and far = 100, the last 96 m are under water. From 3
// m below, looking straight up, it is 3 m, and the surface is seen as a window.
constexpr const char* SkyFragment = R"(
in vec3 seen, ray;
out vec4 result;

void main() {
    result = vec4(seen, 1.0);
    if (murk > 0.0) result.rgb = sqrt(ThroughWater(seen * seen, normalize(ray), far));
}
)";

// Needs `Air`, `FaceLight`, `FlameLight` and `Shadows` before it. Corners arrive in world space,
// already turned to the viewer. Both ends of an edge share `middle`, so light changes only from
// bottom to top, and a shadow is looked up per corner instead of per point. Colours here are
// square roots multiplied by alpha: the root of the light is therefore the right factor, and the
// fog's colour is multiplied by alpha too. Shining particles have alpha 0 and simply vanish in
// fog. Water weakens colour and alpha alike, to 0.37 at murk 0.1 and 10 m; seen from below,
// particles beyond the surface disappear.
constexpr const char* ParticleVertex = R"(
in vec3 corner;
in vec2 place;
in vec4 color;
in float lit;   // 1: like the ground
in vec3 middle; // of the lower or upper edge, whose light it has
uniform mat4 camera;
out vec2 imagePlace;
out vec4 tint;

// The light that would reach level ground there.
vec3 LightOnGround(vec3 ray) {
    const vec3 Up = vec3(0.0, 1.0, 0.0);
    vec3 place = (lightView * vec4(eye + ray, 1.0)).xyz * 0.5 + 0.5;
    vec3 seen = skyLight + sun * toLight.y * InSun(ray, place, BeforeFace(Up), true) + LanternLight(ray, Up);
    vec3 beam = TorchLight(ray, Up);
    return sqrt(seen * seen + beam * beam);
}

void main() {
    gl_Position = camera * vec4(corner, 1.0);
    imagePlace = place;
    vec3 ray = middle - eye;
    float distance = length(ray);
    vec3 way = ray / distance;
    vec4 fog = Fog(way, distance);
    vec3 seen = lit > 0.0 ? color.rgb * sqrt(LightOnGround(ray)) : color.rgb;
    tint = vec4(mix(seen, sqrt(Glowing(fog.rgb, way)) * color.a, fog.a), color.a);
    if (murk > 0.0) {
        float before = WaterBefore(way, distance);
        tint *= eye.y < waterLevel && before < distance ? 0.0 : exp(-murk * before);
    }
}
)";

constexpr const char* ParticleFragment = R"(
uniform sampler2D atlas;
in vec2 imagePlace;
in vec4 tint;
out vec4 result;

void main() {
    result = texture(atlas, imagePlace) * tint;
    if (result == vec4(0.0)) discard; // a plant hides nothing around its leaves
}
)";

/// One triangle over the whole screen, behind everything in the world.
constexpr const char* ScreenVertex = R"(
out vec2 place;

void main() {
    vec2 corner = vec2(gl_VertexID == 2 ? 3.0 : -1.0, gl_VertexID == 1 ? 3.0 : -1.0);
    place = corner * 0.5 + 0.5;
    gl_Position = vec4(corner, 1.0, 1.0);
}
)";

/// The beginning of the two programs that look for dark corners. To save time, they work on only a few points: the
/// middles of small squares of the screen.
constexpr const char* Coarse = R"(
uniform highp sampler2D depths;
uniform vec2 size, pixel; // number of points, and the part of the screen that one takes
uniform vec2 stride;      // from one of the few points to the next
uniform vec2 planes;      // the nearest and the farthest visible distance

vec2 Middle(vec2 one) { return floor((one + 0.5) * stride); }
float Away(vec2 at) {
    float depth = texture(depths, (at + 0.5) * pixel).r;
    return planes.x * planes.y / (planes.y - depth * (planes.y - planes.x));
}
)";

/// Writes how far away the few points of `Coarse` are. The texture is small, so `NookFragment` can read it quickly.
constexpr const char* DistanceFragment = R"(
out uint result;

void main() { result = floatBitsToUint(Away(Middle(floor(gl_FragCoord.xy)))); }
)";

/// Less light reaches corners, and places where things meet. This looks around each point for things in front of it. r:
/// the light that is left, g: how far away the point is.
constexpr const char* NookFragment = R"(
uniform highp usampler2D distances;
uniform vec2 few;   // number of points
uniform vec2 reach; // half the picture's width and height, 1 m away
out vec4 result;

const float Far = 24.0, Radius = 1.0; // metres
const int Steps = 7;

vec3 Point(vec2 at, float away) { return vec3(((at + 0.5) * pixel * 2.0 - 1.0) * reach, 1.0) * away; }
vec3 Point(vec2 at) { return Point(at, Away(at)); }
// Follow the face, not its edge.
vec3 Nearer(vec3 a, vec3 b) { return abs(a.z) < abs(b.z) ? a : b; }

void main() {
    vec2 here = floor(gl_FragCoord.xy), at = clamp(Middle(here), vec2(1.0), size - 2.0); // each has neighbours
    vec3 point = Point(at);
    vec3 along = Nearer(Point(at + vec2(1, 0)) - point, point - Point(at - vec2(1, 0)));
    vec3 up = Nearer(Point(at + vec2(0, 1)) - point, point - Point(at - vec2(0, 1)));
    vec3 normal = normalize(cross(up, along));

    ivec2 one = ivec2(gl_FragCoord.xy) & 3; // sixteen neighbours each look around in a different way
    float turn = float(one.x * 4 + (one.y ^ one.x)) * 0.3927, hidden = 0.0;
    vec2 wide = few * Radius / (2.0 * reach * point.z * float(Steps)), side = vec2(cos(turn), sin(turn));
    int steps = point.z < Far ? Steps : 0;
    for (int i = 0; i < steps; i++) {
        side = mat2(-0.737, 0.676, -0.676, -0.737) * side;
        vec2 there = clamp(floor(here + 0.5 + side * wide * (float(i) + 0.5)), vec2(0.0), few - 1.0);
        vec3 way = Point(Middle(there), uintBitsToFloat(texture(distances, (there + 0.5) / few).r)) - point;
        float length2 = dot(way, way), near = max(1.0 - length2 / (Radius * Radius), 0.0);
        hidden += near * max(dot(way, normal) * inversesqrt(length2 + 0.0001) - 0.12, 0.0);
    }
    float light = 1.0 / (1.0 + 3.2 * hidden / float(Steps));
    result = vec4(mix(light, 1.0, smoothstep(Far * 0.6, Far, point.z)), point.z / Far, 0.0, 1.0);
}
)";

/// Averages what `NookFragment` found at neighbouring points, but not across edges.
constexpr const char* SmoothNookFragment = R"(
uniform sampler2D source;
uniform vec2 pixel;
in vec2 place;
out vec4 result;

void main() {
    float away = texture(source, place).g, light = 0.0, all = 0.0;
    int wide = away < 1.0 ? 1 : 0; // distant corners are not darkened
    for (int x = -wide; x <= wide; x++)
        for (int y = -wide; y <= wide; y++) {
            vec2 one = texture(source, place + vec2(x, y) * 1.333 * pixel).rg; // includes the points beside it
            float same = max(1.0 - abs(one.g - away) * 40.0, 0.001) * (x == 0 ? 1.0 : 1.5) * (y == 0 ? 1.0 : 1.5);
            light += one.r * same;
            all += same;
        }
    result = vec4(vec3(light / all), 1.0);
}
)";

/// Blurs a small copy of the picture in one direction.
constexpr const char* BlurFragment = R"(
uniform sampler2D source;
uniform vec2 stride;
in vec2 place;
out vec4 result;

void main() {
    vec4 sum = texture(source, place) * 0.2;
    sum += (texture(source, place + stride) + texture(source, place - stride)) * 0.17;
    sum += (texture(source, place + stride * 2.0) + texture(source, place - stride * 2.0)) * 0.12;
    sum += (texture(source, place + stride * 3.0) + texture(source, place - stride * 3.0)) * 0.07;
    sum += (texture(source, place + stride * 4.0) + texture(source, place - stride * 4.0)) * 0.04;
    result = sum;
}
)";

// Works with `ScreenVertex`, whose `place` runs from 0 to 1 over the visible screen, so a smaller
// source is stretched to fill it. Alpha is scaled together with the colour, which keeps the two
// matched for blending. At strength 1 this is a plain copy, and at 0 nothing is left. Values are
// scaled as they are stored: where the source holds square roots, a strength of 0.5 leaves a
// quarter of the light.
constexpr const char* CopyFragment = R"(
uniform sampler2D source;
uniform float strength;
in vec2 place;
out vec4 result;

void main() { result = texture(source, place) * strength; }
)";

// Positions are in pixels from the lower left: on a screen of 800 × 600, (400, 150) becomes (0,
// -0.5). All depths are 0, so what is drawn later lies on top, as long as no depth test
// interferes. `place` is measured from the middle of the box and changes between the corners,
// while `extent` and `edge` are flat, so each corner of a shape must carry the same values. The
// shape itself has to reach beyond the box by half a pixel plus the softness, or its edge is cut
// off.
constexpr const char* CanvasVertex = R"(
in vec2 position;
in vec2 image;
in vec4 color;
in vec2 place, extent;
in vec3 edge;
uniform vec2 screen;
out vec2 imagePlace, boxPlace;
flat out vec2 boxHalf;
flat out vec3 boxEdge;
out vec4 tint;

void main() {
    gl_Position = vec4(position / screen * 2.0 - 1.0, 0.0, 1.0);
    imagePlace = image;
    boxPlace = place;
    boxHalf = extent;
    boxEdge = edge;
    tint = color;
}
)";

// `outside` is the distance to the edge of a rounded box, negative within it. With half sizes (50,
// 20) and rounding 5, the point (52, 0) has over = (7, -15) and lies 2 outside. A sharp box
// doesn't cover it; softness 4 gives 0.5 - 2 / 9 = 0.28, squared 0.08, so that shadows end gently.
// An outline keeps a band along the inner side of the edge: with width 2, a distance of -1 stays
// covered, but -20 becomes 18 and is empty. Cover scales colour and alpha together, as the colours
// contain their alpha.
constexpr const char* CanvasFragment = R"(
uniform sampler2D atlas;
in vec2 imagePlace, boxPlace;
flat in vec2 boxHalf;
flat in vec3 boxEdge; // rounding, outline, softness
in vec4 tint;
out vec4 result;

void main() {
    vec2 over = abs(boxPlace) - boxHalf + boxEdge.x;
    float outside = length(max(over, 0.0)) + min(max(over.x, over.y), 0.0) - boxEdge.x;
    if (boxEdge.y > 0.0) outside = abs(outside + boxEdge.y * 0.5) - boxEdge.y * 0.5;
    float cover = clamp(0.5 - outside / (1.0 + 2.0 * boxEdge.z), 0.0, 1.0);
    if (boxEdge.z > 0.0) cover *= cover;
    result = texture(atlas, imagePlace) * tint * cover;
}
)";

} // namespace shaders
