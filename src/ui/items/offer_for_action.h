// The price of an action: items, or their value in coins. The caller sets `textCostValue` and carries out the action.
#pragma once

#include "engine/windows/availability_buttons.h"
#include "model/records/player_attribute_vo.h"
#include "ui/items/thing_views.h"

struct IContainerService;
class MissingThings;

class OfferForActionView final : public UiView {
public:
    Ref<CollectionContainerItem> collectionContainerItem;
    // ShowItemsWithAttributes fills textMissing, which is empty if the player has enough.
    Ref<Text> textCostValue, textMissing;
    Ref<Button> buttonMoney;
    Ref<AButtonAvailableOrNot> buttonResource;
    std::string itemsSeparator = "/";
    int textSize = 25;
    // Channels run from 0 to 1. The .f matters, as 76 / 255 in whole numbers would be 0.
    Color sufficientAmount{76 / 255.f, 206 / 255.f, 119 / 255.f, 1}, insufficientAmount{1, 0, 0, 1}, attributeColor;

    // The empty attribute list adds no slots, so the row holds items only.
    void ShowItems(const std::vector<ItemVo>& items) { ShowItemsWithAttributes(items, {}); }
    void ShowItemsWithAttributes(const std::vector<ItemVo>& items, const std::vector<PlayerAttributeVo>& attributes);
    // Removes the slots but leaves textMissing as it was until items are shown again.
    void Clear() { collectionContainerItem->Clear(); }
    // Hides the button altogether instead of showing it as unavailable.
    void SetCanUseMoney(bool canUseMoney) { buttonMoney->GetObject().SetActive(canUseMoney); }
    DERIVED_FIELDS(OfferForActionView, UiView, (collectionContainerItem, Part()), (textCostValue, Part()),
                   (textMissing, Part()), (buttonMoney, Part()), (buttonResource, Part()), itemsSeparator, textSize,
                   sufficientAmount, insufficientAmount, attributeColor)

private:
    ContainerItemView& AddSlot();

    Needed<IIconsDatabase> icons_{this};
    Needed<IContainerService> containers_{this};
    Needed<MissingThings> missing_{this};
};
