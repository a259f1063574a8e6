#include "ui/framework/touch_filter.h"

REGISTER_COMPONENT(TouchFilter)
