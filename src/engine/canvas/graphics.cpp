/*
 * Supplies what images and texts contribute to a picture: `Draw` fills in an element whose place
 * and colour are already set. Texts also tell the layout how much room they need. Their
 * measurements are kept together with the space they were made for, and `Forget` drops them and
 * requests a new layout when the text or its size changes.
 */
#include "engine/canvas/graphics.h"

#include "engine/canvas/canvases.h"
#include "engine/engine.h"

REGISTER_COMPONENT(Image)
REGISTER_COMPONENT(Text)

template const TypeInfo& TypeOf<Ref<Image>>();
template const TypeInfo& TypeOf<Ref<Text>>();

std::shared_ptr<const Sprite> Sprite::Of(const std::string& name) {
    static std::map<std::string, std::shared_ptr<const Sprite>> known;
    if (name.empty()) return nullptr;
    auto& sprite = known[name];
    // The private constructor rules out `std::make_shared`. The map keeps each sprite for the rest
    // of the program, so sprites can be compared by pointer.
    if (!sprite) sprite.reset(new Sprite(name));
    return sprite;
}

void CustomField<std::shared_ptr<const Sprite>>::Read(const Json& json, std::shared_ptr<const Sprite>& value,
                                                      JsonReader& reader) {
    // Null is accepted, as `Write` produces it for a missing sprite.
    if (!json.IsText() && !json.IsNull()) reader.Fail(json, "a sprite is given by its name");
    value = Sprite::Of(json.AsText());
}

void Graphic::JoinCanvas(CanvasWalk& walk) { walk.Add(*this); }
void Graphic::OnEnabled() { GetEngine().canvases.Changed(); }
void Graphic::OnDisabled() { GetEngine().canvases.Changed(); }

void Text::Value(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    Forget();
}

void Text::Forget() {
    // The default space of −1 × −1 matches no real rectangle, so the next query measures again.
    free_ = wrapped_ = shrunk_ = {};
    Rectangle().Rearrange();
}

void Text::FontSize(float size) {
    if (size == size_) return;
    size_ = size;
    Forget();
}

TextStyle Text::Style() const {
    auto third = [](float part) { return part < 0.25f ? 0 : part > 0.75f ? 2 : 1; };
    TextStyle style;
    style.size = size_;
    style.bold = bold_;
    style.wrap = wrap_;
    style.align = static_cast<ETextAlign>(third(align_.min.x));
    // Anchors of 0, 0.5 and 1 become 0, 1 and 2 horizontally; vertically the order is reversed, so
    // 1 becomes 0.
    style.vertical = static_cast<ETextVertical>(2 - third(align_.min.y));
    style.lineSpacing = lineSpacing_;
    return style;
}

/// Makes all lines about equally long, so that the last one is not a single word.
static Vector2 EvenSize(const std::string& text, const TextStyle& style, float widest) {
    Vector2 size = TextLayout(text, style, widest).Size();
    // Each try allows one unit less than the present width. If 300 × 80 shrinks to 281 × 80 under
    // a limit of 299, the next limit is 280. This ends when the text gets taller or a word is cut,
    // and the last good size is returned.
    while (size.x > 1) {
        TextLayout narrower(text, style, size.x - 1);
        bool isNarrower = narrower.Size().x < size.x; // a single letter is not
        if (!isNarrower || narrower.Size().y > size.y || narrower.CutsWords()) break;
        size = narrower.Size();
    }
    return size;
}

float Text::ContentLength(int axis) const {
    // The width is that of the text without line breaks. The height is that of the text at its present width.
    float width = axis ? Rectangle().Size().x : widest_ > 0 ? widest_ : TextLayout::Endless;
    Measured& measured = axis ? wrapped_ : free_;
    if (measured.space.x != width) {
        bool isEven = !axis && widest_ > 0;
        measured = {{width, 0}, isEven ? EvenSize(text_, Style(), width) : TextLayout(text_, Style(), width).Size()};
    }
    return ::Along(measured.size, axis);
}

Rect Text::Written() const {
    Rect space = Rectangle().Rect();
    float width = std::min(ContentLength(0), space.width), height = std::min(ContentLength(1), space.height);
    return {space.x + (space.width - width) * align_.min.x, space.y + (space.height - height) * align_.min.y, width,
            height};
}

void Text::Draw(Picture::Element& element) const {
    TextStyle style = Style();
    if (smallest_ > 0) {
        Vector2 space = Rectangle().Size();
        // Here `size.y` holds the fitting font size, not a height. It is searched again only if
        // the rectangle's size differs or `Forget` was called.
        if (shrunk_.space != space) shrunk_ = {space, {0, FittingTextSize(text_, style, space, smallest_)}};
        style.size = shrunk_.size.y;
    }
    element.text = Picture::Text{text_, style, shadow_};
}

void Image::Draw(Picture::Element& element) const {
    element.image = {
        sprite_ ? sprite_->Name() : "", static_cast<Picture::Fill>(fill), amount_, slice, rounding, outline, softness};
}
