/*
 * Fills in the parts of a crafting page: the result, the ingredient rows and a short message. The
 * views are given types and counts by their callers, and look up texts and icons themselves.
 */
#include "ui/crafting/craft_page.h"

#include "engine/tween/scene_tweens.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"

REGISTER_COMPONENT(CraftResourceItemView)
REGISTER_COMPONENT(CraftResourceCollection)
REGISTER_COMPONENT(CraftNotification)

void ACraftItemResultView::SetObjectType(EObjectType type) {
    const ObjectLocalizationValue& text = texts_->GetLocalization(type);
    ImageIcon->Sprite(icons_->GetIconObject(type));
    TextTitle->Value(text.title);
    TextDescription->Value(text.description);
}

void CraftResourceItemView::Show(EObjectType type, int available, int required) {
    // Rows are reused, so a lock from an earlier recipe has to be taken off.
    lockedImageView->SetLocked(false);
    resourceItemView->SetObjectType(type);
    resourceItemView->SetCount(available, required);
}
void CraftResourceItemView::Lock() {
    lockedImageView->SetLocked(true);
    resourceItemView->DisableView();
}
void CraftResourceItemView::OnStarted() {
    pressed_ = backgroundImage->onClick.Add([this] {
        // A row without an item has nothing to describe.
        if (resourceItemView->ObjectType != EObjectType::None)
            bus_->Fire(SignalShowItemInfo{{}, resourceItemView->ObjectType, GetTransform().Position()});
    });
}

void CraftNotification::DisplayNotification(const std::string& text, bool success) {
    // Finishes an earlier message first, or its fade-out could hide the new one.
    End();
    textNotification->Color(success ? successColor : errorColor);
    textNotification->Value(text);
    auto sequence = SequenceOf(*this);
    sequence.Append(FadeTo(*canvasNotification, 1, 0.2f));
    sequence.Wait(2);
    sequence.Append(FadeTo(*canvasNotification, 0, 0.2f));
    shown_ = sequence;
}
