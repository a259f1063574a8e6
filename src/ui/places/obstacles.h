// Locked doors and blocked roads, and what it takes to get past them.
#pragma once

#include "ui/items/offer_for_action.h"

// Holds references only. `LockedDoorViewController` writes the texts and subscribes to the
// buttons, including the two inside the offer.
class LockedDoorView final : public UiView {
public:
    Ref<Button> buttonCloseWindow;
    Ref<Text> textDoorName, textDescription;
    Ref<OfferForActionView> offerForActionView;
    DERIVED_FIELDS(LockedDoorView, UiView, (buttonCloseWindow, Part()), (textDoorName, Part()),
                   (textDescription, Part()), (offerForActionView, Part()))
};

class BlockageRemoveView final : public UiView {
public:
    Ref<Text> TextName, TextDescription;
    // Either of these closes the window in the same way.
    Ref<Button> ButtonCloseWindow, CloseArea;
    // The leading `::` is needed because the field has the same name as its type and hides it
    // inside the class.
    Ref<::OfferForActionView> OfferForActionView;
    DERIVED_FIELDS(BlockageRemoveView, UiView, (TextName, Part()), (TextDescription, Part()),
                   (ButtonCloseWindow, Part()), (CloseArea, Part()), (OfferForActionView, Part()))
};
