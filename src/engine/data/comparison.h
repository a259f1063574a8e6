// Comparisons that data files can use by their names.
#pragma once

#include "engine/data/enums.h"

ENUM(BooleanOperatorType, Equal, GreaterThen, LessThen, GreaterOrEqualThen, LessOrEqualThen)

/// `Check(BooleanOperatorType::GreaterThen, a, b)` is a > b. Throws for an unknown type.
bool Check(BooleanOperatorType type, int a, int b);
/// For `Equal`, the floats may differ by less than a millionth of the larger one. The other comparisons are exact.
bool Check(BooleanOperatorType type, float a, float b);
