// Work that takes too long for a frame, such as serialising, compressing and saving.
#pragma once

#include "engine/container/service.h"
#include "engine/time/main_thread.h"

#include <map>
#include <thread>

template <class T>
struct ResultAction {
    using Type = std::function<void(T)>;
};
template <>
struct ResultAction<void> {
    using Type = std::function<void()>;
};

/// `ISeparateThreadExecutor<>` is for work without a result, `ISeparateThreadExecutor<std::string>` for a text.
template <class T = void>
struct ISeparateThreadExecutor : Interface {
    using Action = typename ResultAction<T>::Type;

    /// Runs `work` on a thread of its own, in parallel with all other work. Then runs `mainThreadAction` on the main
    /// thread, in a later frame. The work must not touch the game. If it throws, the exception is logged and the action
    /// does not run.
    virtual void Execute(std::function<T()> work, Action mainThreadAction) = 0;
};

/// The running threads, one for each job.
class JobThreads {
public:
    explicit JobThreads(MainThread& mainThread) : mainThread_(mainThread) {}
    ~JobThreads();
    void Start(std::function<void()> work, std::function<void()> deliver);

private:
    MainThread& mainThread_;
    using Threads = std::map<int, std::thread>;
    std::shared_ptr<Threads> threads_ = std::make_shared<Threads>();
    int next_ = 0;
};

/// The destructor waits for running work, but does not run its actions.
template <class T = void>
class DefaultSeparateThreadExecutor final : public Implements<ISeparateThreadExecutor<T>> {
public:
    explicit DefaultSeparateThreadExecutor(MainThread& mainThread) : threads_(mainThread) {}

    void Execute(std::function<T()> work, typename ISeparateThreadExecutor<T>::Action mainThreadAction) override {
        if constexpr (std::is_void_v<T>) {
            threads_.Start(std::move(work), std::move(mainThreadAction));
        } else {
            auto result = std::make_shared<std::optional<T>>();
            threads_.Start([work = std::move(work), result] { result->emplace(work()); },
                           [action = std::move(mainThreadAction), result] { action(std::move(**result)); });
        }
    }

private:
    JobThreads threads_;
};
