// The tutorial can shut the player's fingers out of everything but a few controls. Nobody is locked in by it: a window
// that opens later works as always, and so does everything while none of these controls is there.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/container/service.h"

class IUiFilter {
public:
    using Interfaces = TypeList<IUiFilter>;
    virtual ~IUiFilter() = default;
    virtual bool BlockAll() const = 0;
    virtual void BlockAll(bool block) = 0;
    /// Adds scene objects, by their numbers, that can still be touched. Their children must be named too.
    virtual void SetFilter(const std::vector<int64_t>& objectIds) = 0;
    /// Everything can be touched again, unless all is blocked.
    virtual void DropFilter() = 0;
};

/// Stands beside the game's canvas. What is shut out can look so.
class TouchFilter final : public Component, public IUiFilter, public ITouchFilter, public IFrameHook {
public:
    using Interfaces = TypeList<IUiFilter>;
    bool BlockAll() const override { return blockAll_; }
    void BlockAll(bool block) override { blockAll_ = block; }
    void SetFilter(const std::vector<int64_t>& objectIds) override;
    void DropFilter() override;
    bool CanTouch(const SceneObject& element) const override;
    void Frame() override;

private:
    bool IsAnyAllowedShown() const;

    std::unordered_set<int64_t> allowed_, shut_; // controls, and the views that were open besides
    bool blockAll_ = false, isShutting_ = false, hasChanged_ = false;
};
