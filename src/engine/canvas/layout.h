// Rows, columns and grids: groups that give the elements below them their places.
#pragma once

#include "engine/canvas/canvas.h"

/// A component that knows how long its object would like to be along an axis (0 is x, 1 is y): a text, a group.
struct ILayoutContent {
    virtual ~ILayoutContent() = default;
    virtual float ContentLength(int axis) const = 0;
};

/// What the content of an element asks for; none if nothing in it asks.
std::optional<float> ContentLength(const RectTransform& element, int axis);

class LayoutGroup : public Widget, public ILayoutContent {
public:
    /// Places the elements along one axis. Its own length along it is settled, and all places along x before those along y.
    virtual void Arrange(int axis) = 0;

    DERIVED_FIELDS(LayoutGroup, Widget, (pad_, Named("pad")), (align_, Named("align")))

protected:
    void OnRead() override { Rectangle().Rearrange(); }
    void OnEnabled() override;
    void OnDisabled() override;
    /// Those that it places: active ones without an anchor of their own.
    std::vector<RectTransform*> Elements() const;
    float Inner(int axis) const { return ::Along(Rectangle().Size(), axis) - pad_.Both(axis); }
    /// Which part of free room lies before the elements.
    float Align(int axis) const { return ::Along(align_.min, axis); }

    Edges pad_;
    Anchor align_;
};

/// One after the other. An element is as long as its size says, else as its content, else it shares what is left.
/// Across, elements without a size fill the group.
class LineGroup : public LayoutGroup {
public:
    void Arrange(int axis) override;
    float ContentLength(int axis) const override;

    DERIVED_FIELDS(LineGroup, LayoutGroup, (gap_, Named("gap")))

protected:
    explicit LineGroup(int along) : along_(along) {}

private:
    float gap_ = 0;
    int along_;
};

/// From left to right.
class Row final : public LineGroup {
public:
    Row() : LineGroup(0) {}
    DERIVED_FIELDS(Row, LineGroup)
};

/// From top to bottom.
class Column final : public LineGroup {
public:
    Column() : LineGroup(1) {}
    DERIVED_FIELDS(Column, LineGroup)
};

/// Cells of one size, from left to right and from top to bottom.
class Grid final : public LayoutGroup {
public:
    void Arrange(int axis) override;
    float ContentLength(int axis) const override;

    DERIVED_FIELDS(Grid, LayoutGroup, (cell_, Named("cell")), (columns_, Named("columns")), (gap_, Named("gap")))

private:
    int Columns() const;
    Vector2 Cell() const;

    Vector2 cell_;    // a width of 0 shares the group's, a height of 0 is as large as the width
    int columns_ = 0; // 0: as many as fit
    float gap_ = 0;
};
