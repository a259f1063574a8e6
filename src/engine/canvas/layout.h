// Rows, columns and grids: groups that give the elements below them their places.
#pragma once

#include "engine/canvas/canvas.h"

/// A component that decides how long its object should be along an axis (0 is x, 1 is y), such as a text or a group.
struct ILayoutContent {
    virtual ~ILayoutContent() = default;
    virtual float ContentLength(int axis) const = 0;
};

/// Returns the length that the content of an element needs. None if any length will do.
std::optional<float> ContentLength(const RectTransform& element, int axis);

class LayoutGroup : public Widget, public ILayoutContent {
public:
    /// Places the elements along one axis, x before y. The group already has its own length along that axis.
    virtual void Arrange(int axis) = 0;

    // After changing these, call `Rectangle().Rearrange()`.
    Edges pad;
    Anchor align; // where the elements are if there is room left
    float gap = 0;

    DERIVED_FIELDS(LayoutGroup, Widget, pad, align, gap)

protected:
    void OnRead() override { Rectangle().Rearrange(); }
    void OnEnabled() override;
    void OnDisabled() override;
    /// The elements that the group places: active ones without an anchor of their own.
    std::vector<RectTransform*> Elements() const;
    float Inner(int axis) const { return ::Along(Rectangle().Size(), axis) - pad.Both(axis); }
    float Align(int axis) const { return ::Along(align.min, axis); }
};

/// Places elements one after the other. Each is as long as its size says, or else as its content. Elements with neither
/// share the space that is left. Across the line, elements without a size fill the group.
class LineGroup : public LayoutGroup {
public:
    void Arrange(int axis) override;
    float ContentLength(int axis) const override;

protected:
    explicit LineGroup(int along) : along_(along) {}

private:
    int along_;
};

class Row final : public LineGroup {
public:
    Row() : LineGroup(0) {}
};

class Column final : public LineGroup {
public:
    Column() : LineGroup(1) {}
};

class Grid final : public LayoutGroup {
public:
    void Arrange(int axis) override;
    float ContentLength(int axis) const override;

    Vector2 cell;    // width 0: shares the group's width; height 0: the same as the width
    int columns = 0; // 0: as many as fit

    DERIVED_FIELDS(Grid, LayoutGroup, cell, columns)

private:
    int Columns() const;
    Vector2 Cell() const;
};
