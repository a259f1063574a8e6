/*
 * Holds the tables that describe containers: the inventory, backpacks, chests, drop containers and
 * houses. The rows are filled through the fields that each table declares, and other code reads
 * them through the interfaces registered at the end. Lookups differ in how they treat a missing
 * row: backpacks and chests throw, drop containers return null, and houses log and return null.
 * The `Check` methods compare rows with each other and with other tables, so that impossible
 * settings are reported as data errors.
 */
#include "items/container_settings.h"
#include "items/loot_settings.h"
#include "items/object_settings.h"
#include "model/records/object_type.h"
#include "model/tables/patches.h"

namespace {

struct InventorySettingsBase final
    : Patchable<InventorySettingsBase, IInventorySettingsBase, RemoteConfigParameter::InventorySettings> {
    // The `::` is needed because the method `ContainerSettings` hides the type of the same name
    // inside this struct. Reading the settings before they are set throws.
    std::optional<::ContainerSettings> containerSettings;

    const ::ContainerSettings& ContainerSettings() const override { return containerSettings.value(); }
    void Patch(const InventorySettingsBase& patch) { PatchRecord(containerSettings, patch.containerSettings); }

    FIELDS(InventorySettingsBase, containerSettings)
};

struct BackpackBase final : IBackpackBase {
    std::vector<BackpackVo> backpacks;

    const BackpackVo& Get(EObjectType type) const override {
        return OrThrow(FindRow(backpacks, &BackpackVo::objectType, type), "No settings for backpack {0}", type);
    }

    void Check(TableCheck& check) const {
        // Compares in both directions: a backpack without a row is reported, and so is a row for
        // an object that is worn as something else or not at all.
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects())
            check.Expect((object.equipmentType == EEquipmentType::Backpack) ==
                             !!FindRow(backpacks, &BackpackVo::objectType, object.type),
                         "{0} needs a row here if it is worn as a backpack, and only then", object.type);
    }

    FIELDS(BackpackBase, backpacks)
};

struct ChestVo {
    EObjectType type{};
    ContainerSettings settings;
    FIELDS(ChestVo, (type, Key()), settings)
};

struct ChestsBase final : IChestsBase {
    std::vector<ChestVo> chests;

    const ContainerSettings& GetSettingsByType(EObjectType objectType) const override {
        return OrThrow(FindRow(chests, &ChestVo::type, objectType), "[{0}] No settings for chest {1}", "ChestsBase",
                       objectType)
            .settings;
    }

    FIELDS(ChestsBase, chests)
};

// `T` needs the members `containerId`, `resources` and `capacity`. The derived tables add only
// their row type and their fields.
template <class T, class I>
class ADropContainersBase : public I {
protected:
    std::vector<T> containers;

    static void CheckDraw(TableCheck& check, EContainerID id, const std::vector<ResourceInDropContainer>& resources,
                          int draws) {
        // A single chance of 0 is allowed, but the sum must be above 0, or a draw would have
        // nothing to choose from.
        float weight = 0;
        for (const ResourceInDropContainer& resource : resources) {
            weight += resource.chanceToFind;
            check.Expect(resource.chanceToFind >= 0 && resource.minCount <= resource.maxCount,
                         "{0}: the chance or the counts of {1} are impossible", id, resource.objectType);
        }
        check.Expect(weight > 0 && draws > 0, "{0} has a part that can never hold anything", id);
    }

public:
    const std::vector<T>& DropContainers() const override { return containers; }
    const T* TryGetByID(EContainerID id) const override { return FindRow(containers, &T::containerId, id); }

    void Check(TableCheck& check) const {
        for (const T& row : containers) {
            CheckDraw(check, row.containerId, row.resources, row.capacity);
            // Rows without a locked part have no such member. The test is made at compile time, so
            // the call is not even compiled for them.
            if constexpr (requires { row.lockedResources; })
                CheckDraw(check, row.containerId, row.lockedResources, row.lockedCapacity);
        }
    }
};
struct SimpleDropContainersBase final : ADropContainersBase<SimpleDropContainerVo, ISimpleDropContainersBase> {
    FIELDS(SimpleDropContainersBase, containers)
};
struct LockedDropContainersBase final : ADropContainersBase<LockedDropContainerVo, ILockedDropContainersBase> {
    FIELDS(LockedDropContainersBase, containers)
};
struct ComplexDropContainersBase final : ADropContainersBase<ComplexDropContainerVo, IComplexDropContainersBase> {
    FIELDS(ComplexDropContainersBase, containers)
};

struct GlobalContainerSettingsBase final : IGlobalContainerSettingsBase {
    int containerCapacity = 0, lockedContainerCapacity = 0;

    int ContainerCapacity() const override { return containerCapacity; }
    // The two names differ: the inner container is the locked part, whose slots `Check` compares
    // with the locked resources.
    int InnerContainerCapacity() const override { return lockedContainerCapacity; }

    /// What does not fit is lost, and the player may have paid for it.
    void Check(TableCheck& check) const {
        auto& objects = check.Table<IObjectsSettingBase>();
        auto fits = [&](EContainerID id, int draws, const std::vector<ResourceInDropContainer>& resources, int slots) {
            for (const ResourceInDropContainer& resource : resources) {
                // `None` fills no slot, and it must be skipped before its object is looked up.
                if (resource.objectType == EObjectType::None) continue;
                // At least 1, because the next step divides by it.
                int stack = std::max(objects.GetObject(resource.objectType).maxItemCountInSlot, 1);
                // Assumes the worst: each draw gives the same resource at its largest count and
                // starts new stacks. With 3 draws of up to 25 items in stacks of 10, that is 3 × 3
                // = 9 slots. If this holds for each resource alone, mixed draws fit too, as no
                // draw needs more slots than the largest one.
                check.Expect(draws * ((resource.maxCount + stack - 1) / stack) <= slots,
                             "{0} can draw more of {1} than there are slots", id, resource.objectType);
            }
        };
        auto eachFits = [&](auto& table) {
            for (const ADropContainerVo& row : table.DropContainers())
                fits(row.containerId, row.capacity, row.resources, containerCapacity);
        };
        eachFits(check.Table<ISimpleDropContainersBase>());
        eachFits(check.Table<ILockedDropContainersBase>());
        eachFits(check.Table<IComplexDropContainersBase>());
        // Only these rows have a second part. It is drawn separately and has its own number of
        // slots, so it is checked apart from the first.
        for (const ComplexDropContainerVo& row : check.Table<IComplexDropContainersBase>().DropContainers())
            fits(row.containerId, row.lockedCapacity, row.lockedResources, lockedContainerCapacity);
    }

    FIELDS(GlobalContainerSettingsBase, containerCapacity, lockedContainerCapacity)
};

struct HouseSettingsBase final : IHouseSettingsBase {
    std::vector<HouseContainerSettings> allSettings;

    const std::vector<HouseContainerSettings>& AllSettings() const override { return allSettings; }

    // Callers must expect null, which is also logged.
    const HouseContainerSettings* GetSettingsNullable(EContainerID containerID) const override {
        return OrLog(FindRow(allSettings, &HouseContainerSettings::mainContainerID, containerID),
                     "[{0}] no house container settings for containerID {1}", "HouseSettingsBase", containerID);
    }

    void Check(TableCheck& check) const {
        check.Expect(!allSettings.empty(), "there is no row for houses without a row of their own");
        // Equal counts are allowed and fix the number of containers; 0 and 0 means none.
        for (const HouseContainerSettings& row : allSettings)
            check.Expect(0 <= row.minContainersCount && row.minContainersCount <= row.maxContainersCount,
                         "{0}: the smallest count is negative or above the largest", row.mainContainerID);
    }

    FIELDS(HouseSettingsBase, allSettings)
};

} // namespace

// The tables are in an unnamed namespace, so other files can reach them only through the interface
// named here.
REGISTER_TABLE(IInventorySettingsBase, InventorySettingsBase)
REGISTER_TABLE(IBackpackBase, BackpackBase)
REGISTER_TABLE(IChestsBase, ChestsBase)
REGISTER_TABLE(ISimpleDropContainersBase, SimpleDropContainersBase)
REGISTER_TABLE(ILockedDropContainersBase, LockedDropContainersBase)
REGISTER_TABLE(IComplexDropContainersBase, ComplexDropContainersBase)
REGISTER_TABLE(IGlobalContainerSettingsBase, GlobalContainerSettingsBase)
REGISTER_TABLE(IHouseSettingsBase, HouseSettingsBase)
