// A short form for vectors and rotations in saved JSON: "1.5|0|-2". Optional values may also be null.
#pragma once

#include "engine/data/fields.h"

extern const JsonConverter Vector2JsonConverter, Vector3JsonConverter, QuaternionJsonConverter;
