#pragma once

#include "engine/container/service.h"

class IOpenHudService {
public:
    virtual ~IOpenHudService() = default;
    /// The one of the match mode.
    virtual void OpenGameHud() = 0;
};

class IWindowsController;
class SignalBus;

/// There is always a window: when the last one closes, the HUD comes back.
class OpenHudService final : public Implements<IOpenHudService, ILateTickable> {
public:
    void OpenGameHud() override;
    void LateTick() override;

private:
    Container& container_ = Need();
    IWindowsController& windows_ = Need();
    SignalBus& bus_ = Need();
};
