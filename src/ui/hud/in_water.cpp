// The buttons to swim up and down, and the breath that is left.

#include "engine/canvas/pointer_events.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "model/game.h"
#include "model/records/game_mode.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/vital_panels.h"

namespace {

class InWaterView final : public ListeningUiView<AttributeEntity>, public IAttributeOxygenListener {
public:
    Ref<Button> upButton, downButton;
    Ref<HudIndicatorViewWithInfo> oxygenIndicator;
    // Becomes 1 when the up button is pressed, -1 when the down button is pressed, and 0 when
    // either is released or the player stops swimming.
    float VerticalVelocity = 0;
    void Reset() override { oxygenIndicator->GetObject().SetActive(false); }
    void OnOxygen(AttributeEntity& entity, float value) override {
        oxygenIndicator->SetValue(value, entity.activeMaxOxygen()); // includes the bonus of a perk
    }
    DERIVED_FIELDS(InWaterView, LinkableUiView, (upButton, Part()), (downButton, Part()), (oxygenIndicator, Part()))

protected:
    void Listen(AttributeEntity& entity) override {
        listening_ += entity.Listen(*this);
        // Draws the current value at once, so that the indicator does not have to wait for the
        // next change of oxygen.
        OnOxygen(entity, entity.oxygen());
    }
};
REGISTER_COMPONENT(InWaterView)

class InWaterViewController final
    : public Extends<UiController<InWaterView>, ISwimController, IInitializable, IUiInitializable>,
      public Object,
      public IGameModeListener {
public:
    void Initialize() override {
        for (auto [button, velocity] : {std::pair(View().upButton, 1.f), std::pair(View().downButton, -1.f)}) {
            PointerEvents& fingers = PointerEvents::Of(*button);
            // The velocity is copied into the handler, because the loop variables are gone by the
            // time a finger touches the button.
            subscriptions_ +=
                fingers.down.Add([this, velocity = velocity](PointerEvent&) { View().VerticalVelocity = velocity; });
            subscriptions_ += fingers.up.Add([this](PointerEvent&) { View().VerticalVelocity = 0; });
        }
    }
    void InitializeUi() override {
        if (GameEntity* mode = game_.gameModeEntity()) {
            subscriptions_ += mode->Listen(*this);
            // Applies the current mode by hand, since OnGameMode only handles later changes.
            // Without a mode entity neither happens, and the view is still linked below.
            SetSwimming(mode->gameMode() == GameMode::Swimming);
        } else Log::Error("[InWaterViewController] GameMode is null");
        View().Link(*attribute_.playerEntity());
    }
    void OnGameMode(GameEntity&, GameMode mode) override { SetSwimming(mode == GameMode::Swimming); }
    float VerticalSwimVelocity() const override { return View().VerticalVelocity; }

private:
    void SetSwimming(bool swimming) {
        // A finger may still be on a button when the water ends and the button disappears. Without
        // this line the last velocity would remain, and VerticalSwimVelocity would go on returning
        // it.
        if (!swimming) View().VerticalVelocity = 0;
        // Jump and stealth are visible exactly when the swim controls are not.
        buttons_.SetButtonJumpVisible(!swimming);
        buttons_.SetButtonStealthModeVisible(!swimming);
        for (SceneObject* part :
             {&View().downButton->GetObject(), &View().upButton->GetObject(), &View().oxygenIndicator->GetObject()})
            part->SetActive(swimming);
    }

    InteractViewController& buttons_ = Need();
    GameContext& game_ = Need();
    AttributeContext& attribute_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_UI(InWaterViewController)

} // namespace
