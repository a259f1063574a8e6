/*
 * Tests the chain of offers with the real service, factory and utilities. The fixture itself plays
 * the windows and the list of offers: it writes what is shown and signalled to `heard`, and keeps
 * a window's callbacks in `take` and `decline`. A test answers an offer by passing one of them to
 * `Then`, and compares the text with the expected order of events.
 */
#include "model/screen/news_harness.h"
#include "model/signals/progress.h"
#include "services/ads/fake_videos.h"
#include "services/offers/start_offers_service.h"
#include "services/services_harness.h"

namespace {

struct StartOffersTest : ServicesFixture,
                         IStartOffersBase,
                         IIapPurchaseResourcesViewController,
                         IResourcesForVideoViewController,
                         IInboxAddingItemsViewController {
    const std::vector<EProductName>& GetStartOfferProductIds() const override { return products; }
    EProductName GetSpecialOfferProductId() const override { return EProductName::Weapon_box_advance; }
    const std::vector<VideoOfferVo>& GetVideoOffers() const override { return videos; }

    void Open(EProductName product, std::function<void()> success, std::function<void()> cancel,
              std::vector<EIapSourceType>) override {
        heard += NameOf(product) + " ";
        // Kept instead of called, so that the test decides when and how the player answers.
        take = std::move(success);
        decline = std::move(cancel);
    }
    void Open(const std::vector<RewardVo>& rewards, std::function<void()> success,
              std::function<void()> cancel) override {
        heard += Format("video for {0} ", rewards[0].amount);
        take = std::move(success);
        decline = std::move(cancel);
    }
    void Show(std::function<void()> onClose) override {
        heard += "inbox ";
        // The popup closes at once, so whatever waits for that follows directly after "inbox".
        // Videos pass no callback.
        if (onClose) onClose();
    }

    StartOffersTest() {
        Count<SignalStartOfferDisplayed>("displayed");
        Count<SignalStartIapOfferPurchased>("bought");
        Count<SignalStartVideoOfferDisplayed>("video displayed");
        Count<SignalStartVideoOfferCompleted>("video seen");
        Declare<SignalStartSpecialOfferPurchased>();
        subscriptions += bus.Subscribe<SignalStartSpecialOfferPurchased>([this] { heard += "(special bought) "; });
    }
    template <class S>
    void Count(const char* name) {
        Declare<S>();
        subscriptions +=
            bus.Subscribe<S>([this, name](const S& signal) { heard += Format("({0} {1}) ", name, signal.Number); });
    }
    std::string Then(const std::function<void()>& answer) {
        auto now = answer; // a copy, because it starts the next offer
        now();
        // The inbox popup appears 3 frames after the answer.
        Frames(3);
        return Heard();
    }

    std::vector<EProductName> products{EProductName::Weapon_box_simple, EProductName::Alembic};
    std::vector<VideoOfferVo> videos{{{{.amount = 1}}}, {{{.amount = 2}}}};
    std::function<void()> take, decline;
    NoOtherNews news;
    StartOffersUtils utils{prefs, *this, news, timers};
    FakeVideos ads;
    // The last argument is the threshold: 1 allows two offers for money, as many as `products`
    // holds.
    StartOffersProcessorChainFactory factory{*this, utils, *this, *this, ads, bus, 1};
    StartOffersService service{factory, utils};
};

TEST_F(StartOffersTest, BuyersGetTheSpecialOffer) {
    EXPECT_TRUE(service.AreDue());
    service.Display();
    EXPECT_FALSE(service.AreDue());
    EXPECT_EQ(Heard(), "(displayed 1) Weapon_box_simple ");
    // Alembic is skipped, because a purchase leads straight to the special offer.
    EXPECT_EQ(Then(take), "inbox (bought 1) Weapon_box_advance ");
    EXPECT_EQ(Then(take), "inbox (special bought) ");
}

TEST_F(StartOffersTest, APlayerWhoDeclinesOffersIsOfferedVideos) {
    service.Display();
    Heard();
    EXPECT_EQ(Then(decline), "(displayed 2) Alembic ");
    EXPECT_EQ(Then(decline), "(video displayed 1) video for 1 ");
    EXPECT_EQ(Then(decline), "(video displayed 2) video for 2 ");
    EXPECT_EQ(Then(take), "(video seen 2) inbox ");
    // The two videos have not raised the count.
    EXPECT_EQ(prefs.GetValue<int>("OffersDisplayed"), 2);

    // The count of 2 is above the threshold of 1, so both links for money are passed over and the
    // videos start from number 1 again.
    service.Display();
    EXPECT_EQ(Heard(), "(video displayed 1) video for 1 ") << "too many offers for money are shown";
    auto old = decline;
    service.Display();
    Heard();
    EXPECT_EQ(Then(old), "") << "an earlier chain of offers continues";
    ads.exist = false;
    service.Display();
    EXPECT_EQ(Heard(), "");
    ads.exist = true;
    // With ads but no videos, the request passes through the whole chain without opening a window.
    videos.clear();
    service.Display();
    EXPECT_EQ(Heard(), "");
}

TEST_F(StartOffersTest, APurchaseIsDeliveredEvenIfTheNextOfferIsAlreadyShown) {
    service.Display();
    auto bought = take;
    // The count is 1, which is not above the threshold, so the second chain opens an offer for
    // money too and replaces the first chain.
    service.Display();
    Heard();
    // The purchase is announced, but no special offer follows, since that step belonged to the
    // replaced chain.
    EXPECT_EQ(Then(bought), "inbox (bought 1) ");
}

} // namespace
