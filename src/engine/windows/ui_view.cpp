/*
 * Switches a view's scene object on and off.
 */
#include "engine/windows/ui_view.h"

void UiView::Show() {
    GetObject().SetActive(true);
    isShow_ = true;
    OnShow();
}

void UiView::Hide() {
    GetObject().SetActive(false);
    isShow_ = false;
    OnHide();
}

void UiView::SetOrder(int index) {
    SceneObject* parent = GetObject().Parent();
    // Of five siblings, index 0 gets place 4, the last.
    if (parent) GetObject().SiblingIndex(static_cast<int>(parent->Children().size()) - 1 - index);
}
