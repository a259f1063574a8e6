/*
 * Runs the offers after the tutorial as a chain of links, built anew for each run. `Display` waits
 * for a turn in the news queue, then sends an `Iap` request down the chain. The link that handles
 * a request opens its window and stops there; the window's callbacks continue the chain with the
 * type of the next offer. Declining an offer for money or a video leads to the next link, and
 * buying leads to the special offer. The links for money share a stored count, which decides when
 * they give way to videos.
 */
#include "services/offers/start_offers_service.h"

#include "engine/scene/scene_object.h"
#include "engine/signals/declare_signals.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "model/systems/command_system.h"

static constexpr const char* OffersDisplayedKey = "OffersDisplayed";

// A player without a stored count has 0, which `AreDue` takes to mean that no offer was seen.
int StartOffersUtils::OffersDisplayedCount() const { return playerPrefs_.GetValue(OffersDisplayedKey, 0); }

// Saves at once, so an offer counts as seen even if the game ends while its window is open.
void StartOffersUtils::OffersDisplayedCount(int count) {
    playerPrefs_.SetValue(OffersDisplayedKey, count);
    playerPrefs_.Save();
}

// The popup waits 3 frames. `delay_` keeps the timer, so that `Dispose` can cancel a popup that
// has not appeared yet.
void StartOffersUtils::ShowMailboxPopup(std::function<void()> onClose) {
    delay_ = timers_.After(
        3, [this, onClose = std::move(onClose)] { inbox_.Show(onClose); }, TimeIn::Frames);
}

// `Display` and the special offer after a purchase both wait here for their turn. The turn ends
// before `offer` runs, because ending it afterwards would also end a new turn that `offer` had
// queued.
void StartOffersUtils::Offer(std::function<void()> offer) {
    turn_ = news_.Queue(ENews::Offer, [this, offer = std::move(offer)] {
        turn_.End();
        offer();
    });
}

void StartOffersUtils::Dispose() {
    delay_.End();
    turn_.End();
}

namespace {

using IChain = IProcessorChain<StartOffersRequest, StartOffersResponse>;

// The base of all links. They must be owned by shared pointers, because `Later` takes a weak one.
class Offer : public IProcessor<StartOffersRequest, StartOffersResponse>, public std::enable_shared_from_this<Offer> {
protected:
    /// Returns a callback for a window that may outlive the chain.
    std::function<void()> Later(EStartOfferType next, StartOffersResponse& response, IChain& chain) {
        // The factory hands the links to the chain alone, so the weak pointer expires when
        // `Display` replaces the chain. The check then keeps an old window from using a chain that
        // is gone. `response` belongs to the service and outlives its chains.
        return [offer = weak_from_this(), next, &response, &chain] {
            if (offer.lock()) chain.DoProcess({next}, response);
        };
    }
};

// Offers one product for money. Buying it skips the remaining ones in favour of the special offer;
// declining it sends `Iap` on to the next link.
class DisplayIapOfferProcessor final : public Offer {
public:
    DisplayIapOfferProcessor(int number, EProductName product, int threshold, StartOffersUtils& utils,
                             IIapPurchaseResourcesViewController& window, SignalBus& bus)
        : number_(number), product_(product), threshold_(threshold), utils_(utils), window_(window), bus_(bus) {}

    void DoProcess(StartOffersRequest request, StartOffersResponse& response, IChain& chain) override {
        if (request.OfferType != EStartOfferType::Iap) return chain.DoProcess(request, response);
        int count = utils_.OffersDisplayedCount();
        // With a threshold of 1, counts of 0 and 1 still show an offer and 2 switches to videos,
        // so a new player sees at most two. The count is read afresh here, as the link before may
        // have raised it.
        if (count > threshold_) return chain.DoProcess({EStartOfferType::Video}, response);

        bus_.Fire(SignalStartOfferDisplayed{number_});
        utils_.OffersDisplayedCount(count + 1);
        // Captures the utilities and the bus, not `this`, so a purchase is still announced after a
        // new chain has replaced this one; only `special` does nothing then. The signal and the
        // special offer wait until the popup is closed.
        auto bought = [&utils = utils_, &bus = bus_, number = number_,
                       special = Later(EStartOfferType::Special, response, chain)] {
            utils.ShowMailboxPopup([&utils, &bus, number, special] {
                bus.Fire(SignalStartIapOfferPurchased{number});
                utils.Offer(special);
            });
        };
        window_.Open(product_, bought, Later(EStartOfferType::Iap, response, chain), {EIapSourceType::Offers});
    }

private:
    int number_;
    EProductName product_;
    int threshold_;
    StartOffersUtils& utils_;
    IIapPurchaseResourcesViewController& window_;
    SignalBus& bus_;
};

class DisplaySpecialOfferProcessor final : public Offer {
public:
    DisplaySpecialOfferProcessor(EProductName product, StartOffersUtils& utils,
                                 IIapPurchaseResourcesViewController& window, SignalBus& bus)
        : product_(product), utils_(utils), window_(window), bus_(bus) {}

    void DoProcess(StartOffersRequest request, StartOffersResponse& response, IChain& chain) override {
        if (request.OfferType != EStartOfferType::Special) return chain.DoProcess(request, response);
        auto bought = [&utils = utils_, &bus = bus_] {
            utils.ShowMailboxPopup([&bus] { bus.Fire(SignalStartSpecialOfferPurchased()); });
        };
        // There is no callback for declining, and `bought` passes no request on, so the run ends
        // with this offer either way.
        window_.Open(product_, bought, {}, {EIapSourceType::Offers});
    }

private:
    EProductName product_;
    StartOffersUtils& utils_;
    IIapPurchaseResourcesViewController& window_;
    SignalBus& bus_;
};

/// If the player has declined all offers for money, offers rewards for watching videos.
class SetDisplayVideoOfferProcessor final : public Offer {
public:
    void DoProcess(StartOffersRequest request, StartOffersResponse& response, IChain& chain) override {
        // `Iap` gets this far only if no link for money has an offer left to show. This link must
        // stand after all of those and before the videos, which ignore `Iap`.
        if (request.OfferType == EStartOfferType::Iap) request.OfferType = EStartOfferType::Video;
        chain.DoProcess(request, response);
    }
};

class DisplayVideoOfferProcessor final : public Offer {
public:
    DisplayVideoOfferProcessor(int number, std::vector<RewardVo> rewards, StartOffersUtils& utils,
                               IResourcesForVideoViewController& window, SignalBus& bus)
        : number_(number), rewards_(std::move(rewards)), utils_(utils), window_(window), bus_(bus) {}

    void DoProcess(StartOffersRequest request, StartOffersResponse& response, IChain& chain) override {
        if (request.OfferType != EStartOfferType::Video) return chain.DoProcess(request, response);
        bus_.Fire(SignalStartVideoOfferDisplayed{number_});
        // Unlike a purchase, a watched video is reported before the popup, and no further offer
        // follows it.
        auto seen = [&utils = utils_, &bus = bus_, number = number_] {
            bus.Fire(SignalStartVideoOfferCompleted{number});
            utils.ShowMailboxPopup();
        };
        window_.Open(rewards_, seen, Later(EStartOfferType::Video, response, chain));
    }

private:
    int number_;
    std::vector<RewardVo> rewards_;
    StartOffersUtils& utils_;
    IResourcesForVideoViewController& window_;
    SignalBus& bus_;
};

} // namespace

// The special offer stands behind all offers for money, so that a purchase of any of them can
// reach it. The numbers in the signals start from 1 in each group: two products get 1 and 2, and
// the videos begin at 1 again.
std::unique_ptr<StartOffersChain> StartOffersProcessorChainFactory::Create() const {
    auto chain = std::make_unique<StartOffersChain>();
    int number = 0;
    for (EProductName product : offers_.GetStartOfferProductIds())
        chain->AddProcessor(std::make_shared<DisplayIapOfferProcessor>(
            ++number, product, offersDisplayedCountThreshold_, utils_, purchases_, bus_));
    chain->AddProcessor(
        std::make_shared<DisplaySpecialOfferProcessor>(offers_.GetSpecialOfferProductId(), utils_, purchases_, bus_));
    // Without ads the chain ends here, and declining the last offer for money opens nothing more.
    if (!ads_.Exist()) return chain;
    chain->AddProcessor(std::make_shared<SetDisplayVideoOfferProcessor>());
    number = 0;
    for (auto& offer : offers_.GetVideoOffers())
        chain->AddProcessor(
            std::make_shared<DisplayVideoOfferProcessor>(++number, offer.Rewards, utils_, videos_, bus_));
    return chain;
}

void StartOffersService::Display() {
    utils_.Offer([this] {
        // Replacing the chain cuts off the windows of the previous run. It is built only when the
        // turn has come, so it uses the state of the ads at that moment.
        chain_ = factory_.Create();
        chain_->DoProcess({EStartOfferType::Iap}, response_);
    });
}

namespace {

struct SignalDisplayOffersSystem final : ACommandSystem<SignalMatcher::SignalDisplayOffers> {
    void CarryOut(SignalEntity&) override { offers_.Display(); }

    IStartOffersService& offers_ = Need();
};
REGISTER_GAME_SYSTEM(SignalDisplayOffersSystem)

struct StartOfferInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        DeclareSignals<SignalStartOfferDisplayed, SignalStartIapOfferPurchased, SignalStartSpecialOfferPurchased,
                       SignalStartVideoOfferDisplayed, SignalStartVideoOfferCompleted>(container);
        container.Bind<StartOffersProcessorChainFactory>().AsSingle().WithArguments(offersDisplayedCountThreshold);
        container.BindFromSubstitute<IStartOffersService, StartOffersService>().AsSingle();
        container.BindInterfacesAndSelfTo<StartOffersUtils>().AsSingle();
    }
    DERIVED_FIELDS(StartOfferInstaller, Component, offersDisplayedCountThreshold)

    int offersDisplayedCountThreshold = 0;
};
REGISTER_COMPONENT(StartOfferInstaller)

} // namespace
