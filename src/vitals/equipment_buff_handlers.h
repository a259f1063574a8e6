// What worn things do for the player. Each kind of buff has its handler, which passes over the others.
#pragma once

#include "vitals/attribute_buffs.h"
#include "vitals/equipment_buff_settings.h"

class ActionContext;
class AttributeContext;
class ContainerContext;

class IEquipmentBuffHandler {
public:
    virtual ~IEquipmentBuffHandler() = default;
    virtual void TryApply(const AEquipmentBuff& buff) = 0;
    virtual void TryRemove(const AEquipmentBuff& buff) = 0;
};

template <class TBuff>
class AEquipmentBuffHandler : public Implements<IEquipmentBuffHandler> {
public:
    void TryApply(const AEquipmentBuff& buff) final {
        auto own = dynamic_cast<const TBuff*>(&buff);
        if (!own) return;
        if (std::optional<Uid> player = Player())
            buffs_.TryApplyBuff(*player, own->name, [&] { return CreateModel(*own, *player); });
    }
    void TryRemove(const AEquipmentBuff& buff) final {
        if (!dynamic_cast<const TBuff*>(&buff)) return;
        if (std::optional<Uid> player = Player()) buffs_.TryRemoveBuff(*player, buff.name);
    }

protected:
    AEquipmentBuffHandler(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs)
        : attribute_(attribute), buffs_(buffs) {}
    virtual std::shared_ptr<BuffModel> CreateModel(const TBuff& buff, Uid player) = 0;

    AttributeContext& attribute_;

private:
    std::optional<Uid> Player() const;
    IApplyOrRemoveBuffService& buffs_;
};

class DamageProtectionBuffHandler final : public AEquipmentBuffHandler<DamageProtectionEquipmentBuff> {
public:
    DamageProtectionBuffHandler(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs)
        : AEquipmentBuffHandler(attribute, buffs) {}

protected:
    std::shared_ptr<BuffModel> CreateModel(const DamageProtectionEquipmentBuff& buff, Uid player) override;
};

class StaminaRegenerationBuffHandler final : public AEquipmentBuffHandler<StaminaRegEquipmentBuff> {
public:
    StaminaRegenerationBuffHandler(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                   IPlayerAttributesBase& settings, ChangeStaminaIntervalBuffFactory& factory)
        : AEquipmentBuffHandler(attribute, buffs), settings_(settings), factory_(factory) {}

protected:
    std::shared_ptr<BuffModel> CreateModel(const StaminaRegEquipmentBuff& buff, Uid player) override;

private:
    IPlayerAttributesBase& settings_;
    ChangeStaminaIntervalBuffFactory& factory_;
};

class StealthBuffHandler final : public AEquipmentBuffHandler<StealthEquipmentBuff> {
public:
    StealthBuffHandler(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs, ActionContext& action)
        : AEquipmentBuffHandler(attribute, buffs), action_(action) {}

protected:
    std::shared_ptr<BuffModel> CreateModel(const StealthEquipmentBuff& buff, Uid player) override;

private:
    ActionContext& action_;
};

class IncreaseCapacityBuffHandler final : public AEquipmentBuffHandler<IncreaseCapacityEquipmentBuff> {
public:
    IncreaseCapacityBuffHandler(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                ContainerContext& container)
        : AEquipmentBuffHandler(attribute, buffs), container_(container) {}

protected:
    std::shared_ptr<BuffModel> CreateModel(const IncreaseCapacityEquipmentBuff& buff, Uid player) override;

private:
    ContainerContext& container_;
};
