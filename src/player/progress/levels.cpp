// Experience, levels, and the daily limit of survival points.
#include "engine/ecs/interval_execute_system.h"
#include "engine/signals/signal_bus.h"
#include "engine/time/date_time.h"
#include "items/icons.h"
#include "items/transaction_service.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/attribute_point.h"
#include "model/game_ecs_systems.h"
#include "model/screen/hud_panels.h"
#include "model/signals/progress.h"
#include "model/systems/command_system.h"
#include "model/systems/component_replaced_system.h"
#include "player/progress/daily_service.h"
#include "player/progress/experience_settings.h"
#include "player/progress/perk_settings.h"
#include "vitals/attribute_commands.h"

namespace {

/// The level never falls.
struct PlayerLevelSystem final : AEachReactiveSystem<AttributeEntity> {
    // The entity must have a level, as ExecuteOne reads it.
    Trigger GetTrigger() const override { return AttributeMatcher::Experience().Added().If(AttributeMatcher::Level()); }
    void ExecuteOne(AttributeEntity& entity) override {
        // One gain can cover several levels: at level 3, with enough experience for level 5, this
        // is 2. If the table gives a lower level than the entity has, the result is negative and
        // is ignored.
        int won = levels_.GetLevelByExperience(entity.experience()) - entity.level();
        if (won > 0) AttributeActionExtensions::ChangeLevel(attributeAction_, entity.uid(), won);
    }

    AttributeActionContext& attributeAction_ = Need();
    IExperienceLevelBase& levels_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerLevelSystem)

struct ChangeLevelSystem final : ACommandSystem<AttributeActionMatcher::ChangeLevel> {
    // Pays the rewards for the new levels, then sets the level and announces it. Without a player
    // entity the command has no effect.
    void CarryOut(AttributeActionEntity& command) override {
        int won = command.changeLevel().Delta;
        AttributeEntity* player = attribute_.playerEntity();
        if (won == 0 || !player) return;
        int before = player->level(), now = before + won;

        int perkPoints = 0;
        // Each level has its own reward, so all levels passed are added up. From level 3 to 5, the
        // points of levels 4 and 5 count, but not those of level 3, which was reached before.
        for (int level = before + 1; level <= now; level++) perkPoints += perkPoints_.GetPointsByLevel(level);
        if (perkPoints) attributeAction_.CreateEntity().AddChangePerkPoints(player->uid(), perkPoints);
        // Each level is worth one attribute point, whereas perk points come from the table.
        if (AttributePointEntity* points = attributePoint_.playerEntity())
            points->ReplaceAttributePoints(points->attributePoints() + won);

        // Replaced before the signal is fired, so that a listener that reads the entity finds the
        // new level.
        player->ReplaceLevel(now);
        bus_.Fire(SignalPlayerLevelUp{now});
    }

    AttributeActionContext& attributeAction_ = Need();
    AttributeContext& attribute_ = Need();
    AttributePointContext& attributePoint_ = Need();
    IPerkPointsByLevelBase& perkPoints_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(ChangeLevelSystem)

/// Shows how much the player gained in a frame.
template <class TComponent>
class ALogGainSystem : public AAttributeComponentReplacedReactiveSystem<TComponent, int> {
protected:
    ALogGainSystem(std::string text, Icon icon) : text_(std::move(text)), icon_(std::move(icon)) {}

    // A missing component becomes None, so values of the component itself must not be -1.
    int GetValue(const TComponent* component) const final { return component ? component->Value : None; }
    void OnReplaced(AttributeEntity& entity, const int& last, const int& next) final {
        // The first value that an entity gets is no gain, and losses are not shown. A change from
        // 100 to 130 displays 30.
        if (last != None && entity.isPlayer() && next > last) log_.Display(text_, true, icon_, next - last);
    }

private:
    static constexpr int None = -1;
    IDisplayLogViewController& log_ = Need();
    std::string text_;
    Icon icon_;
};
struct LogExperienceSystem final : ALogGainSystem<ExperienceComponent> {
    explicit LogExperienceSystem(IIconsDatabase& icons)
        : ALogGainSystem("+{0} experience", icons.GetExperiencePointIcon()) {}
};
REGISTER_GAME_SYSTEM(LogExperienceSystem)

struct LogSurvivalPointsSystem final : ALogGainSystem<SurvivalPointsComponent> {
    explicit LogSurvivalPointsSystem(IIconsDatabase& icons)
        : ALogGainSystem("+{0} survival points", icons.GetSurvivalPointIcon()) {}
};
REGISTER_GAME_SYSTEM(LogSurvivalPointsSystem)

/// The limit is valid until the end of the day in UTC.
std::chrono::sys_days DayOf(const DateTimeOffset& now) { return std::chrono::floor<std::chrono::days>(now.utc); }

void ShowWhatIsLeftOfTheDay(AttributeEntity& limit, const DateTimeOffset& now) {
    using namespace std::chrono;
    // The countdown ends one millisecond before midnight, so it stays within the current day: at
    // 23:59:00 it is 59.999 seconds. Only the difference becomes a float, as a float could not
    // hold a full date with this precision.
    limit.ReplaceCountdown(duration<float>(DayOf(now) + days(1) - 1ms - now.utc).count());
}

// Gives the limit its countdown. SurvivalPointsCountdownSystem leaves the limit alone until it has
// one, and sends this command again after each new day.
struct StartSurvivalPointsLimitSystem final : ACommandSystem<ActionMatcher::StartSurvivalPointsResetLimit> {
    void CarryOut(ActionEntity&) override {
        if (AttributeEntity* limit = attribute_.survivalPointsLimitEntity())
            ShowWhatIsLeftOfTheDay(*limit, dateTime_.UtcNow());
    }

    AttributeContext& attribute_ = Need();
    IDateTimeService& dateTime_ = Need();
};
REGISTER_GAME_SYSTEM(StartSurvivalPointsLimitSystem)

/// Uses the calendar, as a day can also end while the game is paused or the device is asleep.
struct SurvivalPointsCountdownSystem final : IExecuteSystem {
    void Execute() override {
        AttributeEntity* limit = attribute_.survivalPointsLimitEntity();
        if (!limit || !limit->hasCountdown()) return;
        DateTimeOffset now = dateTime_.UtcNow();
        // The exchange stores today in any case, so one midnight causes one reset. If the clock
        // goes back from the 5th to the 4th, nothing is reset, but day_ becomes the 4th and the
        // next midnight counts again.
        bool isNewDay = DayOf(now) > std::exchange(day_, DayOf(now)); // not `!=`, as the clock may be set back
        if (!isNewDay) return ShowWhatIsLeftOfTheDay(*limit, now);
        // Without a countdown, Execute returns early until the command created below has been
        // carried out and has set the time left of the new day.
        limit->RemoveCountdown();
        limit_.ResetLimit();
        daily_.SetHandledForToday(); // or the next start of the game would reset the limit again
        action_.CreateEntity().isStartSurvivalPointsResetLimit(true);
    }

    AttributeContext& attribute_ = Need();
    ActionContext& action_ = Need();
    ISurvivalPointsLimit& limit_ = Need();
    IDailyService& daily_ = Need();
    IDateTimeService& dateTime_ = Need();
    // Must stay below dateTime_, because members are initialized in the order of their declaration
    // and this one already uses the clock.
    std::chrono::sys_days day_ = DayOf(dateTime_.UtcNow());
};
REGISTER_GAME_SYSTEM(SurvivalPointsCountdownSystem)

} // namespace
