// The texts of offers to help when the player lacks something.
#pragma once

#include "model/records/hint_type.h"

struct HintTexts {
    std::string Message; // {0} is the offered item
    std::string ButtonText;

    static const HintTexts& GetTexts(EHintType type);
};
