// What the offers say that the game makes when something is lacking.
#pragma once

#include "model/records/hint_type.h"

struct HintTexts {
    std::string Message; // {0} is the item that is offered
    std::string ButtonText;

    static const HintTexts& GetTexts(EHintType type);
};
