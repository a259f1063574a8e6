// Armour takes from blows, and from nothing else that hurts: not from hunger, thirst or drowning.
#pragma once

#include "engine/container/service.h"
#include "model/attribute_action.h"
#include "model/signal.h"

class GameEntity;

struct Blow {
    Held<AttributeActionEntity> command; // takes the health
    Held<SignalEntity> told;             // by whom and how hard; none if nobody struck
};

class IBlowService {
public:
    virtual ~IBlowService() = default;
    /// For all that hits, shoots or explodes. Takes that much health, and tells of whoever struck.
    virtual void Strike(Uid target, float damage, const GameEntity* attacker = nullptr) = 0;
    /// The blows since the last call, for the armour. Some may have been carried out already.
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
