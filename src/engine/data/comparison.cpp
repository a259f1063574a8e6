/*
 * Applies a comparison chosen at run time, where each overload supplies its own meaning of equal.
 */
#include "engine/data/comparison.h"

namespace {

template <class T>
bool Compare(BooleanOperatorType type, T a, T b, bool equal) {
    switch (type) {
    case BooleanOperatorType::Equal: return equal;
    case BooleanOperatorType::GreaterThen: return a > b;
    case BooleanOperatorType::LessThen: return a < b;
    case BooleanOperatorType::GreaterOrEqualThen: return a >= b;
    case BooleanOperatorType::LessOrEqualThen: return a <= b;
    }
    throw std::out_of_range("type");
}

} // namespace

bool Check(BooleanOperatorType type, int a, int b) { return Compare(type, a, b, a == b); }

bool Check(BooleanOperatorType type, float a, float b) {
    // The tolerance grows with the numbers, to about 0.001 at 1000. The tiny floor makes 0 equal
    // 0, since the test below is a strict less-than.
    float tolerance =
        std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
    return Compare(type, a, b, std::abs(b - a) < tolerance);
}
