/*
 * Flattens the object trees of the active root canvases into one list of elements from back to
 * front, which `Draw` reads forwards and `HitTest` backwards. `Changed` only marks that list as
 * stale, and `Elements` collects it again at the next request. While collecting, the walk carries
 * the innermost group and scroll list, and each element stores them as indices into chains that
 * lead outwards. Separately, rectangles queue up in `Rearrange`, and `Layout` gives them their
 * sizes, widths before heights.
 */
#include "engine/canvas/canvases.h"

#include "engine/canvas/controls.h"
#include "engine/canvas/scroll_list.h"
#include "engine/device/device.h"
#include "engine/display/picture.h"
#include "engine/engine.h"

REGISTER_COMPONENT(Canvas)
REGISTER_COMPONENT(CanvasGroup)
REGISTER_COMPONENT(KeptFree)

template const TypeInfo& TypeOf<Ref<CanvasGroup>>();

// --- one canvas ---

void Canvas::OnAdded() {
    Widget::OnAdded();
    Fit();
}

void Canvas::OnEnabled() {
    if (Rectangle().Parent()) return; // a canvas below another canvas is drawn as a part of that canvas
    GetEngine().canvases.canvases_.push_back(this);
    GetEngine().canvases.Changed();
    Fit();
}

void Canvas::OnDisabled() {
    std::erase(GetEngine().canvases.canvases_, this);
    GetEngine().canvases.Changed();
}

void Canvas::Order(int order) {
    order_ = order;
    GetEngine().canvases.Changed();
}

void Canvas::Fit() {
    if (Rectangle().Parent()) return;
    const ScreenInfo& info = GetEngine().device.Screen();
    Vector2 screen{static_cast<float>(info.width), static_cast<float>(info.height)};
    // The smaller ratio makes the whole reference area fit. A reference of 1000 × 2000 on a screen
    // of 1500 × 2000 gives min(1.5, 1) = 1, so the canvas becomes 1500 × 2000 units. The lower
    // limit keeps the division below finite for a screen without size.
    scale_ = std::max(std::min(screen.x / reference_.x, screen.y / reference_.y), 1e-4f);
    RectTransform& rectangle = Rectangle();
    rectangle.pivot_ = {0.5f, 0.5f};
    rectangle.anchorMin_ = rectangle.anchorMax_ = {};
    rectangle.delta_ = screen / scale_;
    GetTransform().LocalScale({scale_, scale_, scale_});
    GetTransform().Position({screen.x / 2, screen.y / 2, 0});
    rectangle.Place();
}

void CanvasGroup::Interactable(bool interactable) {
    if (interactable_ == interactable) return;
    interactable_ = interactable;
    for (Control* control : GetObject().GetAllInChildren<Control>()) control->ShowState();
}

// `HitTest` does not look at the alpha, so a hidden group must also stop blocking input, or it
// would still catch touches.
void CanvasGroup::Show(bool shown) {
    Alpha(shown ? 1 : 0);
    Interactable(shown);
    BlocksInput(shown);
}

void CanvasGroup::JoinCanvas(CanvasWalk& walk) { walk.Open(*this); }
void CanvasGroup::OnEnabled() { GetEngine().canvases.Changed(); }
void CanvasGroup::OnDisabled() { GetEngine().canvases.Changed(); }

void KeptFree::JoinCanvas(CanvasWalk& walk) { walk.keptFree.push_back({this, walk.group}); }
void KeptFree::OnEnabled() { GetEngine().canvases.Changed(); }
void KeptFree::OnDisabled() { GetEngine().canvases.Changed(); }

// --- all canvases ---

void CanvasWalk::Add(Graphic& graphic) {
    elements.push_back({&graphic, canvas, group, clip, dynamic_cast<Text*>(&graphic)});
}

// Multiplies outwards along the chain: 0.5 inside a group of 0.5 gives 0.25. Each factor is
// limited by itself, so an alpha above 1 cannot undo the fading of an outer group.
float CanvasWalk::AlphaOf(int group) const {
    if (group < 0) return 1;
    auto& [own, outer] = groups[static_cast<size_t>(group)];
    return Clamp01(own->Alpha()) * AlphaOf(outer);
}

bool CanvasWalk::BlocksInput(int group) const {
    if (group < 0) return true;
    auto& [own, outer] = groups[static_cast<size_t>(group)];
    return own->BlocksInput() && BlocksInput(outer);
}

bool CanvasWalk::Shows(int clip, Vector2 screen) const {
    if (clip < 0) return true;
    auto& [list, outer] = clips[static_cast<size_t>(clip)];
    return list->Rectangle().ContainsScreen(screen) && Shows(outer, screen);
}

namespace {

/// Returns the intersection of two rectangles. Its width or height is 0 if they do not overlap.
Rect Common(const Rect& a, const Rect& b) {
    // The spans 0 to 10 and 6 to 16 share x = 6 and width 10 − 6 = 4. The spans 0 to 10 and 20 to
    // 30 would give 10 − 20 = −10, which becomes 0.
    float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

} // namespace

Canvases::Canvases(FrameLoop& loop, const IDevice& device)
    : device_(device), layout_(loop.On(EPhase::Layout, [this] { Layout(); })) {}

void Canvases::FollowScreen() {
    const ScreenInfo& info = device_.Screen();
    Vector2 screen{static_cast<float>(info.width), static_cast<float>(info.height)};
    if (screen == screen_) return;
    screen_ = screen;
    for (Canvas* canvas : canvases_) canvas->Fit();
}

const CanvasWalk& Canvases::Elements() {
    if (collected_) return walk_;
    // Set before collecting, so that a call of `Changed` in the meantime still leads to a new walk
    // next time.
    collected_ = true;
    walk_ = {.number = walk_.number + 1};
    // Stable, so canvases of equal order keep their sequence, in which a newly enabled one comes
    // last and thus on top.
    std::ranges::stable_sort(canvases_, [](Canvas* a, Canvas* b) { return a->Order() < b->Order(); });
    for (Canvas* canvas : canvases_) {
        walk_.canvas = canvas;
        Collect(canvas->GetObject());
    }
    return walk_;
}

void Canvases::Collect(const SceneObject& object) {
    if (!object.ActiveInHierarchy() || object.IsDestroyed()) return;
    // Restored at the end, because what this object opens holds for itself and its children but
    // not for its siblings.
    int group = walk_.group, clip = walk_.clip;
    // The group comes first, as it also fades the graphic on its own object.
    auto* own = object.Get<CanvasGroup>();
    if (own && own->IsActive()) own->JoinCanvas(walk_);
    for (auto& component : object.Components())
        if (component->IsActive() && component.get() != own) component->JoinCanvas(walk_);
    for (SceneObject* child : object.Children()) Collect(*child);
    walk_.group = group;
    walk_.clip = clip;
}

SceneObject* Canvases::HitTest(Vector2 screen) {
    FollowScreen();
    const CanvasWalk& walk = Elements();
    const Canvas* canvas = nullptr;
    const ITouchFilter* filter = nullptr;
    for (size_t i = walk.elements.size(); i-- > 0;) {
        auto& element = walk.elements[i];
        if (!element.graphic->Touchable() || !walk.BlocksInput(element.group)) continue;
        if (!element.graphic->Rectangle().ContainsScreen(screen) || !walk.Shows(element.clip, screen)) continue;
        // Elements of one canvas are adjacent in the list, so its filter is looked up only once
        // per search.
        if (std::exchange(canvas, element.canvas) != element.canvas)
            filter = element.canvas->GetObject().Get<ITouchFilter>();
        // A refused element does not end the search; the touch can still meet something behind it,
        // even on another canvas.
        if (!filter || filter->CanTouch(element.graphic->GetObject())) return &element.graphic->GetObject();
    }
    return nullptr;
}

void Canvases::Draw(Picture& picture) {
    const CanvasWalk& walk = Elements();
    std::vector<Rect> clips(walk.clips.size());
    for (size_t i = 0; i < clips.size(); i++) {
        auto& [list, outer] = walk.clips[i];
        clips[i] = list->Rectangle().ScreenRect();
        // A list is opened after the lists around it, so `outer` is a smaller index and its
        // rectangle is already cut to the lists further out.
        if (outer >= 0) clips[i] = Common(clips[i], clips[static_cast<size_t>(outer)]);
    }
    for (auto& entry : walk.elements) {
        const Graphic& graphic = *entry.graphic;
        Color color = graphic.Color(), tint = graphic.Tint();
        color = {color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a};
        color.a *= walk.AlphaOf(entry.group);
        if (color.a <= 0) continue;
        const RectTransform& rectangle = graphic.Rectangle();
        std::optional<Rect> clip;
        if (entry.clip >= 0) {
            clip = clips[static_cast<size_t>(entry.clip)];
            Rect seen = Common(*clip, rectangle.ScreenRect());
            if (seen.width <= 0 || seen.height <= 0) continue;
        }
        const Matrix34& world = graphic.GetTransform().World();
        Picture::Placing placing{
            {world.m[0][3], world.m[1][3]}, {world.m[0][0], world.m[1][0]}, {world.m[0][1], world.m[1][1]}};
        graphic.Draw(picture.canvas.emplace_back(Picture::Element{rectangle.Rect(), placing, color, clip}));
    }
}

// --- layout ---

void Canvases::Rearrange(RectTransform& top) {
    if (arranging_ || top.rearranging_) return; // everything below is being arranged already
    top.rearranging_ = true;
    rearranging_.emplace_back(top);
}

void Canvases::Layout() {
    FollowScreen();
    // Up to three rounds, as lists may create rows, which need places too.
    for (int round = 0; round < 3; round++) {
        if (!rearranging_.empty()) {
            struct Arranging { // resets the flag, even if something throws
                bool& flag;
                ~Arranging() { flag = false; }
            } arranging{arranging_ = true};
            for (Ref<RectTransform>& top : std::exchange(rearranging_, {})) {
                if (!top) continue;
                top->rearranging_ = false;
                // The whole tree gets its widths before any heights, as the height of a wrapped
                // text depends on its width.
                for (int axis : {0, 1}) Arrange(*top, axis);
            }
        }
        // `arranging_` is already reset here, so new rows can queue themselves. An index is used
        // because it stays valid if the vector grows.
        for (size_t i = 0; i < lists_.size(); i++) lists_[i]->Settle();
        if (rearranging_.empty()) break;
    }
}

void Canvases::Arrange(RectTransform& rectangle, int axis) {
    if (!rectangle.IsActive()) return;
    RectTransform* parent = rectangle.Parent();
    if (rectangle.FitsContent(axis) && (rectangle.IsFree() || !parent || !parent->group_)) {
        // The anchors already give this part of the length, so only the rest goes into `delta_`.
        // With a parent of 400, anchors at 0.25 and 0.75 and content of 260, `outer` is 200 and
        // the delta 60.
        float outer = parent ? ::Along(parent->size_, axis) *
                                   (::Along(rectangle.anchorMax_, axis) - ::Along(rectangle.anchorMin_, axis))
                             : 0;
        ::Along(rectangle.delta_, axis) = ContentLength(rectangle, axis).value_or(0) - outer;
        rectangle.Place();
    }
    // Works from the top down: the group handles its children before they arrange what is below
    // them.
    if (rectangle.group_) rectangle.group_->Arrange(axis);
    for (SceneObject* child : rectangle.GetObject().Children())
        if (RectTransform* below = child->GetTransform().Rectangle()) Arrange(*below, axis);
}
