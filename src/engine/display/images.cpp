/*
 * Draws small images from shapes described by their distance to a point, negative inside. The
 * constructor reads and prepares the shapes once; `Draw` groups them into layers, paints these in
 * order and converts the result to bytes. Distances are measured in the unit square and multiplied
 * by the image size, so an image can be drawn sharply at each size.
 */
#include "engine/display/images.h"

#include "engine/data/text.h"
#include "engine/log/log.h"

namespace {

float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }

float SegmentDistance(Vector2 p, Vector2 a, Vector2 b) {
    Vector2 way = b - a, from = p - a;
    float length = way.SqrMagnitude();
    // The nearest point is limited to the segment, which gives lines round ends. For p (2, 1) and
    // a segment from (0, 0) to (1, 0), the part 2 becomes 1 and the distance is about 1.41. A
    // segment without length counts as a point, which avoids dividing by 0.
    return (from - way * (length > 0 ? Clamp01(Dot(from, way) / length) : 0)).Magnitude();
}

float LineDistance(Vector2 p, const std::vector<Vector2>& points) {
    // A single point makes a dot. 10 is farther than anything in the unit square.
    float nearest = points.size() == 1 ? Distance(p, points[0]) : 10;
    for (size_t i = 0; i + 1 < points.size(); i++)
        nearest = std::min(nearest, SegmentDistance(p, points[i], points[i + 1]));
    return nearest;
}

/// Returns the distance from the edge of a polygon, negative inside.
float PolygonDistance(Vector2 p, const std::vector<Vector2>& points) {
    float nearest = 10;
    bool inside = false;
    // `j` is the corner before `i` and starts at the last one, which closes the polygon.
    for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
        Vector2 a = points[i], b = points[j];
        nearest = std::min(nearest, SegmentDistance(p, a, b));
        // Counts the edges to the right of the point; an odd number means inside. The first test
        // lets through just edges with ends on both sides of the point's height, so the division
        // is never by 0, and a corner shared by two edges is not counted twice.
        if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
    }
    return inside ? -nearest : nearest;
}

float ShapeDistance(const ImageShape& shape, Vector2 p) {
    float distance;
    if (shape.circle) distance = Distance(p, *shape.circle) - shape.radius;
    else if (!shape.line.empty()) return LineDistance(p, shape.line) - shape.width / 2;
    else distance = PolygonDistance(p, shape.polygon) - shape.round;
    // With a width, the shape becomes a band along its edge: a circle of radius 0.3 and width 0.1
    // covers distances from 0.25 to 0.35 from its middle.
    return shape.width > 0 ? std::abs(distance) - shape.width / 2 : distance;
}

/// A curve through all points.
std::vector<Vector2> Smoothed(const std::vector<Vector2>& points, bool closed) {
    constexpr int Steps = 8;
    int count = static_cast<int>(points.size());
    // The curve needs one neighbour on each side of a segment. A closed curve takes them from the
    // other end of the list, an open one repeats its end points.
    auto at = [&](int i) { return points[closed ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
    std::vector<Vector2> curve;
    for (int i = 0; i < (closed ? count : count - 1); i++)
        for (int step = 0; step < Steps; step++) {
            // A Catmull-Rom curve: at t = 0 the formula gives exactly the point `i`, so the curve
            // passes through all points.
            float t = step / static_cast<float>(Steps), t2 = t * t, t3 = t2 * t;
            curve.push_back((at(i) * 2 + (at(i + 1) - at(i - 1)) * t +
                             (at(i - 1) * 2 - at(i) * 5 + at(i + 1) * 4 - at(i + 2)) * t2 +
                             (at(i) * 3 - at(i - 1) - at(i + 1) * 3 + at(i + 2)) * t3) *
                            0.5f);
        }
    // The last step stops at 7/8 of the final segment, so the end point is added.
    if (!closed) curve.push_back(points.back());
    return curve;
}

// Smoothing comes before closing, because `Smoothed` goes round by itself; a repeated first point
// would disturb the curve there.
ImageShape Prepared(ImageShape shape) {
    if (shape.smooth && shape.polygon.size() > 2) shape.polygon = Smoothed(shape.polygon, true);
    if (shape.smooth && shape.line.size() > 2) shape.line = Smoothed(shape.line, shape.closed);
    if (shape.closed && !shape.line.empty()) shape.line.push_back(shape.line.front());
    // For a line, width 0 means the usual stroke; for circles and polygons it means filled.
    if (!shape.line.empty() && shape.width == 0) shape.width = Images::StrokeWidth;
    return shape;
}

/// Shapes of one colour that touch become one shape, without a seam.
struct Layer {
    // Must not be empty, as `Cover` and `Draw` take the common properties from the first shape.
    std::vector<ImageShape> shapes;

    // The smallest distance joins the shapes. A mirrored shape is measured again from the mirrored
    // point, x 0.2 becoming 0.8, so its own points need no change.
    float DistanceAt(Vector2 p) const {
        float nearest = 10;
        for (auto& shape : shapes) {
            nearest = std::min(nearest, ShapeDistance(shape, p));
            if (shape.mirror) nearest = std::min(nearest, ShapeDistance(shape, {1 - p.x, p.y}));
        }
        return nearest;
    }

    /// How much of a pixel the shape covers, by its distance in pixels.
    float Cover(float distance, float size) const {
        float soft = shapes[0].soft * size;
        // The edge is one pixel wide: full cover at -0.5, half at 0, none at 0.5.
        if (soft <= 0) return Clamp01(0.5f - distance);
        // A soft shape fades outwards from its edge; halfway out a quarter is left.
        float fade = 1 - Clamp01(distance / soft);
        return fade * fade;
    }
};

} // namespace

Images::Images(Resources& resources, const Palette& palette) {
    ReadNamed(resources, "icons", palette, [this](const std::string& name, const Json& json, JsonReader& reader) {
        std::vector<ImageShape> shapes;
        reader.Read(json, shapes);
        for (auto& shape : shapes) {
            // The three conditions count as 0 or 1, so the sum is the number of forms given.
            if (!shape.polygon.empty() + !shape.line.empty() + shape.circle.has_value() != 1)
                reader.Fail(json, "each shape has one of polygon, line and circle");
            shape = Prepared(std::move(shape));
        }
        if (!images_.emplace(name, std::move(shapes)).second) reader.Fail(json, "a second image of this name");
    });
    // `Draw` falls back on this image without a further check, so it has to exist.
    if (!Has("missing")) throw DataError("icons: no image \"missing\"");
}

std::vector<std::string> Images::Names() const {
    std::vector<std::string> names;
    for (auto& [name, shapes] : images_) names.push_back(name);
    return names;
}

Pixels Images::Draw(std::string_view name, int size) const {
    auto found = images_.find(name);
    if (found == images_.end()) {
        Log::Warning("[Images] No image \"{0}\"", name);
        found = images_.find("missing");
    }

    std::vector<Layer> layers;
    for (auto& shape : found->second) {
        // Joins neighbours in the list alone. A shape with another colour between two equal ones
        // keeps its place in the painting order.
        bool joins = !layers.empty() && layers.back().shapes[0].color == shape.color &&
                     layers.back().shapes[0].cut == shape.cut && layers.back().shapes[0].soft == shape.soft;
        if (!joins) layers.emplace_back();
        layers.back().shapes.push_back(shape);
    }

    std::vector<Color> colors(static_cast<size_t>(size) * size, Color{0, 0, 0, 0});
    constexpr int Block = 8;
    // Half the diagonal of a block is 8 * 0.7071, and 1 more leaves room for the soft edge. A
    // distance cannot change by more than the way moved, so the value in the middle can decide for
    // the whole block.
    float reach = Block * 0.7072f + 1; // from the middle of a block to the furthest pixel
    for (auto& layer : layers) {
        Color color = layer.shapes[0].color.value_or(Paint{}).color;
        auto paint = [&](int x, int y, float distance) {
            Color& pixel = colors[static_cast<size_t>(y) * size + x];
            // The colours in the buffer are already multiplied by alpha, so old and new parts are
            // simply added: half cover of white on an empty pixel gives 0.5 in all four parts. A
            // cut scales down what is there and adds nothing.
            float cover = layer.Cover(distance, static_cast<float>(size)) * color.a, rest = 1 - cover;
            if (layer.shapes[0].cut) pixel = {pixel.r * rest, pixel.g * rest, pixel.b * rest, pixel.a * rest};
            else
                pixel = {pixel.r * rest + color.r * cover, pixel.g * rest + color.g * cover,
                         pixel.b * rest + color.b * cover, pixel.a * rest + cover};
        };
        auto distanceAt = [&](float x, float y) {
            return layer.DistanceAt(Vector2{x, y} / static_cast<float>(size)) * size;
        };
        for (int top = 0; top < size; top += Block)
            for (int left = 0; left < size; left += Block) {
                // Most blocks are completely inside or outside.
                float middle = distanceAt(left + Block / 2.f, top + Block / 2.f);
                // A soft shape reaches further out, so its fading part must not be skipped.
                if (middle > reach + layer.shapes[0].soft * size) continue;
                // The limit matters for sizes that are not a multiple of 8, where the last blocks
                // are cut short. In a block that is completely inside, the distance of the middle
                // serves for all pixels.
                for (int y = top; y < std::min(top + Block, size); y++)
                    for (int x = left; x < std::min(left + Block, size); x++)
                        paint(x, y, middle < -reach ? middle : distanceAt(x + 0.5f, y + 0.5f));
            }
    }

    Pixels pixels{size, size, {}};
    pixels.data.reserve(colors.size());
    auto byte = [](float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); };
    for (const Color& c : colors) pixels.data.push_back({byte(c.r), byte(c.g), byte(c.b), byte(c.a)});
    return pixels;
}
