#include "world/object_highlight_service.h"

#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/math/random.h"
#include "engine/render/model.h"
#include "world/presentation.h"

class ObjectHighlightService::Handler final : public IObjectHighlightHandler {
public:
    explicit Handler(float elapsed) : elapsed_(elapsed) {}

    void Attach(Model* renderer) override {
        if (!renderer) return;
        renderers_.push_back(renderer);
        if (isOn_) renderer->blink = value_;
    }
    void Highlight() override { isOn_ = true; }
    void RemoveHighlight() override {
        isOn_ = false;
        Show(0); // or it would stay as bright as it is
    }
    void Dispose() override {
        RemoveHighlight();
        isDisposed_ = true;
    }

    /// Whether there is something to highlight any more.
    bool IsNeeded() const {
        return !isDisposed_ && (renderers_.empty() || std::ranges::any_of(renderers_, [](auto& r) { return bool(r); }));
    }

    void Advance(float passed, const HighlightSettings& settings) {
        if (!isOn_ || isDisposed_) return;
        elapsed_ += passed;
        Show(std::sin(std::clamp(elapsed_ - settings.delay, 0.f, settings.blinkTime) / settings.blinkTime * Pi));
        if (elapsed_ >= settings.delay + settings.blinkTime) elapsed_ = 0;
    }

private:
    void Show(float value) {
        value_ = value;
        for (auto& renderer : renderers_)
            if (renderer) renderer->blink = value;
    }

    std::vector<Ref<Model>> renderers_;
    float elapsed_, value_ = 0; // seconds of its round; how bright it is
    bool isOn_ = false, isDisposed_ = false;
};
REGISTER_SERVICE(ObjectHighlightService)

std::shared_ptr<IObjectHighlightHandler> ObjectHighlightService::Highlight(Model* renderer) {
    return Highlight(renderer ? std::vector{Ref(renderer)} : std::vector<Ref<Model>>());
}

std::shared_ptr<IObjectHighlightHandler> ObjectHighlightService::Highlight(const std::vector<Ref<Model>>& renderers) {
    auto& handler =
        handlers_.emplace_back(std::make_shared<Handler>(random_.Range(0.f, effects_.HighlightSettings().delay)));
    for (auto& renderer : renderers) handler->Attach(renderer.Get());
    return handler;
}

void ObjectHighlightService::Tick() {
    float passed = time_.Time() - std::exchange(lastTick_, time_.Time());
    std::erase_if(handlers_, [](auto& handler) { return !handler->IsNeeded(); });
    for (auto& handler : handlers_) handler->Advance(passed, effects_.HighlightSettings());
}
