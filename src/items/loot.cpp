/*
 * Builds loot containers for a match and chooses what they hold. A container is made of a game
 * entity for the world and a container entity under the same uid for the inventory. The factory
 * creates both, asks the loot service for a list of items and turns each item into an add-item
 * action. Mission boxes take the same path with a row built from their view, or from what was
 * remembered for the location. Separately, the place calculator deals out the furniture of a house
 * as filled or empty, without creating entities.
 */
#include "items/loot.h"

#include "engine/container/named_services.h"
#include "engine/data/collections.h"
#include "engine/log/log.h"
#include "engine/math/weights.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "items/loot_views.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

// --- contents ---

void DropContainerService::Add(DropContainerContent& content, Uid dropContainerUid,
                               const ResourceInDropContainer& resource) {
    // The code relies on Range excluding its upper bound: counts 2 to 4 call Range(2, 5), and
    // equal counts of 3 call Range(3, 4) and must give 3. The number is drawn before the type is
    // checked, so an empty slot uses up a random number too.
    int count = random_.Range(resource.minCount, resource.maxCount + 1);
    if (resource.objectType != EObjectType::None)
        content.Items.push_back({.ObjectType = resource.objectType, .Count = count, .ContainerUid = dropContainerUid});
}

// Each draw is independent and the chosen resource stays in the pool, so one type can come up
// several times. Such repeats stay separate entries and are not added together.
DropContainerContent DropContainerService::Draw(Uid dropContainerUid, int draws,
                                                const std::vector<ResourceInDropContainer>& resources) {
    DropContainerContent content;
    // There is nothing to choose from in an empty list, so the container then stays empty whatever
    // its capacity. Zero or negative draws give nothing either.
    if (!resources.empty())
        while (draws-- > 0) Add(content, dropContainerUid, WeightUtils::GetByWeight(resources, random_));
    return content;
}

DropContainerContent DropContainerService::GenerateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) {
    return Draw(dropContainerUid, containerVo.capacity, containerVo.resources);
}

// Reads the locked half of the row. The open half goes through GenerateItems with the main
// container's uid, so the two halves never share draws.
DropContainerContent DropContainerService::GenerateItemsForInner(Uid dropContainerUid,
                                                                 const ComplexDropContainerVo& containerVo) {
    return Draw(dropContainerUid, containerVo.lockedCapacity, containerVo.lockedResources);
}

// Neither capacity nor chanceToFind matters here. The count of each resource is still random
// unless its minimum and maximum are equal, which is how CreateInQuest gets exact amounts.
DropContainerContent DropContainerService::CreateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) {
    DropContainerContent content;
    for (const ResourceInDropContainer& resource : containerVo.resources) Add(content, dropContainerUid, resource);
    return content;
}

// --- creation ---

namespace {

// Other code tests whether the component is present to learn if a search is needed, so zero
// seconds must leave it off rather than store a zero.
void AddInspectionTime(GameEntity& entity, float seconds) {
    if (seconds > 0) entity.AddInspectionTime(seconds);
}

/// If there is no row, the container stays empty and opens at once.
template <class Row>
const Row* FindRow(const IDropContainersBase<Row>& rows, EContainerID id, std::string_view kind,
                   std::string_view kindType, const InteractableView& view) {
    const Row* row = rows.TryGetByID(id);
    if (!row)
        Log::Error("Null {0} container, {1} type, containerID: {2}, view: {3}", kind, kindType, id,
                   view.GetObject().Name());
    return row;
}

} // namespace

GameEntity& DropContainerFactory::CreateFromView(EDropContainerType containerType, EContainerID containerID,
                                                 InteractableView& view) {
    return Create(containerType, containerID, view, true);
}

GameEntity& DropContainerFactory::CreateEmptyFromView(EDropContainerType containerType, EContainerID containerID,
                                                      InteractableView& view) {
    return Create(containerType, containerID, view, false);
}

// The three tables have different row types, so each branch does its own extra work and then keeps
// the row as the common base. With no row, or a type other than these three, `found` stays null:
// no search time and no items are added, but the entity is still linked to its view and returned.
GameEntity& DropContainerFactory::Create(EDropContainerType containerType, EContainerID containerID,
                                         InteractableView& view, bool fill) {
    GameEntity& entity = GameExtensions::CreateDropContainerForLink(game_, containerType);
    Uid uid = entity.uid();
    CreateMain(entity, containerID);

    const ADropContainerVo* found = nullptr;
    if (containerType == EDropContainerType::Simple) {
        found = FindRow(simple_, containerID, "simple", "Simple", view);
    } else if (containerType == EDropContainerType::Locked) {
        // The typed row is needed for the prices, which the base row lacks. Without a row the
        // container is not locked, so nobody is asked to pay for an empty one.
        auto* row = FindRow(locked_, containerID, "locked", "Locked", view);
        if (row) {
            entity.AddKeys(row->unlockKeysAmount);
            entity.AddCoins(row->unlockCoinsPrice);
            entity.isLocked(true);
        }
        found = row;
    } else if (containerType == EDropContainerType::Complex) {
        auto* row = FindRow(complex_, containerID, "complex", "Complex", view);
        // In a complex container the lock and the price belong to the inner container. The main
        // entity stays unlocked and can be opened without paying.
        if (row) CreateInner(uid, *row, fill);
        found = row;
    }
    if (found) AddInspectionTime(entity, found->inspectionTimeS);
    // For a complex row this fills just the open part, as CreateInner has already dealt with the
    // locked one.
    if (found && fill) Fill(uid, loot_.GenerateItems(uid, *found));
    LinkSceneView(view, entity, game_, linkedEntities_);
    return entity;
}

GameEntity& DropContainerFactory::CreateSimple(const Vector3& position, const Quaternion& rotation,
                                               const SimpleDropContainerVo& containerVo) {
    return CreateSimple(GameExtensions::CreateDropContainer(game_, position, rotation, EDropContainerType::Simple),
                        containerVo, false);
}

GameEntity& DropContainerFactory::CreateSimpleWithAllResources(const Vector3& position, const Quaternion& rotation,
                                                               const SimpleDropContainerVo& containerVo) {
    return CreateSimple(GameExtensions::CreateDropContainer(game_, position, rotation, EDropContainerType::Simple),
                        containerVo, true);
}

GameEntity& DropContainerFactory::CreateSimpleFromView(InteractableView& view,
                                                       const SimpleDropContainerVo& containerVo) {
    GameEntity& entity = GameExtensions::CreateDropContainerForLink(game_, EDropContainerType::Simple);
    AddInspectionTime(entity, containerVo.inspectionTimeS);
    CreateSimple(entity, containerVo, false);
    LinkSceneView(view, entity, game_, linkedEntities_);
    return entity;
}

GameEntity& DropContainerFactory::CreateSimpleFromViewWithAllResources(InteractableView& view,
                                                                       const SimpleDropContainerVo& containerVo) {
    GameEntity& entity = GameExtensions::CreateDropContainerForLink(game_, EDropContainerType::Simple);
    AddInspectionTime(entity, containerVo.inspectionTimeS);
    CreateSimple(entity, containerVo, true);
    LinkSceneView(view, entity, game_, linkedEntities_);
    return entity;
}

// The shared end of the four public CreateSimple variants. It sets no search time: the variants
// that start from a view add it themselves, while those that start from a position leave it out.
GameEntity& DropContainerFactory::CreateSimple(GameEntity& entity, const SimpleDropContainerVo& containerVo,
                                               bool withAllResources) {
    Uid uid = entity.uid();
    CreateMain(entity, containerVo.containerId);
    Fill(uid, withAllResources ? loot_.CreateItems(uid, containerVo) : loot_.GenerateItems(uid, containerVo));
    return entity;
}

// The inventory gets its size from the global settings, not from the row. The row's capacity is
// the number of draws, so a row with 3 draws in a container of 10 slots yields at most 3 entries.
ContainerEntity& DropContainerFactory::CreateMain(const GameEntity& entity, EContainerID containerID) {
    ContainerEntity& container = ContainerExtensions::CreateDropContainer(container_, entity.uid());
    int capacity = settings_.ContainerCapacity();
    container.AddObjectType(EObjectType::DropContainer);
    container.AddContainerID(containerID);
    container.AddCapacity(capacity);
    container.AddContainerSettings({.startCapacity = capacity});
    return container;
}

// The inner container has a uid of its own and is tied to the main one through mainUid. Its price
// is set even when it is zero, because UnlockInnerContainerSystem ignores a container without
// coins.
void DropContainerFactory::CreateInner(Uid mainUid, const ComplexDropContainerVo& containerVo, bool fill) {
    ContainerEntity& inner =
        ContainerExtensions::CreateInnerContainer(container_, mainUid, settings_.InnerContainerCapacity());
    inner.AddContainerID(containerVo.containerId);
    inner.AddCoins(containerVo.unlockCoinsPrice);
    inner.isLocked(true);
    if (fill) Fill(inner.uid(), loot_.GenerateItemsForInner(inner.uid(), containerVo));
}

// The target is the uid argument; the ContainerUid inside each item is not read. Empty content
// creates no actions.
void DropContainerFactory::Fill(Uid uid, const DropContainerContent& content) {
    for (const ItemData& item : content.Items)
        ContainerActionExtensions::CreateAddItemInContainer(containerAction_,
                                                            {.ObjectType = item.ObjectType,
                                                             .Count = item.Count,
                                                             .ContainerUid = uid,
                                                             .Source = ItemToContainerSource::GenerateContent});
}

using BoxContents = std::map<std::string, std::vector<ItemVo>>;

// Returns a copy, so callers may change it without touching the location. It is empty when there
// is no location entity or nothing has been remembered.
static BoxContents RememberedBoxes(const GameContext& game) {
    BoxContents boxes;
    const GameEntity* place = game.locationEntity();
    if (place && place->hasLeftInBoxes())
        for (auto& [box, items] : place->leftInBoxes()) boxes[box] = items;
    return boxes;
}

std::vector<BoxContent> LeftInBoxes(GameContext& game, const ContainerItemContext& items) {
    using M = GameMatcher;
    BoxContents boxes = RememberedBoxes(game); // includes boxes that are hidden now
    // Boxes that have not been inspected on this visit are not in the group, so their remembered
    // entry, if there is one, stays as it was.
    for (const GameEntity* box :
         game.GetGroup(M::AllOf(M::DropContainer(), M::Inspected(), M::Link()).NoneOf(M::Destroyed()))) {
        auto* view = ViewOf<const DropContainerInQuestView>(box);
        if (!view) continue;
        // Starting again from an empty list drops items that were taken since the last visit. A
        // box that was emptied keeps its entry with an empty list, which differs from having no
        // entry. Boxes are told apart by object name alone, so names must be unique within a
        // location.
        auto& left = boxes[view->GetObject().Name()] = {};
        for (const ContainerItemEntity* item : items.GetEntitiesWithInContainer(box->uid()))
            if (item->count() > 0) left.push_back({item->objectType(), item->count()});
    }
    std::vector<BoxContent> contents;
    for (auto& [box, left] : boxes) contents.push_back({box, left});
    return contents;
}

GameEntity& CreateInQuest(DropContainerInQuestView& view, IDropContainerFactory& factory, GameContext& game) {
    bool isKnown = IsKnownHere(game, view);
    SimpleDropContainerVo content;
    content.inspectionTimeS = static_cast<float>(view.inspectionTimeS);
    content.capacity = static_cast<int>(view.items.size());
    // The list is copied out before the temporary map is destroyed. A known box without an entry
    // comes out empty, because the map's index operator inserts an empty list.
    std::vector<ItemVo> items = isKnown ? RememberedBoxes(game)[view.GetObject().Name()] : view.items;
    // The weight of 1 has no effect on this path, and equal minimum and maximum give the exact
    // count: an item with count 5 becomes {type, 1, 5, 5}.
    for (const ItemVo& item : items) content.resources.push_back({item.Type, 1, item.Count, item.Count});
    GameEntity& box = factory.CreateSimpleFromViewWithAllResources(view, content);
    box.isNonSerializable(true);
    // A box that is already known is not shut again, even if its view has a text for being shut.
    box.isLocked(!isKnown && !view.shut.empty());
    return box;
}

// --- places ---

HouseContainerPlaces
HouseContainerPlacesCalculator::Calculate(const std::vector<Ref<FurnitureDropContainerView>>& containerViews,
                                          EContainerID mainContainerId, EDropContainerType mainContainerType) {
    const HouseContainerSettings* settings = houses_.GetSettingsNullable(mainContainerId);
    // A house without settings of its own uses the first row of the table. If the table is empty
    // too, `filled` is 0 and every view ends up among the empty ones.
    if (!settings && !houses_.AllSettings().empty()) settings = &houses_.AllSettings().front();
    int filled = settings ? random_.Range(settings->minContainersCount, settings->maxContainersCount + 1) : 0;

    std::vector<Ref<FurnitureDropContainerView>> views = containerViews;
    std::erase_if(views, [](auto& view) { return !view; });
    // Taking the first views of a shuffled list picks a random set without repeats. With 5 views
    // and `filled` at 2, the first 2 are filled and the other 3 are empty; if `filled` exceeds the
    // number of views, none is left for the empty list.
    Shuffle(views, random_);
    HouseContainerPlaces places;
    for (auto& view : views) {
        if (filled-- > 0) {
            // `settings` cannot be null here, since `filled` is above zero only when settings were
            // found.
            bool isMain = random_.Range(0.f, 100.f) < settings->chanceOfMainContainerID;
            ContainerViewWithId place{view, isMain ? mainContainerId : view->id,
                                      isMain ? mainContainerType : view->containerType};
            // A view that was picked but ends up with no ID goes into neither list, and still uses
            // up one of the filled places.
            if (place.ContainerID != EContainerID::None) places.FilledContainers.push_back(place);
        } else {
            places.EmptyContainers.push_back({view, EContainerID::None, EDropContainerType::Simple});
        }
    }
    return places;
}

REGISTER_MATCH_SERVICE(DropContainerFactory)
REGISTER_SERVICE(DropContainerService)
REGISTER_MATCH_SERVICE(HouseContainerPlacesCalculator)
