// Three bottles in a mission, only one of which helps.
#include "engine/signals/signal_bus.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/signals/prompts.h"
#include "vitals/attribute_commands.h"
#include "world/interactable_view.h"

namespace {

/// A bottle that the player drinks on the spot. It never goes to the inventory.
class ABottleView : public InteractableView, public IUsedInItsOwnWay {
public:
    std::string looks; // as the notes of the mission describe it: "Green bottle"
    DERIVED_FIELDS(ABottleView, InteractableView, (looks, Required()))

    std::string Name() const override { return looks; }
    std::string Deed() const override { return "Drink"; }
    void OnInteracted(GameEntity& entity) override {
        InteractableView::OnInteracted(entity);
        if (AttributeEntity* player = attributes_->playerEntity()) Drink(*player, *actions_);
        entity.isDestroyed(true);
    }

protected:
    void OnLink(GameEntity& entity) override {
        InteractableView::OnLink(entity);
        entity.isLoot(false);
        entity.isUsable(true);
    }
    virtual void Drink(AttributeEntity& player, AttributeActionContext& actions) = 0;
    void Say(const std::string& message) { bus_->Fire(SignalInfoMessage{message}); }
    Needed<AttributeContext> attributes_{this};
    Needed<AttributeActionContext> actions_{this};

private:
    Needed<SignalBus> bus_{this};
};

/// Never kills the player.
struct BottleChangeHealthView final : ABottleView {
    int health = 0;
    DERIVED_FIELDS(BottleChangeHealthView, ABottleView, health)

    void Drink(AttributeEntity& player, AttributeActionContext& actions) override {
        float before = player.health(), after = before + static_cast<float>(health);
        Say("You drink. It burns. Not this one");
        AttributeActionExtensions::ChangeHealth(actions, player.uid(), (after > 0 ? after : 1) - before);
    }
};
REGISTER_COMPONENT(BottleChangeHealthView)

struct BottleChangeHungerAndThirstView final : ABottleView {
    int hunger = 0, thirst = 0;
    DERIVED_FIELDS(BottleChangeHungerAndThirstView, ABottleView, hunger, thirst)

    void Drink(AttributeEntity& player, AttributeActionContext& actions) override {
        Say("It makes you hungry and thirsty. Not this one");
        AttributeActionExtensions::ChangeHunger(actions, player.uid(), static_cast<float>(hunger));
        AttributeActionExtensions::ChangeThirst(actions, player.uid(), static_cast<float>(thirst));
    }
};
REGISTER_COMPONENT(BottleChangeHungerAndThirstView)

/// The cure. It works once, even if the bottle is destroyed before the player has drunk it.
struct BottleRestoreAttributesView final : ABottleView {
    void Drink(AttributeEntity& player, AttributeActionContext& actions) override {
        if (std::exchange(restored_, true)) return;
        using namespace AttributeActionExtensions;
        constexpr float All = std::numeric_limits<float>::max(); // each value is limited to its own maximum
        for (auto change : {ChangeActiveMaxHealth, ChangeHealth, ChangeActiveMaxHunger, ChangeHunger,
                            ChangeActiveMaxThirst, ChangeThirst})
            change(actions, player.uid(), All);
    }
    void DestroyObject() override {
        if (AttributeEntity* player = attributes_->playerEntity()) Drink(*player, *actions_);
        InteractableView::DestroyObject();
    }

    bool restored_ = false;
};
REGISTER_COMPONENT(BottleRestoreAttributesView)

} // namespace
