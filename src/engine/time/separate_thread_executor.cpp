/*
 * Gives each job a new thread, which posts its outcome to the main thread. The posted function
 * joins the thread, then logs the failure or delivers. It holds the thread map weakly, so it does
 * nothing once the `JobThreads` is gone.
 */
#include "engine/time/separate_thread_executor.h"

#include "engine/log/log.h"

#include <sys/resource.h>

void JobThreads::Start(std::function<void()> work, std::function<void()> deliver) {
    int id = next_++;
    std::thread thread([&mainThread = mainThread_, threads = std::weak_ptr(threads_), id, work = std::move(work),
                        deliver = std::move(deliver)]() mutable {
#ifdef __linux__
        setpriority(PRIO_PROCESS, 0, 19); // on Linux, this affects only the current thread
#endif
        std::optional<std::string> failure;
        try {
            work();
        } catch (const std::exception& error) {
            // Kept as text for the main thread, because an exception that leaves a thread's
            // function ends the program.
            failure = error.what();
        } catch (...) {
            failure = "the work failed";
        }
        mainThread.Post([threads, id, failure, deliver = std::move(deliver)] {
            auto alive = threads.lock();
            if (!alive) return;
            alive->extract(id).mapped().join();
            if (failure) Log::Error("[DefaultSeparateThreadExecutor] {0}", *failure);
            else if (deliver) deliver();
        });
    });
    threads_->emplace(id, std::move(thread));
}

JobThreads::~JobThreads() {
    // The `MainThread` must still exist here, because each job posts to it before its thread ends.
    for (auto& [id, thread] : *threads_) thread.join();
}
