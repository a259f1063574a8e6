// Messages and questions above all other windows. To show one, fire its signal first and then open its window.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "model/signals/prompts.h"
#include "services/ads/ads_service.h"

class AlertView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Button> CloseArea, CloseButton;
    Ref<Text> Message;
    DERIVED_FIELDS(AlertView, UiView, (CloseArea, Part(), UiSound()), (CloseButton, Part(), UiSound()),
                   (Message, Part()))
};

class AlertController final : public Extends<UiController<AlertView>, IInitializable> {
public:
    void Initialize() override;

private:
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
};

struct AlertWindow final : WindowBase, IPopUp {
    AlertWindow() : WindowBase("Alert", {"AlertController"}) {}
};

class ConfirmationView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Button> CloseArea, CloseButton, ConfirmButton;
    Ref<Image> ImageGreenButton, ImageRedButton; // the looks of the confirm button
    Ref<Text> Message;
    DERIVED_FIELDS(ConfirmationView, UiView, (CloseArea, Part(), UiSound()), (CloseButton, Part(), UiSound()),
                   (ConfirmButton, Part("[ConfirmationView] Button - Confirm"), UiSound()), (ImageGreenButton, Part()),
                   (ImageRedButton, Part()), (Message, Part()))
};

class ConfirmationViewController final : public Extends<UiController<ConfirmationView>, IInitializable> {
public:
    void Initialize() override;

private:
    void Answer(std::function<void()> SignalConfirmation::*answer);

    SignalBus& bus_ = Need();
    SignalConfirmation question_; // answered exactly once, however the window closes
    Subscriptions subscriptions_;
};

struct ConfirmationWindow final : WindowBase, IPopUp {
    ConfirmationWindow() : WindowBase("Confirmation", {"ConfirmationViewController"}) {}
};

/// Covers the game while an advertisement or a copy of the save is loading.
class LoadView final : public UiView {};

struct LoadWindow final : WindowBase, IPopUp {
    LoadWindow() : WindowBase("Load", {"LoadController"}) {}
};
