/*
 * Passes the parameters of a perk to the handler for their class, which puts the effect in force
 * or ends it. Most handlers only remember the active parameters, and the effect arises when other
 * code asks them through a second interface, such as a consume processor or the weather
 * resistance. Iron lungs instead changes the player's entity at once.
 */
#include "player/progress/perk_handlers.h"

#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/log/log.h"
#include "environment/temperature_debuffs.h"
#include "model/attribute.h"
#include "model/systems/bootstrap.h"
#include "player/progress/consume_processors.h"

namespace {

struct PerkHandlers final : Implements<IPerkHandlers> {
    void ActivatePerk(const IPerkParameters& parameters) override {
        if (IPerkHandler* handler = Find(parameters)) handler->ActivatePerk(parameters);
    }
    void DeactivatePerk(const IPerkParameters& parameters) override {
        if (IPerkHandler* handler = Find(parameters)) handler->DeactivatePerk(parameters);
    }

    IPerkHandler* Find(const IPerkParameters& parameters) const {
        for (IPerkHandler* handler : handlers_)
            if (handler->ParametersType() == typeid(parameters)) return handler;
        Log::Error("[PerkHandlers] No handler found: {0}", NameOf(typeid(parameters)));
        return nullptr;
    }
    std::vector<IPerkHandler*> handlers_ = Need();
};
REGISTER_MATCH_SERVICE(PerkHandlers)

// --- food and drink have more effect ---

/// Remembers the active level.
template <class T>
class ARememberingPerkHandler : public Extends<APerkHandler<T>, IResetable> {
public:
    void Reset() final { active_ = nullptr; }

protected:
    void Activate(const T& parameters) final { active_ = &parameters; }
    // Ignores which level is meant. When a perk goes up a level, the old one must therefore be
    // deactivated before the new one is activated, or the new one would be forgotten.
    void Deactivate(const T&) final { active_ = nullptr; }
    const T* Active() const { return active_; }
    // The subclass names the field to add. The increase is an absolute amount, not a percentage:
    // 20 with an increase of 5 gives 25, and without an active perk it stays 20.
    float More(float amount, int T::*increase) const {
        return active_ ? amount + static_cast<float>(active_->*increase) : amount;
    }

private:
    // Points to the caller's object and is no copy, so the parameters must live as long as the
    // perk is active.
    const T* active_ = nullptr;
};

class MedicPerkHandler final : public Extends<ARememberingPerkHandler<MedicParameters>, IConsumeHealProcessor> {
public:
    float ModifyHealAmount(float amount) override { return More(amount, &MedicParameters::consumeHealIncrease); }
};
REGISTER_SERVICE(MedicPerkHandler)

class HungerControlPerkHandler final
    : public Extends<ARememberingPerkHandler<HungerControlParameters>, IConsumeHungerProcessor> {
public:
    float ModifyHungerAmount(float amount) override {
        return More(amount, &HungerControlParameters::consumeHungerIncrease);
    }
};
REGISTER_SERVICE(HungerControlPerkHandler)

class ThirstControlPerkHandler final
    : public Extends<ARememberingPerkHandler<ThirstControlParameters>, IConsumeThirstProcessor> {
public:
    float ModifyThirstAmount(float amount) override {
        return More(amount, &ThirstControlParameters::consumeThirstIncrease);
    }
};
REGISTER_SERVICE(ThirstControlPerkHandler)

// --- other perks ---

/// Lets the player hold more breath than the permanent maximum.
struct IronLungsPerkHandler final : APerkHandler<IronLungsParameters> {
    void Activate(const IronLungsParameters& parameters) override {
        Hold(static_cast<float>(parameters.oxygenCapacityIncrease));
    }
    void Deactivate(const IronLungsParameters&) override { Hold(0); }

    // Always starts from the permanent maximum, so levels do not add up: with a maximum of 100, an
    // increase of 20 gives 120, and a later one of 50 gives 150, not 170. An increase of 0
    // restores the permanent value.
    void Hold(float more) {
        AttributeEntity* player = attribute_.playerEntity();
        if (player && player->hasPermanentMaxOxygen())
            player->ReplaceActiveMaxOxygen(player->permanentMaxOxygen() + more);
    }
    AttributeContext& attribute_ = Need();
};
REGISTER_SERVICE(IronLungsPerkHandler)

/// Protects for some seconds from the moment when the weather would do harm, and again after each period.
template <class T, EWeatherStatusType Type>
class AResistancePerkHandler : public Extends<ARememberingPerkHandler<T>, IWeatherResistance> {
public:
    // Asking is what starts a period. With a duration of 10 and a repeat period of 60, a first
    // question at 100 protects until 110. Questions from 110 on get false, and the first one at
    // 160 or later starts the next 10 seconds.
    bool Protects(EWeatherStatusType from) final {
        const T* perk = this->Active();
        // Checked before since_ is touched, so that a question about other weather does not use up
        // the protection.
        if (!perk || from != Type) return false;
        float now = time_.Time();
        if (!since_ || now >= *since_ + static_cast<float>(perk->repeatPeriodS)) since_ = now;
        return now < *since_ + static_cast<float>(perk->duration);
    }

private:
    ITimeProvider& time_ = Need();
    std::optional<float> since_;
};
struct HeatResistancePerkHandler final : AResistancePerkHandler<HeatResistanceParameters, EWeatherStatusType::Heat> {};
REGISTER_SERVICE(HeatResistancePerkHandler)
struct ColdResistancePerkHandler final : AResistancePerkHandler<ColdResistanceParameters, EWeatherStatusType::Cold> {};
REGISTER_SERVICE(ColdResistancePerkHandler)

} // namespace
