/*
 * Shares out the space of a group among the elements below it, one axis at a time. A group asks
 * its elements for the lengths they want, which may come from their content and so from groups
 * further down, and then hands each a position and a length. The width has to be settled before
 * the height, as a grid reads its own width to find its cells and the number of its lines.
 * Positions count upwards from the lower edge, so columns and grids turn the order around to begin
 * at the top.
 */
#include "engine/canvas/layout.h"

REGISTER_COMPONENT(Row)
REGISTER_COMPONENT(Column)
REGISTER_COMPONENT(Grid)

std::optional<float> ContentLength(const RectTransform& element, int axis) {
    std::optional<float> length;
    for (auto& component : element.GetObject().Components()) {
        auto* content = component->IsActive() ? dynamic_cast<const ILayoutContent*>(component.get()) : nullptr;
        // The longest content wins. Content of length 0 still gives a length, while an element
        // without content gives none.
        if (content) length = std::max(length.value_or(0), content->ContentLength(axis));
    }
    return length;
}

namespace {

/// The length that an element needs. None if it shares the space that others leave.
std::optional<float> WantedLength(const RectTransform& element, int axis) {
    const Extent& wanted = element.Wanted().Along(axis);
    if (wanted.kind == Extent::Fixed) return wanted.length;
    if (wanted.kind == Extent::Fill) return std::nullopt;
    // Without content, an extent of kind Content has length 0, but an open one shares the space
    // that is left.
    auto content = ContentLength(element, axis);
    return wanted.kind == Extent::Content ? content.value_or(0) : content;
}

} // namespace

void LayoutGroup::OnEnabled() {
    Rectangle().group_ = this;
    Rectangle().Rearrange();
}

void LayoutGroup::OnDisabled() { Rectangle().group_ = nullptr; }

std::vector<RectTransform*> LayoutGroup::Elements() const {
    std::vector<RectTransform*> elements;
    for (SceneObject* child : GetObject().Children())
        if (child->ActiveInHierarchy() && !child->IsDestroyed())
            if (RectTransform* element = child->GetTransform().Rectangle(); element && !element->IsFree())
                elements.push_back(element);
    return elements;
}

// --- rows and columns ---

void LineGroup::Arrange(int axis) {
    auto elements = Elements();
    // Without elements, `size() - 1` below would wrap around to a huge number.
    if (elements.empty()) return;
    float inner = Inner(axis);
    if (axis != along_) {
        for (RectTransform* element : elements) {
            // Across the line, an open element fills the group even if it has content. Along the
            // line, its content would decide.
            bool open = element->Wanted().Along(axis).kind == Extent::Open;
            float length = open ? inner : WantedLength(*element, axis).value_or(inner);
            element->Arrange(axis, pad.Low(axis) + (inner - length) * Align(axis), length);
        }
        return;
    }
    std::vector<float> lengths;
    int sharing = 0;
    float room = inner - gap * static_cast<float>(elements.size() - 1), elastic = 0;
    for (RectTransform* element : elements) {
        auto length = WantedLength(*element, axis);
        // -1 marks an element that shares the space that is left.
        lengths.push_back(length.value_or(-1));
        sharing += !length;
        room -= length.value_or(0);
        // Only these can give way: if room is -50 and elastic is 200, shrink becomes 0.75, which
        // saves the missing 50.
        if (length && element->Wanted().Along(axis).kind != Extent::Fixed) elastic += *length;
    }
    // If a row has too little room, elements without a fixed width become narrower, and their texts wrap.
    float shrink = axis == 0 && room < 0 && elastic > 0 ? std::max(0.f, 1 + room / elastic) : 1;
    float share = sharing ? std::max(0.f, room / static_cast<float>(sharing)) : 0;
    // Counts from the left in a row and from the top in a column, hence the reversed alignment.
    // With sharing elements or too little room, nothing is left to align.
    float from = sharing || room < 0 ? 0 : room * (axis ? 1 - Align(axis) : Align(axis));
    for (size_t i = 0; i < elements.size(); i++) {
        float length = lengths[i] < 0                                            ? share
                       : elements[i]->Wanted().Along(axis).kind == Extent::Fixed ? lengths[i]
                                                                                 : lengths[i] * shrink;
        elements[i]->Arrange(axis, pad.Low(axis) + (axis ? inner - from - length : from),
                             length); // a column begins at the top
        from += length + gap;
    }
}

float LineGroup::ContentLength(int axis) const {
    float sum = 0, longest = 0;
    auto elements = Elements();
    for (RectTransform* element : elements) {
        float length = WantedLength(*element, axis).value_or(0);
        sum += length;
        longest = std::max(longest, length);
    }
    if (!elements.empty()) sum += gap * static_cast<float>(elements.size() - 1);
    return pad.Both(axis) + (axis == along_ ? sum : longest);
}

// --- grids ---

int Grid::Columns() const {
    if (columns > 0) return columns;
    // n cells have only n - 1 gaps, so one gap is added to the width: (320 + 10) / (100 + 10)
    // gives 3 columns. The 0.01 keeps a rounding error from costing a column.
    return cell.x > 0 ? std::max(1, static_cast<int>((Inner(0) + gap + 0.01f) / (cell.x + gap))) : 1;
}

Vector2 Grid::Cell() const {
    auto across = static_cast<float>(Columns());
    float width = cell.x > 0 ? cell.x : (Inner(0) - gap * (across - 1)) / across;
    return {width, cell.y > 0 ? cell.y : width};
}

void Grid::Arrange(int axis) {
    auto elements = Elements();
    // Rows are rounded up: 7 elements in 3 columns need 3. Columns without any element are not
    // counted, so a single short row is aligned by its real width.
    int across = Columns(), count = static_cast<int>(elements.size()),
        lines = axis ? (count + across - 1) / across : std::min(across, count);
    float length = ::Along(Cell(), axis), step = length + gap;
    float room = std::max(0.f, Inner(axis) - step * static_cast<float>(lines) + gap);
    for (int i = 0; i < count; i++) {
        float at = pad.Low(axis) + step * static_cast<float>(axis ? lines - 1 - i / across : i % across);
        elements[static_cast<size_t>(i)]->Arrange(axis, at + room * Align(axis), length);
    }
}

float Grid::ContentLength(int axis) const {
    // A width is asked for before the group has one. If the number of columns is open, the grid
    // therefore wants all its elements in one row: 5 cells of 100 with gaps of 10 want 540.
    int count = static_cast<int>(Elements().size()), across = axis || columns ? Columns() : count;
    auto lines = static_cast<float>(axis ? (count + across - 1) / across : std::min(across, count));
    float length = axis ? Cell().y : cell.x;
    return pad.Both(axis) + std::max(0.f, lines * (length + gap) - gap);
}
