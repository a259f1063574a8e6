// Shows the progress of a purchase, and why it failed. The panel lies in front of every window that sells something.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"

class APurchaseStatusView : public UiView {
public:
    Ref<SceneObject> Root, IndicatorLoad, AlertElements; // the whole panel; progress; failure
    Ref<Button> CloseArea, CloseButton;
    Ref<Text> IapStatus, ErrorCode;
    DERIVED_FIELDS(APurchaseStatusView, UiView, (Root, Required()), (IndicatorLoad, Required()),
                   (AlertElements, Required()), (CloseArea, Part()), (CloseButton, Part()), (IapStatus, Part()),
                   (ErrorCode, Part()))
};
class IapPurchaseStatusView final : public APurchaseStatusView {
public:
    Ref<SceneObject> Late; // shown when the purchase takes long
    Ref<Button> GoOnButton;
    DERIVED_FIELDS(IapPurchaseStatusView, APurchaseStatusView, (Late, Required()), (GoOnButton, Required()))
};
class RestorePurchaseStatusView final : public APurchaseStatusView {};
