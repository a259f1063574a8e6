// The loops over points once more, for processors that work on eight numbers at once. The other ones never come here, so
// nothing that is compiled with this file may be used elsewhere: it is inlined or stands in an unnamed namespace.
#ifdef __AVX2__
#define POINTS WidePoints
#include "engine/display/painter/points.cpp"
#endif
