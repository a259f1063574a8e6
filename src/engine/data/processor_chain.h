// A chain of responsibility: each processor may answer a request, change it, or pass it on.
#pragma once

#include "engine/interface.h"

#include <algorithm>
#include <memory>
#include <vector>

template <class TReq, class TResp>
struct IProcessorChain;

template <class TReq, class TResp>
struct IProcessor : Interface {
    /// To answer, write into the response. The next processors see the request only if this one calls
    /// `processorChain.DoProcess`, at once or later from a callback. After that call, this processor can use their
    /// response. After `Reset`, the chain starts again with its first processor.
    virtual void DoProcess(TReq request, TResp& response, IProcessorChain<TReq, TResp>& processorChain) = 0;
};

template <class TReq, class TResp>
struct IProcessorChain : Interface {
    /// Runs the next processor. After the last one, it does nothing until `Reset`.
    virtual void DoProcess(TReq request, TResp& response) = 0;
    /// Does nothing if the processor is already there.
    virtual IProcessorChain& AddProcessor(std::shared_ptr<IProcessor<TReq, TResp>> processor) = 0;
    /// Removes all processors.
    virtual void Release() = 0;
    virtual void Reset() = 0;
    /// The number of processors that there is room for, in steps of ten.
    virtual size_t Size() const = 0;
};

template <class TReq, class TResp>
class ProcessorChain final : public IProcessorChain<TReq, TResp> {
public:
    void DoProcess(TReq request, TResp& response) override {
        if (next_ == processors_.size()) return;
        auto processor = processors_[next_++]; // a copy, as the processor may release the chain
        processor->DoProcess(std::move(request), response, *this);
    }
    ProcessorChain& AddProcessor(std::shared_ptr<IProcessor<TReq, TResp>> processor) override {
        if (std::ranges::find(processors_, processor) != processors_.end()) return *this;
        processors_.push_back(std::move(processor));
        if (processors_.size() > size_) size_ += 10;
        return *this;
    }
    void Release() override {
        processors_.clear();
        next_ = 0;
    }
    void Reset() override { next_ = 0; }
    size_t Size() const override { return size_; }

private:
    std::vector<std::shared_ptr<IProcessor<TReq, TResp>>> processors_;
    size_t next_ = 0, size_ = 0;
};
