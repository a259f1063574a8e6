// Things that the player can use blink softly while the player is near.
#pragma once

#include "engine/container/service.h"
#include "engine/scene/ref.h"
#include "engine/streams/observers.h"

class Model;

struct IObjectHighlightHandler : Interface {
    virtual void Attach(Model* renderer) = 0;
    virtual void Highlight() = 0;
    virtual void RemoveHighlight() = 0;
    /// Ends the highlight for good.
    virtual void Dispose() = 0;
};

/// A highlight lasts for as long as its handler is held.
struct IObjectHighlightService : Interface {
    virtual std::shared_ptr<IObjectHighlightHandler> Highlight(Model* renderer) = 0;
    virtual std::shared_ptr<IObjectHighlightHandler> Highlight(const std::vector<Ref<Model>>& renderers) = 0;
};

struct IEffectSettingsDatabase;
struct IRandomProvider;
struct ITimeProvider;

/// One clock drives all highlights. Each is dark for a while, then fades up and down once, and begins again. Things
/// that appear together do not blink in step.
class ObjectHighlightService final : public Implements<IObjectHighlightService, ITickable> {
public:
    ObjectHighlightService(IEffectSettingsDatabase& effects, IRandomProvider& random, ITimeProvider& time)
        : effects_(effects), random_(random), time_(time) {}

    std::shared_ptr<IObjectHighlightHandler> Highlight(Model* renderer) override;
    std::shared_ptr<IObjectHighlightHandler> Highlight(const std::vector<Ref<Model>>& renderers) override;
    void Tick() override;

private:
    IEffectSettingsDatabase& effects_;
    IRandomProvider& random_;
    ITimeProvider& time_;
    Observers<float> passed_; // seconds; every blinking highlight listens to it
    float lastTick_ = 0;
};
