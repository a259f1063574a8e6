// How far the present road between scenes has come, for whoever shows it.
#pragma once

#include "engine/container/holder.h"
#include "engine/loading/loading_processor.h"

class Progressable final : public IProgressable {
public:
    explicit Progressable(std::function<float()> getProgress) : getProgress_(std::move(getProgress)) {}
    float Progress() const override { return getProgress_(); }

private:
    std::function<float()> getProgress_;
};

/// Several roads that follow each other count as one.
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

/// Empty while nothing is being loaded.
class ILoadingProgressHolder : public IHolder<std::shared_ptr<const IProgressable>> {};
class LoadingProgressHolder final : public AHolder<std::shared_ptr<const IProgressable>, ILoadingProgressHolder> {};
