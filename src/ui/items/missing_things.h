// What the player would still have to find for something, in words.
#pragma once

#include "engine/container/service.h"
#include "model/records/items.h"

class ContainerContext;
class IBlueprintReceiptsBase;
class IContainerService;
class IItemInfoHelper;
class ILocationSettingsBase;
class ILocationViewHolder;
class IObjectLocalizer;
class IObjectsSettingBase;
class TravelContext;

class MissingThings final {
public:
    /// "Missing: Plank × 3 (made by hand), Nail × 2 (found here)". Empty if he has all.
    std::string Tell(const std::vector<ItemVo>& items, int times = 1) const;
    /// "Old cars have some, and the workbench makes it from wood."
    std::string WaysToFuel() const;

private:
    /// Where he has some himself, as in "4 in your chest, found here", and how to come by the others.
    std::string WaysTo(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const;
    /// The shortest one, empty if there is none.
    std::string WayTo(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const;
    /// Of what he carries beside those items.
    bool CanBeMadeNow(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const;
    /// Whoever rides on the train finds nothing.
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
