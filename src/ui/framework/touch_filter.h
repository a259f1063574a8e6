// Lets the tutorial block all controls except a few. Windows that open later are not blocked. While none of the allowed
// controls is shown, nothing is blocked, so that the player can always go on.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/container/service.h"

struct IUiFilter : Interface {
    using Interfaces = TypeList<IUiFilter>;
    virtual bool BlockAll() const = 0;
    virtual void BlockAll(bool block) = 0;
    /// Allows more scene objects, given by their instance IDs. Children are not included: add them too.
    virtual void SetFilter(const std::vector<int64_t>& objectIds) = 0;
    /// Allows everything again, unless `BlockAll` is set.
    virtual void DropFilter() = 0;
};

/// Put it on the canvas object. Blocked controls can look different.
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

    std::unordered_set<int64_t> allowed_, shut_; // allowed controls; views that were open when they were set
    bool blockAll_ = false, isShutting_ = false, hasChanged_ = false;
};
