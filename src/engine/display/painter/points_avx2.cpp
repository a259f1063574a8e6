// The same for processors that work on eight numbers at once.
#if defined(__AVX2__)
#define POINTS WidePoints
#include "engine/display/painter/points.cpp"
#endif
