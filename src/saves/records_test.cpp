/*
 * Pins the binary format of the save records, byte by byte for small records and by size for the
 * layouts of older versions. A change that breaks these tests would make existing saves
 * unreadable, unless it comes with a layout of its own. The last test checks that the enums still
 * fit the width in which they are written.
 */
#include "model/encoding/hex.h"
#include "saves/full_state.h"

#include <gtest/gtest.h>

namespace {

/// The size of a value in bytes.
template <class T>
size_t SizeOf(const T& value, Version version = VersionOf(NewestLayout)) {
    // HexOf returns text, so it is turned back into bytes before counting.
    return Bytes(HexOf(value, version)).size();
}

TEST(SaveRecords, KeepTheirBinaryFormat) {
    // An absent optional field takes one zero byte, so three of them give three bytes.
    EXPECT_EQ(HexOf(InventoryState()), "00 00 00");
    // A present field is a 01 followed by its value, lowest byte first: 7 is 07 00 00 00, and 20
    // is 14 00 00 00. The single 00 between them is the absent second field.
    EXPECT_EQ(HexOf(InventoryState{.Uid = Uid{7}, .Capacity = 20}), "01 07 00 00 00 00 01 14 00 00 00");
    EXPECT_EQ(HexOf(InventoryState{Uid{5}, Uid{1}, 20}), "01 05 00 00 00 01 01 00 00 00 01 14 00 00 00");
    EXPECT_EQ(HexOf(PerkState{EPerkType{3}, 2}), "01 03 01 02 00 00 00");
    EXPECT_EQ(HexOf(CraftStationState()), "00 00 00 00 00 00 00 00");
    EXPECT_EQ(HexOf(DoorState{Uid{5}, 2, true, false}), "01 05 00 00 00 01 02 00 00 00 01 00 00");
    // The layout of 1.3.1 ends one byte earlier than the newest one, which has another optional
    // field at the end.
    EXPECT_EQ(HexOf(DoorState{Uid{9}, 2, true, false}, {1, 3, 1}), "01 09 00 00 00 01 02 00 00 00 01 00");
    // The timestamp takes eight bytes, so 256 is 00 01 followed by six zero bytes.
    EXPECT_EQ(HexOf(TravelerState{.Timestamp = 256}), "00 01 00 01 00 00 00 00 00 00 00 00");
    EXPECT_EQ(HexOf(TravelerState{Uid{2}, {}, ELocationType{0}, ELocationType{4}}), "01 02 00 00 00 00 01 00 01 04");
    EXPECT_EQ(HexOf(EnvironmentState{3600, ELocationType{2}}, {1, 2, 3}), "01 10 0E 00 00 01 02");
    EXPECT_EQ(HexOf(MissionState{EMissionId{4}, EMissionStatus::Running}), "01 04 01 02");
    EXPECT_EQ(HexOf(MissionTriggerState{EMissionId{2}, true, Uid{9}}), "01 02 01 01 09 00 00 00");
    EXPECT_EQ(HexOf(MissionTriggerState{EMissionId{2}, true, Uid{9}}, {1, 3, 1}), "01 02 01");
    EXPECT_EQ(HexOf(QuestState{EMissionId{1}, 0, EQuestStatus::Completed, 3}),
              "01 01 01 00 00 00 00 01 03 01 03 00 00 00 00 00");
    EXPECT_EQ(HexOf(GameStationState{Uid{12}, 0, EStationType{3}}), "01 0C 00 00 00 01 00 00 00 00 01 03 00");
    EXPECT_EQ(HexOf(ChestState{.Owner = Uid{1}}), "00 00 00 01 01 00 00 00 00");

    LocationState location{.Blockages = {{Uid{7}, 3, false, Uid{9}}}, .Location = {Uid{9}}};
    // An empty location takes 37 bytes in this layout. The blockage adds 5 + 5 + 1 + 5 = 16, and
    // the Uid of the location adds 4 to its flag, which makes 57.
    EXPECT_EQ(SizeOf(location, {1, 7, 0}), 57u);
    EXPECT_TRUE(HexOf(location).starts_with("00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 01 00 00 00 01 07 00 00 "
                                            "00 01 03 00 00 00 00 01 09 00 00 00 "));
}

TEST(SaveRecords, EachVersionHasItsLayout) {
    std::string layouts;
    // The newest layout comes first. A version without an entry uses the nearest older one, such
    // as 1.0.0 for 1.2.5.
    for (const Version& version : LayoutsOf(TypeOf<GeneralState>())) layouts += ToText(version) + " ";
    EXPECT_EQ(layouts, "1.9.5 1.9.3 1.9.1 1.9.0 1.7.0 1.5.0 1.4.0 1.3.1 1.3.0 1.0.0 0.0.0 ");

    // The size of an empty record, and of one with all fields.
    struct Case {
        Version version;
        size_t general, location, attributes, item, skill, resource;
    };
    // General and location sizes are those of empty records, the other four those of full ones. A
    // location size of 0 means that the location is not measured for that version.
    const Case cases[] = {
        {{0, 9, 0}, 4 * 7 + 8 + 6 + 1 + 7, 0, 30, 28, 35, 61},
        {{1, 2, 5}, 4 + 8 + 7 + 2 + 7 + 4, 32, 35, 33, 35, 61},
        {{1, 3, 0}, 5 * 4 + 8 + 9 + 2 + 7 + 4, 36, 45, 33, 35, 61},
        {{1, 3, 1}, 5 * 4 + 8 + 10 + 2 + 6 + 4, 36, 50, 33, 30, 61},
        {{1, 4, 9}, 5 * 4 + 8 + 15 + 5 + 6 + 4, 37, 75, 33, 30, 66},
        {{1, 6, 2}, 8 * 4 + 8 + 15 + 5 + 6 + 4, 37, 75, 33, 30, 66},
        {{1, 7, 0}, 74, 37, 75, 33, 30, 66},
        {{1, 8, 0}, 74, 45, 75, 33, 30, 66},
        {{1, 9, 3}, 78, 46, 75, 33, 30, 66},
        {{2, 0, 0}, 78, 47, 75, 33, 30, 66},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(ToText(c.version));
        EXPECT_EQ(SizeOf(GeneralState(), c.version), c.general);
        EXPECT_EQ(c.location ? SizeOf(LocationState(), c.version) : 0, c.location);
        EXPECT_EQ(SizeOf(Full<PlayerAttributeState>(), c.version), c.attributes);
        EXPECT_EQ(SizeOf(Full<ContainerItemState>(), c.version), c.item);
        EXPECT_EQ(SizeOf(Full<SkillState>(), c.version), c.skill);
        EXPECT_EQ(SizeOf(Full<ResourceState>(), c.version), c.resource);

        auto hex = HexOf(Full<GeneralState>(), c.version);
        // Compares bytes and not fields, because an old layout drops the fields it does not have.
        EXPECT_EQ(HexOf(FromHex<GeneralState>(hex, c.version), c.version), hex);
    }
    EXPECT_TRUE(SameFields(FromHex<LocationState>(HexOf(Full<LocationState>())), Full<LocationState>()));
}

template <class... E>
void ExpectToFit() {
    auto check = [](const EnumInfo& info, size_t width) {
        // One byte allows values up to 254, as 255 is taken.
        for (int value : info.values) EXPECT_LT(value, (1 << 8 * width) - 1) << info.name; // all bits set means -1
    };
    (check(EnumOf<E>(), Bytes(HexOf(E{})).size()), ...);
}

TEST(SaveRecords, HaveRoomForEveryEnumMember) {
    ExpectToFit<EObjectType, EContainerID, EDropContainerType, EMissionId, EMissionStatus, EQuestStatus, ELocationType,
                EStationType, EPerkType>();
}

} // namespace
