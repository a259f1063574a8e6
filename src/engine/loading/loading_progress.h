// The progress of loading, for the windows that show it.
#pragma once

#include "engine/container/holder.h"
#include "engine/loading/loading_processor.h"
#include "engine/streams/subscription.h"

class Progressable final : public IProgressable {
public:
    explicit Progressable(std::function<float()> getProgress) : getProgress_(std::move(getProgress)) {}
    float Progress() const override { return getProgress_(); }

private:
    std::function<float()> getProgress_;
};

/// The average progress of several chains that run one after another.
class MultipleProgressable final : public IProgressable {
public:
    explicit MultipleProgressable(size_t count) : sources_(count) {}
    void SetAt(size_t index, std::shared_ptr<const IProgressable> source) { sources_.at(index) = std::move(source); }
    float Progress() const override {
        float sum = 0;
        for (auto& source : sources_) sum += source ? source->Progress() : 0;
        return sum / static_cast<float>(sources_.size());
    }

private:
    std::vector<std::shared_ptr<const IProgressable>> sources_;
};

/// The progress of the chain that began last. Null while nothing is being loaded.
struct ILoadingProgressHolder : IHolderReadOnly<std::shared_ptr<const IProgressable>> {
    /// Shows the progress for as long as the subscription lives.
    virtual Subscription Show(std::shared_ptr<const IProgressable> progress) = 0;
};
class LoadingProgressHolder final : public Implements<ILoadingProgressHolder> {
public:
    std::shared_ptr<const IProgressable> Value() const override { return shown_->empty() ? nullptr : shown_->back(); }
    Subscription Show(std::shared_ptr<const IProgressable> progress) override {
        shown_->push_back(progress);
        return Subscription([shown = shown_, progress = std::move(progress)] { std::erase(*shown, progress); });
    }

private:
    using Roads = std::vector<std::shared_ptr<const IProgressable>>;
    std::shared_ptr<Roads> shown_ = std::make_shared<Roads>();
};
