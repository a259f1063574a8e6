// The layer behind the rest of the HUD.

#include "engine/container/named_services.h"
#include "engine/windows/window.h"

namespace {

class BackgroundView final : public UiView {};
REGISTER_COMPONENT(BackgroundView)
class BackgroundViewController final : public UiController<BackgroundView> {};
REGISTER_UI(BackgroundViewController)

} // namespace
