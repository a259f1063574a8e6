/*
 * Adds two steps to the chain: one repeats the read until it succeeds or is given up, and the next
 * throws the error that is left, if any. They share the attempts through a shared pointer, while
 * the clock is held by reference and must outlive them.
 */
#include "world/patient_reading.h"

#include "engine/time/clock.h"
#include "world/state_dao.h"

void ReadPatiently(LoadingChain& chain, const Clock& clock, std::function<void(bool isLast)> read, float patience) {
    constexpr float Pause = 0.5f;
    struct Attempts {
        std::optional<float> first;
        float next = 0;
        std::exception_ptr fault;
    };
    auto attempts = std::make_shared<Attempts>();
    auto isOver = [&clock, read = std::move(read), patience, attempts] {
        float now = clock.UnscaledTime();
        if (attempts->first && now < attempts->next) return false;
        if (!attempts->first) attempts->first = now;
        // With a patience of 5 s, the first attempt made 5 s or more after the very first one is
        // the last.
        bool isLast = now - *attempts->first >= patience;
        try {
            read(isLast);
            attempts->fault = nullptr;
        } catch (const SaveOutOfReach&) {
            attempts->fault = std::current_exception();
            attempts->next = now + Pause;
            return isLast;
        } catch (...) {
            attempts->fault = std::current_exception();
        }
        return true;
    };
    chain.Until(isOver).Do([attempts] { // a new step, as steps can only fail when they begin
        if (attempts->fault) std::rethrow_exception(attempts->fault);
    });
}
