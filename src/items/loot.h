// Loot containers in locations, and what is found in them.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "engine/scene/ref.h"
#include "items/loot_settings.h"
#include "model/records/items.h"
#include "model/uid.h"

// Declarations are enough, because this header uses these types only by reference or as the
// argument of Ref. Code that reaches into them has to include their own headers.
class ContainerActionContext;
class ContainerContext;
class ContainerEntity;
class ContainerItemContext;
class DropContainerInQuestView;
class FurnitureDropContainerView;
class GameContext;
class GameEntity;
struct ILinkedEntityRepository;
class InteractableView;
struct IRandomProvider;

// Describes one stack of items. DropContainerService sets just the type, the count and the
// container; the other fields keep their defaults. The leading :: is needed because the member Uid
// hides the type of that name inside the struct.
struct ItemData {
    ::Uid Uid;
    EObjectType ObjectType{};
    int Count = 0;
    ::Uid ContainerUid;
    int Capacity = 0, Index = 0;
    ::Uid OwnerUid;
};
// The list can be shorter than the number of draws, as empty choices are left out, and it can name
// the same type more than once.
struct DropContainerContent {
    std::vector<ItemData> Items;
};

/// Chooses what a container holds.
struct IDropContainerService : Interface {
    /// Makes one random choice for each unit of the row's capacity. Some choices give nothing.
    virtual DropContainerContent GenerateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) = 0;
    /// Returns everything that the row names, once.
    virtual DropContainerContent CreateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) = 0;
    // Works like GenerateItems, but on the locked resources and locked capacity. The uid to pass
    // is the inner container's, not the main one's.
    virtual DropContainerContent GenerateItemsForInner(Uid dropContainerUid,
                                                       const ComplexDropContainerVo& containerVo) = 0;
};

// Keeps no state between calls apart from the random provider, so the same row can be used for
// many containers.
class DropContainerService final : public Implements<IDropContainerService> {
public:
    DropContainerContent GenerateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) override;
    DropContainerContent CreateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) override;
    DropContainerContent GenerateItemsForInner(Uid dropContainerUid,
                                               const ComplexDropContainerVo& containerVo) override;

private:
    // Shared by both Generate methods, which differ only in the capacity and the list they hand
    // over.
    DropContainerContent Draw(Uid dropContainerUid, int draws, const std::vector<ResourceInDropContainer>& resources);
    // Appends at most one entry, and none when the resource's type is None.
    void Add(DropContainerContent& content, Uid dropContainerUid, const ResourceInDropContainer& resource);

    IRandomProvider& random_ = Need();
};

struct IDropContainerFactory : Interface {
    /// Fills the container as the tables say for that type and ID.
    virtual GameEntity& CreateFromView(EDropContainerType containerType, EContainerID containerID,
                                       InteractableView& view) = 0;
    // Leaves out just the items. The ID, search time, lock, prices and inner container are set as
    // in CreateFromView, so the result behaves like a normal container that happens to hold
    // nothing.
    virtual GameEntity& CreateEmptyFromView(EDropContainerType containerType, EContainerID containerID,
                                            InteractableView& view) = 0;
    // These two create a new view.
    virtual GameEntity& CreateSimple(const Vector3& position, const Quaternion& rotation,
                                     const SimpleDropContainerVo& containerVo) = 0;
    // Differs from CreateSimple in that every resource of the row is added once, where
    // CreateSimple draws at random by weight.
    virtual GameEntity& CreateSimpleWithAllResources(const Vector3& position, const Quaternion& rotation,
                                                     const SimpleDropContainerVo& containerVo) = 0;
    // Uses the row it is given and looks nothing up in the tables, so the row need not exist
    // there. The same holds for the variant below.
    virtual GameEntity& CreateSimpleFromView(InteractableView& view, const SimpleDropContainerVo& containerVo) = 0;
    virtual GameEntity& CreateSimpleFromViewWithAllResources(InteractableView& view,
                                                             const SimpleDropContainerVo& containerVo) = 0;
};

/// Creates a mission's box with the contents that its view names. If the player opened it on an earlier visit, it
/// contains what was left.
GameEntity& CreateInQuest(DropContainerInQuestView& view, IDropContainerFactory& factory, GameContext& game);
/// Returns the present contents of the mission boxes in this location that the player has opened.
std::vector<BoxContent> LeftInBoxes(GameContext& game, const ContainerItemContext& items);

// Has two routes: Create looks a row up by type and ID, and the CreateSimple family takes a row
// from the caller. Both go through CreateMain before any items are added.
class DropContainerFactory final : public Implements<IDropContainerFactory> {
public:
    GameEntity& CreateFromView(EDropContainerType containerType, EContainerID containerID,
                               InteractableView& view) override;
    GameEntity& CreateEmptyFromView(EDropContainerType containerType, EContainerID containerID,
                                    InteractableView& view) override;
    GameEntity& CreateSimple(const Vector3& position, const Quaternion& rotation,
                             const SimpleDropContainerVo& containerVo) override;
    GameEntity& CreateSimpleWithAllResources(const Vector3& position, const Quaternion& rotation,
                                             const SimpleDropContainerVo& containerVo) override;
    GameEntity& CreateSimpleFromView(InteractableView& view, const SimpleDropContainerVo& containerVo) override;
    GameEntity& CreateSimpleFromViewWithAllResources(InteractableView& view,
                                                     const SimpleDropContainerVo& containerVo) override;

private:
    GameEntity& Create(EDropContainerType containerType, EContainerID containerID, InteractableView& view, bool fill);
    // A private overload that completes an entity made by the caller and returns that same entity.
    GameEntity& CreateSimple(GameEntity& entity, const SimpleDropContainerVo& containerVo, bool withAllResources);
    ContainerEntity& CreateMain(const GameEntity& entity, EContainerID containerID);
    // Must be given the main container's uid, since the inner container is later found through its
    // owner.
    void CreateInner(Uid mainUid, const ComplexDropContainerVo& containerVo, bool fill);
    void Fill(Uid uid, const DropContainerContent& content);

    GameContext& game_ = Need();
    // Holds the inventory side. Main containers share their uid with the entity in `game_`; inner
    // containers are created only here.
    ContainerContext& container_ = Need();
    // Items are requested through actions in this context, not written into the container
    // directly.
    ContainerActionContext& containerAction_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
    // Each container type has its own table, so the same ID can stand for different rows depending
    // on the type.
    ISimpleDropContainersBase& simple_ = Need();
    ILockedDropContainersBase& locked_ = Need();
    IComplexDropContainersBase& complex_ = Need();
    IDropContainerService& loot_ = Need();
    // Gives the slot counts of the main and inner containers, which do not depend on the row.
    IGlobalContainerSettingsBase& settings_ = Need();
};

// A piece of furniture together with the ID and type its container should be created with. The ID
// and type can differ from the view's own when the main loot was chosen.
struct ContainerViewWithId {
    Ref<FurnitureDropContainerView> View;
    EContainerID ContainerID = EContainerID::None;
    EDropContainerType ContainerType{};
};
// A view is placed in one list at most, and both lists follow the shuffled order rather than the
// order of the input.
struct HouseContainerPlaces {
    std::vector<ContainerViewWithId> FilledContainers, EmptyContainers;
};

/// Decides which pieces of furniture in a house contain something.
struct IHouseContainerPlacesCalculator : Interface {
    // Null views in the input are skipped and the caller's list is not changed. Results are
    // random, so each call can divide the same views differently.
    virtual HouseContainerPlaces Calculate(const std::vector<Ref<FurnitureDropContainerView>>& containerViews,
                                           EContainerID mainContainerId, EDropContainerType mainContainerType) = 0;
};

class HouseContainerPlacesCalculator final : public Implements<IHouseContainerPlacesCalculator> {
public:
    HouseContainerPlaces Calculate(const std::vector<Ref<FurnitureDropContainerView>>& containerViews,
                                   EContainerID mainContainerId, EDropContainerType mainContainerType) override;

private:
    IHouseSettingsBase& houses_ = Need();
    IRandomProvider& random_ = Need();
};
