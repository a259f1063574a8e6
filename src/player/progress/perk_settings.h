// Permanent improvements of the player, in levels.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/data/text.h"
#include "engine/interface.h"
#include "model/tables/rows.h"

struct PerkVo {
    EPerkType perkType{};
    int costOfUnblocking = 0;  // perk points, for the first level
    int costOfDevelopment = 0; // survival points, for each further level
    int requiredLevel = 0;     // of the player
    FIELDS(PerkVo, (perkType, Key()), costOfUnblocking, costOfDevelopment, requiredLevel)
};

/// The effect of one level of a perk.
struct IPerkParameters : Interface {
    /// Returns the number that is shown to the player.
    virtual std::string GetValue() const = 0;
};

/// Protection from heat and cold. These are two classes, as the handler is found by the class.
struct HeatResistanceParameters final : IPerkParameters {
    int duration = 0, repeatPeriodS = 0;
    std::string GetValue() const override { return Format("{0}", duration); }
    FIELDS(HeatResistanceParameters, duration, repeatPeriodS)
};
struct ColdResistanceParameters final : IPerkParameters {
    int duration = 0, repeatPeriodS = 0;
    std::string GetValue() const override { return Format("{0}", duration); }
    FIELDS(ColdResistanceParameters, duration, repeatPeriodS)
};
struct MedicParameters final : IPerkParameters {
    int consumeHealIncrease = 0;
    std::string GetValue() const override { return Format("{0}", consumeHealIncrease); }
    FIELDS(MedicParameters, consumeHealIncrease)
};
struct ThirstControlParameters final : IPerkParameters {
    int consumeThirstIncrease = 0;
    std::string GetValue() const override { return Format("{0}", consumeThirstIncrease); }
    FIELDS(ThirstControlParameters, consumeThirstIncrease)
};
struct HungerControlParameters final : IPerkParameters {
    int consumeHungerIncrease = 0;
    std::string GetValue() const override { return Format("{0}", consumeHungerIncrease); }
    FIELDS(HungerControlParameters, consumeHungerIncrease)
};
struct IronLungsParameters final : IPerkParameters {
    int oxygenCapacityIncrease = 0;
    std::string GetValue() const override { return Format("{0}", oxygenCapacityIncrease); }
    FIELDS(IronLungsParameters, oxygenCapacityIncrease)
};

struct IPerkBase : Interface {
    virtual const std::vector<PerkVo>& All() const = 0;
    /// Logs an error and returns null if there is none.
    virtual const PerkVo* Get(EPerkType perkType) const = 0;
    /// Returns one entry for each level.
    virtual std::vector<const IPerkParameters*> GetParameters(EPerkType perkType) const = 0;
    virtual bool HasNextUpgrade(EPerkType perkType, int currentLevel) const = 0;
};

struct IPerkIconsBase : Interface {
    virtual std::shared_ptr<const Sprite> GetIconPerk(EPerkType perkType) const = 0;
};

struct IPerkPointsByLevelBase : Interface {
    /// Returns the points that the player gets for reaching that level.
    virtual int GetPointsByLevel(int level) const = 0;
};

struct PerkLocalizationValue {
    std::string lang, title, description;

    static PerkLocalizationValue Null(EPerkType perkType) {
        return {"[no locale]", Format("[{0}]", perkType), "[no description]"};
    }
    FIELDS(PerkLocalizationValue, (lang, Key()), title, description)
};

struct PerkLocalization {
    EPerkType perkType{};
    std::vector<PerkLocalizationValue> values;
    FIELDS(PerkLocalization, (perkType, Key()), values)
};

struct IPerkLocalizationBase : Interface {
    virtual const std::vector<PerkLocalization>& GetValues() const = 0;
};
