/*
 * Splits numbered jobs between the calling thread and sleeping threads. `Share` raises `round_` to
 * wake them, all of them count `left_` down in `Work`, and the caller sleeps until `undone_` is 0.
 */
#include "engine/display/painter/crew.h"

#include <sched.h>

int Crew::Cores() {
    cpu_set_t cores;
    return sched_getaffinity(0, sizeof cores, &cores) == 0 ? CPU_COUNT(&cores) : 1;
}

Crew::Crew(int hands) {
    for (int i = 1; i < hands; i++)
        threads_.emplace_back([this] {
            for (uint32_t round = 0;;) {
                round_.wait(round);
                round = round_;
                if (ends_) return;
                Work();
            }
        });
}

Crew::~Crew() {
    ends_ = true;
    round_++;
    round_.notify_all();
    for (std::thread& thread : threads_) thread.join();
}

/// Threads that come late find nothing left to do, and delay nobody.
void Crew::Work() {
    for (int left = left_; left > 0;)
        if (left_.compare_exchange_weak(left, left - 1)) {
            (*job_)(count_ - left);
            if (--undone_ == 0) undone_.notify_one();
            left = left_;
        }
}

void Crew::Share(int count, const std::function<void(int)>& job) {
    job_ = &job;
    count_ = count;
    undone_ = count;
    // Set last: a late thread may still be in `Work`, and takes a job as soon as it sees this
    // above 0.
    left_ = count;
    round_++;
    round_.notify_all();
    Work();
    for (int undone; (undone = undone_) > 0;) undone_.wait(undone);
}
