// Finds elements of the window in front by a path: "InventoryWindow.CloseButton".
#pragma once

#include "engine/signals/windows.h"
#include "engine/windows/window.h"

class UiMapperManager final : public Implements<IInitializable, IDisposable> {
public:
    explicit UiMapperManager(EWindowLayer layer) : layer_(layer) {}

    void Initialize() override;
    void Dispose() override { subscription_.End(); }

    /// None if another window is in front, or has no such element. A path that is none throws.
    IUiElement* FindElement(std::string_view path) const;
    void Highlight(std::string_view path) const;
    void Reset(std::string_view path) const;
    /// 0 if there is no such element.
    int64_t GetElementId(std::string_view path) const;

private:
    SignalBus& bus_ = Need();
    EWindowLayer layer_;
    std::string window_;
    std::map<std::string, Ref<IUiElement>, std::less<>> elements_;
    Subscription subscription_;
};
