// A window is a list of controllers, each with its own piece of UI. The window stack of its layer sets its state.
#pragma once

#include "engine/container/named_services.h"
#include "engine/interface.h"
#include "engine/signals/windows.h"
#include "engine/windows/ui_view.h"

#include <set>

struct UiWindowState {
    bool IsActive, InFocus;

    static const UiWindowState IsActiveAndFocus, IsActiveNotFocus, NotActiveNotFocus;
    bool operator==(const UiWindowState&) const = default;
};
inline const UiWindowState UiWindowState::IsActiveAndFocus{true, true};
inline const UiWindowState UiWindowState::IsActiveNotFocus{true, false};
inline const UiWindowState UiWindowState::NotActiveNotFocus{false, false};

struct IWindow : Interface {
    using Interfaces = TypeList<IWindow>;
    virtual std::string Name() const = 0;
    virtual void SetState(const UiWindowState& state) = 0;
    /// Called when the window is no longer open.
    virtual void Close() = 0;
    virtual std::vector<IUiElement*> GetUiElements() const = 0;
};

/// Opens over the current window instead of replacing it.
struct IPopUp {
    virtual ~IPopUp() = default;
};
/// Stays visible when another window opens above it.
struct INoneHidden {
    virtual ~INoneHidden() = default;
};

/// The player watches the world behind this window, or goes on playing, so the window does not pause the game by
/// itself.
struct IWatched {
    virtual ~IWatched() = default;
};

/// Belongs to something in the window below it, and closes together with that window.
struct IAttached {
    virtual ~IAttached() = default;
};

struct UiControllerState {
    bool IsActive = false, InFocus = false;
    int Order = 0;             // in the window; 0 is in front
    IWindow* Window = nullptr; // the window that needs this
};

struct IUiController : Interface {
    virtual bool IsActive() const = 0;
    virtual bool InFocus() const = 0;
    /// Sets the state that a window needs. It takes effect with `ProcessStateOrder` and `ProcessState`.
    virtual void SetState(const UiControllerState& state) = 0;
    /// Removes the state that the window has set. Takes effect in the same way.
    virtual void Forget(const IWindow* window) = 0;
    virtual void ProcessStateOrder() = 0;
    virtual void ProcessState() = 0;
    virtual std::vector<IUiElement*> GetUiElements() const = 0;
};

/// The base class of all controllers. A controller may belong to several open windows. The visible one that was opened
/// last decides the controller's state.
class AUiController : public IUiController {
public:
    bool IsActive() const override { return isActive_; }
    bool InFocus() const final { return inFocus_; }
    void SetState(const UiControllerState& state) final;
    void Forget(const IWindow* window) final;
    void ProcessStateOrder() final;
    void ProcessState() final;
    /// Closes the window that shows this controller, even if it is covered. Does nothing if it is already closed.
    void CloseWindow(SignalBus& bus, EWindowLayer layer) const;

protected:
    virtual void ShowView() = 0;
    virtual void HideView() = 0;
    virtual void SetOrder(int) {}

    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnHasFocus(bool) {}

private:
    UiControllerState Current() const;

    std::vector<UiControllerState> states_; // one for each open window; the latest comes last
    bool isActive_ = false, inFocus_ = false;
};

template <class TView>
class UiController : public AUiController {
public:
    using Interfaces = TypeList<IUiController>;
    void Construct(TView& view) { view_ = &view; }
    std::vector<IUiElement*> GetUiElements() const override { return view_->GetUiElements(); }

protected:
    TView& View() const { return *view_; }

private:
    void ShowView() final {
        view_->Show();
        OnShow();
    }
    void HideView() final {
        view_->Hide();
        OnHide();
    }
    void SetOrder(int index) final { view_->SetOrder(index); }

    TView* view_ = nullptr;
};

class NoViewController : public AUiController {
public:
    using Interfaces = TypeList<IUiController>;
    std::vector<IUiElement*> GetUiElements() const override { return {}; }

private:
    void ShowView() final { OnShow(); }
    void HideView() final { OnHide(); }
};

/// A window consists of its name and its controllers, starting with the one in front:
///
///     struct ChestWindow final : WindowBase {
///         ChestWindow() : WindowBase("Chest", {"ChestViewController", "CloseViewController"}) {}
///     };
///
/// A window whose controllers vary overrides `AddControllers`.
class WindowBase : public virtual IWindow {
public:
    void Construct(Container& container);
    std::string Name() const override { return std::string(name_); }
    void SetState(const UiWindowState& state) override;
    void Close() override;
    std::vector<IUiElement*> GetUiElements() const override;

protected:
    WindowBase() = default;
    /// The texts must be literals, because they are not copied.
    WindowBase(std::string_view name, std::initializer_list<std::string_view> controllers)
        : name_(name), named_(controllers) {}

    virtual void AddControllers() { AddControllersNamed(named_); }
    template <class T>
    void AddController() {
        controllers_.push_back(&container_->Resolve<T>());
    }
    /// Adds controllers by the names of their classes.
    void AddControllersNamed(std::span<const std::string_view> names);
    void AddControllersNamed(std::initializer_list<std::string_view> names) {
        AddControllersNamed(std::span(names.begin(), names.size()));
    }

private:
    void ProcessState();

    std::string_view name_;
    std::vector<std::string_view> named_;
    Container* container_ = nullptr;
    std::vector<IUiController*> controllers_;
};

/// Write this after the class of each window, and of each controller with a view. A match creates all of them, in the
/// order of their names. The windows decide which view covers which. If an installer binds the class, use
/// `REGISTER_SERVICE` instead.
#define REGISTER_UI(Class)                                                                                             \
    REGISTER_SERVICE(Class)                                                                                            \
    [[maybe_unused]] static const bool isUi##Class = RegisteredUi().insert(#Class).second;
std::set<std::string_view>& RegisteredUi();
