// Which injuries heal by themselves.
#pragma once

#include "model/attribute.h"

/// Injuries reduce the active maximum of health. If that maximum is down by less than a tenth, it recovers with time.
inline bool NeedsBandages(const AttributeEntity& body) {
    return body.activeMaxHealth() < body.permanentMaxHealth() * 0.9f;
}
