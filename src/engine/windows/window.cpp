#include "engine/windows/window.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"

void AUiController::SetState(const UiControllerState& state) {
    current_ = state;
    states_.push_back(state);
}

void AUiController::ProcessStateOrder() {
    if (current_.IsActive) SetOrder(current_.Order);
}

void AUiController::ProcessState() {
    if (isActive_ != current_.IsActive) {
        isActive_ = current_.IsActive;
        isActive_ ? ShowView() : HideView();
    }
    if (inFocus_ != current_.InFocus) {
        inFocus_ = current_.InFocus;
        OnHasFocus(inFocus_);
    }
}

void AUiController::Back() {
    if (!states_.empty()) states_.pop_back();
    current_ = states_.empty() ? UiControllerState() : states_.back();
}

void WindowBase::Construct(Container& container) {
    container_ = &container;
    AddControllers();
}

void WindowBase::AddControllersNamed(std::span<const std::string_view> names) {
    for (std::string_view name : names)
        controllers_.push_back(&container_->Resolve<IUiController>(NamedServices::Get(name)));
}

void WindowBase::SetState(const UiWindowState& state) {
    for (size_t i = 0; i < controllers_.size(); i++)
        controllers_[i]->SetState({state.IsActive, state.InFocus, static_cast<int>(i)});
    ProcessState();
}

void WindowBase::Back() {
    for (IUiController* controller : controllers_) controller->Back();
    ProcessState();
}

void WindowBase::ProcessState() {
    for (IUiController* controller : controllers_) controller->ProcessStateOrder();
    for (IUiController* controller : controllers_) controller->ProcessState();
}

std::vector<IUiElement*> WindowBase::GetUiElements() const {
    std::vector<IUiElement*> elements;
    for (IUiController* controller : controllers_)
        for (IUiElement* element : controller->GetUiElements()) elements.push_back(element);
    return elements;
}
