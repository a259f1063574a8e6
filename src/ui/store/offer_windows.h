// Windows that sell several products together, for money or for a video.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/windows/view_collections.h"
#include "model/records/reward_vo.h"

// Declares the views for offers of several rewards: an item for one reward, a list that builds
// such items, and two windows that each contain a list. The window views only hold references to
// scene parts, and their controllers fill them in and attach the clicks. The two interfaces are
// only named here, which keeps their headers out of this one.
struct IIconsDatabase;
struct IObjectLocalizer;

class OfferItemView final : public UiView {
public:
    // Uses icons_ and names_, so both dependencies have to be supplied before the call.
    void Parametrize(const RewardVo& reward);

    Ref<Text> TextItemName, TextCount;
    Ref<Image> ImageIcon;
    DERIVED_FIELDS(OfferItemView, UiView, (TextItemName, Part()), (TextCount, Part()), (ImageIcon, Part()))

private:
    Needed<IIconsDatabase> icons_{this};
    Needed<IObjectLocalizer> names_{this};
};
class ResourcesCollection final : public UiListCollection<OfferItemView, RewardVo> {
public:
    // Replaces the whole list, with one item per reward in the given order. Two rewards of the
    // same type give two items; amounts are not added up.
    void Show(const std::vector<RewardVo>& rewards);
};

class IapPurchaseResourcesView final : public UiView {
public:
    Ref<SceneObject> Root; // the offer; hidden while the player cannot buy it
    Ref<Button> CloseArea, CloseButton, ButtonBuy;
    Ref<ResourcesCollection> Resources;
    Ref<Text> PriceAndCurrency;
    DERIVED_FIELDS(IapPurchaseResourcesView, UiView, (Root, Required()), (CloseArea, Part()), (CloseButton, Part()),
                   (ButtonBuy, Part()), (Resources, Part()), (PriceAndCurrency, Part()))
};
class ResourcesForVideoView final : public UiView {
public:
    Ref<Button> CloseArea, CloseButton, ButtonVideo;
    Ref<ResourcesCollection> Resources;
    DERIVED_FIELDS(ResourcesForVideoView, UiView, (CloseArea, Part()), (CloseButton, Part()), (ButtonVideo, Part()),
                   (Resources, Part()))
};
