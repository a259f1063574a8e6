/*
 * Makes models blink. Each tick announces the seconds since the last one, and each handler that is
 * switched on adds them to its own cycle and writes the resulting brightness to its models.
 * Handlers refer to the service's observers and to the settings without owning them, so both must
 * outlive a handler in use.
 */
#include "world/object_highlight_service.h"

#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/math/random.h"
#include "engine/render/model.h"
#include "world/presentation.h"

namespace {

class Handler final : public IObjectHighlightHandler {
public:
    Handler(Observers<float>& passed, const HighlightSettings& settings, float elapsed)
        : passed_(passed), settings_(settings), elapsed_(elapsed) {}

    void Attach(Model* renderer) override {
        if (!renderer) return;
        renderers_.push_back(renderer);
        // A model that joins during a blink takes the current brightness without waiting for the
        // next tick.
        if (isOn_) renderer->blink = value_;
    }
    void Highlight() override {
        // A repeated call does not subscribe again. The cycle goes on from where RemoveHighlight
        // stopped it, as elapsed_ is kept.
        if (!std::exchange(isOn_, true)) blinking_ = passed_.Add([this](float seconds) { Advance(seconds); });
    }
    void RemoveHighlight() override {
        isOn_ = false;
        blinking_.End();
        Show(0); // otherwise the models would keep their brightness
    }
    void Dispose() override {
        RemoveHighlight();
        renderers_.clear();
    }

private:
    void Advance(float passed) {
        elapsed_ += passed;
        // With a delay of 2 s and a blink time of 1 s, 1.5 s is clamped to 0 and stays dark, 2.5 s
        // gives sin(Pi / 2) = 1, and 3 s is dark again. The blink time must not be 0, as it is the
        // divisor.
        Show(std::sin(std::clamp(elapsed_ - settings_.delay, 0.f, settings_.blinkTime) / settings_.blinkTime * Pi));
        if (elapsed_ >= settings_.delay + settings_.blinkTime) elapsed_ = 0;
    }
    void Show(float value) {
        value_ = value;
        for (auto& renderer : renderers_)
            if (renderer) renderer->blink = value;
    }

    Observers<float>& passed_;
    const HighlightSettings& settings_;
    std::vector<Ref<Model>> renderers_;
    float elapsed_;   // seconds since the cycle began
    float value_ = 0; // brightness, from 0 to 1
    bool isOn_ = false;
    Subscription blinking_;
};

} // namespace

REGISTER_SERVICE(ObjectHighlightService)

std::shared_ptr<IObjectHighlightHandler> ObjectHighlightService::Highlight(Model* renderer) {
    // Null gives a handler without models, to which some can be attached later.
    return Highlight(renderer ? std::vector{Ref(renderer)} : std::vector<Ref<Model>>());
}

std::shared_ptr<IObjectHighlightHandler> ObjectHighlightService::Highlight(const std::vector<Ref<Model>>& renderers) {
    const HighlightSettings& settings = effects_.HighlightSettings();
    // A random start within the dark phase sets handlers apart, and none begins in the middle of a
    // fade.
    auto handler = std::make_shared<Handler>(passed_, settings, random_.Range(0.f, settings.delay));
    for (auto& renderer : renderers) handler->Attach(renderer.Get());
    return handler;
}

void ObjectHighlightService::Tick() { passed_.Notify(time_.Time() - std::exchange(lastTick_, time_.Time())); }
