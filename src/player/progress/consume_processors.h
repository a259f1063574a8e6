// Perks that change the effects of food, drink and medicine.
#pragma once

class IConsumeHealProcessor {
public:
    virtual ~IConsumeHealProcessor() = default;
    virtual float ModifyHealAmount(float amount) = 0;
};
class IConsumeHungerProcessor {
public:
    virtual ~IConsumeHungerProcessor() = default;
    virtual float ModifyHungerAmount(float amount) = 0;
};
class IConsumeThirstProcessor {
public:
    virtual ~IConsumeThirstProcessor() = default;
    virtual float ModifyThirstAmount(float amount) = 0;
};
