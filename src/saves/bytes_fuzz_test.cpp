/*
 * Feeds randomly damaged bytes to the readers of saved states and seals. Damaged states must
 * either be refused with one known exception or survive a round trip through writer and reader
 * unchanged. Damaged seals must be told apart from intact ones.
 */
#include "model/encoding/damage.h"
#include "model/encoding/hex.h"
#include "saves/full_state.h"
#include "saves/limits.h"
#include "saves/seal.h"

namespace {

/// The reader must accept or refuse any bytes. Values that it accepts must stay the same when they are written and read
/// again.
TEST(BytesFuzz, EveryFileIsReadOrRejected) {
    struct Seed {
        std::vector<uint8_t> bytes;
        const TypeInfo& type;
        uint32_t layout;
    };
    std::vector<Seed> seeds;
    // Each known layout gives one seed per kind of state, so the reading of old layouts is tested
    // as well.
    for (auto& version : LayoutsOf(TypeOf<GeneralState>())) {
        seeds.push_back({Bytes(HexOf(Full<GeneralState>(), version)), TypeOf<GeneralState>(), LayoutOf(version)});
        seeds.push_back({Bytes(HexOf(Full<LocationState>(), version)), TypeOf<LocationState>(), LayoutOf(version)});
    }
    Damage damage;
    int taken = 0, refused = 0;
    for (int round = 0; round < Damage::Rounds(1500); round++) {
        const Seed& seed = seeds[damage.Below(seeds.size())];
        auto bytes = seed.bytes;
        damage.Apply(bytes);
        auto state = seed.type.make(), again = seed.type.make();
        try {
            ByteReader(bytes, seed.layout).Read(state.get(), seed.type);
        } catch (const std::out_of_range&) {
            // This exception is how the reader refuses bytes. Any other exception fails the test.
            refused++;
            continue;
        } catch (const std::exception& error) {
            FAIL() << error.what() << "\n" << Hex(bytes);
        }
        taken++;
        ByteWriter writer, second;
        writer.Write(state.get(), seed.type);
        auto written = writer.ToArray();
        ByteReader(written).Read(again.get(), seed.type);
        second.Write(again.get(), seed.type);
        ASSERT_EQ(second.ToArray(), written) << Hex(bytes);
        // Must cope with whatever values the reader has accepted.
        KeepInLimits(state.get(), seed.type);
    }
    // Shows that the damage is neither too weak nor too strong to reach both outcomes.
    EXPECT_GT(taken, 10);
    EXPECT_GT(refused, 10);
}

TEST(BytesFuzz, ADamagedSealIsRecognised) {
    GeneralState state{.Perks = {{EPerkType::Medic, 2}}};
    auto record = Bytes(HexOf(state)), good = Sealed(record, {1'700'000'000, {"one", "another"}});
    Damage damage;
    for (int round = 0; round < Damage::Rounds(2000); round++) {
        auto bytes = good;
        damage.Apply(bytes);
        auto unsealed = Unseal(bytes);
        bool hasSeal = unsealed && unsealed->record.size() < bytes.size();
        // Damage may happen to leave the bytes as they were, so the expectation is a comparison
        // and not simply false.
        ASSERT_EQ(hasSeal, bytes == good) << Hex(bytes);
    }
}

} // namespace
