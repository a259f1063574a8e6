// Interfaces through which the systems use the windows of containers, stations and crafts.
#pragma once

#include "engine/interface.h"
#include "model/records/craft_request.h"

// Windows that are updated when the player's items change.

struct IItemAddHandler : Interface {
    virtual void HandleAddingItems(EObjectType objectType, int count, bool isInventory) = 0;
};
struct IItemRemoveHandler : Interface {
    virtual void HandleRemovingItems(EObjectType objectType, int count, bool isInventory) = 0;
};
struct ICraftStartViewController : Interface {
    virtual void UpdateView() = 0;
};
struct ITakeButtonsViewController : Interface {
    virtual void InitTakeButtons() = 0;
};

// Windows whose contents the systems choose.

struct IChestViewController : Interface {
    virtual void SetChestUid(Uid chest) = 0;
};
struct IBlueprintCraftContainerViewController : Interface {
    virtual void Open(Uid station) = 0;
};
struct IStationMenuChangeViewController : Interface {
    virtual void OpenStation(Uid station) = 0;
};
struct IWeaponModuleViewController : Interface {
    virtual void Open() = 0;
};
struct IFrictionlessCraftViewController : Interface {
    virtual void Open(const FrictionlessCraftRequest& request) = 0;
};
struct IBlockageRemoveViewController : Interface {
    virtual void Configure(Uid blockage) = 0;
};
/// The windows with the player's inventory and crafts.
struct IFastMenuViewController : Interface {
    /// If `isBackWindow` is set, both functions first close the window in front.
    virtual void OpenInventory(bool isBackWindow) = 0;
    virtual void OpenCraft(bool isBackWindow) = 0;
};
