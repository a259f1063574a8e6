// A chain of responsibility: each processor may answer a request, change it, or hand it on.
#pragma once

template <class TReq, class TResp>
class IProcessorChain;

template <class TReq, class TResp>
class IProcessor {
public:
    virtual ~IProcessor() = default;
    /// Answers by writing into the response. The others see the request only if it calls `processorChain.DoProcess`: at
    /// once, or later from a callback; what follows that call can act on what they wrote. After `Reset` the chain
    /// starts again from its first processor.
    virtual void DoProcess(TReq request, TResp& response, IProcessorChain<TReq, TResp>& processorChain) = 0;
};

template <class TReq, class TResp>
class IProcessorChain {
public:
    virtual ~IProcessorChain() = default;
    /// Runs the next processor. After the last one nothing happens, until `Reset`.
    virtual void DoProcess(TReq request, TResp& response) = 0;
    /// One that is there already is not added again.
    virtual IProcessorChain& AddProcessor(std::shared_ptr<IProcessor<TReq, TResp>> processor) = 0;
    /// Drops all processors.
    virtual void Release() = 0;
    virtual void Reset() = 0;
    /// How many there is room for, in tens.
    virtual size_t Size() const = 0;
};

template <class TReq, class TResp>
class ProcessorChain final : public IProcessorChain<TReq, TResp> {
public:
    void DoProcess(TReq request, TResp& response) override {
        if (next_ == processors_.size()) return;
        auto processor = processors_[next_++]; // it may release the chain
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
