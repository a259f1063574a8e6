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
    Subscription Tell(ENews kind, std::function<void()> tell, std::function<void()> makeRoom) override {
        auto item = std::make_shared<Item>(Item{kind, std::move(tell), std::move(makeRoom)});
        auto before = std::ranges::find_if(*items_, [kind](auto& other) { return other->kind > kind; });
        items_->insert(before, item);
        return Subscription([items = items_, item] {
            item->isOver = true;
            std::erase(*items, item);
        });
    }
    bool IsTold(ENews kind) const override {
        return std::ranges::any_of(*items_, [kind](auto& item) { return item->kind == kind && item->isTold; });
    }
    bool IsQuiet() const override {
        return CanListen(ENews::Offer) &&
               std::ranges::all_of(*items_, [](auto& item) { return item->kind == ENews::Offer; });
    }
    bool MayInterrupt() const override {
        return !loading_.Value() && !IsDown() && (game_.isWindowOpened() || HasHandsFree());
    }

    struct Item {
        ENews kind;
        std::function<void()> tell, makeRoom;
        bool isTold = false, isOver = false;
    };

    void GiveTurns() {
        if (hunters_.AreWithin(TooNearToRead)) foughtAt_ = clock_.Time();
        if (items_->empty() || !IsQuiet()) calmSince_ = clock_.Time();
        if (IsDown()) TakePlaceOf(ENews::Speech);
        for (auto& item : std::vector(*items_)) { // a copy: `tell` may add or end news
            if (item->isOver || item->isTold || !IsTurnOf(*item)) continue;
            item->isTold = true;
            if (item->kind == ENews::Reward || item->kind == ENews::Mission) TakePlaceOf(ENews::Notice);
            item->tell();
        }
    }
    void TakePlaceOf(ENews kind) {
        auto found = std::ranges::find_if(*items_, [kind](auto& item) { return item->kind == kind && item->isTold; });
        if (found == items_->end()) return;
        auto told = *found; // a copy: it may end now
        told->isTold = false;
        if (told->makeRoom) told->makeRoom();
    }
    /// Offers wait a moment after all other news has been shown.
    bool IsTurnOf(const Item& item) const {
        constexpr float CalmS = 2.5f;
        if (!CanListen(item.kind) || (item.kind == ENews::Offer && clock_.Time() - calmSince_ < CalmS)) return false;
        bool isFirst = true;
        for (auto& other : *items_) {
            if (other.get() == &item) isFirst = false;
            else if (other->isTold ? !StandsAside(*other, item.kind) : isFirst && IsWaitedFor(*other, item.kind))
                return false;
        }
        return true;
    }
    /// A notice does not wait for news that the player has no time for yet.
    bool IsWaitedFor(const Item& first, ENews next) const { return next != ENews::Notice || CanListen(first.kind); }
    /// Whether `next` can be shown although `told` is on the screen. Missions, tasks and speech each have their own
    /// place on the HUD. Nothing waits for the name of a mission, which stays for long, and a new task does not wait
    /// for speech. A notice uses the place of missions and rewards, and makes room for them.
    static bool StandsAside(const Item& told, ENews next) {
        if (next == ENews::Notice) return told.kind == ENews::Task || told.kind == ENews::Speech;
        if (told.kind == ENews::Notice) return true;
        auto hasOwnPlace = [](ENews kind) {
            return kind == ENews::Mission || kind == ENews::Task || kind == ENews::Speech;
        };
        return hasOwnPlace(told.kind) && hasOwnPlace(next) && (told.kind == ENews::Mission || told.kind > next);
    }

    /// No news is shown under a window or during loading. Players who are busy or under water have no time for long
    /// texts, but can read a title or a short notice. Players who are down see only titles.
    bool CanListen(ENews kind) const {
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
