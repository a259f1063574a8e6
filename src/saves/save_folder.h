// For tests: a player's data folder, without the rest of the game.
#pragma once

#include "engine/device/device.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "model/encoding/hex.h"
#include "model/systems/uid_generator.h"
#include "saves/state_daos.h"

#include <gtest/gtest.h>

namespace save_folder {

struct AppVersion final : IAppVersionService {
    Version version = Version::FromString(DeviceInfo().appVersion);
    Version GetVersion() const override { return version; }
};

struct PlayerParameters final : IPlayerParametersBase {
    InitialPlayerParameters parameters{
        .initialHealth = 100, .initialHunger = 60, .initialThirst = 70, .initialStamina = 80, .initialOxygen = 90};
    const InitialPlayerParameters& Parameters() const override { return parameters; }
};

/// A player's data folder, and the game that is started with it again and again.
struct SaveFolder : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path()};
    InMemoryPlayerPrefsManager prefs;
    MatchModeService mode{prefs};
    AppVersion version;
    PlayerParameters parameters;
    UidGenerator uids;
    SaveNews news;

    struct Game {
        Game(SaveFolder& test, IFiles& files)
            : dateTime(clock), store(files, loop, test.version, test.prefs, dateTime, test.news),
              general(store, test.mode, test.parameters, files, test.prefs),
              location(store, test.mode, ELocationType::Station) {}
        Clock clock;
        FrameLoop loop{clock};
        DateTimeService dateTime;
        StateStore store;
        GeneralStateDao general;
        LocationStateDao location;

        /// Saves both states with the same `number`. Returns the results that were reported.
        std::vector<bool> Save(int number) {
            std::vector<bool> told;
            auto done = [&](bool saved) { told.push_back(saved); };
            location.Load();
            general.Save(std::make_shared<GeneralState>(GeneralState{.Inventory = {.Capacity = number}}), done);
            location.Save(
                std::make_shared<LocationState>(LocationState{.Location = {Uid{static_cast<uint32_t>(number)}}}), done);
            for (int i = 0; i < 5000 && told.size() < 2; i++) {
                loop.Step(0.01f);
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            return told;
        }
        /// Returns the number of the loaded save, or 0 if there is no save.
        int General() {
            auto state = general.Load();
            return state ? state->Inventory.Capacity.value_or(0) : 0;
        }
        int Location() {
            auto state = location.Load();
            return state ? static_cast<int>(state->Location.Uid->value) : 0;
        }
    };

    /// Returns the record in a file as hexadecimal text.
    std::string Record(const std::string& name) {
        auto content = files.Read(folder.Path() / name);
        auto unsealed = content ? Unseal(*content) : std::nullopt;
        return unsealed ? Hex(unsealed->record) : "none";
    }
    void Put(const std::string& name, std::string_view hex) { files.Write(folder.Path() / name, Bytes(hex)); }
    void PutText(const std::string& name, std::string_view text) { WriteSafely(files, folder.Path() / name, text); }
    std::string Text(const std::string& name) { return ReadText(files, folder.Path() / name).value_or("none"); }
    /// Returns the names of all files, except the temporary one of the preferences: another thread may be writing them.
    std::set<std::string> Names() {
        std::set<std::string> names;
        for (auto& entry : std::filesystem::directory_iterator(folder.Path())) names.insert(entry.path().filename());
        names.erase("preferences.json.tmp");
        return names;
    }
};

} // namespace save_folder
