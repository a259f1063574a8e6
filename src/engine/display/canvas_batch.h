// Turns the canvas of a picture into one list of triangles.
#pragma once

#include "engine/display/atlas.h"
#include "engine/display/picture.h"

class CanvasBatch {
public:
    struct Vertex {
        Vector2 position; // pixels
        Vector2 image;    // place in the atlas
        std::array<uint8_t, 4> color;
        // For the box that the shader rounds: the position from its middle, half its size, and how its edge looks.
        Vector2 place, half;
        float rounding, outline, softness;
    };
    /// Triangles that share a clipping rectangle.
    struct Run {
        std::optional<Rect> clip;
        size_t first, count; // indices
    };

    void Build(const Picture& picture, Vector2 screen, Atlas& atlas);

    const std::vector<Vertex>& Vertices() const { return vertices_; }
    const std::vector<uint32_t>& Indices() const { return indices_; }
    const std::vector<Run>& Runs() const { return runs_; }

private:
    struct Box;
    void AddImage(const Picture::Element& element, Atlas& atlas);
    void AddText(const Picture::Element& element, Atlas& atlas);
    /// Adds a convex piece of a box. `corners` are relative to the box, from (0, 0) to (1, 1).
    void AddPiece(const Box& box, std::span<const Vector2> corners);
    void AddLetters(const Picture::Element& element, const TextLayout& layout, const TextStyle& style, Vector2 shift,
                    const Color& color, bool ownColors, Atlas& atlas);
    const TextLayout& LayoutOf(const Picture::Text& text, float width);

    std::vector<Vertex> vertices_;
    std::vector<uint32_t> indices_;
    std::vector<Run> runs_;

    struct Kept {
        std::string text;
        TextStyle style;
        float width;
        TextLayout layout;
        int lastUse;
    };
    std::unordered_multimap<size_t, Kept> layouts_; // by the text's hash
    int frame_ = 0;
};
