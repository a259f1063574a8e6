// Describes missing items and where to get them.
#pragma once

#include "engine/container/service.h"
#include "model/records/items.h"

class ContainerContext;
struct IBlueprintReceiptsBase;
struct IContainerService;
struct IItemInfoHelper;
struct ILocationSettingsBase;
class ILocationViewHolder;
struct IObjectLocalizer;
struct IObjectsSettingBase;
class TravelContext;

class MissingThings final {
public:
    /// "Missing: Plank × 3 (made by hand), Nail × 2 (found here)". Empty if the player has everything.
    std::string Describe(const std::vector<ItemVo>& items, int times = 1) const;
    /// "Old cars have some, and the workbench makes it from wood."
    std::string WaysToFuel() const;

private:
    /// Names the player's chests and inbox first, then a way to get the rest: "4 in your chest, found here".
    std::string WaysTo(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const;
    /// The easiest way to get the item. Empty if there is none.
    std::string WayTo(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const;
    /// Whether the item can be made now without using up any of `items`.
    bool CanBeMadeNow(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const;
    /// Always false during a trip.
    bool IsFoundHere(EObjectType type) const;

    ContainerContext& container_ = Need();
    IContainerService& containers_ = Need();
    IObjectLocalizer& texts_ = Need();
    IObjectsSettingBase& objects_ = Need();
    ILocationSettingsBase& locations_ = Need();
    ILocationViewHolder& location_ = Need();
    IItemInfoHelper& makers_ = Need();
    IBlueprintReceiptsBase& recipes_ = Need();
    TravelContext& travel_ = Need();
};
