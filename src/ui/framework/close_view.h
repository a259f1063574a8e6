// The button that leaves a window. Many have it.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/signals/signal_bus.h"
#include "engine/windows/window.h"
#include "services/ads/ads_service.h"

class CloseView final : public UiView {
public:
    Ref<Button> ButtonClose;
    Ref<Image> ImageCross;
    DERIVED_FIELDS(CloseView, UiView, (ButtonClose, Part("[CloseView] Button - Close")), (ImageCross, Part()))
};

class CloseViewController final : public Extends<UiController<CloseView>, IInitializable> {
public:
    void Initialize() override;

private:
    IInterstitialAdUIResolver& interstitial_ = Need();
    SignalBus& bus_ = Need();
    Subscription pressed_;
};
