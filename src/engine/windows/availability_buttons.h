// Buttons that show whether they can be used.
#pragma once

#include "engine/windows/view_effects.h"

// Switches a button on or off and changes its look to match. `SetAvailable` is the way in: it sets
// the button itself and then calls `InternalSetAvailable`, in which each final class applies its
// own colors, transparency or sprite. The state is kept only in the button, so `IsAvailable` asks
// there, and a change made directly on the button does not pass through the code that updates the
// look.
class AButtonAvailableOrNot : public FlatUiButtonOffset {
public:
    Ref<Button> Value;

    Button& GetButton() const { return *Value; }
    bool IsAvailable() const { return Value->Interactable(); }
    void SetAvailable(bool available) {
        Value->Interactable(available);
        InternalSetAvailable(available);
    }
    DERIVED_FIELDS(AButtonAvailableOrNot, PressOffset, (Value, Near()))

protected:
    // Changes only the look. It is called with every `SetAvailable`, even if nothing has changed,
    // so it has to set the complete look for either state.
    virtual void InternalSetAvailable(bool available) = 0;
};

class ButtonBodyColorAvailableOrNot final : public AButtonAvailableOrNot {
public:
    Color availableBodyColor, notAvailableBodyColor;
    Ref<Image> ImageBody;
    Ref<CanvasGroup> contents; // pale while the button cannot be used; not every button has one
    DERIVED_FIELDS(ButtonBodyColorAvailableOrNot, AButtonAvailableOrNot, availableBodyColor, notAvailableBodyColor,
                   (ImageBody, Near()), contents)

protected:
    void InternalSetAvailable(bool available) override {
        ImageBody->Color(available ? availableBodyColor : notAvailableBodyColor);
        // The only reference that is tested first, because it may be empty.
        if (contents) contents->Alpha(available ? 1 : 0.4f);
    }
};

class ButtonColorAvailableOrNot final : public AButtonAvailableOrNot {
public:
    Color availableOutlineColor, notAvailableOutlineColor, availableBodyColor, notAvailableBodyColor;
    Ref<Image> ImageOutline, ImageBody;
    DERIVED_FIELDS(ButtonColorAvailableOrNot, AButtonAvailableOrNot, availableOutlineColor, notAvailableOutlineColor,
                   availableBodyColor, notAvailableBodyColor, (ImageOutline, Required()), (ImageBody, Required()))

protected:
    // Sets outline and body together, so that the two never show different states.
    void InternalSetAvailable(bool available) override {
        ImageOutline->Color(available ? availableOutlineColor : notAvailableOutlineColor);
        ImageBody->Color(available ? availableBodyColor : notAvailableBodyColor);
    }
};

class ButtonSpriteAvailableOrNot final : public AButtonAvailableOrNot {
public:
    // Both sprites are held all the time, so switching needs no loading.
    std::shared_ptr<const Sprite> availableSprite, notAvailableSprite;
    Ref<Image> ImageButton;
    DERIVED_FIELDS(ButtonSpriteAvailableOrNot, AButtonAvailableOrNot, availableSprite, notAvailableSprite,
                   (ImageButton, Near()))

protected:
    void InternalSetAvailable(bool available) override {
        ImageButton->Sprite(available ? availableSprite : notAvailableSprite);
    }
};
