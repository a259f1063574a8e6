// What happened to the player's items, for the windows that show them, and for the body that wears them.
#include "crafting/receipts.h"
#include "engine/container/named_services.h"
#include "engine/signals/windows.h"
#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/components/craft_request.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/craft_station.h"
#include "model/game_ecs_systems.h"
#include "model/screen/equipment_windows.h"
#include "model/screen/item_windows.h"
#include "model/signal.h"
#include "model/signals/hint_texts.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "player/equipment_models.h"
#include "services/purchases/revenue_targeting.h"

class FrictionlessCraftWindow;

namespace {

using M = SignalMatcher;

class EquipmentHandler final : public Implements<IEquipmentHandler> {
public:
    void SetModels(std::vector<Ref<EquipmentModel>> models) override {
        models_ = std::move(models);
        for (auto& model : models_) Show(model, false);
    }
    void EnableModel(EObjectType objectType) override { Show(objectType, true); }
    void DisableModel(EObjectType objectType) override { Show(objectType, false); }

private:
    static void Show(const Ref<EquipmentModel>& model, bool on) {
        if (model) model->GetObject().SetActive(on);
    }
    void Show(EObjectType type, bool on) {
        auto model = std::find_if(models_.begin(), models_.end(), [&](auto& model) { return model && model->objectType == type; });
        if (model != models_.end()) Show(*model, on);
    }
    std::vector<Ref<EquipmentModel>> models_;
};

// --- items come and go ---

/// The panels are brought up to date once, however many items moved.
template <auto* Signal>
class AItemsChangedSystem : public ACommandSystem<Signal> {
protected:
    AItemsChangedSystem(SignalContext& signals, std::vector<ICraftStartViewController*> crafts, std::vector<ITakeButtonsViewController*> containers)
        : ACommandSystem<Signal>(signals), crafts_(std::move(crafts)), containers_(std::move(containers)) {}

    void Execute(std::span<SignalEntity* const> signals) final {
        ACommandSystem<Signal>::Execute(signals);
        for (auto* panel : crafts_) panel->UpdateView();
        for (auto* panel : containers_) panel->InitTakeButtons();
    }

private:
    std::vector<ICraftStartViewController*> crafts_;
    std::vector<ITakeButtonsViewController*> containers_;
};

class SignalAddItemInContainerSystem final : public AItemsChangedSystem<M::SignalAddItemInContainer> {
public:
    SignalAddItemInContainerSystem(SignalContext& signals, SignalBus& bus, std::vector<IItemAddHandler*> handlers,
                                   std::vector<ICraftStartViewController*> crafts, std::vector<ITakeButtonsViewController*> containers)
        : AItemsChangedSystem(signals, std::move(crafts), std::move(containers)), bus_(bus), handlers_(std::move(handlers)) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        const SignalAddItemInContainer& added = signal.signalAddItemInContainer().Value;
        bus_.Fire(added);
        for (auto* handler : handlers_) handler->HandleAddingItems(added.ObjectType, added.AddedCount, added.IsInventoryOrInbox);
    }

private:
    SignalBus& bus_;
    std::vector<IItemAddHandler*> handlers_;
};

class SignalRemoveItemFromContainerSystem final : public AItemsChangedSystem<M::SignalRemoveItemFromContainer> {
public:
    SignalRemoveItemFromContainerSystem(SignalContext& signals, SignalBus& bus, std::vector<IItemRemoveHandler*> handlers,
                                        std::vector<ICraftStartViewController*> crafts, std::vector<ITakeButtonsViewController*> containers)
        : AItemsChangedSystem(signals, std::move(crafts), std::move(containers)), bus_(bus), handlers_(std::move(handlers)) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        const SignalRemoveItemFromContainer& removed = signal.signalRemoveItemFromContainer().Value;
        bus_.Fire(removed);
        for (auto* handler : handlers_) handler->HandleRemovingItems(removed.ObjectType, removed.RemovedCount, removed.IsInventory);
    }

private:
    SignalBus& bus_;
    std::vector<IItemRemoveHandler*> handlers_;
};

class SignalSplitItemInContainerSystem final : public ACommandSystem<M::SignalSplitItemInContainer> {
public:
    SignalSplitItemInContainerSystem(SignalContext& signals, SignalBus& bus) : ACommandSystem(signals), bus_(bus) {}

protected:
    void CarryOut(SignalEntity& signal) override { bus_.Fire(signal.signalSplitItemInContainer().Value); }

private:
    SignalBus& bus_;
};

/// Offers one more slot to who has no room, as long as the inventory can grow.
class SignalFailAddItemInContainerSystem final : public ACommandSystem<M::SignalFailAddItemToContainer> {
public:
    SignalFailAddItemInContainerSystem(SignalContext& signals, SignalBus& bus, ContainerContext& container, ContainerActionContext& actions,
                                       IRevenueTargetingHolder& revenue)
        : ACommandSystem(signals), bus_(bus), container_(container), actions_(actions), revenue_(revenue) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        const SignalFailAddItemToContainer& failed = signal.signalFailAddItemToContainer().Value;
        bus_.Fire(failed);
        ContainerEntity* inventory = failed.IsInventory ? container_.inventoryEntity() : nullptr;
        if (!inventory) return;
        const ContainerSettings& settings = inventory->containerSettings().Value;
        if (inventory->capacity().Value >= settings.startCapacity + settings.maxExpandSlots) return;

        auto payment = revenue_.Type() == ERevenueTargetingType::Paying ? CompleteActionSourceType::Coins : CompleteActionSourceType::Ads;
        const HintTexts& texts = HintTexts::GetTexts(EHintType::InventoryExpand);
        SignalDisplayHint hint{.Message = texts.Message, .ButtonText = texts.ButtonText, .Type = EHintType::InventoryExpand};
        hint.CompleteActionSourceType = payment;
        hint.CoinPrice = settings.priceForExpandOneSlot;
        hint.IapSourceType = EIapSourceType::ExpandContainer;
        hint.ExecuteAction = [&actions = actions_, uid = inventory->uid().Value, payment] {
            actions.CreateEntity().AddCompleteExpandContainer(uid, 1, payment, 0, {});
        };
        bus_.Fire(hint);
    }

private:
    SignalBus& bus_;
    ContainerContext& container_;
    ContainerActionContext& actions_;
    IRevenueTargetingHolder& revenue_;
};

class SignalCompleteContainerExpandSystem final : public ACommandSystem<M::SignalCompleteContainerExpand> {
public:
    SignalCompleteContainerExpandSystem(SignalContext& signals, SignalBus& bus, std::vector<IExpandContainerHandler*> panels)
        : ACommandSystem(signals), bus_(bus), panels_(std::move(panels)) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        const SignalContainerExpand& expanded = signal.signalCompleteContainerExpand().Value;
        for (auto* panel : panels_)
            if (panel->ContainerUid() == expanded.ContainerUid) panel->InitExpandButtons();
        bus_.Fire(expanded);
    }

private:
    SignalBus& bus_;
    std::vector<IExpandContainerHandler*> panels_;
};

// --- things are put on and taken off ---

class SignalItemEquippedSystem final : public ACommandSystem<M::SignalItemEquipped> {
public:
    SignalItemEquippedSystem(SignalContext& signals, SignalBus& bus, IEquipmentHandler& models, IBackpackViewController* backpack)
        : ACommandSystem(signals), bus_(bus), models_(models), backpack_(backpack) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        const SignalItemEquipped& equipped = signal.signalItemEquipped().value;
        models_.EnableModel(equipped.ObjectType);
        if (equipped.IsBackpack && backpack_) backpack_->OnBackpackEquipped(equipped.ItemUid);
        bus_.Fire(equipped);
    }

private:
    SignalBus& bus_;
    IEquipmentHandler& models_;
    IBackpackViewController* backpack_; // there may be no such panel
};

class SignalItemUnequippedSystem final : public ACommandSystem<M::SignalItemUnequipped> {
public:
    SignalItemUnequippedSystem(SignalContext& signals, IEquipmentHandler& models, IBackpackViewController* backpack)
        : ACommandSystem(signals), models_(models), backpack_(backpack) {}

protected:
    void CarryOut(SignalEntity& signal) override {
        const SignalItemUnequipped& unequipped = signal.signalItemUnequipped().value;
        models_.DisableModel(unequipped.ObjectType);
        if (unequipped.IsBackpack && backpack_) backpack_->OnBackpackUnequipped();
    }

private:
    IEquipmentHandler& models_;
    IBackpackViewController* backpack_;
};

// --- something is missing for a craft ---

/// Offers to pay for what is missing.
class ASignalFrictionlessCraftSystem : public ACommandSystem<M::SignalFrictionlessCraft> {
protected:
    /// What all recipes say of their result and ingredients; null if there is none.
    struct Receipt {
        ItemVo outcome;
        const std::vector<ItemVo>* income = nullptr;
        int watchAdToCountEquivalent = 0;
    };

    ASignalFrictionlessCraftSystem(SignalContext& signals, SignalBus& bus, IContainerService& containers, IObjectsSettingBase& objects,
                                   IFrictionlessCraftViewController& window)
        : ACommandSystem(signals), bus_(bus), containers_(containers), objects_(objects), window_(window) {}

    virtual bool FilterRequest(const CraftRequest& request) const = 0;
    virtual Receipt GetReceipt(const CraftRequest& request) = 0;

    template <class T>
    static Receipt From(const T* receipt) {
        return receipt ? Receipt{receipt->outcome, &receipt->income, receipt->watchAdToCountEquivalent} : Receipt();
    }

    bool Filter(const SignalEntity& signal) const final {
        return ACommandSystem::Filter(signal) && FilterRequest(signal.signalFrictionlessCraft().CraftRequest);
    }
    void CarryOut(SignalEntity& signal) final {
        const CraftRequest& request = signal.signalFrictionlessCraft().CraftRequest;
        Receipt receipt = GetReceipt(request);
        if (!receipt.income) return;
        FrictionlessCraftRequest offer{.StationUid = request.StationUid, .CraftItemType = request.CraftItemType, .InitialCraftCount = receipt.outcome.Count};
        offer.SelectedCraftAmount = request.SelectedCraftAmount;
        offer.AddedCountForAd = receipt.watchAdToCountEquivalent;
        offer.IsBlueprint = request.IsBlueprint;
        offer.ExecuteAction = request.ExecuteAction;
        for (const ItemVo& item : *receipt.income) {
            int needed = item.Count * request.SelectedCraftAmount, there = containers_.GetCurrentPlayerCountByType(item.Type);
            if (there > 0) offer.ItemsToRemove.push_back({item.Type, std::min(there, needed)});
            if (there >= needed) continue;
            offer.CoinsPrice += objects_.GetObject(item.Type).coinsEquivalentPerOne * (needed - there);
            offer.LackingItems.push_back({item.Type, needed, there});
        }
        window_.Open(offer);
        OpenWindow<FrictionlessCraftWindow>(bus_, EWindowLayer::Local);
    }

private:
    SignalBus& bus_;
    IContainerService& containers_;
    IObjectsSettingBase& objects_;
    IFrictionlessCraftViewController& window_;
};

class SignalBlueprintFrictionlessCraftSystem final : public ASignalFrictionlessCraftSystem {
public:
    SignalBlueprintFrictionlessCraftSystem(SignalContext& signals, SignalBus& bus, IContainerService& containers, IObjectsSettingBase& objects,
                                           IFrictionlessCraftViewController& window, IBlueprintReceiptService& receipts)
        : ASignalFrictionlessCraftSystem(signals, bus, containers, objects, window), receipts_(receipts) {}

protected:
    bool FilterRequest(const CraftRequest& request) const override { return request.IsBlueprint; }
    Receipt GetReceipt(const CraftRequest& request) override { return From(receipts_.GetReceipt(request.CraftItemType)); }

private:
    IBlueprintReceiptService& receipts_;
};

class SignalStationFrictionlessCraftSystem final : public ASignalFrictionlessCraftSystem {
public:
    SignalStationFrictionlessCraftSystem(SignalContext& signals, SignalBus& bus, IContainerService& containers, IObjectsSettingBase& objects,
                                         IFrictionlessCraftViewController& window, IStationReceiptService& receipts, CraftStationContext& stations)
        : ASignalFrictionlessCraftSystem(signals, bus, containers, objects, window), receipts_(receipts), stations_(stations) {}

protected:
    bool FilterRequest(const CraftRequest& request) const override { return !request.IsBlueprint; }
    Receipt GetReceipt(const CraftRequest& request) override {
        CraftStationEntity* station = stations_.GetEntityWithUid(request.StationUid);
        return station ? From(receipts_.GetReceiptNullable(station->station().Type, request.CraftItemType)) : Receipt();
    }

private:
    IStationReceiptService& receipts_;
    CraftStationContext& stations_;
};

} // namespace

REGISTER_COMPONENT(EquipmentModel)
REGISTER_SERVICE(EquipmentHandler)
REGISTER_GAME_SYSTEM(SignalAddItemInContainerSystem)
REGISTER_GAME_SYSTEM(SignalRemoveItemFromContainerSystem)
REGISTER_GAME_SYSTEM(SignalSplitItemInContainerSystem)
REGISTER_GAME_SYSTEM(SignalFailAddItemInContainerSystem)
REGISTER_GAME_SYSTEM(SignalCompleteContainerExpandSystem)
REGISTER_GAME_SYSTEM(SignalItemEquippedSystem)
REGISTER_GAME_SYSTEM(SignalItemUnequippedSystem)
REGISTER_GAME_SYSTEM(SignalBlueprintFrictionlessCraftSystem)
REGISTER_GAME_SYSTEM(SignalStationFrictionlessCraftSystem)
