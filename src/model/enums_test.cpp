// Files contain the names of members, and saves contain their numbers, so neither may change.
#include "engine/data/resources.h"
#include "engine/data/text.h"
#include "model/records/blockage_vo.h"
#include "model/records/container_sources.h"
#include "model/records/crosshair_state.h"
#include "model/records/drop_containers.h"
#include "model/records/game_mode.h"
#include "model/records/hint_type.h"
#include "model/records/interact_info.h"
#include "model/records/keys.h"
#include "model/records/marker_types.h"
#include "model/records/match_mode.h"
#include "model/records/mission_types.h"
#include "model/records/payment.h"
#include "model/records/phase_settings.h"
#include "model/records/position_units.h"
#include "model/records/purchase_types.h"
#include "model/records/quest_types.h"
#include "model/records/temperature.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

// Relative to the folder that contains the shipped data, not to the working directory.
const char* const File = "src/model/test_data/enums.tsv";

using Members = std::vector<std::pair<std::string, int>>;

/// All members, by the name of the enumeration without its class.
std::map<std::string, Members> Expected() {
    std::map<std::string, Members> all;
    // If the file cannot be opened, the loop reads nothing and the map stays empty. `Check` then
    // fails for each enumeration that has members.
    std::ifstream file(Resources::ShippedData().parent_path() / File);
    std::string line;
    // Drops the first line, which holds no member.
    std::getline(file, line);
    while (std::getline(file, line)) {
        auto columns = Split(line, '\t');
        // The columns are enumeration, member and number. Only the part after the last dot becomes
        // the key, so "Door.EDoorType" is stored as "EDoorType". The order of the lines is kept,
        // because `Check` compares it too.
        all[std::string(Split(columns[0], '.').back())].emplace_back(columns[1], *ParseInt(columns[2]));
    }
    return all;
}

// Compares names, numbers and their order with the table. An enumeration that is in the table but
// not in the template arguments is not looked at.
template <class... E>
void Check() {
    auto expected = Expected();
    for (const EnumInfo* info : {&EnumOf<E>()...}) {
        Members members;
        for (size_t i = 0; i < info->names.size(); i++) members.emplace_back(info->names[i], info->values[i]);
        // `operator[]` gives an empty list for a name that the table lacks, so a forgotten
        // enumeration fails as a difference and not as an exception.
        EXPECT_EQ(members, expected[std::string(info->name)])
            << info->name << ": each new member needs a line in " << File;
    }
}

// A new enumeration is covered only once it is added to this list and its members to the table.
TEST(Enumerations, KeepTheirNamesAndNumbers) {
    Check<CompleteActionSourceType, EAntiAliasingType, EAttackType, EBlockageType, EBuildType, EContainerID,
          ECrosshairState, ECurrency, EDoorType, EDropContainerType, EEnemyType, EEquipmentType,
          EExecuteActionServiceType, EGameNotificationType, EHintType, EIapSourceType, EImprovementBonus,
          EInteractableType, ELocationType, EMarkerApplyType, EMarkerType, EMarkerVisibilityType, EMatchMode,
          EMissionId, EMissionStatus, EMissionType, ENoiseType, ENoteBackType, EObjectType, EPerkType, EPlayerAction,
          EPlayerAttribute, EPrimitiveStructureType, EProductName, EQuestStatus, EResourceType, ERewardClaimSourceType,
          ERewardType, ERigHandsType, ESoundFxType, EStationType, EStoreType, ESurfaceType, ETimeOfDay,
          EWeaponAttackType, EWeaponModuleEffect, EWeaponModuleSlot, EWeaponModuleType, EWeatherStatusType, FxType,
          GameLogType, GameMode, InteractType, ItemFromContainerSource, ItemToContainerSource, ObjectGroupType,
          PositionUnits>();
}

TEST(Enumerations, FailedComparisonsShowTheirNames) {
    // GoogleTest prints the values of a failed comparison this way, so the message shows names and
    // not bare numbers.
    EXPECT_EQ(testing::PrintToString(std::vector{GameMode::Placement, GameMode::Swimming}), "{ Placement, Swimming }");
}

} // namespace
