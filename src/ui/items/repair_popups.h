// The windows in which the player repairs or improves an item.
#pragma once

#include "ui/items/offer_for_action.h"

struct IImprovementBase;

class AUpkeepView : public UiView {
public:
    Ref<Image> imageIcon;
    Ref<Text> textItemCaption;
    Ref<Button> buttonCloseWindow, buttonBackground;
    Ref<OfferForActionView> offerForActionView;
    DERIVED_FIELDS(AUpkeepView, UiView, (imageIcon, Part()), (textItemCaption, Part()), (buttonCloseWindow, Part()),
                   (buttonBackground, Part()), (offerForActionView, Part()))
};

class RepairView final : public AUpkeepView {
public:
    Ref<Text> textDurabilityValue;
    DERIVED_FIELDS(RepairView, AUpkeepView, (textDurabilityValue, Part()))
};

/// The benefit of one star.
class ImprovementBonusElement final : public UiView {
public:
    Ref<Text> textBonusName, textBonusValue;
    Ref<ItemStarsView> stars;
    Ref<SceneObject> next; // marks the star that is for sale
    DERIVED_FIELDS(ImprovementBonusElement, UiView, (textBonusName, Part()), (textBonusValue, Part()), (stars, Near()),
                   (next, Required()))
};
class ImprovementBonusCollection final : public UiListCollection<ImprovementBonusElement> {};
/// All stars that an item of this type can get.
class ImprovementBonusesView final : public UiView {
public:
    static constexpr int POOL_SIZE = 10; // there is no room for more

    Ref<ImprovementBonusCollection> collection;
    /// Returns false if the item cannot be improved.
    bool TrySetWeaponImprovementBonuses(EObjectType type);
    void MarkNext(int quality);
    DERIVED_FIELDS(ImprovementBonusesView, UiView, (collection, Near()))

private:
    Needed<IImprovementBase> improvements_{this};
};
class ImprovementView final : public AUpkeepView {
public:
    Ref<ImprovementBonusesView> improvementBonusesView;
    Ref<ItemStarsView> itemStarsViewCurrent, itemStarsViewFuture;
    DERIVED_FIELDS(ImprovementView, AUpkeepView, (improvementBonusesView, Near()), (itemStarsViewCurrent, Part()),
                   (itemStarsViewFuture, Part()))
};
