// The player has died, and reads so until he lives again.

#include "engine/container/named_services.h"
#include "engine/windows/window.h"

// Outside of the unnamed namespace: it is opened by its class.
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
