// Objects that are reused instead of made again.
#pragma once

#include "engine/interface.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <memory>
#include <stdexcept>
#include <vector>

struct IPoolable : Interface {
    /// Called before the object waits for its next use.
    virtual void Reset() = 0;
};

/// Lends objects. The caller owns an object from `Obtain` to `Free`.
template <class T>
struct IPool : Interface {
    virtual size_t Count() const = 0;
    virtual std::unique_ptr<T> Obtain() = 0;
    virtual void Free(std::unique_ptr<T> object) = 0;
    virtual void Reset(T& object) = 0;
    virtual void FreeAll(std::vector<std::unique_ptr<T>> objects) = 0;
    virtual void Clear() = 0;
};

template <class T>
class AbstractPool : public IPool<T> {
public:
    /// Keeps no more than `max` free objects.
    explicit AbstractPool(size_t max = std::numeric_limits<int>::max()) : max_(max) {}

    size_t Count() const override { return free_.size(); }
    /// The highest number of objects that were free at the same time.
    size_t Peak() const { return peak_; }

    /// Returns the object that has been free the longest, or a new one.
    std::unique_ptr<T> Obtain() override {
        if (free_.empty()) return NewObject();
        auto object = std::move(free_.front());
        free_.pop_front();
        return object;
    }
    void Free(std::unique_ptr<T> object) override {
        if (!object) throw std::invalid_argument("[AbstractPool] Object cannot be null.");
        Reset(*object);
        if (free_.size() < max_) free_.push_back(std::move(object));
        peak_ = std::max(peak_, free_.size());
    }
    void Reset(T& object) override {
        if (auto poolable = dynamic_cast<IPoolable*>(&object)) poolable->Reset();
    }
    /// Skips null pointers.
    void FreeAll(std::vector<std::unique_ptr<T>> objects) override {
        for (auto& object : objects)
            if (object) Free(std::move(object));
    }
    void Clear() override { free_.clear(); }

protected:
    virtual std::unique_ptr<T> NewObject() = 0;

private:
    std::deque<std::unique_ptr<T>> free_;
    size_t max_, peak_ = 0;
};
