/*
 * Keeps each perk as an entity with a type and a level, and raises that level step by step. An
 * entity marked with UpgradePerk is checked against the player's level and the perk table, then a
 * purchase is started with a callback that replaces the level. The changed level in turn triggers
 * the activation, which picks the parameters of that level and hands them to the handlers. The
 * service answers questions about locks and prices from the same entities and table.
 */
#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "items/transaction_service.h"
#include "model/attribute.h"
#include "model/game_ecs_systems.h"
#include "model/perk.h"
#include "player/progress/perk_handlers.h"
#include "player/progress/perk_service.h"
#include "world/locale.h"

namespace {

struct PerkService final : Implements<IPerkService> {
    // A perk without settings and a missing player both count as locked. UpgradePerkSystem relies
    // on this when it dereferences the settings after the check.
    bool IsLockedByLevel(const PerkEntity& perk) const override {
        const PerkVo* settings = perks_.Get(perk.perkType());
        AttributeEntity* player = attribute_.playerEntity();
        return !settings || !player || player->level() < settings->requiredLevel;
    }
    bool IsPurchased(const PerkEntity& perk) const override { return perk.hasLevel() && perk.level() > 0; }
    // Looks only at first levels, which cost perk points. Further levels cost survival points and
    // don't count here.
    bool CanLearn(int perkPoints) const override {
        return std::ranges::any_of(perks_.All(), [&](const PerkVo& settings) {
            const PerkEntity* perk = perk_.GetEntityWithPerkType(settings.perkType);
            return perk && !IsPurchased(*perk) && !IsLockedByLevel(*perk) && settings.costOfUnblocking <= perkPoints;
        });
    }
    // Adds up the first levels still to be bought, including perks that the player's level locks.
    // With prices 2, 1 and 1 and the first perk bought, 2 points remain.
    int CostOfTheRest() const override {
        int cost = 0;
        for (const PerkVo& settings : perks_.All()) {
            const PerkEntity* perk = perk_.GetEntityWithPerkType(settings.perkType);
            if (!perk || !IsPurchased(*perk)) cost += settings.costOfUnblocking;
        }
        return cost;
    }

    AttributeContext& attribute_ = Need();
    PerkContext& perk_ = Need();
    IPerkBase& perks_ = Need();
};
REGISTER_MATCH_SERVICE(PerkService)

struct PerkLocalizer final : Implements<IPerkLocalizer> {
    explicit PerkLocalizer(const IDevice& device) : locale_(device) {}
    PerkLocalizationValue GetValue(EPerkType perkType) const override {
        // A perk without a text in a fitting language falls through to the error and the
        // placeholder, so the caller gets a value in either case.
        for (const PerkLocalization& text : texts_.GetValues())
            if (text.perkType == perkType)
                if (auto value = locale_.FindByLang(text.values, &PerkLocalizationValue::lang)) return *value;
        Log::Error("[PerkLocalizer] No localization for: {0}", perkType);
        return PerkLocalizationValue::Null(perkType);
    }

    IPerkLocalizationBase& texts_ = Need();
    Locale locale_;
};
REGISTER_MATCH_SERVICE(PerkLocalizer)

/// All perks exist from the start, on level 0.
struct PerkInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        for (const PerkVo& settings : perks_.All()) {
            if (perk_.GetEntityWithPerkType(settings.perkType)) continue; // loaded from a save
            PerkEntity& perk = perk_.CreateEntity();
            perk.AddPerkType(settings.perkType);
            // ActivatePerkSystem ignores level 0 in its filter, so creating a perk has no effect
            // on the player.
            perk.AddLevel(0);
        }
    }

    PerkContext& perk_ = Need();
    IPerkBase& perks_ = Need();
};
REGISTER_GAME_SYSTEM(PerkInitializeSystem)

struct UpgradePerkSystem final : AEachReactiveSystem<PerkEntity> {
    Trigger GetTrigger() const override {
        return PerkMatcher::UpgradePerk().Added().If(PerkMatcher::PerkType(), PerkMatcher::Level());
    }
    void ExecuteOne(PerkEntity& perk) override {
        // Cleared before the checks, so that a refused request can be made again by setting the
        // flag anew.
        perk.isUpgradePerk(false);
        Upgrade(perk);
    }

    void Upgrade(const PerkEntity& perk) {
        EPerkType type = perk.perkType();
        int next = perk.level() + 1;
        if (service_.IsLockedByLevel(perk))
            return Log::Warning("[UpgradePerkSystem] Perk is locked by level: {0}", type);
        if (!perks_.HasNextUpgrade(type, next - 1))
            return Log::Warning("[UpgradePerkSystem] Cannot upgrade perk {0} to level {1}", type, next);

        // The player may have to buy points first, and could press the button again in the meantime.
        auto raise = [&context = perk_, type, next] {
            // Looks the entity up again, as the reference from the time of the request may no
            // longer hold when the callback runs.
            PerkEntity* perk = context.GetEntityWithPerkType(type);
            // The target level was fixed at the request. Two requests on level 1 both aim at 2, so
            // the second callback finds level 2 and returns false instead of raising it to 3.
            if (!perk || perk->level() >= next) return false;
            perk->ReplaceLevel(next);
            return true;
        };
        const PerkVo& settings = *perks_.Get(type);
        // The first level is paid with perk points, each further one with survival points.
        if (service_.IsPurchased(perk))
            transactions_.SpendSurvivalPoints(settings.costOfDevelopment, raise, "PerkUpgrade");
        else transactions_.SpendPerkPoints(settings.costOfUnblocking, raise);
    }

    PerkContext& perk_ = Need();
    IPerkBase& perks_ = Need();
    IPerkService& service_ = Need();
    ITransactionService& transactions_ = Need();
};
REGISTER_GAME_SYSTEM(UpgradePerkSystem)

struct ActivatePerkSystem final : AEachReactiveSystem<PerkEntity> {
    Trigger GetTrigger() const override { return PerkMatcher::Level().Added(); }
    bool Filter(const PerkEntity& perk) const override {
        return perk.hasPerkType() && perk.hasLevel() && perk.level() > 0 && !perk.isDestroyed();
    }
    void ExecuteOne(PerkEntity& perk) override {
        EPerkType type = perk.perkType();
        auto levels = perks_.GetParameters(type);
        int level = perk.level(), highest = static_cast<int>(levels.size());
        if (level > highest) {
            Log::Warning("[ActivatePerkSystem] No parameters for: {0}, level = {1}", type, level);
            // A level beyond the table is lowered to the last one: with two entries, level 5
            // becomes 2 and the second entry is applied. Without entries it becomes 0, and there
            // is nothing to activate.
            perk.ReplaceLevel(highest);
            if (!highest) return;
        }
        // Still uses the level read above, hence the second limit. Level 1 is entry 0.
        const IPerkParameters& parameters = *levels[std::min(level, highest) - 1];
        // The old effect has to go first, or the levels would add up. This also runs before the
        // first activation, when no earlier level is active.
        handlers_.DeactivatePerk(parameters);
        handlers_.ActivatePerk(parameters);
    }

    IPerkBase& perks_ = Need();
    IPerkHandlers& handlers_ = Need();
};
REGISTER_GAME_SYSTEM(ActivatePerkSystem)

} // namespace
