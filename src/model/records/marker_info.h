/*
 * Gathers what a marker shows and where it sits.
 */
#pragma once

#include "engine/math/math.h"
#include "model/records/keys.h"
#include "model/uid.h"

class Sprite;

/// The marker that an object should have.
struct MarkerInfo {
    MarkerInfo() = default;
    // Lifts the marker 0.5 along y; the default constructor leaves `Offset` empty instead.
    explicit MarkerInfo(EMarkerType type) : Type(type), Offset(Vector3{0, 0.5f, 0}) {}

    EMarkerType Type{};
    std::shared_ptr<const ::Sprite> Sprite;
    EObjectType ObjectType{};
    std::optional<Vector3> Offset;
    EMarkerApplyType MarkerApplyType{};
    std::optional<Uid> QuestUid;
};
