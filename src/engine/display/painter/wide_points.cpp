// The loops over points again, for processors that work on eight numbers at once. Other processors never run this code,
// so nothing that is compiled here may be used elsewhere: everything is inlined or in an unnamed namespace.
#ifdef __AVX2__
#define POINTS WidePoints
#include "engine/display/painter/points.cpp"
#endif
