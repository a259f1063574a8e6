/*
 * Gives tests a highlight service whose handlers only record calls in flags, and keeps each
 * handler it hands out so that a test can inspect it later.
 */
#pragma once

#include "world/object_highlight_service.h"

/// For tests: does not blink, but remembers which highlights are on.
struct FakeHighlights final : IObjectHighlightService {
    struct Handler final : IObjectHighlightHandler {
        bool on = false, disposed = false;
        void Attach(Model*) override {}
        void Highlight() override { on = true; }
        void RemoveHighlight() override { on = false; }
        void Dispose() override { disposed = true; }
    };
    std::vector<std::shared_ptr<Handler>> handlers;
    std::shared_ptr<IObjectHighlightHandler> Highlight(Model*) override {
        return handlers.emplace_back(std::make_shared<Handler>());
    }
    // A whole list gets a single handler, just as one model does, even when the list is empty.
    std::shared_ptr<IObjectHighlightHandler> Highlight(const std::vector<Ref<Model>>&) override {
        return Highlight(nullptr);
    }
};
