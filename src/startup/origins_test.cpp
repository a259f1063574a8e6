// Lists where items come from, based on the locations, recipes, missions and the store.
#include "crafting/crafting_settings.h"
#include "enemies/enemy_settings.h"
#include "engine/engine.h"
#include "engine/scene/scene_builder.h"
#include "items/loot_settings.h"
#include "items/loot_views.h"
#include "items/object_settings.h"
#include "missions/actions/given_things.h"
#include "missions/mission_graph.h"
#include "missions/steps/quest_nodes.h"
#include "model/records/blueprint_receipts.h"
#include "model/records/mission_texts.h"
#include "model/records/object_type.h"
#include "model/records/weapon_module_settings.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "places/marked_places.h"
#include "places/object_spawn_settings.h"
#include "services/purchases/catalogue.h"
#include "train/map_graph.h"

#include <fstream>
#include <gmock/gmock.h>

namespace {

// Works out from the game's tables and scenes where a player can get each object, and compares the
// result with the documentation and with the item descriptions. SetUp fills `origins` before each
// test: LookAround records finds location by location, then come recipes, weapon modules, mission
// gifts and the store. Add creates an entry on first use and AddOnce keeps its lists free of
// duplicates, so several sources can name the same origin. LineOf turns an entry into a row of the
// page, and the tests only read what SetUp gathered.
struct ThingOrigins : testing::Test {
    struct Origin {
        std::vector<ELocationType> places;     // in the order of the journey
        std::map<ELocationType, float> missed; // the chance that a search of all open boxes and spots finds none
        std::vector<std::string> made, given;
    };
    Engine engine;
    // Owns the loaded tables, because Table returns plain references. It must stay above the
    // reference members below: members are initialised in the order of declaration, and their
    // initialisers already use `engine` and `tables`.
    std::vector<std::shared_ptr<void>> tables;
    std::map<EObjectType, Origin> origins;
    std::vector<ELocationType> stops; // all locations except the first one, to which no trip returns

    template <class I>
    const I& Table(std::string_view path = {}) {
        auto table = Tables::Load<I>(engine.resources, path);
        tables.push_back(table);
        return *table;
    }
    const IObjectsSettingBase& objects = Table<IObjectsSettingBase>();
    const ILocationSettingsBase& locations = Table<ILocationSettingsBase>();
    const IObjectsLocalizationBase& texts = Table<IObjectsLocalizationBase>();

    // The starting zone is searched first and the stops follow in the order of the map graph. This
    // order reaches `places` and thus the text of LineOf, so reordering the calls changes the rows
    // expected in the documentation.
    void SetUp() override {
        for (auto& node : Table<IMapGraph>().Nodes())
            if (auto* stop = dynamic_cast<const LocationNode*>(node.get())) stops.push_back(stop->locationType);
        auto& scenes = Table<ILocationSceneBase>();
        LookAround(ELocationType::StartingZone, *scenes.GetSceneName(ELocationType::StartingZone));
        for (ELocationType stop : stops) LookAround(stop, *scenes.GetSceneName(stop));
        for (auto& receipt : Table<IBlueprintReceiptsBase>().Receipts())
            AddOnce(Add(receipt.outcome.Type).made, std::string("by hand"));
        for (auto& receipt : Table<IStationReceiptsBase>().Receipts())
            AddOnce(Add(receipt.outcome.Type).made, TitleOf(NameOf(receipt.stationType)));
        // Weapon modules are listed by their own table and not by a station's recipe, so the
        // workbench is named here by hand.
        auto& modules = Table<IWeaponModuleBase>();
        for (auto& object : objects.AllObjects())
            if (modules.GetModuleType(object.type)) AddOnce(Add(object.type).made, TitleOf("WeaponsWorkbench"));

        // Rewards other than objects, such as coins, have no row of their own and are skipped.
        auto give = [&](const std::vector<RewardVo>& rewards, const std::string& from) {
            for (const RewardVo& reward : rewards)
                if (reward.rewardType == ERewardType::Object) AddOnce(Add(reward.objectType).given, from);
        };
        auto& titles = Table<IMissionLocalizationBase>();
        for (auto& mission : Table<IMissionGraphBase>().AllMissions()) {
            std::string title = "\"" + titles.GetMission(mission->missionId)->values.front().title + "\"";
            for (const QuestInfoNode* quest : MissionGraphExtensions::GetQuestInfos(*mission))
                give(quest->rewards, title);
            // A mission gives items in two ways: as rewards of its quests, handled above, and
            // through nodes of its graph that hand them over midway.
            for (auto& node : mission->Nodes().Nodes())
                if (auto* gift = dynamic_cast<const GiveItemsPostSa*>(node.get()))
                    for (const ItemVo& item : gift->items) AddOnce(Add(item.Type).given, title);
        }
        for (auto& product : Table<IInAppDatabase>("tables/GoogleInAppDatabase").GetProducts())
            give(product.rewards, "store");
    }

    /// Adds everything that can be found, picked up, harvested or looted in the location.
    void LookAround(ELocationType place, const std::string& scene) {
        // Records a find and multiplies the chance of missing it, taking the finds as independent.
        // Chances of 0.5 and 0.2 leave 0.5 × 0.8 = 0.4, so 60% of visits turn the item up. A
        // chance of 0 adds the place but leaves the product alone.
        auto find = [&](EObjectType type, float chance = 0) {
            if (type == EObjectType::None) return;
            AddOnce(Add(type).places, place);
            Add(type).missed.try_emplace(place, 1.f).first->second *= 1 - chance;
        };
        // Each draw picks one entry by weight. With weights 1 and 3 and two draws, the first entry
        // turns up with 1 − (3/4)² = 0.4375, multiplied by `share`. Without draws the power is 1
        // and the chance 0, so the entries count as possible finds but not as likely ones.
        auto search = [&](const auto& resources, int draws = 0, float share = 1) {
            float all = 0;
            for (auto& resource : resources) all += resource.Weight();
            for (auto& resource : resources)
                find(resource.objectType,
                     share * (1 - std::pow(1 - resource.Weight() / all, static_cast<float>(draws))));
        };
        // A row is used only if the container's type matches its table, since the same id is
        // looked up in three tables. Locked contents get no draws, because `missed` is about what
        // players find without unlocking anything.
        auto open = [&](EContainerID id, EDropContainerType type, float share) {
            if (auto* row = simple_.TryGetByID(id); row && type == EDropContainerType::Simple)
                search(row->resources, row->capacity, share);
            if (auto* row = locked_.TryGetByID(id); row && type == EDropContainerType::Locked) search(row->resources);
            if (auto* row = complex_.TryGetByID(id); row && type == EDropContainerType::Complex) {
                search(row->resources, row->capacity, share);
                search(row->lockedResources);
            }
        };
        std::string path = "scenes/" + scene;
        SceneBuilder builder(engine.scenes, engine.scenes.Active());
        for (SceneObject* root : builder.BuildScene(*engine.resources.Load(path), Resources::FileOf(path))) {
            // Furniture in a house is opened twice, with shares that add up to 1. If `main` is
            // 0.25, the house's container counts for a quarter and its own for three quarters.
            // Outside a house only its own counts.
            for (auto* container : root->GetAllInChildren<FurnitureDropContainerView>(true)) {
                auto* house = container->GetObject().GetInParent<HousePlace>();
                // the share of visits in which furniture contains the main type of its house instead of its own
                float main =
                    house ? houses_.GetSettingsNullable(house->mainContainerID)->chanceOfMainContainerID / 100 : 0;
                if (house) open(house->mainContainerID, house->mainContainerType, main);
                open(container->id, container->containerType, 1 - main);
            }
            for (auto* box : root->GetAllInChildren<DropContainerInQuestView>(true))
                for (const ItemVo& item : box->items) find(item.Type);
            // A loot spot yields one draw from the entries of its resource type.
            for (auto* spot : root->GetAllInChildren<LootPlace>(true))
                search(loot_.GetAllByType(spot->resourceType), 1);
            // Enemies' loot is added without draws: it becomes a place, but never makes an item
            // common there.
            auto kill = [&](const auto& places) {
                for (auto* enemy : places)
                    if (auto* pockets = pockets_.Get(enemy->EnemyType)) search(pockets->resources);
            };
            kill(root->GetAllInChildren<EnemySpawnPointPlace>(true));
            kill(root->GetAllInChildren<ComerPlace>(true));
            for (auto* spot : root->GetAllInChildren<LocationResourcePlace>(true))
                for (const ItemVo& item : locations.GetResourceSettings(place, spot->ObjectType).outcomeItems)
                    find(item.Type);
        }
        // These finds do not depend on the scene, so they are added to each location that is
        // searched.
        for (const LootChanceVo& loot : land_.GetLootChances()) find(loot.type);
    }

    std::string TitleOf(EObjectType type) const {
        // Objects without a text fall back to the name of their enum value.
        auto text = std::ranges::find(texts.GetValues(), type, &ObjectLocalization::id);
        return text == texts.GetValues().end() ? std::string(NameOf(type)) : text->values.front().title;
    }
    /// A station's title is that of its object.
    std::string TitleOf(std::string_view station) const { return TitleOf(*ParseEnum<EObjectType>(station)); }

    /// `| Nail | everywhere | Workbench | "A new home" |`
    std::string LineOf(EObjectType type) {
        const Origin& origin = Add(type);
        auto titlesOf = [&](const std::vector<ELocationType>& places) {
            std::vector<std::string> titles;
            for (ELocationType place : places) titles.push_back(locations.GetTitle(place));
            return Join(titles, ", ");
        };
        // The shorter wording wins. Of five stops, an item found at three gives "everywhere
        // except" and two titles; one found at two leaves three others, so its own places are
        // listed. The starting zone is not among the stops, so an item lacking only there is still
        // "everywhere".
        std::vector<ELocationType> others = stops;
        std::erase_if(others, [&](ELocationType stop) { return std::ranges::count(origin.places, stop) > 0; });
        std::string found = others.size() > 2 ? titlesOf(origin.places)
                            : others.empty()  ? "everywhere"
                                              : "everywhere except " + titlesOf(others);
        return Format("| {0} | {1} | {2} | {3} |", TitleOf(type), found, Join(origin.made, ", "),
                      Join(origin.given, ", "));
    }

    Origin& Add(EObjectType type) { return origins[type]; }
    template <class T>
    static void AddOnce(std::vector<T>& list, const T& one) {
        if (std::ranges::find(list, one) == list.end()) list.push_back(one);
    }

private:
    const ISimpleDropContainersBase& simple_ = Table<ISimpleDropContainersBase>();
    const ILockedDropContainersBase& locked_ = Table<ILockedDropContainersBase>();
    const IComplexDropContainersBase& complex_ = Table<IComplexDropContainersBase>();
    const IHouseSettingsBase& houses_ = Table<IHouseSettingsBase>();
    const ILootBase& loot_ = Table<ILootBase>();
    const IAiContainersBase& pockets_ = Table<IAiContainersBase>();
    const IObjectSpawnSettingsBase& land_ = Table<IObjectSpawnSettingsBase>();
};

} // namespace

// Compares in both directions: each object needs its exact row, and the number of rows must match,
// so that rows of removed items are noticed. Since `page` is a set, two objects with identical
// rows would also upset the count.
TEST_F(ThingOrigins, AreListedInTheDocumentation) {
    std::set<std::string> page;
    std::ifstream file(Resources::ShippedData().parent_path() / "docs/items.md");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with("|")) page.insert(line);

    using enum EObjectType;
    std::set<EObjectType> notCarried{Tree, StoneBoulder, Note, DropContainer, Coin, DropContainerKey};
    size_t lines = 2; // the table's head
    for (auto& object : objects.AllObjects()) {
        if (notCarried.contains(object.type)) continue;
        const Origin& origin = Add(object.type);
        // Gifts alone do not count as a source, because a mission or purchase cannot be repeated
        // at will.
        EXPECT_FALSE(origin.places.empty() && origin.made.empty()) << "the player cannot get " << NameOf(object.type);
        EXPECT_TRUE(page.contains(LineOf(object.type))) << "this line is missing in docs/items.md:\n"
                                                        << LineOf(object.type);
        lines++;
    }
    EXPECT_EQ(page.size(), lines) << "docs/items.md has lines for items that do not exist";
}

/// A description may leave out a location where players who search everything find the item on fewer than one visit in
/// three.
TEST_F(ThingOrigins, AnItemDescriptionNamesItsLocations) {
    // Two loot spots with a chance of 0.2 each leave 0.64 missed, so 0.36 of visits succeed and
    // the description must name the place. A single such spot stays below a third and may be left
    // out.
    constexpr float Rare = 1 / 3.f;
    for (auto& object : objects.AllObjects()) {
        const Origin& origin = Add(object.type);
        // The opposite direction is strict: a place that the description names must be a real
        // source, however rare.
        for (ELocationType place : object.locations)
            EXPECT_THAT(origin.places, testing::Contains(place)) << NameOf(object.type);
        for (auto& [place, missed] : origin.missed) {
            bool isCommon = place != ELocationType::StartingZone && 1 - missed >= Rare;
            EXPECT_TRUE(!isCommon || object.locations.empty() || std::ranges::count(object.locations, place))
                << NameOf(object.type) << " is not said to be at " << NameOf(place);
        }
    }
}
