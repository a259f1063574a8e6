/*
 * Shows worn items on the player's body. When the scene's container is created it hands its models
 * to the match's EquipmentHandler, which hides them all. Equip and unequip signals then switch the
 * model of the item's type on or off and tell the backpack panel, if there is one. An equip signal
 * is also passed on to the signal bus.
 */
#include "player/equipment_models.h"

#include "engine/container/named_services.h"
#include "engine/signals/signal_bus.h"
#include "model/components/items.h"
#include "model/game_ecs_systems.h"
#include "model/screen/equipment_windows.h"
#include "model/signal.h"
#include "model/signals/items.h"
#include "model/systems/command_system.h"

namespace {

using M = SignalMatcher;

struct EquipmentModelsContainer final : Component {
    DERIVED_FIELDS(EquipmentModelsContainer, Component, (models, Near()))

    void OnCreated() override { equipment_->SetModels(models); }

    std::vector<Ref<EquipmentModel>> models;
    Needed<IEquipmentHandler> equipment_{this};
};
REGISTER_COMPONENT(EquipmentModelsContainer)

struct EquipmentHandler final : Implements<IEquipmentHandler> {
    void SetModels(std::vector<Ref<EquipmentModel>> models) override {
        // Replaces the whole list; models from an earlier one are left as they are.
        models_ = std::move(models);
        for (auto& model : models_) Show(model, false);
    }
    void EnableModel(EObjectType objectType) override { Show(objectType, true); }
    void DisableModel(EObjectType objectType) override { Show(objectType, false); }

    // Empty references are skipped, so a gap in the scene's list does no harm.
    static void Show(const Ref<EquipmentModel>& model, bool on) {
        if (model) model->GetObject().SetActive(on);
    }
    void Show(EObjectType type, bool on) {
        // Stops at the first match, so of two models with the same type only the first would ever
        // be switched.
        auto model = std::ranges::find_if(models_, [&](auto& model) { return model && model->objectType == type; });
        if (model != models_.end()) Show(*model, on);
    }
    std::vector<Ref<EquipmentModel>> models_;
};
REGISTER_MATCH_SERVICE(EquipmentHandler)

struct SignalItemEquippedSystem final : ACommandSystem<M::SignalItemEquipped> {
    void CarryOut(SignalEntity& signal) override {
        const SignalItemEquipped& equipped = signal.signalItemEquipped().value;
        models_.EnableModel(equipped.ObjectType);
        if (equipped.IsBackpack && backpack_) backpack_->OnBackpackEquipped(equipped.ItemUid);
        // Fired last, when the model and the backpack panel have already been told.
        bus_.Fire(equipped);
    }

    SignalBus& bus_ = Need();
    IEquipmentHandler& models_ = Need();
    IBackpackViewController* backpack_ = Need(); // null if there is no such panel
};
REGISTER_GAME_SYSTEM(SignalItemEquippedSystem)

struct SignalItemUnequippedSystem final : ACommandSystem<M::SignalItemUnequipped> {
    void CarryOut(SignalEntity& signal) override {
        const SignalItemUnequipped& unequipped = signal.signalItemUnequipped().value;
        models_.DisableModel(unequipped.ObjectType);
        if (unequipped.IsBackpack && backpack_) backpack_->OnBackpackUnequipped();
    }

    IEquipmentHandler& models_ = Need();
    IBackpackViewController* backpack_ = Need();
};
REGISTER_GAME_SYSTEM(SignalItemUnequippedSystem)

} // namespace

REGISTER_COMPONENT(EquipmentModel)
