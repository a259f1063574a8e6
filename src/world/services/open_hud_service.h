#pragma once

#include "engine/container/service.h"

class IOpenHudService {
public:
    virtual ~IOpenHudService() = default;
    /// The one of the match mode.
    virtual void OpenGameHud() = 0;
};
