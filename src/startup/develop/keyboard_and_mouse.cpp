// Keyboard and mouse control without the HUD, for debug builds whose debug settings turn it on. Players use touches, or
// keys that press the HUD's buttons.

#include "engine/ecs/interval_execute_system.h"
#include "engine/input/input.h"
#include "engine/scene/scenes.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/screen/player_controls.h"
#include "player/player_settings.h"

namespace {

// Adds the keys W, A, S and D to the velocity in the input context, so that they work beside
// whatever else has written to it. It does nothing while the setting is off or movement is
// blocked.
struct DebugMoveControlSystem final : IInitializeSystem, IExecuteSystem {
    void Initialize() override {
        // The setting is read once here but in each Execute, so turning it on later does not hide
        // the touches.
        if (!settings_.KeyboardAndMouse()) return;
        if (SceneObject* touches = scenes_.FindObject("Desk")) touches->SetActive(false); // otherwise both would react
    }
    void Execute() override {
        if (!settings_.KeyboardAndMouse() || context_.isBlockMove()) return;
        // The difference of two booleans is 1, 0 or -1, and opposite keys held together cancel
        // out. W with D gives {1, 0, 1}, which is not normalized here.
        auto axis = [this](EKey up, EKey down) { return static_cast<float>(input_.IsHeld(up) - input_.IsHeld(down)); };
        Vector3 stick = context_.hasMoveVelocity() ? context_.moveVelocity() : Vector3();
        // The keys are added to the present value. This relies on the velocity being set anew
        // between frames, or a held key would add up.
        context_.ReplaceMoveVelocity(stick + Vector3{axis(EKey::D, EKey::A), 0, axis(EKey::W, EKey::S)});
    }

    InputContext& context_ = Need();
    Input& input_ = Need();
    IDebugSettingsBase& settings_ = Need();
    Scenes& scenes_ = Need();
};
REGISTER_GAME_SYSTEM(DebugMoveControlSystem)

struct DebugLookControlSystem final : IExecuteSystem {
    void Execute() override {
        if (!settings_.KeyboardAndMouse()) return;
        // Tab is handled before the check of the cursor. Otherwise a released cursor could not be
        // caught again.
        if (input_.WasPressed(EKey::Tab)) {
            input_.CursorLocked(!input_.CursorLocked());
            input_.CursorVisible(!input_.CursorLocked());
        }
        if (!input_.CursorLocked()) return;
        // A paused game has a time scale of 0, by which the next line would divide. At 0.5, a
        // movement of 4 with a sensitivity of 1 becomes 8.
        if (time_.TimeScale() > 0) {
            Vector2 moved = input_.MouseMoved() * (settings_.MouseSensitivity() / time_.TimeScale());
            context_.CreateEntity().AddRotateVelocity({moved.x, -moved.y});
        }
        if (input_.WasPressed(EMouseButton::Left)) buttons_.Interact();
        if (input_.WasPressed(EKey::I)) buttons_.OpenInventory();
        if (input_.IsHeld(EKey::C)) buttons_.OpenCraft();
    }

    InputContext& context_ = Need();
    Input& input_ = Need();
    IDebugSettingsBase& settings_ = Need();
    ITimeProvider& time_ = Need();
    IHudButtons& buttons_ = Need();
};
REGISTER_GAME_SYSTEM(DebugLookControlSystem)

} // namespace
