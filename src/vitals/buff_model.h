// What a buff is: a name, a time, and what happens when it starts and ends.
#pragma once

#include "engine/scene/ref.h"
#include "model/uid.h"

class ABuffView;
class Sprite;

/// Both actions are told the buff's own identity.
class BuffModel {
public:
    static constexpr float Endless = std::numeric_limits<float>::max();

    BuffModel() = default;
    explicit BuffModel(std::string name, float durationS = Endless) : Name(std::move(name)), DurationS(durationS) {}
    virtual ~BuffModel() = default;

    /// With name, duration and icon only.
    std::shared_ptr<BuffModel> Clone() const {
        auto clone = std::make_shared<BuffModel>(Name, DurationS);
        clone->Sprite = Sprite;
        return clone;
    }

    std::string Name; // one owner has one buff of a name
    float DurationS = 0;
    std::shared_ptr<const ::Sprite> Sprite; // only buffs with an icon stand on the HUD
    std::string Reason;                     // there too: where it comes from, and what helps
    Ref<ABuffView> View;
    std::function<void(Uid)> ApplyAction, RemoveAction;
    bool IsPersistent = false; // no command ends it
};

class StealthBuffModel final : public BuffModel {
public:
    StealthBuffModel(std::string name, float changeDelta) : BuffModel(std::move(name)), ChangeDelta(changeDelta) {}
    float ChangeDelta = 0; // of its owner's stealth while it lives
};

/// More room in the inventory. It is not saved with the inventory's capacity: the worn thing adds it again when it
/// comes back.
class IncreaseCapacityBuffModel final : public BuffModel {
public:
    using BuffModel::BuffModel;
    int AddedSlots = 0; // at present
};
