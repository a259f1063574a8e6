// What worn items do for the player. Each type of buff has a handler, which ignores the other types.
#pragma once

#include "engine/interface.h"
#include "vitals/attribute_buffs.h"
#include "vitals/equipment_buff_settings.h"

class ActionContext;
class AttributeContext;
class ContainerContext;
class ContainerItemContext;

// A caller can offer a buff to all handlers without knowing its type, since a handler does nothing
// with a type that is not its own.
struct IEquipmentBuffHandler : Interface {
    virtual void TryApply(const AEquipmentBuff& buff) = 0;
    virtual void TryRemove(const AEquipmentBuff& buff) = 0;
};

// Picks out buffs of type `TBuff` and passes them to the buff service under their name. A derived
// handler only has to build the model.
template <class TBuff>
class AEquipmentBuffHandler : public Implements<IEquipmentBuffHandler> {
public:
    void TryApply(const AEquipmentBuff& buff) final {
        auto own = dynamic_cast<const TBuff*>(&buff);
        if (!own) return;
        // Without a player nothing is applied. The model is built only if the service calls the
        // lambda, which holds references to locals and so must not be kept after this call.
        if (std::optional<Uid> player = Player())
            buffs_.TryApplyBuff(*player, own->name, [&] { return CreateModel(*own, *player); });
    }
    void TryRemove(const AEquipmentBuff& buff) final {
        if (!dynamic_cast<const TBuff*>(&buff)) return;
        // Removal goes by name alone, so the buff must still have the name under which it was
        // applied.
        if (std::optional<Uid> player = Player()) buffs_.TryRemoveBuff(*player, buff.name);
    }

protected:
    // Called from within `TryApplyBuff`, with the uid that the buff is applied to.
    virtual std::shared_ptr<BuffModel> CreateModel(const TBuff& buff, Uid player) = 0;

    AttributeContext& attribute_ = Need();

private:
    std::optional<Uid> Player() const;
    IApplyOrRemoveBuffService& buffs_ = Need();
};

// Needs no members of its own, as `attribute_` comes from the base class.
class DamageProtectionBuffHandler final : public AEquipmentBuffHandler<DamageProtectionEquipmentBuff> {
protected:
    std::shared_ptr<BuffModel> CreateModel(const DamageProtectionEquipmentBuff& buff, Uid player) override;
};

class StaminaRegenerationBuffHandler final : public AEquipmentBuffHandler<StaminaRegEquipmentBuff> {
protected:
    std::shared_ptr<BuffModel> CreateModel(const StaminaRegEquipmentBuff& buff, Uid player) override;

private:
    IPlayerAttributesBase& attributes_ = Need();
    ChangeStaminaIntervalBuffFactory& factory_ = Need();
};

class StealthBuffHandler final : public AEquipmentBuffHandler<StealthEquipmentBuff> {
protected:
    std::shared_ptr<BuffModel> CreateModel(const StealthEquipmentBuff& buff, Uid player) override;

private:
    ActionContext& action_ = Need();
};

class IncreaseCapacityBuffHandler final : public AEquipmentBuffHandler<IncreaseCapacityEquipmentBuff> {
protected:
    std::shared_ptr<BuffModel> CreateModel(const IncreaseCapacityEquipmentBuff& buff, Uid player) override;

private:
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
