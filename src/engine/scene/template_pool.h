// Copies of one scene object, which are shown when they are needed.
#pragma once

#include "engine/scene/scene_object.h"

#include <algorithm>

/// `copy` creates a copy below its parent: `[&]() -> LogLine& { return …Instantiate("ui/log_line", {&list})…; }`
template <class T>
class TemplatePool {
public:
    TemplatePool(std::function<T&()> copy, int capacity) : copy_(std::move(copy)) {
        for (int i = 0; i < capacity; i++) Add().GetObject().SetActive(false);
    }

    /// Returns a hidden copy for the caller to show. If there is none, returns a new one, which is already visible.
    T& GetFirstAvailable() {
        for (auto& instance : instances_)
            if (!instance->GetObject().ActiveSelf()) return *instance;
        T& added = Add();
        added.GetObject().SetActive(true);
        return added;
    }
    void Release(T& instance) {
        if (std::find(instances_.begin(), instances_.end(), &instance) != instances_.end())
            instance.GetObject().SetActive(false);
    }
    void ReleaseAll() {
        for (auto& instance : instances_) instance->GetObject().SetActive(false);
    }
    void SetAllToScaleOne() {
        for (auto& instance : instances_) instance->GetTransform().LocalScale(Vector3::One());
    }
    std::vector<T*> GetActiveTemplates() const {
        std::vector<T*> active;
        for (auto& instance : instances_)
            if (instance->GetObject().ActiveSelf()) active.push_back(instance.Get());
        return active;
    }

private:
    T& Add() { return *instances_.emplace_back(copy_()); }

    std::function<T&()> copy_;
    std::vector<Ref<T>> instances_;
};
