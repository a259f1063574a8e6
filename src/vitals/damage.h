// Armour takes from blows, and from nothing else that hurts: not from hunger, thirst or drowning.
#pragma once

#include "engine/container/service.h"
#include "model/attribute_action.h"

class IBlowService {
public:
    virtual ~IBlowService() = default;
    /// For all that hits, shoots or explodes. Takes that much health.
    virtual void Strike(Uid target, float damage) = 0;
    /// The commands of the blows since the last call, for the armour. Some may have been carried out already.
    virtual std::vector<Held<AttributeActionEntity>> Take() = 0;
};

class BlowService final : public Implements<IBlowService> {
public:
    void Strike(Uid target, float damage) override;
    std::vector<Held<AttributeActionEntity>> Take() override { return std::exchange(blows_, {}); }

private:
    AttributeActionContext& attributeAction_ = Need();
    std::vector<Held<AttributeActionEntity>> blows_;
};
