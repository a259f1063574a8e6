/*
 * Runs work on one thread of its own, at once, after a delay or repeatedly. Jobs wait in a map
 * sorted by time, and `Run` takes the first when it is due and calls it without holding the lock.
 * A subscription ends its job through `End`. The thread and the subscriptions share the state, so
 * a subscription can still be ended after the `Background` is gone.
 */
#include "engine/net/background.h"

#include "engine/time/frame_loop.h"

namespace {
using Time = std::chrono::steady_clock::time_point;

std::chrono::steady_clock::duration Seconds(float seconds) {
    return std::chrono::duration_cast<std::chrono::steady_clock::duration>(
        std::chrono::duration<float>(std::max(seconds, 0.f)));
}
} // namespace

struct Background::State {
    struct Job {
        std::function<void()> work;
        std::chrono::steady_clock::duration every{}; // 0: runs once
    };

    std::mutex mutex;
    std::condition_variable changed;
    std::map<std::pair<Time, int64_t>, Job> jobs; // by the time when they are due, then in order of arrival
    // Ids start at 1, so 0 in `running` means that no job is running.
    int64_t lastId = 0, running = 0;
    bool repeatRunning = false;
    bool stopped = false;
    std::thread::id thread;

    int64_t Add(float after, Job job) {
        std::lock_guard lock(mutex);
        jobs.emplace(std::pair(std::chrono::steady_clock::now() + Seconds(after), ++lastId), std::move(job));
        // The thread may be sleeping until a later job is due and has to look again.
        changed.notify_all();
        return lastId;
    }

    void End(int64_t id) {
        std::unique_lock lock(mutex);
        auto found = std::ranges::find_if(jobs, [id](auto& job) { return job.first.second == id; });
        if (found != jobs.end()) {
            auto dropped = jobs.extract(found); // destroyed without the lock, as this may end more jobs
            lock.unlock();
        } else if (running == id) {
            // Stops `Run` from putting the job back. Other threads then wait until the work is
            // over, but the work itself may end its own job, and waiting there would block
            // forever.
            repeatRunning = false;
            if (std::this_thread::get_id() != thread) changed.wait(lock, [&] { return running != id; });
        }
    }

    void Run() {
        std::unique_lock lock(mutex);
        thread = std::this_thread::get_id();
        while (!stopped) {
            if (jobs.empty()) {
                changed.wait(lock);
                continue;
            }
            auto [due, id] = jobs.begin()->first;
            if (due > std::chrono::steady_clock::now()) {
                // A new job or the end of the object can wake it earlier, so the loop checks
                // everything again.
                changed.wait_until(lock, due);
                continue;
            }
            Job job = std::move(jobs.extract(jobs.begin()).mapped());
            running = id;
            repeatRunning = job.every.count() > 0;
            lock.unlock();
            FrameLoop::Guarded(job.work);
            lock.lock();
            // The next time counts from when the job was due, so it does not drift. A job due at
            // 10 s and repeated every 2 s runs next at 12 if it ends at 11, but at 15 if it ends
            // at 15; missed runs are not made up. It keeps its id, so its subscription still finds
            // it.
            if (repeatRunning)
                jobs.emplace(std::pair(std::max(due + job.every, std::chrono::steady_clock::now()), id),
                             std::move(job));
            else {
                lock.unlock();
                job.work = nullptr; // destroys the function before `End` stops waiting
                lock.lock();
            }
            running = 0;
            changed.notify_all();
        }
    }
};

Background::Background() : state_(std::make_shared<State>()), thread_([state = state_] { state->Run(); }) {}

Background::~Background() {
    {
        std::lock_guard lock(state_->mutex);
        state_->stopped = true;
        state_->changed.notify_all();
    }
    thread_.join();
    std::exchange(state_->jobs, {}).clear(); // subscriptions may outlive this object, but the work must not
}

void Background::Post(std::function<void()> work) { state_->Add(0, {std::move(work), {}}); }

Subscription Background::After(float seconds, std::function<void()> work) {
    auto id = state_->Add(seconds, {std::move(work), {}});
    return Subscription([state = state_, id] { state->End(id); });
}

Subscription Background::Every(float seconds, std::function<void()> work) {
    // At least one tick, because an interval of 0 would mean that the job runs once.
    auto id =
        state_->Add(seconds, {std::move(work), std::max(Seconds(seconds), std::chrono::steady_clock::duration(1))});
    return Subscription([state = state_, id] { state->End(id); });
}
