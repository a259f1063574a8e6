// Comparisons that a table can name.
#pragma once

#include "engine/data/enums.h"

ENUM(BooleanOperatorType, Equal, GreaterThen, LessThen, GreaterOrEqualThen, LessOrEqualThen)

/// `Check(BooleanOperatorType::GreaterThen, a, b)` is a > b. Throws for an unknown type.
bool Check(BooleanOperatorType type, int a, int b);
/// Floats are equal if they differ by no more than a millionth.
bool Check(BooleanOperatorType type, float a, float b);
