// Callbacks that are not stored.
#pragma once

#include <concepts>

/// A reference to a callback. It is valid only until the function that takes it returns.
template <class Result, class... Args>
class Call;
template <class Result, class... Args>
class Call<Result(Args...)> {
public:
    template <class F>
    requires(!std::same_as<std::remove_cvref_t<F>, Call>) Call(F&& f)
        : f_(const_cast<void*>(static_cast<const void*>(&f))), call_([](void* f, Args... args) -> Result {
              return (*static_cast<std::remove_reference_t<F>*>(f))(args...);
          }) {}
    Result operator()(Args... args) const { return call_(f_, args...); }

private:
    void* f_;
    Result (*call_)(void*, Args...);
};
