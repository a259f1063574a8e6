// The tutorial can shut the player's fingers out of everything but a few controls.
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

/// Stands beside the game's canvas.
class TouchFilter final : public Component, public IUiFilter, public ITouchFilter {
public:
    using Interfaces = TypeList<IUiFilter>;
    bool BlockAll() const override { return blockAll_; }
    void BlockAll(bool block) override { blockAll_ = block; }
    void SetFilter(const std::vector<int64_t>& objectIds) override {
        allowed_.insert(objectIds.begin(), objectIds.end());
    }
    void DropFilter() override { allowed_.clear(); }

    bool CanTouch(const SceneObject& element) const override {
        return !blockAll_ && (allowed_.empty() || allowed_.contains(element.InstanceId()));
    }

private:
    std::unordered_set<int64_t> allowed_;
    bool blockAll_ = false;
};
