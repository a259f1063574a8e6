// Offers to craft an item even though ingredients are missing.
#pragma once

#include "ui/items/thing_views.h"

// Holds widgets and no logic. The controller in missing_ingredients.cpp subscribes to the buttons
// once and refills the texts and the list on each Open. ButtonClose and CloseArea are two ways to
// the same result: both drop the request and close the window.
class FrictionlessCraftView final : public UiView {
public:
    Ref<Button> ButtonClose, CloseArea, ButtonAddResourcesForAd, ButtonAddResourcesForCoins;
    Ref<Text> TextItemCountForAds, TextItemCountForCoins, TextCoinsCount;
    Ref<Image> ResultItem;
    Ref<CollectionContainerItem> LackingItems;
    DERIVED_FIELDS(FrictionlessCraftView, UiView, (ButtonClose, Part()), (CloseArea, Part()),
                   (ButtonAddResourcesForAd, Part("[FrictionlessCraftView] Button - AddResourcesForAd")),
                   (ButtonAddResourcesForCoins, Part("[FrictionlessCraftView] Button - AddResourcesForCoins")),
                   (TextItemCountForAds, Part()), (TextItemCountForCoins, Part()), (TextCoinsCount, Part()),
                   (ResultItem, Part()), (LackingItems, Part()))
};
