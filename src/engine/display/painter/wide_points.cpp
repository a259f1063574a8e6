// The loops over points once more, for processors that work on eight numbers at once.
#ifdef __AVX2__
#define POINTS WidePoints
#include "engine/display/painter/points.cpp"
#endif
