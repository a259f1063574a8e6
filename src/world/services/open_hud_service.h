#pragma once

#include "engine/container/service.h"

class IOpenHudService {
public:
    virtual ~IOpenHudService() = default;
    /// The one of the match mode.
    virtual void OpenGameHud() = 0;
};

class IMatchModeService;
class IWindowsController;
class SignalBus;

/// There is always a window: when the last one closes, the HUD comes back.
class OpenHudService final : public Implements<IOpenHudService, ILateTickable> {
public:
    OpenHudService(IWindowsController& windows, IMatchModeService& matchMode, SignalBus& bus) : windows_(windows), matchMode_(matchMode), bus_(bus) {}
    void OpenGameHud() override;
    void LateTick() override;

private:
    IWindowsController& windows_;
    IMatchModeService& matchMode_;
    SignalBus& bus_;
};
