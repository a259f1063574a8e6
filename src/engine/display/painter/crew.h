// Threads that share the work on a picture.
#pragma once

class Crew {
public:
    /// As many as this program may run at once.
    static int Cores();

    /// `hands`: the threads, with the one that calls.
    explicit Crew(int hands);
    ~Crew();

    int Hands() const { return static_cast<int>(threads_.size()) + 1; }
    /// Calls `job` with each number below `count`, in any order and side by side, and returns when all is done.
    void Share(int count, const std::function<void(int)>& job);

private:
    void Work();

    const std::function<void(int)>* job_ = nullptr;
    int count_ = 0;
    std::atomic<int> left_ = 0, undone_ = 0; // jobs that nobody has begun, or ended
    std::atomic<uint32_t> round_ = 0;
    std::atomic<bool> ends_ = false;
    std::vector<std::thread> threads_;
};
