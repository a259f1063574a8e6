#pragma once

class IOpenHudService {
public:
    virtual ~IOpenHudService() = default;
    /// The one of the match mode.
    virtual void OpenGameHud() = 0;
};
