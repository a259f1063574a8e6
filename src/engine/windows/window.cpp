/*
 * Lets several open windows share controllers. A window hands each controller a state, or
 * withdraws it, and then has them apply the result: first the orders of all, then visibility and
 * focus. A controller follows one of its stored states, picked by Current, and reacts only where
 * that differs from what it applied last.
 */
#include "engine/windows/window.h"

#include "engine/data/text.h"

void AUiController::SetState(const UiControllerState& state) {
    // Keeps one state for each window and moves the newest to the end, where Current looks first.
    Forget(state.Window);
    states_.push_back(state);
}

void AUiController::Forget(const IWindow* window) {
    std::erase_if(states_, [window](const UiControllerState& state) { return state.Window == window; });
}

// If A is active and B, set later, is not, A decides. If none is active, the last state does.
// Without states the default one applies, which hides the controller.
UiControllerState AUiController::Current() const {
    auto shown = std::find_if(states_.rbegin(), states_.rend(), [](auto& state) { return state.IsActive; });
    if (shown != states_.rend()) return *shown;
    return states_.empty() ? UiControllerState() : states_.back();
}

void AUiController::ProcessStateOrder() {
    UiControllerState state = Current();
    if (state.IsActive) SetOrder(state.Order);
}

void AUiController::ProcessState() {
    if (isActive_ != Current().IsActive) {
        isActive_ = !isActive_;
        isActive_ ? ShowView() : HideView();
    }
    if (inFocus_ != Current().InFocus) { // not the state from above, as a view may open or close windows as it appears
        inFocus_ = !inFocus_;
        OnHasFocus(inFocus_);
    }
}

void AUiController::CloseWindow(SignalBus& bus, EWindowLayer layer) const {
    if (IWindow* window = Current().Window) bus.Fire(SignalBackWindow{window, {}}, layer);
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
    // The place in the list becomes the order, so the first controller gets 0, the front.
    for (size_t i = 0; i < controllers_.size(); i++)
        controllers_[i]->SetState({state.IsActive, state.InFocus, static_cast<int>(i), this});
    ProcessState();
}

void WindowBase::Close() {
    for (IUiController* controller : controllers_) controller->Forget(this);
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

std::set<std::string_view>& RegisteredUi() {
    // A local static exists from the first call on, so registrations that run during static
    // initialization can use it in whatever order.
    static std::set<std::string_view> names;
    return names;
}
