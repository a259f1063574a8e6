// A clearing with a train and a HUD, to look at and to measure with. For tests and benchmarks.
#pragma once

#include "engine/display/art.h"
#include "engine/display/daylight.h"

// Fills `picture` in two independent parts: `AddClearing` for the world and `AddHud` for the
// canvas. Both append, so a second call adds everything again. `art` and `daylight` are only
// referred to and must live as long as this.
struct SamplePicture {
    Art& art;
    const Daylight& daylight;
    Picture picture{};

    Color Paint(std::string_view name, float alpha = 1) const {
        // An unknown name throws, as `value` finds no colour.
        return art.palette.Find(name).value().WithAlpha(alpha);
    }

    void Put(const char* mesh, const Vector3& at, float turn = 0, float size = 1, Color color = {}) {
        picture.instances.push_back(
            {mesh, Matrix34::Trs(at, Quaternion::Euler(0, turn, 0), Vector3::One() * size), color});
    }

    static float Height(float x, float z) {
        // Two layers of waves, a wide one and a finer, lower one. At x = 3 `away` is 0 and so is
        // the height; from x = 30 on it is 1, which gives the full hills plus 3 m.
        float hills =
            std::sin(x * 0.07f + 1) * std::cos(z * 0.06f) * 2.2f + std::sin(x * 0.19f) * std::sin(z * 0.17f + 2) * 0.5f;
        float away = Clamp01((std::abs(x - 3) - 5) / 22); // flat along the track
        return hills * away + away * away * 3;
    }

    /// `sunHeight` in degrees above the horizon.
    void AddClearing(float sunHeight) {
        // 61 points along 240 m make 60 steps of 4 m, from -120 to 120.
        constexpr int Side = 61;
        constexpr float Size = 240;
        std::vector<float> heights;
        // The ground lies 0.05 below `Height`, which gives the places of trees and plants.
        for (int row = 0; row < Side; row++)
            for (int column = 0; column < Side; column++)
                heights.push_back(Height((column / (Side - 1.f) - 0.5f) * Size, (row / (Side - 1.f) - 0.5f) * Size) -
                                  0.05f);
        art.meshes.Add("sample/ground",
                       TerrainMesh(heights, Side, {Size, Size}, [&](const Vector3& middle, const Vector3& normal) {
                           // Lies between -1 and 1. Its sign picks the second colour and its size
                           // how much of it is mixed in, up to 40 %.
                           float patch = std::sin(middle.x * 0.31f) * std::cos(middle.z * 0.27f + middle.x * 0.1f);
                           Color grass =
                               Lerp(Paint("grass"), Paint(patch > 0 ? "leafDark" : "straw"), std::abs(patch) * 0.4f);
                           // Steep ground turns into soil: none while `normal.y` is 0.97 or more,
                           // and nothing but soil from about 0.887 down.
                           return Lerp(grass, Paint("soil"), Clamp01((0.97f - normal.y) * 12));
                       }));
        Put("sample/ground", {});

        // 28 pieces, 4 m apart, from z = -56 to 52.
        for (int i = -14; i < 14; i++) Put("track", {3, 0, i * 4.f});
        Put("carriage", {3, 0, 12});
        Put("flatcar", {3, 0, -0.4f});
        Put("carriage", {3, 0, 24.4f});
        Put("crate", {3.6f, 1.35f, 2.6f}, 10);
        Put("crate", {2.6f, 1.35f, 2.9f}, -15);
        Put("crate", {3.2f, 2.15f, 2.7f}, 30);
        Put("barrel", {2.2f, 1.35f, 0.4f});
        Put("barrel", {2.3f, 1.35f, 1.2f});
        Put("lantern", {4, 1.35f, -4.6f}, 180);
        Put("person", {-1.1f, 0, -0.4f}, 12);
        Put("campfire", {-3.6f, 0, 5.2f});
        Put("log", {-5, 0, 4.2f}, 60);
        Put("log", {-3.4f, 0, 7}, 5);
        Put("stump", {-1.7f, 0, 4.4f});
        Put("crate", {-6.4f, 0, 7.4f}, 20);
        Put("lantern", {-0.2f, 0, 8.6f});
        Put("boulder", {-10, Height(-10, 12), 12}, 40);
        Put("rock", {-2.9f, 0, 1.4f}, 10, 0.6f);
        for (int i = 0; i < 4; i++) Put("fence", {-9.5f + i * 2.2f, 0, 16.5f});

        uint32_t seed = 7;
        // A fixed seed gives the same sequence in each run, so pictures and measurements can be
        // compared. The multiplication wraps at 32 bits; the upper 24 bits, divided by 2^24, give
        // a number from 0 to just below 1.
        auto random = [&] { return static_cast<float>((seed = seed * 1664525 + 1013904223) >> 8) / (1 << 24); };
        // Names that appear twice are picked twice as often.
        const char* trees[] = {"pine", "pineSlim", "pine", "birch", "oak", "pineSlim"};
        for (int i = 0; i < 420; i++) {
            // All five numbers are drawn before a tree may be skipped. So a change to the rule
            // below does not move the other trees.
            float x = (random() - 0.5f) * 150, z = random() * 150 - 50, turn = random() * 360,
                  size = 0.8f + random() * 0.7f;
            int kind = static_cast<int>(random() * 6);
            float clearing = Distance(Vector2{x, z}, Vector2{-4, 4});
            // Keeps trees 6 m away from the middle of the track and 15 m from the middle of the
            // clearing.
            if (std::abs(x - 3) < 6 || clearing < 15) continue;
            Put(trees[kind], {x, Height(x, z), z}, turn, size);
        }
        for (int i = 0; i < 420; i++) {
            float x = (random() - 0.5f) * 60, z = random() * 60 - 15, turn = random() * 360,
                  size = 0.7f + random() * 0.8f;
            float kind = random();
            // Keeps the track and the surroundings of the campfire free.
            if (std::abs(x - 3) < 2.2f || Distance(Vector2{x, z}, Vector2{-3.6f, 5.2f}) < 2.5f) continue;
            bool open = std::abs(x - 3) > 4 && Distance(Vector2{x, z}, Vector2{-4, 4}) > 8;
            // Bushes need open ground; elsewhere their share goes to rocks, which are smaller
            // there. A `kind` of 0.05 is a bush in the open, but near the track a rock of 0.4
            // times the size. From 0.11 on it is a tuft.
            Put(kind < 0.07f && open ? "bush"
                : kind < 0.11f       ? "rock"
                                     : "tuft",
                {x, Height(x, z), z}, turn, kind < 0.11f && !open ? size * 0.4f : size);
        }
        // Smoke above the campfire. Each puff is higher, larger and fainter than the one before:
        // the last is at 4.4 m with size 2.18 and an alpha of 0.07.
        for (int i = 0; i < 7; i++)
            picture.particles.push_back({{-3.6f + i * 0.11f, 1.1f + i * 0.55f, 5.2f + std::sin(i * 1.3f) * 0.1f},
                                         0.5f + i * 0.28f,
                                         i * 40.f,
                                         Paint("mist", 0.34f - i * 0.045f),
                                         "puff"});
        picture.particles.push_back(
            {{-3.6f, 0.5f, 5.2f}, 5, 0, Paint("fire", sunHeight < 10 ? 0.5f : 0.15f), "soft", true});
        if (sunHeight < 10)
            for (Vector3 lamp : {Vector3{0.2f, 1.92f, 8.6f}, Vector3{3.6f, 3.27f, -4.6f}})
                picture.particles.push_back({lamp, 2.2f, 0, Paint("lamp", 0.55f), "soft", true});

        picture.view = {{-3.7f, 2.7f, -6.2f}, Quaternion::Euler(8, 21, 0), 58, 0.1f, 400};
        picture.sun.direction = Quaternion::Euler(sunHeight, -128, 0) * Vector3::Forward();
        picture.fog = {{}, {}, 0.75f, 60, 40, 1};
        picture.sky.clouds = 0.7f;
        // Comes after the sun's direction and the clouds are set, so that it gets them with the
        // picture.
        daylight.Color(picture);
    }

    // --- the canvas, which is 720 units high ---

    float scale = 1, width = 1280;

    Picture::Element& Add(Rect rect, Color color) {
        // The reference holds only until the next call, because the canvas may move when it grows.
        // `scale` is built in here, so it must be set before.
        return picture.canvas.emplace_back(Picture::Element{rect, {{}, {scale, 0}, {0, scale}}, color});
    }
    void Panel(Rect rect, float rounding, Color color) { Add(rect, color).image.rounding = rounding; }
    void Icon(const char* name, Vector2 middle, float size, Color color) {
        Add({middle.x - size / 2, middle.y - size / 2, size, size}, color).image.name = name;
    }
    void Text(std::string text, Rect rect, float size, Color color, ETextAlign align = ETextAlign::Left,
              bool bold = false) {
        Add(rect, color).text =
            Picture::Text{std::move(text),
                          {.size = size, .bold = bold, .align = align, .vertical = ETextVertical::Middle},
                          {0, 0, 0, 0.45f}};
    }
    void Button(const char* icon, Vector2 middle, float size, bool strong = false) {
        Rect rect{middle.x - size / 2, middle.y - size / 2, size, size};
        // A rounding of half the size makes a circle. Disc, edge and icon are added in this order,
        // since later elements cover earlier ones.
        Panel(rect, size / 2, strong ? Paint("ember", 0.92f) : Paint("ink", 0.5f));
        auto& edge = Add(rect, Paint("white", strong ? 0.5f : 0.22f));
        edge.image.rounding = size / 2;
        edge.image.outline = 2;
        Icon(icon, middle, size * 0.52f, Paint("white", 0.95f));
    }
    void Bar(const char* icon, Vector2 at, float length, float part, const char* color) {
        Icon(icon, {at.x + 13, at.y + 11}, 24, Paint(color));
        Panel({at.x + 32, at.y + 5, length, 12}, 6, Paint("ink", 0.55f));
        // Leaves a border of 2 units around the fill. The rectangle keeps its full length and
        // `amount` cuts it: with a length of 210 and a part of 0.82, about 169 of 206 units show.
        auto& fill = Add({at.x + 34, at.y + 7, length - 4, 8}, Paint(color));
        fill.image.rounding = 4;
        fill.image.fill = Picture::Fill::FromLeft;
        fill.image.amount = part;
    }

    void AddHud(Vector2 screen) {
        // A screen of 1920 x 1080 gives a scale of 1.5 and a width of 1280. Both are needed by
        // everything below.
        scale = screen.y / 720;
        width = screen.x / scale;
        // Very wide screens get a larger margin at both sides: 2400 x 1080 is 1600 units wide, so
        // `left` is 72 and `right` 1528.
        float notch = width > 1400 ? 44 : 0, left = 28 + notch, right = width - 28 - notch;

        Bar("heart", {left, 668}, 210, 0.82f, "health");
        Bar("bolt", {left, 640}, 170, 0.6f, "stamina");
        Bar("fork", {left, 612}, 130, 0.45f, "food");
        Bar("drop", {left, 584}, 130, 0.7f, "water");

        Panel({left, 462, 268, 92}, 12, Paint("ink", 0.5f));
        Panel({left, 474, 4, 68}, 2, Paint("gold"));
        Text("Before the cold comes", {left + 18, 520, 240, 24}, 16, Paint("gold"), ETextAlign::Left, true);
        Text("Bring <b>planks</b>  <color=#F0C04C>6</color> / 10\nLight the stove", {left + 18, 468, 244, 50}, 15,
             Paint("paper"));

        Text("Birch Halt", {width / 2 - 150, 674, 300, 28}, 20, Paint("paper"), ETextAlign::Center, true);
        Text("Day 3   18:40", {width / 2 - 150, 650, 300, 22}, 15, Paint("mist"), ETextAlign::Center);

        Button("menu", {right - 28, 664}, 56);
        Button("map", {right - 96, 664}, 56);
        Button("backpack", {right - 164, 664}, 56);
        Panel({right - 330, 644, 118, 40}, 20, Paint("ink", 0.5f));
        Icon("coin", {right - 310, 664}, 28, Paint("gold"));
        Text("1 250", {right - 290, 644, 66, 40}, 18, Paint("paper"), ETextAlign::Right, true);

        Vector2 stick{left + 116, 150};
        Panel({stick.x - 92, stick.y - 92, 184, 184}, 92, Paint("ink", 0.28f));
        auto& ring = Add({stick.x - 92, stick.y - 92, 184, 184}, Paint("white", 0.3f));
        ring.image.rounding = 92;
        ring.image.outline = 2;
        // The knob is 76 wide, so its middle is 16 to the right of the ring's and 40 above it, as
        // if pushed.
        Panel({stick.x - 22, stick.y + 2, 76, 76}, 38, Paint("white", 0.6f));

        Button("axe", {right - 84, 132}, 120, true);
        Button("jump", {right - 52, 252}, 72);
        Button("crouch", {right - 142, 244}, 72);
        Button("run", {right - 202, 168}, 72);
        Button("hand", {right - 200, 80}, 72);

        const char* slots[] = {"axe", "bandage", "flame", "key", nullptr};
        // Five slots of 66 units, 73 apart, take 358 units, so starting 180 left of the middle
        // centres them. The first looks selected and has no count; the last has no icon and stays
        // an empty frame.
        for (int i = 0; i < 5; i++) {
            Rect slot{width / 2 - 180 + i * 73.f, 22, 66, 66};
            Panel(slot, 12, Paint("ink", 0.55f));
            auto& edge = Add(slot, i == 0 ? Paint("ember") : Paint("white", 0.16f));
            edge.image.rounding = 12;
            edge.image.outline = i == 0 ? 3.f : 1.5f;
            if (!slots[i]) continue;
            Icon(slots[i], {slot.x + 33, slot.y + 35}, 40, Paint("paper"));
            if (i)
                Text(std::to_string(i * 3), {slot.x, slot.y + 3, 60, 18}, 14, Paint("paper"), ETextAlign::Right, true);
        }
        // A dot in the middle of the screen: 357 + 3 is half of 720.
        Panel({width / 2 - 3, 357, 6, 6}, 3, Paint("white", 0.85f));
    }
};
