/*
 * Holds the tables for perks: their levels, icons, texts, and the perk points that a player level
 * pays. The levels of each perk type lie in a vector of their own, since their parameters are
 * different structs, and GetParameters brings them into one common form. The number of levels, and
 * so whether an upgrade is left, follows from the length of that list.
 */
#include "player/progress/perk_settings.h"

#include "model/tables/tables.h"

namespace {

struct PerkBase final : IPerkBase {
    std::vector<PerkVo> perks;
    std::vector<HeatResistanceParameters> heatResistanceParams;
    std::vector<MedicParameters> medicParams;
    std::vector<ThirstControlParameters> thirstControlParams;
    std::vector<HungerControlParameters> hungerControlParams;
    std::vector<IronLungsParameters> ironLungsParams;
    std::vector<ColdResistanceParameters> coldResistance;

    template <class T>
    static std::vector<const IPerkParameters*> Levels(const std::vector<T>& levels) {
        std::vector<const IPerkParameters*> all;
        // The pointers lead into the table's own vector, so they are valid only as long as that
        // vector is neither changed nor destroyed. The order of the rows is kept.
        for (const T& level : levels) all.push_back(&level);
        return all;
    }

    const std::vector<PerkVo>& All() const override { return perks; }

    const PerkVo* Get(EPerkType perkType) const override {
        return OrLog(FindRow(perks, &PerkVo::perkType, perkType), "[{0}] No vo for: {1}", "PerkBase", perkType);
    }

    // A new perk type needs a vector, a case here and an entry in FIELDS. The list is built anew
    // for each call, but the parameters in it are not copied.
    std::vector<const IPerkParameters*> GetParameters(EPerkType perkType) const override {
        switch (perkType) {
        case EPerkType::HeatResistance: return Levels(heatResistanceParams);
        case EPerkType::Medic: return Levels(medicParams);
        case EPerkType::ThirstControl: return Levels(thirstControlParams);
        case EPerkType::HungerControl: return Levels(hungerControlParams);
        case EPerkType::IronLungs: return Levels(ironLungsParams);
        case EPerkType::ColdResistance: return Levels(coldResistance);
        }
        // Reached by a type without a case. The empty list makes HasNextUpgrade return false for
        // any level from 0 up.
        Log::Error("[PerkBase] No params for: {0}", perkType);
        return {};
    }

    // Level 0 means that nothing has been learned yet. With three rows, levels 0 to 2 have a next
    // upgrade and level 3 has none.
    bool HasNextUpgrade(EPerkType perkType, int currentLevel) const override {
        return currentLevel < static_cast<int>(GetParameters(perkType).size());
    }

    void Check(TableCheck& check) const {
        // Asking for an upgrade from level 0 is the same as asking for at least one row of
        // parameters.
        for (const PerkVo& perk : perks)
            check.Expect(HasNextUpgrade(perk.perkType, 0), "{0} has no levels", perk.perkType);
    }

    FIELDS(PerkBase, perks, heatResistanceParams, medicParams, thirstControlParams, hungerControlParams,
           ironLungsParams, coldResistance)
};

struct IconPerk {
    EPerkType perkType{};
    std::shared_ptr<const Sprite> sprite;
    FIELDS(IconPerk, (perkType, Key()), sprite)
};

struct PerkIconsBase final : IPerkIconsBase {
    std::vector<IconPerk> iconPerks;

    // Returns null for a perk without a row, so callers must be ready for a missing icon.
    std::shared_ptr<const Sprite> GetIconPerk(EPerkType perkType) const override {
        auto* row = FindRow(iconPerks, &IconPerk::perkType, perkType);
        return row ? row->sprite : nullptr;
    }

    FIELDS(PerkIconsBase, iconPerks)
};

struct PerkPointsByLevelVo {
    int level = 0, perkPoints = 0;
    FIELDS(PerkPointsByLevelVo, (level, Key()), perkPoints)
};

struct PerkPointsByLevelBase final : IPerkPointsByLevelBase {
    std::vector<PerkPointsByLevelVo> values;

    // The points are for reaching this one level, not a total, as ChangeLevelSystem adds them up
    // level by level. A level without a row pays nothing.
    int GetPointsByLevel(int level) const override {
        auto* row = FindRow(values, &PerkPointsByLevelVo::level, level);
        return row ? row->perkPoints : 0;
    }

    FIELDS(PerkPointsByLevelBase, values)
};

struct PerkLocalizationBase final : IPerkLocalizationBase {
    std::vector<PerkLocalization> values;

    const std::vector<PerkLocalization>& GetValues() const override { return values; }

    FIELDS(PerkLocalizationBase, values)
};

} // namespace

REGISTER_TABLE(IPerkBase, PerkBase)
REGISTER_TABLE(IPerkIconsBase, PerkIconsBase)
REGISTER_TABLE(IPerkPointsByLevelBase, PerkPointsByLevelBase)
REGISTER_TABLE(IPerkLocalizationBase, PerkLocalizationBase)
