// Interfaces through which the systems use the windows of containers, stations and crafts.
#pragma once

#include "model/records/craft_request.h"

// Windows that must follow changes of the player's items.

class IItemAddHandler {
public:
    virtual ~IItemAddHandler() = default;
    virtual void HandleAddingItems(EObjectType objectType, int count, bool isInventory) = 0;
};
class IItemRemoveHandler {
public:
    virtual ~IItemRemoveHandler() = default;
    virtual void HandleRemovingItems(EObjectType objectType, int count, bool isInventory) = 0;
};
class ICraftStartViewController {
public:
    virtual ~ICraftStartViewController() = default;
    virtual void UpdateView() = 0;
};
class ITakeButtonsViewController {
public:
    virtual ~ITakeButtonsViewController() = default;
    virtual void InitTakeButtons() = 0;
};

// Windows whose contents the systems choose.

class IChestViewController {
public:
    virtual ~IChestViewController() = default;
    virtual void SetChestUid(Uid chest) = 0;
};
class IBlueprintCraftContainerViewController {
public:
    virtual ~IBlueprintCraftContainerViewController() = default;
    virtual void Open(Uid station) = 0;
};
class IStationMenuChangeViewController {
public:
    virtual ~IStationMenuChangeViewController() = default;
    /// Opens the station's window.
    virtual void OpenStation(Uid station) = 0;
};
class IWeaponModuleViewController {
public:
    virtual ~IWeaponModuleViewController() = default;
    /// Opens the window.
    virtual void Open() = 0;
};
class IFrictionlessCraftViewController {
public:
    virtual ~IFrictionlessCraftViewController() = default;
    virtual void Open(const FrictionlessCraftRequest& request) = 0;
};
class IBlockageRemoveViewController {
public:
    virtual ~IBlockageRemoveViewController() = default;
    virtual void Configure(Uid blockage) = 0;
};
/// The player's own screens.
class IFastMenuViewController {
public:
    virtual ~IFastMenuViewController() = default;
    /// Both can close the window in front first.
    virtual void OpenInventory(bool isBackWindow) = 0;
    virtual void OpenCraft(bool isBackWindow) = 0;
};
