// What heals by itself, and what does not.
#pragma once

#include "model/attribute.h"

/// Wounds lower what health can reach. Up to a tenth of it is a scratch, which time heals.
inline bool NeedsBandages(const AttributeEntity& body) {
    return body.activeMaxHealth() < body.permanentMaxHealth() * 0.9f;
}
