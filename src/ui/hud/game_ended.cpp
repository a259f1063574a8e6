// Tells the player that they have died, until they respawn.

#include "engine/container/named_services.h"
#include "engine/windows/window.h"

// Outside the unnamed namespace, because other files open this window by its class.
struct GameEndedWindow final : WindowBase {
    GameEndedWindow() : WindowBase("GameEnded", {"GameEndedOnlyLabelViewController"}) {}
};
REGISTER_UI(GameEndedWindow)

namespace {

class GameEndedOnlyLabelView final : public UiView {};
REGISTER_COMPONENT(GameEndedOnlyLabelView)

class GameEndedOnlyLabelViewController final : public UiController<GameEndedOnlyLabelView> {};
REGISTER_UI(GameEndedOnlyLabelViewController)

} // namespace
