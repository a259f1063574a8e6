// Shows a few offers after the tutorial, one after another. Each offer is a link in a chain: it opens its window, or
// passes the request on.
#pragma once

#include "engine/data/processor_chain.h"
#include "engine/files/player_prefs.h"
#include "engine/signals/signal_bus.h"
#include "engine/time/timers.h"
#include "model/screen/news.h"
#include "services/ads/ads_service.h"
#include "services/offers/start_offers.h"

/// The next offer: one for money, one for a video, or the special offer for players who have bought something.
ENUM(EStartOfferType, Iap, Video, Special)

struct StartOffersRequest {
    EStartOfferType OfferType{};
};
struct StartOffersResponse {};
using StartOffersChain = ProcessorChain<StartOffersRequest, StartOffersResponse>;

class StartOffersUtils final : public Implements<IDisposable> {
public:
    StartOffersUtils(IPlayerPrefsManager& playerPrefs, IInboxAddingItemsViewController& inbox, INews& news,
                     Timers& timers)
        : playerPrefs_(playerPrefs), inbox_(inbox), news_(news), timers_(timers) {}

    /// How many offers for money this player has ever seen.
    int OffersDisplayedCount() const;
    void OffersDisplayedCount(int count);
    void ShowMailboxPopup(std::function<void()> onClose = {});
    /// Runs `offer` as soon as the player has time for it.
    void Offer(std::function<void()> offer);
    void Dispose() override;

private:
    IPlayerPrefsManager& playerPrefs_;
    IInboxAddingItemsViewController& inbox_;
    INews& news_;
    Timers& timers_;
    Subscription delay_, turn_;
};

class StartOffersProcessorChainFactory final {
public:
    /// Players who have seen more offers for money than the threshold only get offers for videos.
    StartOffersProcessorChainFactory(IStartOffersBase& offers, StartOffersUtils& utils,
                                     IIapPurchaseResourcesViewController& purchases,
                                     IResourcesForVideoViewController& videos, IRewardVideoService& ads,
                                     SignalBus& signalBus, int offersDisplayedCountThreshold)
        : offers_(offers), utils_(utils), purchases_(purchases), videos_(videos), ads_(ads), bus_(signalBus),
          offersDisplayedCountThreshold_(offersDisplayedCountThreshold) {}
    std::unique_ptr<StartOffersChain> Create() const;

private:
    IStartOffersBase& offers_;
    StartOffersUtils& utils_;
    IIapPurchaseResourcesViewController& purchases_;
    IResourcesForVideoViewController& videos_;
    IRewardVideoService& ads_;
    SignalBus& bus_;
    int offersDisplayedCountThreshold_;
};

class StartOffersService final : public Implements<IStartOffersService> {
public:
    StartOffersService(StartOffersProcessorChainFactory& factory, StartOffersUtils& utils)
        : factory_(factory), utils_(utils) {}
    bool AreDue() const override { return utils_.OffersDisplayedCount() == 0; }
    void Display() override;

private:
    StartOffersProcessorChainFactory& factory_;
    StartOffersUtils& utils_;
    StartOffersResponse response_;
    std::unique_ptr<StartOffersChain> chain_; // kept, as the callbacks of open windows continue the chain
};
