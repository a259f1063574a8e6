/*
 * Fills in small item views from values that the caller passes in. Item icons come from the shared
 * icon database by object type, and the counts and stars are redrawn in full on each call, so a
 * cell can be used again for another item.
 */
#include "ui/items/thing_views.h"

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "items/icons.h"
#include "model/records/object_type.h"

REGISTER_COMPONENT(ContainerItemView)
REGISTER_COMPONENT(CollectionContainerItem)
REGISTER_COMPONENT(FractionResourceItemView)
REGISTER_COMPONENT(LockedImageView)
REGISTER_COMPONENT(ItemStarsView)

std::string ColoredNumber(int number, const Color& color, int size) {
    return Format("<size={0}><color={1}>{2}</color></size>", size, color.WithAlpha(1).ToHex(), number);
}

void ContainerItemView::SetObjectType(EObjectType type) {
    ObjectType = type;
    ImageIcon->Sprite(icons_->GetIconObject(type));
}

void FractionResourceItemView::SetObjectType(EObjectType type) {
    ObjectType = type;
    // None hides the icon and skips the lookup in the icon database.
    imageIcon->GetObject().SetActive(type != EObjectType::None);
    if (type != EObjectType::None) imageIcon->Sprite(icons_->GetIconObject(type));
}
void FractionResourceItemView::SetCount(int available, int required) {
    // Having exactly enough counts as enough: 5/5 gets the "has" color, 4/5 the other one. Only
    // the first number is colored.
    const Color& color = available < required ? noRequiredResources : hasRequiredResources;
    textCount->Value(Format("<color={0}>{1}</color>/{2}", color.ToHex(), available, required));
}
void FractionResourceItemView::DisableView() {
    SetObjectType(EObjectType::None);
    textCount->Value("");
}

void ItemStarsView::SetStars(int current, int max) {
    int room = static_cast<int>(stars.size());
    if (max > room) Log::Error("POOL_SIZE less then {0}", max);
    for (int i = 0; i < room; i++) {
        // With five images, SetStars(2, 3) shows three stars, the first two of them active. A max
        // above the number of images is logged, and the loop still stays within the images.
        stars[i]->GetObject().SetActive(i < max);
        stars[i]->Color(i < current ? activeColor : inactiveColor);
    }
    // An item that can get no stars hides the whole row.
    GetObject().SetActive(max > 0);
}
