// Drawing for developers. Only installers of debug builds bind it.
#pragma once

#include "engine/time/frame_loop.h"
#include "model/systems/bootstrap.h"

/// Runs once a frame, after everything else is drawn.
class DebugPasses {
public:
    DebugPasses(FrameLoop& loop, std::vector<IGuiRenderable*> guis, std::vector<IGizmoRenderable*> gizmos)
        : subscription_(loop.On(EPhase::Draw, [guis = std::move(guis), gizmos = std::move(gizmos)] {
              for (IGizmoRenderable* gizmo : gizmos) gizmo->GizmoRender();
              for (IGuiRenderable* gui : guis) gui->GuiRender();
          })) {}

private:
    Subscription subscription_;
};
