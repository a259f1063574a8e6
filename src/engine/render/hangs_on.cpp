#include "engine/render/hangs_on.h"

#include "engine/engine.h"
#include "engine/log/log.h"

REGISTER_COMPONENT(HangsOn)

void HangsOn::OnStarted() {
    bearer_ = GetEngine().scenes.FindObject(thing, true);
    if (!bearer_) Log::Warning("[HangsOn] {0} hangs on nothing: no \"{1}\"", GetObject().Path(), thing);
}
