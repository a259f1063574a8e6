// Work that is spread over several frames.
#pragma once

#include "engine/interface.h"
#include <coroutine>
#include <exception>
#include <utility>

/// Work in steps, written as a coroutine. The caller decides when the next step runs:
///
///     Gradual House::Build() {
///         for (Wall& wall : walls_) {
///             wall.Build();
///             co_await Gradual::Rest();
///         }
///     }
class Gradual {
public:
    using Rest = std::suspend_always;

    struct promise_type {
        std::exception_ptr fault;
        Gradual get_return_object() { return Gradual(std::coroutine_handle<promise_type>::from_promise(*this)); }
        Rest initial_suspend() noexcept { return {}; }
        Rest final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { fault = std::current_exception(); }
    };

    Gradual(Gradual&& other) noexcept : work_(std::exchange(other.work_, nullptr)) {}
    Gradual& operator=(Gradual&& other) noexcept {
        std::swap(work_, other.work_);
        return *this;
    }
    ~Gradual() {
        if (work_) work_.destroy();
    }

    /// Does the next step, and returns whether there are more. After a step that throws there are none.
    bool Step() {
        if (work_.done()) return false;
        work_.resume();
        if (auto fault = std::exchange(work_.promise().fault, nullptr)) std::rethrow_exception(fault);
        return !work_.done();
    }
    void Finish() {
        while (Step()) {}
    }

private:
    explicit Gradual(std::coroutine_handle<promise_type> work) : work_(work) {}
    std::coroutine_handle<promise_type> work_;
};

/// Work that may take longer than a frame, so that it can be spread over several frames.
struct IGradual : Interface {
    virtual Gradual Gradually() = 0;
};
