// Windows that sell one product: one that the player asked for, or one that they are short of.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"

class IapPurchaseView : public UiView {
public:
    Ref<SceneObject> Root; // the offer; hidden while the player cannot buy it
    Ref<Button> CloseArea, CloseButton, ButtonBuy;
    Ref<Image> BigProductIcon;
    Ref<Text> ProductName, RewardAmount, PriceAndCurrency;
    DERIVED_FIELDS(IapPurchaseView, UiView, (Root, Required()), (CloseArea, Part()), (CloseButton, Part()),
                   (ButtonBuy, Part()), (BigProductIcon, Part()), (ProductName, Part()), (RewardAmount, Part()),
                   (PriceAndCurrency, Part()))
};
class FrictionlessIapPurchaseView final : public IapPurchaseView {
public:
    Ref<Text> TextWhy; // the reason why this window has opened by itself
    DERIVED_FIELDS(FrictionlessIapPurchaseView, IapPurchaseView, (TextWhy, Required()))
};
