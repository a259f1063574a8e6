// What the player can use blinks softly while the player is near.
#pragma once

#include "engine/container/service.h"
#include "engine/scene/ref.h"

class Model;

class IObjectHighlightHandler {
public:
    virtual ~IObjectHighlightHandler() = default;
    virtual void Attach(Model* renderer) = 0;
    virtual void Highlight() = 0;
    virtual void RemoveHighlight() = 0;
    /// It does nothing more.
    virtual void Dispose() = 0;
};

class IObjectHighlightService {
public:
    virtual ~IObjectHighlightService() = default;
    virtual std::shared_ptr<IObjectHighlightHandler> Highlight(Model* renderer) = 0;
    virtual std::shared_ptr<IObjectHighlightHandler> Highlight(const std::vector<Ref<Model>>& renderers) = 0;
};
