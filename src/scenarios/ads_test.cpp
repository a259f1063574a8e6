// Ads load behind a window that covers the game. If an ad fails that the player has asked for, a message says so.

#include "scenarios/harness/match_play.h"

#include "services/ads/ads_services.h"
#include "ui/popups/popups.h"

namespace {

// Decides how ads end, shows a reward video and an interstitial through one helper, and checks
// what still covers the game afterwards. LoadWithAds must run first, because the outcome is set
// before the location loads. Show expects the loading window at once; Covered then looks for that
// window or a message.
class ShowAdsPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
    void LoadWithAds(std::string_view state) {
        AdsEndAs(state);
        Load("TestLocation");
    }
    bool Covered() { return !InScenes().FindAll<LoadView>().empty() || !InScenes().FindAll<AlertView>().empty(); }
    template <class TService>
    void Show() {
        SceneServices().Resolve<TService>().Show(AdRequest::Create("Trial"));
        AssertUiViewActive<LoadView>(true);
    }
};

TEST_F(ShowAdsPlayableTest, ShowAd_Success) {
    LoadWithAds("Complete");
    int seen = 0;
    // Counts completed ads and no other states, so the total must be 1 after the video and 2 after
    // the interstitial.
    auto ads = SceneServices().Resolve<SignalBus>().Subscribe<SignalAd>(
        [&](auto& ad) { seen += ad.State == EAdState::Complete; });
    Show<IRewardVideoService>();
    Picture("ad_loading");
    Pause(3);
    EXPECT_FALSE(Covered());
    EXPECT_EQ(seen, 1);
    Show<IInterstitialService>();
    Pause(3);
    EXPECT_FALSE(Covered());
    EXPECT_EQ(seen, 2);
}

TEST_F(ShowAdsPlayableTest, ShowAds_Fail) {
    LoadWithAds("Fail");
    Show<IRewardVideoService>();
    auto& alert = AssertUiViewActive<AlertView>(true, 4);
    Picture("ad_failed");
    Click(*alert.CloseButton);
    EXPECT_FALSE(Covered());
    Show<IInterstitialService>();
    // Nothing is clicked here, so the screen has to become free by itself.
    Pause(3);
    EXPECT_FALSE(Covered()) << "the game covers the screen although nobody asked for this ad";
}

} // namespace
