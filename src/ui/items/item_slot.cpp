/*
 * Draws the stack in a slot and turns touches into signals for the item description. Listen draws
 * what the entity already has and subscribes, after which the callbacks in the header redraw
 * single parts through the same setters. Reset returns the slot to its empty look. The blinking
 * and equipment slots extend Reset and call the base version first.
 */
#include "ui/items/item_slot.h"

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/tween/scene_tweens.h"
#include "items/icons.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"

REGISTER_COMPONENT(ContainerItemLinkableItemSlot)
REGISTER_COMPONENT(ContainerItemExpandableSlot)
REGISTER_COMPONENT(ContainerItemBlinkingSlot)
REGISTER_COMPONENT(EquipmentContainerItemSlot)

void ContainerItemLinkableItemSlot::OnStarted() {
    // Clears the mark of the previous touch; without this, one drag would keep later taps from
    // opening the description.
    fingers_ += Pointer().down.Add([this](PointerEvent&) { dragged_ = false; });
    fingers_ += Pointer().beginDrag.Add([this](PointerEvent&) {
        dragged_ = true;
        bus_->Fire(SignalCloseItemInfo{});
    });
    fingers_ += Pointer().up.Add([this](PointerEvent&) {
        if (!dragged_ && objectType_ != EObjectType::None)
            bus_->Fire(SignalShowItemInfo{entityUid_, objectType_, GetTransform().Position()});
    });
}

void ContainerItemLinkableItemSlot::Listen(ContainerItemEntity& entity) {
    listening_ += entity.Listen(*this);
    entityUid_ = entity.uid();
    if (entity.hasObjectType()) SetObjectType(entity.objectType());
    if (entity.hasCount()) SetCount(entity.count());
    if (entity.hasDurability()) DrawDurability(entity);
    else Durability->SetActive(false);
}
// Drops the subscriptions and the selection but leaves the icon and uid in place until Reset. A
// destroyed slot skips SetSelect, which would touch its image and notify observers.
void ContainerItemLinkableItemSlot::Unlisten(ContainerItemEntity&) {
    listening_.Clear();
    if (!IsDestroyed()) SetSelect(false);
}
void ContainerItemLinkableItemSlot::Reset() {
    listening_.Clear();
    entityUid_ = {};
    objectType_ = EObjectType::None;
    // Slots with isSeenEmpty false lose their background here; SetObjectType shows it again.
    BackgroundImage->GetObject().SetActive(isSeenEmpty);
    for (auto* part : {&ImageIcon->GetObject(), &ImageSelect->GetObject(), &TextCount->GetObject(), Durability.Get()})
        part->SetActive(false);
}

void ContainerItemLinkableItemSlot::SetCount(int count) {
    count_ = count;
    TextCount->GetObject().SetActive(true);
    TextCount->Value(Format("{0}", count));
}
void ContainerItemLinkableItemSlot::SetObjectType(EObjectType type) {
    objectType_ = type;
    BackgroundImage->GetObject().SetActive(true);
    auto icon = icons_->GetIconObject(type);
    ImageIcon->GetObject().SetActive(true);
    ImageIcon->Sprite(icon);
    if (!icon) Log::Error("No sprite for item with type {0}", NameOf(type));
}
void ContainerItemLinkableItemSlot::SetSelect(bool select) {
    ImageSelect->GetObject().SetActive(select);
    (select ? selected : deselected).Notify(*this);
}
void ContainerItemLinkableItemSlot::DrawDurability(const ContainerItemEntity& entity) {
    // Either value may be missing while the other one changes, and a maximum of 0 must not be
    // divided by. 30 of 120 fills a quarter of the bar; unknown values draw it empty.
    bool known = entity.hasDurability() && entity.hasMaxDurability() && entity.maxDurability() > 0;
    ImageDurability->Amount(known ? entity.durability() / entity.maxDurability() : 0);
    Durability->SetActive(true);
}

void ContainerItemExpandableSlot::SetPlusVisible(bool visible) {
    isPlus_ = visible;
    Plus->GetObject().SetActive(visible);
}

void ContainerItemBlinkingSlot::Blink() {
    // Ends a blink still running so that start is the resting colour, not a tint caught halfway
    // that would then stay.
    blinking_.Complete();
    Color start = BackgroundImage->Color(), between = Blend(start, signalColor, 0.2f);
    blinking_ = SequenceOf(*this)
                    .Append(ColorTo(*BackgroundImage, signalColor, 0.35f))
                    .Append(ColorTo(*BackgroundImage, between, 0.28f))
                    .Append(ColorTo(*BackgroundImage, signalColor, 0.28f))
                    .Append(ColorTo(*BackgroundImage, start, 0.35f));
}
void ContainerItemBlinkingSlot::Reset() {
    ContainerItemLinkableItemSlot::Reset();
    blinking_.Complete();
}

void EquipmentContainerItemSlot::SetObjectType(EObjectType type) {
    ContainerItemLinkableItemSlot::SetObjectType(type);
    EmptyIcon->GetObject().SetActive(false);
}
void EquipmentContainerItemSlot::Reset() {
    ContainerItemLinkableItemSlot::Reset();
    EmptyIcon->GetObject().SetActive(true);
}
