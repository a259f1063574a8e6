// How strongly rules of the game bend a pose. The display reads these numbers; without one they are only numbers.
#pragma once

#include "engine/scene/component.h"

class Rig final : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(Rig, Component, weight)
};

/// Makes its object follow others.
class MultiParentConstraint final : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(MultiParentConstraint, Component, weight)
};

/// Reaches for a target with an arm or a leg.
class TwoBoneConstraint final : public Component {
public:
    float weight = 1, hintWeight = 1;
    DERIVED_FIELDS(TwoBoneConstraint, Component, weight, hintWeight)
};
