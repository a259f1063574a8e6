#pragma once

class IOpenHudService {
public:
    virtual ~IOpenHudService() = default;
    /// Opens the HUD of the current match mode.
    virtual void OpenGameHud() = 0;
};
