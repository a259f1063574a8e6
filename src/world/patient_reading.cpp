#include "world/patient_reading.h"

#include "engine/time/clock.h"
#include "world/state_dao.h"

void ReadPatiently(LoadingChain& chain, const Clock& clock, std::function<void()> read, float patience) {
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
        try {
            read();
            attempts->fault = nullptr;
        } catch (const SaveOutOfReach&) {
            attempts->fault = std::current_exception();
            attempts->next = now + Pause;
            if (!attempts->first) attempts->first = now;
            return now - *attempts->first >= patience;
        } catch (...) {
            attempts->fault = std::current_exception();
        }
        return true;
    };
    chain.Until(isOver).Do([attempts] { // a step can only fail as it begins
        if (attempts->fault) std::rethrow_exception(attempts->fault);
    });
}
