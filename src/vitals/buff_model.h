// A buff: a name, a duration, and what happens when it starts and ends.
#pragma once

#include "engine/scene/ref.h"
#include "model/uid.h"

class ABuffView;
class Sprite;

class BuffModel {
public:
    static constexpr float Endless = std::numeric_limits<float>::max();

    BuffModel() = default;
    explicit BuffModel(std::string name, float durationS = Endless) : Name(std::move(name)), DurationS(durationS) {}
    virtual ~BuffModel() = default;

    /// Copies only the name, the duration and the icon.
    std::shared_ptr<BuffModel> Clone() const {
        auto clone = std::make_shared<BuffModel>(Name, DurationS);
        clone->Sprite = Sprite;
        return clone;
    }

    std::string Name; // an owner can have one buff of each name
    float DurationS = 0;
    std::shared_ptr<const ::Sprite> Sprite; // only buffs with an icon are shown on the HUD
    std::string Reason;                     // also on the HUD: the cause of the buff, and what helps
    Ref<ABuffView> View;
    std::function<void(Uid)> ApplyAction, RemoveAction; // called with the buff's own `Uid`
    bool IsPersistent = false;                          // if true, no command can end it
};

class StealthBuffModel final : public BuffModel {
public:
    StealthBuffModel(std::string name, float changeDelta) : BuffModel(std::move(name)), ChangeDelta(changeDelta) {}
    float ChangeDelta = 0; // added to the owner's stealth while the buff is active
};

/// Adds slots to the inventory. These slots are not saved: the worn item adds them again after loading.
class IncreaseCapacityBuffModel final : public BuffModel {
public:
    using BuffModel::BuffModel;
    int AddedSlots = 0; // added at present
};
