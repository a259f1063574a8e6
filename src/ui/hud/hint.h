// Offers help when the player lacks something: "Restore thirst?" It is free, or costs coins or a video.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"

class HintView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<CanvasGroup> Canvas;
    Ref<Text> Message, ButtonText;
    Ref<Button> ButtonAccept;
    Ref<SceneObject> Left, Price; // frame of the icon; price on the button
    Ref<Image> ImageIcon, ImageCoins;
    Ref<Text> TextCoinPrice;
    Ref<Image> ImageVideo;
    Ref<Image> TimeLeft; // until the hint disappears
    /// Puts the hint at its usual place, or higher while somebody speaks.
    void StandAbove(bool speech);
    DERIVED_FIELDS(HintView, UiView, (Canvas, Near()), (Message, Part()), (ButtonText, Part()),
                   (ButtonAccept, Part("[HintView] Button - Accept"), UiSound()), (Left, Required()),
                   (Price, Required()), (ImageIcon, Part()), (ImageCoins, Part()), (TextCoinPrice, Part()),
                   (ImageVideo, Part()), (TimeLeft, Part()))

protected:
    void OnLinked() override { place_ = Rectangle().AnchoredPosition(); }

private:
    Vector2 place_;
};
