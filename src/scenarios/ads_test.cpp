// An ad is loaded behind a window that covers the game; a failure is told.

#include "scenarios/harness/play_test.h"

#include "model/tables/tables.h"
#include "services/ads/ad_settings.h"
#include "services/ads/ads_services.h"
#include "ui/popups/popups.h"

namespace {

class ShowAdsPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
    void LoadWithAds(std::string_view state) {
        ResourceSubstitute::AddSubstitute(Tables::FromJson<IAdEmulatorSettings>(
            Json::Object({{"adState", state}, {"adType", "Video"}, {"delayTimeS", 2}})));
        Load("TestLocation");
    }
    bool Covered() { return !InScenes().FindAll<LoadView>().empty() || !InScenes().FindAll<AlertView>().empty(); }
    void ShowVideo() {
        SceneServices().Resolve<IRewardVideoService>().Show(AdRequest::Create("Trial"));
        AssertUiViewActive<LoadView>(true);
    }
};

TEST_F(ShowAdsPlayableTest, ShowAd_Success) {
    LoadWithAds("Complete");
    ShowVideo();
    Picture("ad_loading");
    Pause(3);
    EXPECT_FALSE(Covered());
}

TEST_F(ShowAdsPlayableTest, ShowAds_Fail) {
    LoadWithAds("Fail");
    ShowVideo();
    auto& alert = AssertUiViewActive<AlertView>(true, 4);
    Picture("ad_failed");
    Click(*alert.CloseButton);
    EXPECT_FALSE(Covered());
}

} // namespace
