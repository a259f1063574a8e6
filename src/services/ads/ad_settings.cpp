/*
 * Holds the settings for ads and offers as tables. Each struct keeps plain values, lists them in
 * `FIELDS` and returns them through an interface. The structs are local to this file, so other
 * code reaches them only through the interfaces they are registered for. A new setting therefore
 * needs a member, a getter in both places and an entry in `FIELDS`.
 */
#include "services/ads/ad_settings.h"
#include "model/tables/tables.h"
#include "services/offers/start_offers.h"

namespace {

struct AdManagerEmulatorSettings final : IAdEmulatorSettings {
    EAdState adState{};
    EAdType adType{};
    float delayTimeS = 0;
    // At 0, no failure is forced and each load follows `adState`.
    int loadFailsInRow = 0;
    bool preloadAutomatically = false;

    EAdState AdState() const override { return adState; }
    EAdType AdType() const override { return adType; }
    float DelayTimeS() const override { return delayTimeS; }
    int LoadFailsInRow() const override { return loadFailsInRow; }
    bool PreloadAutomatically() const override { return preloadAutomatically; }

    FIELDS(AdManagerEmulatorSettings, adState, adType, delayTimeS, loadFailsInRow, preloadAutomatically)
};

// These are thresholds for counters that start again when they are reached. Both 0 and 1 make an
// ad due every time, and 3 makes it due every third time.
struct ScriptableShowAdsSettingsBase final : IShowAdsSettingsBase {
    int showInterstitialWhenInventoryOpenedTimes = 0;
    int showInterstitialWhenCraftOpenedTimes = 0;
    int showInterstitialAfterCloseTimes = 0;

    int ShowInterstitialWhenInventoryOpenedTimes() const override { return showInterstitialWhenInventoryOpenedTimes; }
    int ShowInterstitialWhenCraftOpenedTimes() const override { return showInterstitialWhenCraftOpenedTimes; }
    int ShowInterstitialAfterCloseTimes() const override { return showInterstitialAfterCloseTimes; }

    FIELDS(ScriptableShowAdsSettingsBase, showInterstitialWhenInventoryOpenedTimes,
           showInterstitialWhenCraftOpenedTimes, showInterstitialAfterCloseTimes)
};

// The conditions are returned as changeable references, because callers store the current rank,
// session and battle count in them. Those values stay in this shared table until the next
// `SetComparision`.
struct AdBattleResolveConditionsBase final : IAdBattleResolveConditions {
    BattleRanksCondition battleRanks;
    SessionCondition session;
    BattleCountCondition battleCount;

    BattleRanksCondition& BattleRanks() override { return battleRanks; }
    SessionCondition& Session() override { return session; }
    BattleCountCondition& BattleCount() override { return battleCount; }
    // The vector is new on each call, so sorting it does not affect other callers. The pointers
    // lead to the members above, so they see the values that were set and must not outlive the
    // table.
    std::vector<IAdBattleCondition*> GetList() override { return {&battleRanks, &session, &battleCount}; }

    FIELDS(AdBattleResolveConditionsBase, battleRanks, session, battleCount)
};

struct StartOffersBase final : IStartOffersBase {
    std::vector<EProductName> startOfferProductIds;
    EProductName specialOfferProductId{};
    std::vector<VideoOfferVo> videoOffers;

    const std::vector<EProductName>& GetStartOfferProductIds() const override { return startOfferProductIds; }
    EProductName GetSpecialOfferProductId() const override { return specialOfferProductId; }
    const std::vector<VideoOfferVo>& GetVideoOffers() const override { return videoOffers; }

    FIELDS(StartOffersBase, startOfferProductIds, specialOfferProductId, videoOffers)
};

} // namespace

REGISTER_TABLE(IAdEmulatorSettings, AdManagerEmulatorSettings)
REGISTER_TABLE(IShowAdsSettingsBase, ScriptableShowAdsSettingsBase)
REGISTER_TABLE(IAdBattleResolveConditions, AdBattleResolveConditionsBase)
REGISTER_TABLE(IStartOffersBase, StartOffersBase)
