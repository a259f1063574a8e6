/*
 * Turns the elements of a picture, in their order, into vertices, indices and runs of equal
 * clipping. `Build` sends each visible element to `AddText` or `AddImage`, which work out boxes in
 * pixels and fetch their spots from the atlas; all of them end in `AddPiece`, which writes the
 * triangles. Text layouts are kept from one build to the next, while the three lists start empty
 * each time. If the atlas fills up on the way, the spots that did not fit come back empty, and its
 * `Full` tells so afterwards.
 */
#include "engine/display/canvas_batch.h"

#include "engine/display/font.h"

namespace {

// The colour is multiplied by its alpha, like the letters in the atlas. Red 1, green 0.5 and alpha
// 0.5 become 128, 64, 0, 128.
std::array<uint8_t, 4> Bytes(const Color& c) {
    auto byte = [](float part) { return static_cast<uint8_t>(Clamp01(part) * 255 + 0.5f); };
    return {byte(c.r * c.a), byte(c.g * c.a), byte(c.b * c.a), byte(c.a)};
}

// True if the box is neither turned nor mirrored. Only then do its edges run along the pixels, so
// that rounding to whole pixels makes sense.
bool IsUpright(const Picture::Placing& placing) {
    return placing.right.y == 0 && placing.up.x == 0 && placing.right.x > 0 && placing.up.y > 0;
}

/// The filled part of the unit square, as one or two convex pieces.
std::vector<std::vector<Vector2>> Filled(Picture::Fill fill, float amount) {
    using enum Picture::Fill;
    amount = Clamp01(amount);
    Vector2 low{0, 0}, high{1, 1};
    switch (fill) {
    case Whole: break;
    case FromLeft: high.x = amount; break;
    case FromRight: low.x = 1 - amount; break;
    case FromBottom: high.y = amount; break;
    case FromTop: low.y = 1 - amount; break;
    case Clockwise:
    case CounterClockwise: {
        // Clockwise from the middle of the upper edge, in two halves, so that each is convex.
        std::vector<std::vector<Vector2>> pieces;
        auto edge = [&](float turn) { // 0 to 1
            float angle = turn * 2 * Pi;
            // Sine for x and cosine for y make turn 0 point up and let the angle grow clockwise.
            Vector2 way{std::sin(angle), std::cos(angle)};
            // Stretches the direction until it meets the edge of the square: a turn of 0.125 gives
            // (0.5, 0.5), the upper right corner.
            Vector2 point = way / (2 * std::max(std::abs(way.x), std::abs(way.y)));
            return Vector2{0.5f + (fill == Clockwise ? point.x : -point.x), 0.5f + point.y};
        };
        // With an amount of 0.7, the first piece runs from 0 to 0.5 past the corners at 0.125 and
        // 0.375, the second from 0.5 to 0.7 past the one at 0.625. Without the corners the piece
        // would cut straight across them.
        for (float start : {0.f, 0.5f}) {
            if (amount <= start) break;
            float end = std::min(amount, start + 0.5f);
            std::vector<Vector2> piece{{0.5f, 0.5f}, edge(start)};
            for (float corner : {start + 0.125f, start + 0.375f})
                if (corner < end) piece.push_back(edge(corner));
            piece.push_back(edge(end));
            pieces.push_back(std::move(piece));
        }
        return pieces;
    }
    }
    // An amount of 0 leaves nothing to draw.
    if (low.x >= high.x || low.y >= high.y) return {};
    return {{{low.x, low.y}, {low.x, high.y}, {high.x, high.y}, {high.x, low.y}}};
}

} // namespace

/// A rectangle on the screen.
struct CanvasBatch::Box {
    Vector2 origin, right, up; // the lower left corner and the two edges, in pixels
    Rect image;                // in the atlas
    std::array<uint8_t, 4> color{};
    Vector2 size; // pixels
    float rounding = 0, outline = 0, softness = 0;

    // Cuts out a part of the box. `part` is given in shares of the box and `imagePart` in shares
    // of its image, so the two can be stretched differently.
    Box Part(const Rect& part, const Rect& imagePart) const {
        Box box = *this;
        box.origin = origin + right * part.x + up * part.y;
        box.right = right * part.width;
        box.up = up * part.height;
        box.size = size * Vector2{part.width, part.height};
        box.image = {image.x + image.width * imagePart.x, image.y + image.height * imagePart.y,
                     image.width * imagePart.width, image.height * imagePart.height};
        return box;
    }
};

void CanvasBatch::Build(const Picture& picture, Vector2 screen, Atlas& atlas) {
    vertices_.clear();
    indices_.clear();
    runs_.clear();
    auto add = [&](const Picture::Element& element) {
        size_t before = indices_.size();
        element.text ? AddText(element, atlas) : AddImage(element, atlas);
        size_t count = indices_.size() - before;
        // Blank texts and boxes without size add nothing and must not start a run.
        if (!count) return;
        // Only neighbours with the same clip share a run. Joining others would change the drawing
        // order, and with it what covers what.
        if (runs_.empty() || runs_.back().clip != element.clip) runs_.push_back({element.clip, before, 0});
        runs_.back().count += count;
    };
    for (auto& element : picture.canvas)
        if (element.color.a > 0) add(element);
    // Comes last and without a clip, so that it covers the whole screen.
    if (picture.veil.a > 0) add({{0, 0, screen.x, screen.y}, {}, picture.veil});

    // Forgets texts that have not been shown for a while.
    if (++frame_ % 256 == 0) std::erase_if(layouts_, [&](auto& kept) { return kept.second.lastUse < frame_ - 256; });
}

// Corners may lie a little outside 0 to 1. The image place and the distance from the middle then
// continue beyond the box, while `half` keeps the true size, so the edge stays where it belongs.
void CanvasBatch::AddPiece(const Box& box, std::span<const Vector2> corners) {
    auto first = static_cast<uint32_t>(vertices_.size());
    for (Vector2 corner : corners)
        vertices_.push_back({box.origin + box.right * corner.x + box.up * corner.y,
                             {box.image.x + box.image.width * corner.x, box.image.y + box.image.height * corner.y},
                             box.color,
                             (corner - Vector2{0.5f, 0.5f}) * box.size,
                             box.size / 2,
                             box.rounding,
                             box.outline,
                             box.softness});
    // A fan around the first corner, which is right for convex pieces only. Four corners give the
    // triangles 0, 1, 2 and 0, 2, 3.
    for (uint32_t i = 2; i < corners.size(); i++) indices_.insert(indices_.end(), {first, first + i - 1, first + i});
}

void CanvasBatch::AddImage(const Picture::Element& element, Atlas& atlas) {
    const Picture::Image& image = element.image;
    const Picture::Placing& placing = element.placing;
    const Rect& rect = element.rect;
    Vector2 low = placing.Point({rect.x, rect.y});
    Box box{low, placing.right * rect.width, placing.up * rect.height, {}, Bytes(element.color)};
    bool upright = IsUpright(placing);
    if (upright && image.softness == 0) { // edges are sharp on whole pixels
        // Taken before the origin is rounded. Both corners are rounded, not the size, so that
        // boxes that touch still touch afterwards: 10.4 to 20.6 becomes 10 to 21.
        Vector2 high = low + box.right + box.up;
        auto snap = [](Vector2 p) { return Vector2{std::floor(p.x + 0.5f), std::floor(p.y + 0.5f)}; };
        box.origin = snap(low);
        high = snap(high);
        // A thin line never disappears.
        box.right = {std::max(high.x - box.origin.x, rect.width > 0 ? 1.f : 0.f), 0};
        box.up = {0, std::max(high.y - box.origin.y, rect.height > 0 ? 1.f : 0.f)};
    }
    // Lengths of the edges, so this holds for turned boxes too.
    box.size = {box.right.Magnitude(), box.up.Magnitude()};
    if (box.size.x <= 0 || box.size.y <= 0) return;
    float scale = placing.up.Magnitude();
    // More than half the shorter side would make the round corners overlap.
    box.rounding = std::min(image.rounding * scale, std::min(box.size.x, box.size.y) / 2);
    box.outline = image.outline > 0 ? std::max(image.outline * scale, 1.f) : 0;
    box.softness = image.softness * scale;

    if (image.name.empty()) {
        // An image part without size: every corner reads the same white point, so only the box's
        // own colour shows, even where the piece is enlarged below.
        box.image = {atlas.White().x, atlas.White().y, 0, 0};
        for (auto& piece : Filled(image.fill, image.amount)) {
            // A soft, round or turned edge needs room outside the box.
            float room = box.softness + (box.rounding > 0 || !upright ? 1.f : 0.f);
            for (Vector2& corner : piece) {
                // Maps 0 to -1 and 1 to +1, so outer edges move outwards while the cut edge of a
                // partial fill stays. With a room of 1 and a width of 50, 0 becomes -0.02 and 1
                // becomes 1.02.
                if (corner.x == 0 || corner.x == 1) corner.x += (corner.x * 2 - 1) * room / box.size.x;
                if (corner.y == 0 || corner.y == 1) corner.y += (corner.y * 2 - 1) * room / box.size.y;
            }
            AddPiece(box, piece);
        }
        return;
    }

    // Atlas images are square, so the longer side decides how finely the image is drawn.
    int pixels = RoundToInt(std::max(box.size.x, box.size.y));
    if (image.slice <= 0) {
        box.image = atlas.Image(image.name, pixels).Part();
        for (auto& piece : Filled(image.fill, image.amount)) AddPiece(box, piece);
        return;
    }
    // The outer quarters keep their size; only the middle stretches.
    float corner = std::min(image.slice * scale, std::min(box.size.x, box.size.y) / 2);
    // Four times the corner makes a quarter of the image as large as the corner on the screen: a
    // corner of 12 pixels asks for an image of 48.
    box.image = atlas.Image(image.name, RoundToInt(corner * 4)).Part();
    // Each of the nine parts counts as a box of its own, so rounding or an outline would show at
    // the inner seams.
    box.rounding = box.outline = box.softness = 0;
    float x = corner / box.size.x, y = corner / box.size.y;
    // In a box 100 pixels wide with a corner of 10, the columns end at 0.1, 0.9 and 1, while the
    // image is always split at its quarters.
    const float columns[] = {0, x, 1 - x, 1}, rows[] = {0, y, 1 - y, 1}, parts[] = {0, 0.25f, 0.75f, 1};
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++)
            AddPiece(
                box.Part({columns[column], rows[row], columns[column + 1] - columns[column], rows[row + 1] - rows[row]},
                         {parts[column], parts[row], parts[column + 1] - parts[column], parts[row + 1] - parts[row]}),
                Filled(Picture::Fill::Whole, 1)[0]);
}

// Finds a kept layout or makes one. Different texts can share a hash, and one text can be shown in
// several styles or widths, so all three are compared. The reference stays valid while more
// layouts are added; only the clean-up at the end of `Build` removes any.
const TextLayout& CanvasBatch::LayoutOf(const Picture::Text& text, float width) {
    size_t hash = std::hash<std::string>()(text.text);
    auto [begin, end] = layouts_.equal_range(hash);
    for (auto kept = begin; kept != end; ++kept)
        if (kept->second.width == width && kept->second.style == text.style && kept->second.text == text.text) {
            kept->second.lastUse = frame_;
            return kept->second.layout;
        }
    return layouts_.emplace(hash, Kept{text.text, text.style, width, TextLayout(text.text, text.style, width), frame_})
        ->second.layout;
}

void CanvasBatch::AddText(const Picture::Element& element, Atlas& atlas) {
    const Picture::Text& text = *element.text;
    const TextLayout& layout = LayoutOf(text, element.rect.width);
    if (text.shadow.a > 0) {
        // A sixteenth of the letter size, but at least one pixel: letters of 32 pixels get a
        // shadow 2 pixels below. It is added first so that the letters cover it.
        float down = std::max(text.style.size * element.placing.up.Magnitude() / 16, 1.f);
        AddLetters(element, layout, text.style, {0, -std::floor(down + 0.5f)},
                   text.shadow.WithAlpha(text.shadow.a * element.color.a), false, atlas);
    }
    AddLetters(element, layout, text.style, {}, element.color, true, atlas);
}

void CanvasBatch::AddLetters(const Picture::Element& element, const TextLayout& layout, const TextStyle& style,
                             Vector2 shift, const Color& color, bool ownColors, Atlas& atlas) {
    const Picture::Placing& placing = element.placing;
    const Rect& rect = element.rect;
    float scale = placing.up.Magnitude();
    if (scale <= 0) return;
    bool upright = IsUpright(placing);
    Vector2 along = placing.right / scale, upwards = placing.up / scale;
    // Values of 0, 1 and 2 put none, half or all of the spare height above the text. `start` below
    // divides the spare width of each line in the same way.
    float above = (rect.height - layout.Size().y) * (static_cast<float>(style.vertical) / 2);

    Box box{};
    box.size = {1e4f, 1e4f}; // so large that its edges do not affect the letters
    for (auto& line : layout.Lines()) {
        float start = rect.x + (rect.width - line.width) * (static_cast<float>(style.align) / 2);
        float baseline = rect.y + rect.height - above - line.baseline;
        for (size_t i = line.first; i < line.first + line.count; i++) {
            auto& glyph = layout.Glyphs()[i];
            Vector2 pen = placing.Point({start + glyph.x, baseline}) + shift;
            // Letters above 200 pixels are drawn at 200 pixels and stretched.
            float size = glyph.size * scale, drawn = std::min(size, 200.f), part = 0;
            if (upright) {
                // The pen keeps a quarter of a pixel in x for even spacing: 10.3 becomes pixel 10
                // and a shift of 0.25, which is drawn into the letter itself. In y it goes to a
                // whole pixel, so that a line stands level.
                float quarters = std::floor(pen.x * 4 + 0.5f) / 4;
                pen = {std::floor(quarters), std::floor(pen.y + 0.5f)};
                part = quarters - pen.x;
            }
            Atlas::Spot spot = atlas.Letter(glyph.number, glyph.bold, drawn, part);
            // Blanks have no picture, and neither has a letter that did not fit into the atlas.
            if (!spot.width) continue;
            // Also scales the distance from the pen: a letter of 400 pixels is drawn at 200 and
            // stretched by 2.
            float stretch = size / drawn;
            box.origin =
                pen + (along * static_cast<float>(spot.left) + upwards * static_cast<float>(spot.bottom)) * stretch;
            box.right = along * (spot.width * stretch);
            box.up = upwards * (spot.height * stretch);
            box.image = spot.Part();
            // A letter with its own colour still fades with the element. Shadows pass `ownColors`
            // as false and so keep one colour throughout.
            box.color = Bytes(ownColors && glyph.color ? glyph.color->WithAlpha(glyph.color->a * color.a) : color);
            static constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
            AddPiece(box, corners);
        }
    }
}
