// Perks that change the effects of food, drink and medicine.
#pragma once

#include "engine/interface.h"

struct IConsumeHealProcessor : Interface {
    virtual float ModifyHealAmount(float amount) = 0;
};
struct IConsumeHungerProcessor : Interface {
    virtual float ModifyHungerAmount(float amount) = 0;
};
struct IConsumeThirstProcessor : Interface {
    virtual float ModifyThirstAmount(float amount) = 0;
};
