// Decides when each piece of news is shown. Panels register their news here, and are called when it is their turn.
#include "model/screen/news.h"
#include "engine/container/named_services.h"
#include "engine/loading/loading_progress.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "vitals/vital_settings.h"
#include "world/game_extensions.h"
#include "world/hunters.h"

namespace {

struct News final : Implements<INews, IInitializable> {
    void Initialize() override {
        turns_ = timers_.Every(
            1, [this] { GiveTurns(); }, TimeIn::Frames);
    }
    Subscription Queue(ENews kind, std::function<void()> show, std::function<void()> makeRoom) override {
        auto item = std::make_shared<Item>(Item{kind, std::move(show), std::move(makeRoom)});
        auto before = std::ranges::find_if(*items_, [kind](auto& other) { return other->kind > kind; });
        items_->insert(before, item);
        return Subscription([items = items_, item] {
            item->isOver = true;
            std::erase(*items, item);
        });
    }
    bool IsShown(ENews kind) const override {
        return std::ranges::any_of(*items_, [kind](auto& item) { return item->kind == kind && item->isShown; });
    }
    bool IsQuiet() const override {
        return HasTimeFor(ENews::Offer) &&
               std::ranges::all_of(*items_, [](auto& item) { return item->kind == ENews::Offer; });
    }
    bool MayInterrupt() const override {
        return !loading_.Value() && !IsDown() && (game_.isWindowOpened() || HasHandsFree());
    }

    struct Item {
        ENews kind;
        std::function<void()> show, makeRoom;
        bool isShown = false, isOver = false;
    };

    void GiveTurns() {
        if (hunters_.AreWithin(TooNearToRead)) foughtAt_ = clock_.Time();
        if (items_->empty() || !IsQuiet()) calmSince_ = clock_.Time();
        if (IsDown()) TakePlaceOf(ENews::Speech);
        for (auto& item : std::vector(*items_)) { // a copy: `show` may add or end news
            if (item->isOver || item->isShown || !IsTurnOf(*item)) continue;
            item->isShown = true;
            if (item->kind == ENews::Reward || item->kind == ENews::Mission) TakePlaceOf(ENews::Notice);
            item->show();
        }
    }
    void TakePlaceOf(ENews kind) {
        auto found = std::ranges::find_if(*items_, [kind](auto& item) { return item->kind == kind && item->isShown; });
        if (found == items_->end()) return;
        auto shown = *found; // a copy: it may end now
        shown->isShown = false;
        if (shown->makeRoom) shown->makeRoom();
    }
    /// Offers wait a moment after all other news has been shown.
    bool IsTurnOf(const Item& item) const {
        constexpr float CalmS = 2.5f;
        if (!HasTimeFor(item.kind) || (item.kind == ENews::Offer && clock_.Time() - calmSince_ < CalmS)) return false;
        bool isEarlier = true; // whether `other` is before `item` in the list
        for (auto& other : *items_) {
            if (other.get() == &item) isEarlier = false;
            else if (other->isShown ? !LeavesRoomFor(*other, item.kind) : isEarlier && IsWaitedFor(*other, item.kind))
                return false;
        }
        return true;
    }
    /// A notice does not wait for news that the player has no time for yet.
    bool IsWaitedFor(const Item& first, ENews next) const { return next != ENews::Notice || HasTimeFor(first.kind); }
    /// Whether `next` can be shown although `shown` is on the screen. Missions, tasks and speech each have their own
    /// place on the HUD. Nothing waits for the name of a mission, which stays for long, and a new task does not wait
    /// for speech. A notice uses the place of missions and rewards, and makes room for them.
    static bool LeavesRoomFor(const Item& shown, ENews next) {
        if (next == ENews::Notice) return shown.kind == ENews::Task || shown.kind == ENews::Speech;
        if (shown.kind == ENews::Notice) return true;
        auto hasOwnPlace = [](ENews kind) {
            return kind == ENews::Mission || kind == ENews::Task || kind == ENews::Speech;
        };
        return hasOwnPlace(shown.kind) && hasOwnPlace(next) && (shown.kind == ENews::Mission || shown.kind > next);
    }

    /// No news is shown under a window or during loading. Players who are busy or under water have no time for long
    /// texts, but can read a title or a short notice. Players who are down see only titles.
    bool HasTimeFor(ENews kind) const {
        if (game_.isWindowOpened() || loading_.Value()) return false;
        if (kind == ENews::Mission || kind == ENews::Task) return true;
        if (IsDown()) return false;
        return kind == ENews::Notice || (HasHandsFree() && !(kind == ENews::Speech && IsDiving()));
    }
    /// Whether the player neither fights nor drives.
    bool HasHandsFree() const { return clock_.Time() - foughtAt_ >= LooksRoundS && rides_.Count() == 0; }
    bool IsDown() const {
        const GameEntity* player = game_.playerEntity();
        return player && Lies(*player);
    }
    bool IsDiving() const {
        const GameEntity* player = game_.playerEntity();
        return player && player->hasInWater() &&
               player->inWater().Submergence > body_.OxygenSettings().changeOxygenUnderWaterPerSecond.maxSubmergence;
    }

    GameContext& game_ = Need();
    ILoadingProgressHolder& loading_ = Need();
    IPlayerAttributesBase& body_ = Need();
    Timers& timers_ = Need();
    const Clock& clock_ = Need();
    Hunters hunters_;
    Group<GameEntity> rides_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::UseHandle(), GameMatcher::Used()));
    std::shared_ptr<std::vector<std::shared_ptr<Item>>> items_ =
        std::make_shared<std::vector<std::shared_ptr<Item>>>(); // in order of importance
    float calmSince_ = 0, foughtAt_ = std::numeric_limits<float>::lowest();
    Subscription turns_;
};
REGISTER_SERVICE(News)

} // namespace
