// Armour only protects from blows, not from hunger, thirst or drowning.
#pragma once

#include "engine/container/service.h"
#include "model/attribute_action.h"
#include "model/signal.h"

class GameEntity;

struct Blow {
    Held<AttributeActionEntity> command; // reduces the health
    Held<SignalEntity> report;           // the attacker and the damage; none if there is no attacker
};

struct IBlowService : Interface {
    /// Reduces the target's health, and reports the attacker. Use this for everything that hits, shoots or explodes.
    virtual void Strike(Uid target, float damage, const GameEntity* attacker = nullptr) = 0;
    /// Returns the blows since the last call, for the armour. Some may already have been carried out.
    virtual std::vector<Blow> Take() = 0;
};

class BlowService final : public Implements<IBlowService> {
public:
    void Strike(Uid target, float damage, const GameEntity* attacker) override;
    std::vector<Blow> Take() override { return std::exchange(blows_, {}); }

private:
    AttributeActionContext& attributeAction_ = Need();
    SignalContext& signal_ = Need();
    std::vector<Blow> blows_;
};
