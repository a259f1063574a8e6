/*
 * Shows what an action asks for as a row of slots, items first and then attributes. The old row is
 * cleared first, so a second call replaces it. The text about missing things covers the items;
 * attributes just show their value.
 */
#include "ui/items/offer_for_action.h"

#include "engine/data/text.h"
#include "items/container_service.h"
#include "items/icons.h"
#include "model/records/player_attribute_vo.h"
#include "ui/items/missing_things.h"

REGISTER_COMPONENT(OfferForActionView)

void OfferForActionView::ShowItemsWithAttributes(const std::vector<ItemVo>& items,
                                                 const std::vector<PlayerAttributeVo>& attributes) {
    Clear();
    textMissing->Value(missing_->Describe(items));
    for (const ItemVo& item : items) {
        ContainerItemView& slot = AddSlot();
        slot.SetObjectType(item.Type);
        int there = containers_->GetCurrentPlayerCountByType(item.Type);
        // Holding 3 of 5 shows "3/5" with the 3 in the insufficient colour. Holding exactly the
        // needed count is enough.
        const Color& color = there < item.Count ? insufficientAmount : sufficientAmount;
        slot.TextCount->Value(Format("{0}{1}{2}", ColoredNumber(there, color, textSize), itemsSeparator, item.Count));
    }
    for (const PlayerAttributeVo& attribute : attributes) {
        ContainerItemView& slot = AddSlot();
        slot.ImageIcon->Sprite(icons_->GetAttributeIcon(attribute.Type));
        slot.TextCount->Value(ColoredNumber(attribute.Value, attributeColor, textSize));
    }
}

ContainerItemView& OfferForActionView::AddSlot() {
    ContainerItemView& slot = collectionContainerItem->Create();
    slot.SetSelect(false);
    return slot;
}
