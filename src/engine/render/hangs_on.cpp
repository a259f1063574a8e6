/*
 * Finds the bearer by name once, when the component starts, and logs a warning if there is none.
 */
#include "engine/render/hangs_on.h"

#include "engine/engine.h"
#include "engine/log/log.h"

REGISTER_COMPONENT(HangsOn)

void HangsOn::OnStarted() {
    bearer_ = GetEngine().scenes.FindObject(thing, true);
    if (!bearer_) Log::Warning("[HangsOn] There is no \"{1}\" for {0} to hang on", GetObject().Path(), thing);
}
