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
    if (Rectangle().Parent()) return; // one below another is but a part of it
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

void CanvasGroup::Show(bool shown) {
    Alpha(shown ? 1 : 0);
    Interactable(shown);
    BlocksInput(shown);
}

void CanvasGroup::Join(CanvasWalk& walk) { walk.Open(*this); }
void CanvasGroup::OnEnabled() { GetEngine().canvases.Changed(); }
void CanvasGroup::OnDisabled() { GetEngine().canvases.Changed(); }

void KeptFree::Join(CanvasWalk& walk) { walk.keptFree.push_back({this, walk.group}); }
void KeptFree::OnEnabled() { GetEngine().canvases.Changed(); }
void KeptFree::OnDisabled() { GetEngine().canvases.Changed(); }

// --- all of them ---

void CanvasWalk::Add(Graphic& graphic) {
    elements.push_back({&graphic, canvas, group, clip, dynamic_cast<Text*>(&graphic)});
}

namespace {

/// The part that two rectangles share; without width or height if they share none.
Rect Common(const Rect& a, const Rect& b) {
    float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

bool IsPartOf(const SceneObject& object, const SceneObject& whole) {
    return &object == &whole || (object.Parent() && IsPartOf(*object.Parent(), whole));
}

/// Of each group, with those that it stands in.
std::vector<float> AlphasOf(const CanvasWalk& walk) {
    std::vector<float> alphas(walk.groups.size());
    for (size_t i = 0; i < alphas.size(); i++) {
        auto& [group, outer] = walk.groups[i];
        alphas[i] = Clamp01(group->Alpha()) * (outer < 0 ? 1 : alphas[static_cast<size_t>(outer)]);
    }
    return alphas;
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
    collected_ = true;
    walk_ = {};
    std::ranges::stable_sort(canvases_, [](Canvas* a, Canvas* b) { return a->Order() < b->Order(); });
    for (Canvas* canvas : canvases_) {
        walk_.canvas = canvas;
        Collect(canvas->GetObject());
    }
    return walk_;
}

void Canvases::Collect(const SceneObject& object) {
    if (!object.ActiveInHierarchy() || object.IsDestroyed()) return;
    int group = walk_.group, clip = walk_.clip;
    // A group also fades the picture on its own object, whichever of them came first.
    auto* own = object.Get<CanvasGroup>();
    if (own && own->IsActive()) own->Join(walk_);
    for (auto& component : object.Components())
        if (auto* widget = component->IsActive() ? dynamic_cast<Widget*>(component.get()) : nullptr)
            if (widget != own) widget->Join(walk_);
    for (SceneObject* child : object.Children()) Collect(*child);
    walk_.group = group;
    walk_.clip = clip;
}

SceneObject* Canvases::HitTest(Vector2 screen) {
    FollowScreen();
    const CanvasWalk& walk = Elements();
    // An outer group or clip stands before those inside it.
    std::vector<bool> open(walk.groups.size()), inside(walk.clips.size());
    for (size_t i = 0; i < open.size(); i++) {
        auto& [group, outer] = walk.groups[i];
        open[i] = group->BlocksInput() && (outer < 0 || open[static_cast<size_t>(outer)]);
    }
    for (size_t i = 0; i < inside.size(); i++) {
        auto& [list, outer] = walk.clips[i];
        inside[i] = (outer < 0 || inside[static_cast<size_t>(outer)]) && list->Rectangle().ContainsScreen(screen);
    }
    const Canvas* canvas = nullptr;
    const ITouchFilter* filter = nullptr;
    for (size_t i = walk.elements.size(); i-- > 0;) {
        auto& element = walk.elements[i];
        if (!element.graphic->Touchable()) continue;
        if (element.group >= 0 && !open[static_cast<size_t>(element.group)]) continue;
        if (element.clip >= 0 && !inside[static_cast<size_t>(element.clip)]) continue;
        if (!element.graphic->Rectangle().ContainsScreen(screen)) continue;
        if (std::exchange(canvas, element.canvas) != element.canvas)
            filter = element.canvas->GetObject().Get<ITouchFilter>();
        if (!filter || filter->CanTouch(element.graphic->GetObject())) return &element.graphic->GetObject();
    }
    return nullptr;
}

void Canvases::Draw(Picture& picture) {
    const CanvasWalk& walk = Elements();
    std::vector<float> alphas = AlphasOf(walk);
    std::vector<Rect> clips(walk.clips.size());
    for (size_t i = 0; i < clips.size(); i++) {
        auto& [list, outer] = walk.clips[i];
        clips[i] = list->Rectangle().ScreenRect();
        if (outer >= 0) clips[i] = Common(clips[i], clips[static_cast<size_t>(outer)]);
    }
    for (auto& entry : walk.elements) {
        const Graphic& graphic = *entry.graphic;
        Color color = graphic.Color(), tint = graphic.Tint();
        color = {color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a};
        if (entry.group >= 0) color.a *= alphas[static_cast<size_t>(entry.group)];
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

std::vector<Rect> Canvases::Texts(const SceneObject& except) {
    const CanvasWalk& walk = Elements();
    std::vector<float> alphas = AlphasOf(walk);
    float largest = screen_.y / 4; // as high as a panel gets; what is higher is the ground of a window
    constexpr float Visible = 0.1f;
    auto alphaOf = [&](int group) { return group < 0 ? 1 : alphas[static_cast<size_t>(group)]; };
    std::vector<Rect> panels, texts;
    panels.reserve(walk.elements.size());
    texts.reserve(walk.elements.size());
    for (auto& [area, group] : walk.keptFree)
        if (alphaOf(group) >= Visible && !IsPartOf(area->GetObject(), except))
            texts.push_back(area->Rectangle().ScreenRect());
    for (auto& [graphic, canvas, group, clip, text] : walk.elements) {
        float alpha = alphaOf(group);
        if (alpha < Visible || IsPartOf(graphic->GetObject(), except)) continue;
        Rect place = graphic->Rectangle().ScreenRect();
        bool isButton = place.height <= largest && graphic->GetObject().Get<Button>(); // its look may be another object
        if (isButton) texts.push_back(place);
        if (alpha * graphic->Color().a < Visible) continue;
        if (!text) {
            if (place.height <= largest) panels.push_back(place);
            continue;
        }
        if (text->Value().empty()) continue;
        Rect written = text->Written();
        Vector2 low = graphic->Rectangle().ToScreen({written.x, written.y}),
                high = graphic->Rectangle().ToScreen({written.x + written.width, written.y + written.height});
        texts.push_back({low.x, low.y, high.x - low.x, high.y - low.y});
        Vector2 middle = texts.back().Center();
        auto behind = std::find_if(panels.rbegin(), panels.rend(), [&](const Rect& p) { return p.Contains(middle); });
        if (behind != panels.rend()) texts.push_back(*behind);
    }
    return texts;
}

// --- layout ---

void Canvases::Rearrange(RectTransform& top) {
    if (arranging_ || top.rearranging_) return; // everything below is on its way already
    top.rearranging_ = true;
    rearranging_.emplace_back(top);
}

void Canvases::Layout() {
    FollowScreen();
    // Lists may make new rows, which need places as well.
    for (int round = 0; round < 3; round++) {
        if (!rearranging_.empty()) {
            struct Arranging { // also if something throws
                bool& flag;
                ~Arranging() { flag = false; }
            } arranging{arranging_ = true};
            for (Ref<RectTransform>& top : std::exchange(rearranging_, {})) {
                if (!top) continue;
                top->rearranging_ = false;
                for (int axis : {0, 1}) Arrange(*top, axis);
            }
        }
        for (size_t i = 0; i < lists_.size(); i++) lists_[i]->Settle();
        if (rearranging_.empty()) break;
    }
}

void Canvases::Arrange(RectTransform& rectangle, int axis) {
    if (!rectangle.IsActive()) return;
    RectTransform* parent = rectangle.Parent();
    if (rectangle.FitsContent(axis) && (rectangle.IsFree() || !parent || !parent->group_)) {
        float outer = parent ? ::Along(parent->size_, axis) *
                                   (::Along(rectangle.anchorMax_, axis) - ::Along(rectangle.anchorMin_, axis))
                             : 0;
        ::Along(rectangle.delta_, axis) = ContentLength(rectangle, axis).value_or(0) - outer;
        rectangle.Place();
    }
    if (rectangle.group_) rectangle.group_->Arrange(axis);
    for (SceneObject* child : rectangle.GetObject().Children())
        if (RectTransform* below = child->GetTransform().Rectangle()) Arrange(*below, axis);
}
