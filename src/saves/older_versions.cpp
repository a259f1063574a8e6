/*
 * Brings loaded states from an older game to the form the current code expects. Each condition
 * compares with the version the save came from, so a 0.9 general state takes all the steps in
 * turn, while one from 1.8 takes just the quest step. A general state from before 1.0 also hands
 * its world objects over to a separate file. A location state has a single step, which gives its
 * objects an owner.
 */
#include "saves/older_versions.h"

#include "engine/files/file_handling.h"
#include "model/encoding/bytes.h"
#include "model/records/mission_id.h"
#include "model/systems/uid_generator.h"

/// Moves the objects of the world, which the first versions saved with the player, to their own file. No location reads
/// that file.
static void MoveWorldOut(GeneralState& state, const Version& from, IFiles& files, IPlayerPrefsManager& prefs) {
    std::set<std::optional<Uid>> containers{state.Inventory.Uid, state.Equipment.Uid, state.Inbox.Uid};
    // An absent container Uid would otherwise leave the empty value in the set, and items that lie
    // in no container would count as the player's.
    containers.erase(std::nullopt);
    auto& all = state.ContainerItems;
    // The player's items come first, in their old order. With inventory 5 and equipment 6, an item
    // in 5 stays, while items in 99 or in no container move out.
    auto world = std::stable_partition(all.begin(), all.end(),
                                       [&](auto& item) { return containers.contains(item.InContainer); });
    std::vector<ContainerItemState> items(world, all.end());
    all.erase(world, all.end());

    ByteWriter writer(LayoutOf(from));
    // Each exchange leaves an empty list in the state. The lists follow one another without names,
    // so the order of these calls is the format of the file.
    writer.Write(std::exchange(state.DropContainers, {}));
    writer.Write(std::exchange(state.InnerDropContainers, {}));
    writer.Write(items);
    writer.Write(std::exchange(state.Doors, {}));
    writer.Write(std::exchange(state.GameDropContainers, {}));
    writer.Write(std::exchange(state.Loots, {}));
    writer.Write(std::exchange(state.Resources, {}));
    FileUtils::WriteAllBytes(files, files.DataFolder() / "Lighthouse", writer.ToArray());
    prefs.SetValue("Lighthouse.version", "1.0.0");
    prefs.Save();
}

void UpgradeGeneralState(GeneralState& state, const Version& from, const InitialPlayerParameters& parameters,
                         IFiles& files, IPlayerPrefsManager& prefs) {
    auto& player = state.PlayerAttributes;
    if (from < Version{1, 0}) MoveWorldOut(state, from, files, prefs);
    if (from < Version{1, 3}) player.PerkPoints = player.SurvivalPoints = 0;
    // This must come before the 1.4 step, which empties Skill.
    if (from < Version{1, 3, 1}) player.Experience = state.Skill.Experience;
    if (from < Version{1, 4}) {
        player.ActiveMaxHealth = parameters.initialHealth;
        player.ActiveMaxOxygen = parameters.initialOxygen;
        player.ActiveMaxStamina = parameters.initialStamina;
        player.ActiveMaxHunger = parameters.initialHunger;
        player.ActiveMaxThirst = parameters.initialThirst;
        auto skill = std::exchange(state.Skill, {});
        state.AttributePoint = {skill.Uid,
                                skill.SkillPoints,
                                skill.StaminaSkillPoints,
                                skill.StealthSkillPoints,
                                skill.StrengthSkillPoints,
                                skill.VitalitySkillPoints};
    }
    // A step of 4 becomes 0, and a negative step stays as it is.
    if (from < Version{1, 9, 3}) // before, each letter was a step of the quest
        for (QuestState& quest : state.Quests)
            if (quest.InMission == EMissionId::RuralMail && quest.QuestStep)
                *quest.QuestStep = std::min(*quest.QuestStep, 0);
}

void UpgradeLocationState(LocationState& state, const Version& from) {
    if (from < Version{1, 4}) {
        // The location and its objects share this new Uid, so that each owner equals Location.Uid.
        Uid location = UidGenerator::Next();
        auto own = [location](auto&... lists) {
            auto each = [location](auto& list) {
                for (auto& thing : list) thing.Owner = location;
            };
            (each(lists), ...);
        };
        own(state.Doors, state.Loots, state.Resources, state.Blockages, state.GameStations, state.CraftStations,
            state.MissionTriggers);
        state.Location.Uid = location;
    }
}
