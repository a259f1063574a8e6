// Lets the player pay to get something done at once: with coins, survival points, keys or a video.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/data/text.h"
#include "engine/windows/ui_view.h"

// These popups share a base that holds the close controls and the message, while the derived views
// add their own buttons and price labels. A caller uses Show(message, price), which writes the
// message and then calls the virtual ShowPrice, so a view only has to decide how the number
// appears. The views contain no click handlers and no payment logic; the code that uses a view
// subscribes to its public buttons.
class AActionView : public UiView {
public:
    Ref<Button> CloseArea, CloseButton;
    Ref<Text> Message;
    using UiView::Show;
    // Declaring this overload would hide the Show inherited from UiView, so the using declaration
    // above keeps both callable.
    void Show(const std::string& message, int price) {
        Message->Value(message);
        ShowPrice(price);
    }
    DERIVED_FIELDS(AActionView, UiView, (CloseArea, Part()), (CloseButton, Part("[ActionView] Button - CloseTopRight")),
                   (Message, Part()))

protected:
    // Does nothing by default, so a view without a price label, such as ActionForVideoView,
    // accepts a price and ignores it.
    virtual void ShowPrice(int) {}
};

class ActionForCoinsView final : public AActionView {
public:
    Ref<Button> CoinsButton;
    Ref<Text> CoinsCount;
    DERIVED_FIELDS(ActionForCoinsView, AActionView, (CoinsButton, Part()), (CoinsCount, Part()))

protected:
    void ShowPrice(int price) override { CoinsCount->Value(Format("{0}", price)); }
};
class ActionForSurvivalPointsView final : public AActionView {
public:
    Ref<Button> SurvivalPointsButton;
    Ref<Text> SurvivalPointsCount;
    Ref<SceneObject> Price, Free; // one of them is shown; some attribute points are free
    DERIVED_FIELDS(ActionForSurvivalPointsView, AActionView, (SurvivalPointsButton, Part()),
                   (SurvivalPointsCount, Part()), (Price, Required()), (Free, Required()))

protected:
    // A price of 3 activates Price and hides Free; 0 or a negative price does the reverse.
    void ShowPrice(int price) override {
        SurvivalPointsCount->Value(Format("{0}", price));
        Price->SetActive(price > 0);
        Free->SetActive(price <= 0);
    }
};
class ActionForVideoView final : public AActionView {
public:
    Ref<Button> VideoAdButton;
    DERIVED_FIELDS(ActionForVideoView, AActionView, (VideoAdButton, Part()))
};
class VideoAdOrCoinsView final : public AActionView {
public:
    Ref<Button> CoinsButton, VideoAdButton;
    Ref<Text> CoinsCount, TextWhy;
    DERIVED_FIELDS(VideoAdOrCoinsView, AActionView, (CoinsButton, Part()), (CoinsCount, Part()),
                   (VideoAdButton, Part()), (TextWhy, Part()))

protected:
    // Show does not touch TextWhy, so a caller that wants other text there has to set it
    // separately.
    void ShowPrice(int price) override { CoinsCount->Value(Format("{0}", price)); }
};
class KeysCoinsOrAdsView final : public AActionView {
public:
    Ref<Button> KeysButton, CoinsButton, VideoAdButton;
    Ref<Text> KeysCount, CoinsCount;
    DERIVED_FIELDS(KeysCoinsOrAdsView, AActionView, (KeysButton, Part()), (KeysCount, Part()), (CoinsButton, Part()),
                   (CoinsCount, Part()), (VideoAdButton, Part()))

protected:
    void ShowPrice(int price) override { // the price is the same in keys and in coins
        KeysCount->Value(Format("{0}", price));
        CoinsCount->Value(Format("{0}", price));
    }
};
