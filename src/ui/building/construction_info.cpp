// The health of the construction that the player looks at.
#include "engine/canvas/graphics.h"
#include "engine/canvas/written_places.h"
#include "engine/container/named_services.h"
#include "engine/data/curves.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/window.h"
#include "model/signals/prompts.h"

namespace {

// Shows the health as a number, a colour and a bar. The controller below calls Fade only when the
// panel appears or goes, and Draw for each show signal.
class ConstructionInfoView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    Gradient healthColorGradient;
    Ref<Text> healthText;
    Ref<Image> healthImage;

    void Draw(const SignalShowConstructionInfo& info) {
        // A construction whose maximum is zero gets an empty bar, as the division would have no
        // usable result.
        float part = info.MaxHealth > 0 ? info.Health / info.MaxHealth : 0;
        healthText->Value(Format("{0} / {1}", info.Health, info.MaxHealth));
        healthImage->Color(healthColorGradient.At(part));
        healthImage->Amount(part);
        StandBeside(info.ScreenPosition);
    }
    /// If a fade is still running, it is reversed and takes only as long as it has run.
    void Fade(bool visible) {
        constexpr float seconds = 0.2f;
        float target = visible ? 1 : 0;
        // The old fade must stop first, or two tweens would change the same alpha.
        fading_.Kill();
        // The time shrinks with the distance left: hiding at alpha 0.6 takes 0.2 × 0.6 = 0.12
        // seconds.
        fading_ = FadeTo(*canvasGroup, target, seconds * std::abs(target - canvasGroup->Alpha()));
    }
    DERIVED_FIELDS(ConstructionInfoView, UiView, (canvasGroup, Near()), healthColorGradient, (healthText, Part()),
                   (healthImage, Part()))

private:
    /// Keeps the panel off other texts and buttons, such as the button for a door in the wall.
    void StandBeside(const Vector3& at) {
        // The panel goes to the wanted spot first, because the other places are then measured from
        // its rectangle there.
        GetTransform().LocalPosition(at);
        Rect layer = Rectangle().Parent()->Rect();
        // The bounds of the parent are shifted into the panel's frame: a left edge at -400 becomes
        // -500 if the panel stands at x = 100.
        Vector2 aside = Beside(places_.SeenFrom(Rectangle()), Rectangle().Rect(), {},
                               {layer.x - at.x, layer.y - at.y, layer.width, layer.height});
        GetTransform().LocalPosition(at + Vector3{aside.x, aside.y, 0});
    }

    WrittenPlaces places_;
    Tween fading_;
};
REGISTER_COMPONENT(ConstructionInfoView)

class ConstructionInfoViewController final : public Extends<UiController<ConstructionInfoView>, IInitializable> {
public:
    void Initialize() override {
        View().canvasGroup->Alpha(0);
        subscriptions_ += bus_.Subscribe<SignalShowConstructionInfo>([this](const SignalShowConstructionInfo& info) {
            // Signals that arrive while the panel is shown only redraw it, so the fade does not
            // start again.
            if (!std::exchange(isShown_, true)) View().Fade(true);
            View().Draw(info);
        });
        subscriptions_ += bus_.Subscribe<SignalHideConstructionInfo>([this](const SignalHideConstructionInfo&) {
            isShown_ = false;
            View().Fade(false);
        });
    }

private:
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    bool isShown_ = false;
};
REGISTER_UI(ConstructionInfoViewController)

} // namespace
