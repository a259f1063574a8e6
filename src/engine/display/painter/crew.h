// Threads that share the work on a picture.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <thread>
#include <vector>

class Crew {
public:
    /// Returns how many threads this program may run at once.
    static int Cores();

    /// `hands` is the number of threads, including the calling one.
    explicit Crew(int hands);
    ~Crew();

    int Hands() const { return static_cast<int>(threads_.size()) + 1; }
    /// Calls `job` with each number below `count`, in any order and in parallel. Returns when all are done.
    void Share(int count, const std::function<void(int)>& job);

private:
    void Work();

    const std::function<void(int)>* job_ = nullptr;
    int count_ = 0;
    std::atomic<int> left_ = 0, undone_ = 0; // jobs that have not begun, and jobs that have not ended
    std::atomic<uint32_t> round_ = 0;
    std::atomic<bool> ends_ = false;
    std::vector<std::thread> threads_;
};
