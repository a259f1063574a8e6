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
                round++;
                if (ends_) return;
                Work();
                if (--busy_ == 0) busy_.notify_one();
            }
        });
}

Crew::~Crew() {
    ends_ = true;
    round_++;
    round_.notify_all();
    for (std::thread& thread : threads_) thread.join();
}

void Crew::Work() {
    for (int number; (number = next_++) < count_;) (*job_)(number);
}

void Crew::Share(int count, const std::function<void(int)>& job) {
    job_ = &job;
    count_ = count;
    next_ = 0;
    busy_ = static_cast<int>(threads_.size());
    round_++;
    round_.notify_all();
    Work();
    for (int busy; (busy = busy_) > 0;) busy_.wait(busy);
}
