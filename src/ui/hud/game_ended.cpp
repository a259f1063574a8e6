// The player has died. He reads so for a moment, and lives again.

#include "engine/container/named_services.h"
#include "engine/time/timers.h"
#include "engine/windows/window.h"
#include "model/action.h"

// Outside of the unnamed namespace: it is opened by its class.
struct GameEndedWindow final : WindowBase {
    GameEndedWindow() : WindowBase("GameEnded", {"GameEndedOnlyLabelViewController"}) {}
};
REGISTER_SERVICE(GameEndedWindow)

namespace {

class GameEndedOnlyLabelView final : public UiView {};
REGISTER_COMPONENT(GameEndedOnlyLabelView)

class GameEndedOnlyLabelViewController final : public UiController<GameEndedOnlyLabelView> {
protected:
    void OnShow() override {
        revival_ = timers_.After(ShowSec, [this] { actions_.CreateEntity().AddRevive(true); });
    }
    void OnHide() override { revival_ = {}; }

private:
    static constexpr float ShowSec = 4;

    ActionContext& actions_ = Need();
    Timers& timers_ = Need();
    Subscription revival_;
};
REGISTER_SERVICE(GameEndedOnlyLabelViewController)

} // namespace
