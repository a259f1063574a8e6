// The button that closes a window. Many windows use it.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"

class CloseView final : public UiView {
public:
    Ref<Button> ButtonClose;
    Ref<Image> ImageCross;
    DERIVED_FIELDS(CloseView, UiView, (ButtonClose, Part("[CloseView] Button - Close")), (ImageCross, Part()))
};
