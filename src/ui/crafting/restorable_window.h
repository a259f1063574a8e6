// The window of a broken station: first the missing parts, then the time until it is restored.
#pragma once

#include "engine/windows/availability_buttons.h"
#include "model/events/restorable.h"
#include "model/restorable.h"
#include "ui/items/container_panel.h"

struct IObjectLocalizer;
struct IRestorableBase;
struct IRestorableIconsBase;

/// One type of item that the station needs: how many it has, and how many it takes. Unused slots are hidden.
class RestorableItemSlot final : public ContainerItemLinkableItemSlot {
public:
    void Reset() override;

protected:
    void Listen(ContainerItemEntity& item) override;
    void SetCount(int count) override;
};

class RestorableItemsView final : public UiView {
public:
    Ref<StaticLinkableContainerItems> linkableContainerItems;
    Ref<AButtonAvailableOrNot> FillButton, RestoreButton;
    Ref<Image> RestorableIcon;
    Ref<Text> TextTitle, TextMissing;
    Ref<SceneObject> ViewRoot;
    void SetObjectType(EObjectType type);
    void SetCanBeRestored(bool can, bool canFill);
    DERIVED_FIELDS(RestorableItemsView, UiView, (linkableContainerItems, Near()), (FillButton, Part()),
                   (RestoreButton, Part()), (RestorableIcon, Part()), (TextTitle, Part()), (TextMissing, Part()),
                   (ViewRoot, Required()))

private:
    Needed<IRestorableIconsBase> icons_{this};
    Needed<IObjectLocalizer> texts_{this};
};

class RestorableTimeView final : public ListeningUiView<RestorableEntity>,
                                 public IRestorableCountdownListener,
                                 public IRestorableCoinsListener {
public:
    Ref<Text> TextRestorationTime, TextSkipRestorationCost;
    Ref<Slider> SliderTime;
    Ref<Button> ButtonSkipRestorationTime;
    Ref<SceneObject> ViewRoot;
    void Reset() override { time_ = 0; }
    void OnCountdown(RestorableEntity& restorable, float secondsLeft) override;
    void OnCoins(RestorableEntity& restorable, int coins) override;
    DERIVED_FIELDS(RestorableTimeView, LinkableUiView, (TextRestorationTime, Part()), (TextSkipRestorationCost, Part()),
                   (SliderTime, Part()), (ButtonSkipRestorationTime, Part()), (ViewRoot, Required()))

protected:
    void Listen(RestorableEntity& restorable) override;

private:
    Needed<IRestorableBase> settings_{this};
    float time_ = 0; // duration of the repair, in seconds
};
