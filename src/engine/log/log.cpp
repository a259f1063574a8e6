/*
 * Takes lines from all threads and delivers them to the handler or, without one, to the console
 * and the observers. `Write` delivers lines of the main thread at once and queues those of other
 * threads until `Flush` empties the queue. `LogCapture` is an observer that turns the console off
 * while it lives.
 */
#include "engine/log/log.h"

#include "engine/log/printable.h"

#include <cstdio>

namespace Log {
namespace {

struct State {
    std::thread::id mainThread = std::this_thread::get_id();
    // Neither the observers nor the handler are guarded by the mutex, so change them only on the
    // main thread, which delivers the lines.
    Observers<const LogMessage&> observers;
    Handler handler;
    std::atomic<bool> console = true;
    std::mutex mutex; // guards `waiting`
    std::vector<LogMessage> waiting;
};

State& Get() {
    static State state;
    return state;
}

// Creates the state at the start of the program, because its constructor stores the id of the main thread.
[[maybe_unused]] const State& atStart = Get();

void Deliver(const LogMessage& message) {
    State& state = Get();
    auto write = [&state](const LogMessage& line) {
        if (state.console) {
            const char* prefix = line.level == ELogLevel::Info      ? ""
                                 : line.level == ELogLevel::Warning ? "warning: "
                                                                    : "error: ";
            std::fprintf(stderr, "%s%s\n", prefix, line.text.c_str());
        }
        state.observers.Notify(line);
    };
    if (auto handler = state.handler) // a copy, as the handler may call `SetHandler`
        handler(message, write);
    else write(message);
}

} // namespace

void Flush() {
    State& state = Get();
    std::vector<LogMessage> lines;
    {
        // Holds the lock only for the swap. An observer that logs gets back here through `Write`,
        // and locking the same mutex twice on one thread is not allowed.
        std::lock_guard lock(state.mutex);
        lines.swap(state.waiting);
    }
    for (auto& line : lines) Deliver(line);
}

void Write(ELogLevel level, std::string text) {
    State& state = Get();
    // Comes before the thread check, so that queued lines are escaped too.
    text = Printable(text);
    if (std::this_thread::get_id() != state.mainThread) {
        std::lock_guard lock(state.mutex);
        state.waiting.push_back({level, std::move(text)});
        return;
    }
    // Lines that were already waiting go out before this one.
    Flush();
    Deliver({level, std::move(text)});
}

Subscription OnMessage(std::function<void(const LogMessage&)> observer) {
    return Get().observers.Add(std::move(observer));
}
void SetHandler(Handler handler) { Get().handler = std::move(handler); }
void ToConsole(bool on) { Get().console = on; }

} // namespace Log

LogCapture::LogCapture() {
    Log::ToConsole(false);
    // The observer keeps `this`, so the object must stay at its address.
    subscription_ = Log::OnMessage([this](const LogMessage& message) { messages_.push_back(message); });
}

LogCapture::~LogCapture() { Log::ToConsole(true); }

std::vector<std::string> LogCapture::Errors() const {
    std::vector<std::string> errors;
    // Relies on the order of `ELogLevel`, where `Exception` follows `Error`.
    for (auto& message : messages_)
        if (message.level >= ELogLevel::Error) errors.push_back(message.text);
    return errors;
}

bool LogCapture::Has(std::string_view part) const {
    return std::ranges::any_of(messages_, [&](auto& message) { return message.text.find(part) != std::string::npos; });
}
