// A short form of vectors and rotations for saved JSON: "1.5|0|-2". Optional ones are null or the same.
#pragma once

#include "engine/data/fields.h"

extern const JsonConverter Vector2JsonConverter, Vector3JsonConverter, QuaternionJsonConverter;
