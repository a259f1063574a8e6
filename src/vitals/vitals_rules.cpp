// The rules of the body: what thirst, hunger, stamina, breath and health do to each other. Nearly all of them are buffs
// that the player has while a vital is high or low.
#include "engine/ecs/interval_execute_system.h"
#include "engine/signals/signal_bus.h"
#include "items/icons.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/hint_texts.h"
#include "model/signals/prompts.h"
#include "model/systems/component_replaced_system.h"
#include "vitals/attribute_buffs.h"
#include "vitals/attribute_commands.h"
#include "vitals/buff_commands.h"
#include "vitals/pace_settings.h"
#include "vitals/player_appears_system.h"
#include "world/tutorial_service.h"

namespace {

// --- when a vital of the player has changed ---

template <class Vital>
class AVitalSystem : public AAttributeComponentReplacedReactiveSystem<typename Vital::Component, float> {
protected:
    explicit AVitalSystem(AttributeContext& attribute)
        : AAttributeComponentReplacedReactiveSystem<typename Vital::Component, float>(attribute) {}
    virtual void Changed(AttributeEntity& player, float value) = 0;

private:
    float GetValue(const typename Vital::Component* component) const final { return component ? component->Value : 0; }
    void OnReplaced(AttributeEntity& entity, const float&, const float& next) final {
        if (entity.isPlayer() && Vital::IsOf(entity)) Changed(entity, next);
    }
};

/// When a vital counts as low or high.
struct Level {
    enum { AboveZero, Zero, UpTo, From } kind;
    float share = 0; // of the permanent maximum, for the last two
};

/// The player has the buff as long as the vital is at that level.
template <class Vital>
class AVitalBuffSystem : public AVitalSystem<Vital> {
protected:
    using Create = std::function<std::shared_ptr<BuffModel>(Uid player)>;

    AVitalBuffSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs, Level level, std::string buffName,
                     Create create)
        : AVitalSystem<Vital>(attribute), buffs_(buffs), level_(level), buffName_(std::move(buffName)),
          create_(std::move(create)) {}

    void Changed(AttributeEntity& player, float value) final {
        Uid uid = player.uid();
        if (IsAt(value, Vital::PermanentMax(player) * level_.share))
            buffs_.TryApplyBuff(uid, buffName_, [&] { return create_(uid); });
        else buffs_.TryRemoveBuff(uid, buffName_);
    }

private:
    bool IsAt(float value, float bound) const {
        switch (level_.kind) {
        case Level::AboveZero: return value > 0;
        case Level::Zero: return value <= 0;
        case Level::UpTo: return value <= bound;
        default: return value >= bound;
        }
    }

    IApplyOrRemoveBuffService& buffs_;
    const Level level_;
    const std::string buffName_;
    const Create create_;
};

/// Changes an attribute every few seconds.
template <class Vital, class Change>
class AVitalIntervalSystem : public AVitalBuffSystem<Vital> {
protected:
    AVitalIntervalSystem(
        AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
        ChangeAttributeIntervalBuffFactory<Change>& factory, Level level, const ChangeAttributeIntervalBuff& buff,
        std::function<float()> multiplier = [] { return 1.f; })
        : AVitalBuffSystem<Vital>(attribute, buffs, level, buff.buffName, [&factory, buff, multiplier](Uid player) {
              return factory.Create(player, buff, multiplier());
          }) {}
};

class PlayerDecreaseThirstBuffSystem final : public AVitalIntervalSystem<ThirstVital, ThirstChange> {
public:
    PlayerDecreaseThirstBuffSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                   ChangeThirstIntervalBuffFactory& factory, IPlayerAttributesBase& settings,
                                   IProgressSettingsBase& progress)
        : AVitalIntervalSystem(attribute, buffs, factory, {Level::AboveZero},
                               settings.ThirstSettings().decreaseThirstBuff,
                               [&progress] { return progress.ThirstCoefficient(); }) {}
};
class PlayerDecreaseHungerBuffSystem final : public AVitalIntervalSystem<HungerVital, HungerChange> {
public:
    PlayerDecreaseHungerBuffSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                   ChangeHungerIntervalBuffFactory& factory, IPlayerAttributesBase& settings,
                                   IProgressSettingsBase& progress)
        : AVitalIntervalSystem(attribute, buffs, factory, {Level::AboveZero},
                               settings.HungerSettings().decreaseHungerBuff,
                               [&progress] { return progress.HungerCoefficient(); }) {}
};

class PlayerDecreaseHealthByThirstZeroSystem final : public AVitalIntervalSystem<ThirstVital, HealthChange> {
public:
    PlayerDecreaseHealthByThirstZeroSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                           ChangeHealthIntervalBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(attribute, buffs, factory, {Level::Zero},
                               settings.ThirstSettings().decreaseHealthWhenZeroThirstBuff) {}
};
class PlayerDecreaseHealthByHungerZeroSystem final : public AVitalIntervalSystem<HungerVital, HealthChange> {
public:
    PlayerDecreaseHealthByHungerZeroSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                           ChangeHealthIntervalBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(attribute, buffs, factory, {Level::Zero},
                               settings.HungerSettings().decreaseHealthWhenZeroHungerBuff) {}
};
class PlayerDecreaseHealthByOxygenZeroSystem final : public AVitalIntervalSystem<OxygenVital, HealthChange> {
public:
    PlayerDecreaseHealthByOxygenZeroSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                           ChangeHealthIntervalBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(attribute, buffs, factory, {Level::Zero},
                               settings.OxygenSettings().changeHealthWhenZeroOxygenBuff) {}
};

class PlayerIncreaseHealthByHungerSystem final : public AVitalIntervalSystem<HungerVital, HealthChange> {
public:
    PlayerIncreaseHealthByHungerSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                       ChangeHealthIntervalBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(
              attribute, buffs, factory,
              {Level::From, settings.HungerSettings().increaseHealthBuff.hungerFromPermanentMaxThreshold},
              settings.HungerSettings().increaseHealthBuff.increaseBuff) {}
};
class PlayerDecreaseHungerByHealthSystem final : public AVitalIntervalSystem<HealthVital, HungerChange> {
public:
    PlayerDecreaseHungerByHealthSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                       ChangeHungerIntervalBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(
              attribute, buffs, factory,
              {Level::UpTo, settings.HealthSettings().decreaseHungerBuff.healthFromPermanentMaxThreshold},
              settings.HealthSettings().decreaseHungerBuff.buff) {}
};
class PlayerDecreaseThirstByHealthSystem final : public AVitalIntervalSystem<HealthVital, ThirstChange> {
public:
    PlayerDecreaseThirstByHealthSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                       ChangeThirstIntervalBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(
              attribute, buffs, factory,
              {Level::UpTo, settings.HealthSettings().decreaseThirstBuff.healthFromPermanentMaxThreshold},
              settings.HealthSettings().decreaseThirstBuff.buff) {}
};

/// Multiplies all changes of stamina.
template <class Vital>
class AVitalStaminaSystem : public AVitalBuffSystem<Vital> {
protected:
    AVitalStaminaSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                        ChangeStaminaRegBuffFactory& factory, Level level, const std::string& buffName,
                        float multiplier)
        : AVitalBuffSystem<Vital>(attribute, buffs, level, buffName, [&factory, buffName, multiplier](Uid player) {
              return factory.Create(player, buffName, multiplier, {});
          }) {}
};

class PlayerDecreaseStaminaRegSpeedByThirstSystem final : public AVitalStaminaSystem<ThirstVital> {
public:
    PlayerDecreaseStaminaRegSpeedByThirstSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                                ChangeStaminaRegBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalStaminaSystem(
              attribute, buffs, factory,
              {Level::UpTo, settings.ThirstSettings().decreaseStaminaRegSpeedBuff.thirstFromPermanentMaxThreshold},
              settings.ThirstSettings().decreaseStaminaRegSpeedBuff.buffName,
              settings.ThirstSettings().decreaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier) {}
};
class PlayerIncreaseStaminaRegSpeedByThirstSystem final : public AVitalStaminaSystem<ThirstVital> {
public:
    PlayerIncreaseStaminaRegSpeedByThirstSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                                ChangeStaminaRegBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalStaminaSystem(
              attribute, buffs, factory,
              {Level::From, settings.ThirstSettings().increaseStaminaRegSpeedBuff.thirstFromPermanentMaxThreshold},
              settings.ThirstSettings().increaseStaminaRegSpeedBuff.buffName,
              settings.ThirstSettings().increaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier) {}
};
class PlayerStopStaminaByHungerSystem final : public AVitalStaminaSystem<HungerVital> {
public:
    PlayerStopStaminaByHungerSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                    ChangeStaminaRegBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalStaminaSystem(
              attribute, buffs, factory,
              {Level::UpTo, settings.HungerSettings().stopStaminaRegBuff.hungerFromPermanentMaxThreshold},
              settings.HungerSettings().stopStaminaRegBuff.buffName, 0) {}
};

/// Who is out of breath gets no stamina for some seconds.
class PlayerStopStaminaRegenWhenZeroSystem final : public AVitalSystem<StaminaVital> {
public:
    PlayerStopStaminaRegenWhenZeroSystem(AttributeContext& attribute, IApplyOrRemoveBuffService& buffs,
                                         ChangeStaminaRegBuffFactory& factory, IPlayerAttributesBase& settings)
        : AVitalSystem(attribute), buffs_(buffs), factory_(factory),
          buff_(settings.StaminaSettings().stopStaminaRegWhenZero) {}

protected:
    void Changed(AttributeEntity& player, float value) override {
        if (value > 0) return;
        Uid uid = player.uid();
        buffs_.TryApplyBuff(uid, buff_.buffName, [&] {
            auto model = factory_.Create(uid, buff_.buffName, 0, {});
            model->DurationS = static_cast<float>(buff_.elapsedSec);
            return model;
        });
    }

private:
    IApplyOrRemoveBuffService& buffs_;
    ChangeStaminaRegBuffFactory& factory_;
    const StaminaSettingsVo::StopStaminaRegBuff buff_;
};

// --- help is offered ---

template <class Vital>
class ALowHintSystem : public AVitalSystem<Vital> {
protected:
    ALowHintSystem(AttributeContext& attribute, SignalBus& bus, EHintType type, Icon icon, const Color& color,
                   std::function<void()> restore)
        : AVitalSystem<Vital>(attribute), bus_(bus) {
        const HintTexts& texts = HintTexts::GetTexts(type);
        hint_.Message = texts.Message;
        hint_.ButtonText = texts.ButtonText;
        hint_.Type = type;
        hint_.CompleteActionSourceType = CompleteActionSourceType::Ads;
        hint_.ExecuteAction = std::move(restore);
        hint_.Icon = std::move(icon);
        hint_.IconColor = color;
    }

    void Changed(AttributeEntity& player, float value) final {
        if (value <= Vital::PermanentMax(player) * 0.1f) bus_.Fire(hint_);
    }

private:
    SignalBus& bus_;
    SignalDisplayHint hint_;
};

class PlayerThirstLowDisplayHintSystem final : public ALowHintSystem<ThirstVital> {
public:
    PlayerThirstLowDisplayHintSystem(AttributeContext& attribute, SignalBus& bus, IIconsDatabase& icons,
                                     AttributeActionContext& actions)
        : ALowHintSystem(attribute, bus, EHintType::RestoreThirst, icons.GetThirstIcon(),
                         {28 / 255.f, 143 / 255.f, 219 / 255.f, 1},
                         [&actions] { actions.CreateEntity().isRestoreThirst(true); }) {}
};
class PlayerHungerLowDisplayHintSystem final : public ALowHintSystem<HungerVital> {
public:
    PlayerHungerLowDisplayHintSystem(AttributeContext& attribute, SignalBus& bus, IIconsDatabase& icons,
                                     AttributeActionContext& actions)
        : ALowHintSystem(attribute, bus, EHintType::RestoreHunger, icons.GetHungerIcon(), {1, 1, 1, 1},
                         [&actions] { actions.CreateEntity().isRestoreHunger(true); }) {}
};

// --- from the first frame to the last ---

/// Starts buffs that never end.
class AStartBuffsSystem : public APlayerAppearsSystem {
protected:
    AStartBuffsSystem(AttributeContext& attribute, BuffActionContext& actions)
        : APlayerAppearsSystem(attribute), attribute_(attribute), actions_(actions) {}

    /// `delta` is asked of the player each time.
    template <class Change>
    void Start(Uid player, ChangeAttributeIntervalBuffFactory<Change>& factory, const std::string& buffName,
               int intervalSec, std::function<float(const AttributeEntity&)> delta) {
        auto now = [&attribute = attribute_, player, delta = std::move(delta)] {
            const AttributeEntity* entity = attribute.GetEntityWithUid(player);
            return entity ? delta(*entity) : 0;
        };
        BuffActionExtensions::ApplyBuff(actions_, player, factory.Create(player, buffName, intervalSec, now));
    }
    /// Wears the active maximum down by a share of the permanent one.
    template <class Vital, class Change>
    void StartWear(Uid player, ChangeAttributeIntervalBuffFactory<Change>& factory, const auto& buff) {
        Start(player, factory, buff.buffName, buff.intervalSec,
              [share = buff.fromPermanentMaxMultiplier](const AttributeEntity& entity) {
                  return -Vital::PermanentMax(entity) * share;
              });
    }

private:
    AttributeContext& attribute_;
    BuffActionContext& actions_;
};

class InitializePlayerStaminaRegBuffsSystem final : public AStartBuffsSystem {
public:
    InitializePlayerStaminaRegBuffsSystem(AttributeContext& attribute, BuffActionContext& actions,
                                          IPlayerAttributesBase& settings, ChangeStaminaIntervalBuffFactory& stamina,
                                          ChangeStaminaActiveMaxIntervalBuffFactory& activeMax)
        : AStartBuffsSystem(attribute, actions), settings_(settings.StaminaSettings()), stamina_(stamina),
          activeMax_(activeMax) {}

protected:
    void SetUp(AttributeEntity& player) override {
        auto& rest = settings_.restoreStaminaCurrentFromActiveMaxBuff;
        Start(player.uid(), stamina_, rest.buffName, rest.intervalSec,
              [share = rest.multiplier](const AttributeEntity& entity) { return entity.activeMaxStamina() * share; });
        StartWear<StaminaVital>(player.uid(), activeMax_, settings_.decreaseStaminaActiveMaxBuff);
    }

private:
    const StaminaSettingsVo settings_;
    ChangeStaminaIntervalBuffFactory& stamina_;
    ChangeStaminaActiveMaxIntervalBuffFactory& activeMax_;
};

class InitializePlayerThirstExhaustionBuffsSystem final : public AStartBuffsSystem {
public:
    InitializePlayerThirstExhaustionBuffsSystem(AttributeContext& attribute, BuffActionContext& actions,
                                                IPlayerAttributesBase& settings,
                                                ChangeThirstActiveMaxIntervalBuffFactory& factory)
        : AStartBuffsSystem(attribute, actions), buff_(settings.ThirstSettings().decreaseThirstActiveMaxBuff),
          factory_(factory) {}

protected:
    void SetUp(AttributeEntity& player) override { StartWear<ThirstVital>(player.uid(), factory_, buff_); }

private:
    const ThirstSettingsVo::DecreaseThirstActiveMaxBuff buff_;
    ChangeThirstActiveMaxIntervalBuffFactory& factory_;
};

class InitializePlayerHungerExhaustionBuffsSystem final : public AStartBuffsSystem {
public:
    InitializePlayerHungerExhaustionBuffsSystem(AttributeContext& attribute, BuffActionContext& actions,
                                                IPlayerAttributesBase& settings,
                                                ChangeHungerActiveMaxIntervalBuffFactory& factory)
        : AStartBuffsSystem(attribute, actions), buff_(settings.HungerSettings().decreaseHungerActiveMaxBuff),
          factory_(factory) {}

protected:
    void SetUp(AttributeEntity& player) override { StartWear<HungerVital>(player.uid(), factory_, buff_); }

private:
    const HungerSettingsVo::DecreaseHungerActiveMaxBuff buff_;
    ChangeHungerActiveMaxIntervalBuffFactory& factory_;
};

// --- every second ---

class VitalityRegSystem final : public IntervalExecuteSystem {
public:
    VitalityRegSystem(ITimeProvider& time, AttributeContext& attribute, AttributeActionContext& actions,
                      ITutorialService& tutorial)
        : IntervalExecuteSystem(1, time), living_(attribute.GetGroup(AttributeMatcher::Vitality())), actions_(actions),
          tutorial_(tutorial) {}

protected:
    void UpdateInterval() override {
        if (!tutorial_.IsTutorialCompleted()) return;
        for (AttributeEntity* entity : living_)
            AttributeActionExtensions::ChangeHealth(actions_, entity->uid(), entity->vitality() * 0.01f);
    }

private:
    Group<AttributeEntity> living_;
    AttributeActionContext& actions_;
    ITutorialService& tutorial_;
};

class PlayerOxygenSystem final : public IntervalExecuteSystem {
public:
    PlayerOxygenSystem(ITimeProvider& time, GameContext& game, AttributeActionContext& actions,
                       IPlayerAttributesBase& settings)
        : IntervalExecuteSystem(1, time), game_(game), actions_(actions), settings_(settings.OxygenSettings()) {}

protected:
    void UpdateInterval() override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasLink() || player->isDestroyed()) return;
        auto& under = settings_.changeOxygenUnderWaterPerSecond;
        bool isUnder = player->hasInWater() && player->inWater().Submergence >= under.maxSubmergence;
        AttributeActionExtensions::ChangeOxygen(actions_, player->uid(),
                                                isUnder ? under.delta : settings_.regenerateOxygenAboveTheWater.delta);
    }

private:
    GameContext& game_;
    AttributeActionContext& actions_;
    const OxygenSettingsVo settings_;
};

} // namespace

REGISTER_GAME_SYSTEM(VitalityRegSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseThirstByHealthSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseHungerByHealthSystem)
REGISTER_GAME_SYSTEM(PlayerStopStaminaRegenWhenZeroSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseHealthByHungerZeroSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseHealthByThirstZeroSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseHungerBuffSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseThirstBuffSystem)
REGISTER_GAME_SYSTEM(PlayerThirstLowDisplayHintSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseStaminaRegSpeedByThirstSystem)
REGISTER_GAME_SYSTEM(PlayerIncreaseHealthByHungerSystem)
REGISTER_GAME_SYSTEM(PlayerHungerLowDisplayHintSystem)
REGISTER_GAME_SYSTEM(PlayerIncreaseStaminaRegSpeedByThirstSystem)
REGISTER_GAME_SYSTEM(PlayerStopStaminaByHungerSystem)
REGISTER_GAME_SYSTEM(PlayerOxygenSystem)
REGISTER_GAME_SYSTEM(PlayerDecreaseHealthByOxygenZeroSystem)
REGISTER_GAME_SYSTEM(InitializePlayerStaminaRegBuffsSystem)
REGISTER_GAME_SYSTEM(InitializePlayerThirstExhaustionBuffsSystem)
REGISTER_GAME_SYSTEM(InitializePlayerHungerExhaustionBuffsSystem)
