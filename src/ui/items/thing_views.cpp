#include "ui/items/thing_views.h"

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "items/container_service.h"
#include "items/icons.h"
#include "items/object_localizer.h"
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
    imageIcon->GetObject().SetActive(type != EObjectType::None);
    if (type != EObjectType::None) imageIcon->Sprite(icons_->GetIconObject(type));
}
void FractionResourceItemView::SetCount(int available, int required) {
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
        stars[i]->GetObject().SetActive(i < max);
        stars[i]->Color(i < current ? activeColor : inactiveColor);
    }
    GetObject().SetActive(max > 0);
}

std::string WhatIsMissing(const IObjectLocalizer& texts, IContainerService& containers,
                          const std::vector<ItemVo>& items, int times) {
    std::string missing;
    for (const ItemVo& item : items)
        if (int more = item.Count * times - containers.GetCurrentPlayerCountByType(item.Type); more > 0)
            missing +=
                Format("{0}{1} × {2}", missing.empty() ? "" : ", ", texts.GetLocalization(item.Type).title, more);
    return missing;
}
