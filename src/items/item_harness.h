// For tests of items: a player with an inventory of 4 slots, a few types of items, and the services around them.
#pragma once

#include "engine/signals/declare_signals.h"
#include "engine/signals/windows.h"
#include "items/add_item_chain.h"
#include "items/container_item_factory.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "items/upkeep_settings.h"
#include "model/components/item_commands.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/components/virtual_balance_source.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/records/object_type.h"
#include "model/records/weapon_module_settings.h"
#include "model/records/weapon_vo.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/system_harness.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "world/fake_location.h"

class ItemWorld : public SystemHarness {
public:
    explicit ItemWorld(std::vector<std::string_view> systems = {});
    ~ItemWorld();

    template <class I>
    I& Service() {
        return container->Resolve<I>();
    }

    ContainerItemEntity& Put(EObjectType type, int count, Uid in, int slot);
    /// Creates a worn backpack with its own container.
    Uid Backpack(int capacity);

    /// Returns the contents by slots: "0: 10 Wood, 2: 1 Axe".
    std::string In(Uid uid);
    /// Returns the changes of the player's coins: "250 AddToInventory Loot;".
    std::string Coins();

    UidGenerator uids;
    SignalBus bus;
    Uid player = UidGenerator::Next(), inventory, equipment;

private:
    FakeLocationHolder noLocation_;
};
