#include "model/systems/unheard_commands.h"

namespace {

Matcher<AttributeActionEntity> Changes(EMatchMode mode) {
    using M = AttributeActionMatcher;
    if (mode == EMatchMode::Regular) return M::AnyOf(M::ChangeStaminaRegeneration(), M::ChangeActiveMaxOxygen());
    return M::AnyOf(M::ChangeStaminaRegeneration(),
                    M::ChangeActiveMaxOxygen(), // and the needs of the body, which waves do not know
                    M::ChangeStamina(), M::ChangeActiveMaxStamina(), M::ChangeHunger(), M::ChangeActiveMaxHunger(),
                    M::ChangeThirst(), M::ChangeActiveMaxThirst(), M::ChangeOxygen(), M::ChangeStrength(),
                    M::ChangeActiveMaxStrength(), M::ChangeArmor(), M::ChangeActiveMaxArmor());
}

Matcher<SignalEntity> Signals(EMatchMode mode) {
    using M = SignalMatcher;
    if (mode == EMatchMode::Regular) return M::AnyOf(M::SignalDisplayOffers());
    return M::AnyOf(M::SignalDisplayOffers(), M::SignalFrictionPurchase(), M::SignalOpenIap());
}

template <class TEntity>
void Clean(Group<TEntity>& group) {
    for (TEntity* command : group.GetEntities()) command->Destroy();
}

} // namespace

UnheardCommandsCleaner::UnheardCommandsCleaner(ActionContext& action, AttributeActionContext& attributeAction,
                                               SignalContext& signal, EMatchMode mode)
    : changes_(attributeAction.GetGroup(Changes(mode))), signals_(signal.GetGroup(Signals(mode))) {
    if (mode == EMatchMode::Waves) actions_ = action.GetGroup(ActionMatcher::SpawnEnemy());
}

void UnheardCommandsCleaner::Cleanup() {
    Clean(changes_);
    Clean(signals_);
    if (actions_) Clean(*actions_);
}
