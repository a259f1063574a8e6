// The rules of the body: what reduces health, hunger, thirst, stamina and breath, and what restores them.
//
// "FromPermanentMax" is a fraction of the attribute's permanent maximum. The active maximum is what the attribute can
// reach today: it wears down, and recovers with food, drink and medicine.
#pragma once

#include "engine/interface.h"
#include "model/tables/rows.h"

// Says how much and how often, but not which attribute: that depends on the factory that the rule
// passes it to.
struct ChangeAttributeIntervalBuff {
    // Identifies the buff when it is applied and removed, so it must be unique among all settings
    // of the body, not just within this group.
    std::string buffName;
    float delta = 0;
    int intervalSec = 0;
    FIELDS(ChangeAttributeIntervalBuff, buffName, delta, intervalSec)
};

// Found only in the two lists below that no rule uses.
struct ChangeAttributeByActionBuff {
    std::string buffName;
    EPlayerAction playerAction{};
    float delta = 0;
    FIELDS(ChangeAttributeByActionBuff, buffName, (playerAction, Key()), delta)
};

struct HealthSettingsVo {
    // The buff runs while health is at or below the threshold: 0.3 with a permanent maximum of 200
    // means from 60 downwards.
    struct DecreaseAttributeBuff {
        float healthFromPermanentMaxThreshold = 0;
        ChangeAttributeIntervalBuff buff;
        FIELDS(DecreaseAttributeBuff, healthFromPermanentMaxThreshold, buff)
    };

    // These run beside the ordinary loss of hunger and thirst and do not replace it, which is why
    // they need names of their own.
    DecreaseAttributeBuff decreaseHungerBuff, decreaseThirstBuff; // when health is low
    FIELDS(HealthSettingsVo, decreaseHungerBuff, decreaseThirstBuff)
};

struct StaminaSettingsVo {
    // Wears the active maximum down at a steady rate. The multiplier is given as a positive
    // number, as `StartWear` turns the sign: 0.01 with a permanent maximum of 200 gives -2 each
    // time.
    struct DecreaseStaminaActiveMaxBuff {
        std::string buffName;
        float fromPermanentMaxMultiplier = 0;
        int intervalSec = 0;
        FIELDS(DecreaseStaminaActiveMaxBuff, buffName, fromPermanentMaxMultiplier, intervalSec)
    };
    // Also the basis for stamina buffs from equipment, which reuse the multiplier and the
    // interval.
    struct RestoreStaminaCurrentFromActiveMaxBuff {
        std::string buffName;
        float multiplier = 0; // stamina rises by this share of its active maximum each time
        int intervalSec = 0;
        FIELDS(RestoreStaminaCurrentFromActiveMaxBuff, buffName, multiplier, intervalSec)
    };
    // Ends by time and not by level: once stamina has reached zero, the buff lasts `elapsedSec`
    // seconds even if stamina rises again.
    struct StopStaminaRegBuff {
        std::string buffName;
        int elapsedSec = 0;
        FIELDS(StopStaminaRegBuff, buffName, elapsedSec)
    };
    // Looked up by action through `GetStaminaDecreaseByAction`; an action without a row has no
    // cost.
    struct StaminaDecreaseByAction {
        EPlayerAction playerAction{};
        float decreaseStaminaActiveFromPermanentMultiplier = 0;
        float decreaseStamina = 0;
        FIELDS(StaminaDecreaseByAction, (playerAction, Key()), decreaseStaminaActiveFromPermanentMultiplier,
               decreaseStamina)
    };

    DecreaseStaminaActiveMaxBuff decreaseStaminaActiveMaxBuff;
    RestoreStaminaCurrentFromActiveMaxBuff restoreStaminaCurrentFromActiveMaxBuff;
    StopStaminaRegBuff stopStaminaRegWhenZero;
    std::vector<StaminaDecreaseByAction> staminaDecreaseByActions;
    FIELDS(StaminaSettingsVo, decreaseStaminaActiveMaxBuff, restoreStaminaCurrentFromActiveMaxBuff,
           stopStaminaRegWhenZero, staminaDecreaseByActions)
};

struct HungerSettingsVo {
    // Follows the same rule as the wear of stamina, with a positive multiplier that is subtracted.
    struct DecreaseHungerActiveMaxBuff {
        std::string buffName;
        float fromPermanentMaxMultiplier = 0;
        int intervalSec = 0;
        FIELDS(DecreaseHungerActiveMaxBuff, buffName, fromPermanentMaxMultiplier, intervalSec)
    };
    // A high value of hunger means well fed: it falls as time passes, and harm begins at zero.
    struct IncreaseHealthBuff {
        /// Applies while hunger is at least this share of its permanent maximum.
        float hungerFromPermanentMaxThreshold = 0;
        ChangeAttributeIntervalBuff increaseBuff;
        FIELDS(IncreaseHealthBuff, hungerFromPermanentMaxThreshold, increaseBuff)
    };
    // There is no multiplier to set, because the rule that uses this passes 0.
    struct StopStaminaRegBuff {
        std::string buffName;
        /// Applies while hunger is at most this share of its permanent maximum.
        float hungerFromPermanentMaxThreshold = 0;
        FIELDS(StopStaminaRegBuff, buffName, hungerFromPermanentMaxThreshold)
    };

    DecreaseHungerActiveMaxBuff decreaseHungerActiveMaxBuff;
    // Runs only while hunger is above zero, and its strength also depends on the game's
    // `HungerCoefficient`.
    ChangeAttributeIntervalBuff decreaseHungerBuff;
    IncreaseHealthBuff increaseHealthBuff;
    StopStaminaRegBuff stopStaminaRegBuff;
    // Takes over where `decreaseHungerBuff` ends, so the two cover zero and everything above it
    // without overlapping.
    ChangeAttributeIntervalBuff decreaseHealthWhenZeroHungerBuff;
    std::vector<ChangeAttributeByActionBuff> hungerDecreaseByActions; // used by no rule: see `ExhaustionSettingsVo`
    FIELDS(HungerSettingsVo, decreaseHungerActiveMaxBuff, decreaseHungerBuff, increaseHealthBuff, stopStaminaRegBuff,
           decreaseHealthWhenZeroHungerBuff, hungerDecreaseByActions)
};

struct ThirstSettingsVo {
    // Works like the wear of stamina and hunger.
    struct DecreaseThirstActiveMaxBuff {
        std::string buffName;
        float fromPermanentMaxMultiplier = 0;
        int intervalSec = 0;
        FIELDS(DecreaseThirstActiveMaxBuff, buffName, fromPermanentMaxMultiplier, intervalSec)
    };
    // Serves both directions. The threshold is a lower bound for the increase and an upper bound
    // for the decrease, and the value at the threshold itself counts in both cases.
    struct ChangeStaminaRegSpeedBuff {
        std::string buffName;
        float thirstFromPermanentMaxThreshold = 0;
        // A factor and not a difference: 1.5 turns a change of 4 into 6, and 1 would have no
        // effect.
        float staminaRegSpeedMultiplier = 0;
        FIELDS(ChangeStaminaRegSpeedBuff, buffName, thirstFromPermanentMaxThreshold, staminaRegSpeedMultiplier)
    };

    DecreaseThirstActiveMaxBuff decreaseThirstActiveMaxBuff;
    ChangeAttributeIntervalBuff decreaseThirstBuff;
    // The thresholds should leave a gap for the normal speed: with 0.8 for the increase and 0.3
    // for the decrease, neither applies at half the maximum. If they overlap, both buffs apply at
    // once.
    ChangeStaminaRegSpeedBuff increaseStaminaRegSpeedBuff, decreaseStaminaRegSpeedBuff;
    // Starts when thirst reaches zero and ends when it rises above it.
    ChangeAttributeIntervalBuff decreaseHealthWhenZeroThirstBuff;
    std::vector<ChangeAttributeByActionBuff> thirstDecreaseByActions; // used by no rule
    FIELDS(ThirstSettingsVo, decreaseThirstActiveMaxBuff, decreaseThirstBuff, increaseStaminaRegSpeedBuff,
           decreaseStaminaRegSpeedBuff, decreaseHealthWhenZeroThirstBuff, thirstDecreaseByActions)
};

/// How injuries and work reduce the active maxima, and by how much at most.
struct ExhaustionSettingsVo {
    struct MinActiveMaxAttributeFromPermanentMaxThreshold {
        float fromPermanentMaxThreshold = 0;
        FIELDS(MinActiveMaxAttributeFromPermanentMaxThreshold, fromPermanentMaxThreshold)
    };
    /// A share of the active maximum, in spite of its name. Always negative, as it is added to that maximum.
    struct ChangeAttributeActiveMax {
        // With -0.02 and an active maximum of 150, the change is -3. As it follows the active
        // maximum, it shrinks while that wears down.
        float attributeFromPermanentMaxThreshold = 0;
        FIELDS(ChangeAttributeActiveMax, attributeFromPermanentMaxThreshold)
    };
    struct HealthExhaustion {
        MinActiveMaxAttributeFromPermanentMaxThreshold minActiveMaxHealth;
        float activeMaxHealthDecreaseByDamageMultiplier = 0;
        FIELDS(HealthExhaustion, minActiveMaxHealth, activeMaxHealthDecreaseByDamageMultiplier)
    };
    struct HungerExhaustion {
        MinActiveMaxAttributeFromPermanentMaxThreshold minActiveMaxHunger;
        ChangeAttributeActiveMax craftExhaustion, resourceExtractionExhaustion;
        FIELDS(HungerExhaustion, minActiveMaxHunger, craftExhaustion, resourceExtractionExhaustion)
    };
    struct ThirstExhaustion {
        MinActiveMaxAttributeFromPermanentMaxThreshold minActiveMaxThirst;
        ChangeAttributeActiveMax craftExhaustion, resourceExtractionExhaustion;
        FIELDS(ThirstExhaustion, minActiveMaxThirst, craftExhaustion, resourceExtractionExhaustion)
    };
    // Has no entry for crafting, unlike hunger and thirst.
    struct StaminaExhaustion {
        MinActiveMaxAttributeFromPermanentMaxThreshold minActiveMaxStamina;
        ChangeAttributeActiveMax resourceExtractionExhaustion;
        FIELDS(StaminaExhaustion, minActiveMaxStamina, resourceExtractionExhaustion)
    };

    HealthExhaustion healthExhaustion;
    HungerExhaustion hungerExhaustion;
    ThirstExhaustion thirstExhaustion;
    StaminaExhaustion staminaExhaustion;
    FIELDS(ExhaustionSettingsVo, healthExhaustion, hungerExhaustion, thirstExhaustion, staminaExhaustion)
};

struct OxygenSettingsVo {
    struct ChangeOxygenUnderWaterPerSecond {
        // Reaching exactly this depth already counts as being under water.
        float maxSubmergence = 0; // metres of depth at which the player starts to hold their breath
        // Added to oxygen once a second as it stands, so it has to be negative for breath to run
        // out.
        float delta = 0;
        FIELDS(ChangeOxygenUnderWaterPerSecond, maxSubmergence, delta)
    };
    // Also applies in shallow water, as long as the depth stays below `maxSubmergence`.
    struct ChangeOxygenPerSecond {
        float delta = 0;
        FIELDS(ChangeOxygenPerSecond, delta)
    };

    ChangeOxygenUnderWaterPerSecond changeOxygenUnderWaterPerSecond;
    ChangeOxygenPerSecond regenerateOxygenAboveTheWater;
    // Has an interval of its own, while the two changes of oxygen above are tied to one second.
    ChangeAttributeIntervalBuff changeHealthWhenZeroOxygenBuff;
    FIELDS(OxygenSettingsVo, changeOxygenUnderWaterPerSecond, regenerateOxygenAboveTheWater,
           changeHealthWhenZeroOxygenBuff)
};

// The getters return references into the table, which are valid only as long as the table itself.
// Systems that need settings later keep copies of the parts they use.
struct IPlayerAttributesBase : Interface {
    virtual const HealthSettingsVo& HealthSettings() const = 0;
    virtual const StaminaSettingsVo& StaminaSettings() const = 0;
    virtual const HungerSettingsVo& HungerSettings() const = 0;
    virtual const ThirstSettingsVo& ThirstSettings() const = 0;
    virtual const ExhaustionSettingsVo& ExhaustionSettings() const = 0;
    virtual const OxygenSettingsVo& OxygenSettings() const = 0;
    /// Null if the action costs no stamina.
    virtual const StaminaSettingsVo::StaminaDecreaseByAction*
    GetStaminaDecreaseByAction(EPlayerAction playerAction) const = 0;
};
