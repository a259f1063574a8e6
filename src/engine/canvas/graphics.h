// Images and texts on a canvas.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/display/picture.h"

#include <algorithm>

/// A small image, identified by its name.
class Sprite {
public:
    /// Returns the same object for the same name, and null for an empty name.
    static std::shared_ptr<const Sprite> Of(const std::string& name);
    const std::string& Name() const { return name_; }

private:
    explicit Sprite(std::string name) : name_(std::move(name)) {}
    std::string name_;
};

template <>
struct CustomField<std::shared_ptr<const Sprite>> {
    static constexpr std::string_view Name = "sprite";
    static void Read(const Json& json, std::shared_ptr<const Sprite>& value, JsonReader& reader);
    static Json Write(const std::shared_ptr<const Sprite>& value) { return value ? Json(value->Name()) : Json(); }
};

class Graphic : public Widget {
public:
    ::Color Color() const { return color_; }
    void Color(const ::Color& color) { color_ = color; }
    /// Whether fingers can touch the graphic. Its object handles the touch, or else the nearest object above that can.
    bool Touchable() const { return touchable_; }
    void Touchable(bool touchable) { touchable_ = touchable; }
    /// A second colour, which multiplies the first. Buttons show their state with it.
    ::Color Tint() const { return tint_; }
    void Tint(const ::Color& tint) { tint_ = tint; }

    /// Adds the content to the element, which already has its rectangle, position and colour.
    virtual void Draw(Picture::Element& element) const = 0;
    void JoinCanvas(CanvasWalk& walk) override;
    DERIVED_FIELDS(Graphic, Widget, color_, touchable_)

protected:
    explicit Graphic(bool touchable) : touchable_(touchable) {}
    void OnEnabled() override;
    void OnDisabled() override;

private:
    ::Color color_, tint_;
    bool touchable_;
};

ENUM(EFill, Whole, FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise) // as in `Picture::Fill`

/// A sprite, or a plain area if there is none.
class Image final : public Graphic {
public:
    Image() : Graphic(true) {}

    const std::shared_ptr<const ::Sprite>& Sprite() const { return sprite_; }
    void Sprite(std::shared_ptr<const ::Sprite> sprite) { sprite_ = std::move(sprite); }
    /// How much of the image is visible, 0 to 1. `fill` says from which side.
    float Amount() const { return amount_; }
    void Amount(float amount) { amount_ = amount > 0 ? std::min(amount, 1.f) : 0; } // NaN counts as 0

    EFill fill{};
    float slice = 0;    // above 0: the outer quarters of the sprite keep this size, only its middle stretches
    float rounding = 0; // radius of the corners
    float outline = 0;  // above 0: only a line of this width
    float softness = 0; // width of an edge that fades out, for shadows

    void Draw(Picture::Element& element) const override;
    DERIVED_FIELDS(Image, Graphic, sprite_, fill, amount_, slice, rounding, outline, softness)

protected:
    void OnRead() override { Amount(amount_); }

private:
    std::shared_ptr<const ::Sprite> sprite_;
    float amount_ = 1;
};

/// May contain `<color=#FF0000>`, `<size=20>` and `<b>`, each closed by `</color>` and so on. Touches go through the
/// text.
class Text final : public Graphic, public ILayoutContent {
public:
    Text() : Graphic(false) {}

    const std::string& Value() const { return text_; }
    void Value(std::string text);
    /// The text without its tags.
    std::string Plain() const { return PlainText(text_); }
    float FontSize() const { return size_; }
    void FontSize(float size);

    /// Size, alignment and everything else that is needed to write the text into a space of this width.
    TextStyle Style() const;
    float ContentLength(int axis) const override;
    /// The part of the rectangle that the writing covers.
    ::Rect Written() const;
    void Draw(Picture::Element& element) const override;

    DERIVED_FIELDS(Text, Graphic, text_, size_, smallest_, widest_, align_, bold_, wrap_, lineSpacing_, shadow_)

private:
    std::string text_;
    float size_ = 32;
    float smallest_ = 0; // above 0: a text too long for its rectangle shrinks, down to this size
    float widest_ = 0;   // above 0: the greatest width of a line, if the width of the text depends on its content
    Anchor align_;       // where the text is in its rectangle
    bool bold_ = false, wrap_ = true;
    float lineSpacing_ = 1;
    ::Color shadow_{0, 0, 0, 0};

    /// The size of the text in a given space, kept until the text changes.
    struct Measured {
        Vector2 space{-1, -1}, size;
    };
    void Forget();
    mutable Measured free_, wrapped_, shrunk_;
};

// Compiled once, because most windows use these types.
extern template const TypeInfo& TypeOf<Ref<Image>>();
extern template const TypeInfo& TypeOf<Ref<Text>>();
