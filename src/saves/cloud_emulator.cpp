/*
 * Copies the stored game to a single file and restores it from there, telling the player about it
 * in windows. Saving, restoring and deleting go through After, which shows the loading window and
 * keeps the waiting step in pending_, so a newer action replaces an older one that still waits.
 * Saving first stores the present match, if there is one, and then copies what the stores contain.
 * Restoring upgrades and checks the copy before it saves the regular game. Callbacks that may come
 * late hold a weak pointer to alive_ and do nothing once the service is gone.
 */
#include "saves/cloud_emulator.h"

#include "engine/container/named_services.h"
#include "engine/scene/component.h"
#include "engine/signals/windows.h"
#include "model/signals/prompts.h"
#include "model/systems/uid_generator.h"
#include "saves/highest_uid.h"
#include "saves/limits.h"
#include "services/ads/ads_service.h"

struct ConfirmationWindow;

// Converts between Unix time and the time stamp of the copy, which counts from the year 1. There
// are 719,162 days of 86,400 seconds between the two starting points.
static constexpr int64_t TicksPerSecond = 10'000'000, SecondsBefore1970 = 62'135'596'800;
static constexpr const char* NoCopy = "A copy of your game could not be saved.";

// general_ gets regular_ instead of the mode service of the game, so it reads and writes the
// regular game whatever is being played.
EmulatorCloudPersistenceService::EmulatorCloudPersistenceService(
    StateStore& store, IPlayerParametersBase& parameters, IFiles& files, IPlayerPrefsManager& prefs,
    SandboxGameLocalStorage& sandbox, ILoadController& loadController, IAppVersionService& appVersion,
    IDateTimeService& dateTime, Timers& timers, SignalBus& bus, StateSaver* match)
    : store_(store), general_(store, regular_, parameters, files, prefs), sandbox_(sandbox),
      file_(files, "/brannowvale.save"), loadController_(loadController), appVersion_(appVersion), dateTime_(dateTime),
      timers_(timers), bus_(bus), match_(match) {}

void EmulatorCloudPersistenceService::Authenticate(std::function<void()> onAuthenticated) {
    authenticated_ = true;
    if (onAuthenticated) onAuthenticated();
}

// A file that exists but cannot be parsed counts as missing.
void EmulatorCloudPersistenceService::CheckSavedGames(std::function<void()> onSuccess) {
    if (!file_.Load()) ShowAlert(bus_, "No saving file.");
    else if (onSuccess) onSuccess();
}

// In the menu, the stored state is copied at once. During a match, a check runs every frame until
// the state is whole, and only then is it saved and copied.
void EmulatorCloudPersistenceService::SaveGame() {
    After(1, [this] {
        if (!match_) return Copy();
        auto step = [this, isWhole = match_->UntilWhole()]() mutable {
            if (isWhole()) SaveAndCopy();
        };
        pending_ = timers_.Every(1, step, TimeIn::Frames);
    });
}

void EmulatorCloudPersistenceService::SaveAndCopy() {
    // Stops the check of every frame, which would otherwise start another save in the next one.
    pending_.End();
    match_->Save(true, [this, alive = std::weak_ptr(alive_)](bool saved) {
        if (alive.expired()) return;
        if (saved) Copy();
        else End(NoCopy);
    });
}

void EmulatorCloudPersistenceService::Copy() {
    CloudSaveFile fresh;
    try {
        fresh = {general_.Load(), sandbox_.Load(), 0, appVersion_.GetVersion(), LoadLocations()};
    } catch (const SaveError& error) {
        // Nothing has been written yet, so an earlier copy stays as it is.
        return End(error.what());
    }
    auto now = std::chrono::duration_cast<std::chrono::microseconds>(dateTime_.UtcNow().utc.time_since_epoch()).count();
    if (fresh.RegularGeneralState) fresh.Purchases = fresh.RegularGeneralState->Purchases;
    // Microseconds times 10 are units of 100 ns. One second after the start of 1970, now is
    // 1,000,000 and the result is 621,355,968,010,000,000.
    fresh.UtcCreatedTimestamp = now * 10 + SecondsBefore1970 * TicksPerSecond;
    file_.Save(fresh);
    auto copy = file_.Load();
    // Reads the file back, because an older copy may still be there if writing failed. Its time
    // stamp would differ.
    bool isThere = copy && copy->UtcCreatedTimestamp == fresh.UtcCreatedTimestamp;
    End(isThere ? "A copy of your game has been saved." : NoCopy);
}

/// Returns the states of all locations that have a save. Throws `SaveError` if one of them cannot be read. The second
/// try moves its file away, because it would block all copies.
CloudSaveFile::SavedLocations EmulatorCloudPersistenceService::LoadLocations() {
    CloudSaveFile::SavedLocations found;
    for (ELocationType location : AllOf<ELocationType>()) {
        LocationStateDao saved(store_, regular_, location);
        saved.LoadAhead(true);
        if (auto state = saved.Load()) found[location] = *state;
    }
    return found;
}

void EmulatorCloudPersistenceService::ShowCloudSaveFile() { ShowAlert(bus_, Describe("Save file information. ")); }

void EmulatorCloudPersistenceService::RestoreSavingsFromFile() {
    Confirm(Describe("Restore savings? "), SignalConfirmation::Color::Green,
            [this] { After(2, [this] { Restore(); }); });
}

// All checks of the regular game come before its first save, so a copy that is refused leaves the
// regular game as it was.
void EmulatorCloudPersistenceService::Restore() {
    auto copy = file_.Load();
    if (!copy) return End("No saving file.");
    if (copy->SandboxGeneralState) sandbox_.Save(*copy->SandboxGeneralState);
    if (!copy->RegularGeneralState) return Restored(true);
    // The loaded state is const and shared, so the upgrade works on a clone.
    auto state = std::make_shared<GeneralState>(*copy->RegularGeneralState);
    state->Purchases = copy->Purchases;
    auto locations = copy->Locations.value_or(CloudSaveFile::SavedLocations());
    // A copy of the same or a newer version is taken as it is.
    if (copy->AppVersion < appVersion_.GetVersion()) {
        general_.Upgrade(*state, copy->AppVersion);
        for (auto& [_, location] : locations) UpgradeLocationState(location, copy->AppVersion);
    }
    bool isDamaged = HasLostPlayer(state.get(), TypeOf<GeneralState>());
    // The highest uid is searched in the player's state and all locations together. With 700 in
    // the one and 805 in the other, new entities are numbered above 805.
    uint32_t highest = HighestUid(state.get(), TypeOf<GeneralState>());
    for (auto& [_, location] : locations) {
        isDamaged |= HasLostPlayer(&location, TypeOf<LocationState>());
        highest = std::max(highest, HighestUid(&location, TypeOf<LocationState>()));
    }
    if (isDamaged) return End("The copy of your game is damaged.");
    // A copy without Locations leaves the present ones alone. Otherwise, try_emplace adds only
    // those that the copy lacks and does not touch the ones it has.
    try {
        if (copy->Locations) // locations that are not in the copy get an empty state, so they begin from scratch
            for (auto& [location, _] : LoadLocations()) locations.try_emplace(location);
    } catch (const SaveError& error) {
        return End(error.what());
    }
    UidGenerator::GoOnAbove(highest); // the copy may come from another device
    // All states are saved in the same frame, so they are written as one.
    for (auto& [location, saved] : locations)
        store_.Save(FileOf(NameOf(location), regular_.CurrentMode()), std::make_shared<LocationState>(std::move(saved)),
                    TypeOf<LocationState>(), {}, {});
    // As all states are written as one, the result of this last save stands for the locations too.
    general_.Save(state, [this, alive = std::weak_ptr(alive_)](bool saved) {
        if (!alive.expired()) Restored(saved);
    });
}

void EmulatorCloudPersistenceService::Restored(bool saved) {
    End(saved ? "Your game savings has been successfully restored from a save file."
              : "Your game has been restored, but it could not be saved.");
}

/// Closes the loading window and shows the result.
void EmulatorCloudPersistenceService::End(const std::string& result) {
    loadController_.Close();
    ShowAlert(bus_, result);
}

// onSuccess runs only when the file is really gone, and before the loading window closes.
void EmulatorCloudPersistenceService::DeleteSaveFile(std::function<void()> onSuccess) {
    Confirm("Delete save file?", SignalConfirmation::Color::Red, [this, onSuccess] {
        After(1, [this, onSuccess] {
            file_.Remove();
            bool isGone = !file_.Exists();
            if (isGone && onSuccess) onSuccess();
            loadController_.Close();
            if (isGone) ShowAlert(bus_, "Save file have been removed.");
        });
    });
}

/// Shows the loading window and runs `step` after a while.
void EmulatorCloudPersistenceService::After(float seconds, std::function<void()> step) {
    loadController_.Show();
    // Assigning pending_ drops the step of an earlier action. Unscaled time lets the step come
    // even if the game's time is slowed or stopped.
    pending_ = timers_.After(seconds, std::move(step), TimeIn::Unscaled);
}

void EmulatorCloudPersistenceService::Confirm(std::string message, SignalConfirmation::Color color,
                                              std::function<void()> action) {
    // The window keeps this action until the player answers, which may be after the service is
    // gone.
    auto ifAlive = [alive = std::weak_ptr(alive_), action = std::move(action)] {
        if (!alive.expired()) action();
    };
    bus_.Fire(SignalConfirmation{std::move(message), ifAlive, color});
    OpenWindow<ConfirmationWindow>(bus_, EWindowLayer::Project);
}

std::string EmulatorCloudPersistenceService::Describe(std::string_view question) const {
    auto copy = file_.Load();
    // Without a readable copy, the text shows the default values of an empty one, with a time
    // stamp of 0.
    if (!copy) copy = std::make_shared<CloudSaveFile>();
    return Format("{0}\n\n\nSave file created time: {1}\nSave file app version: {2}\nCurrent app version: {3}",
                  question, UtcText(copy->UtcCreatedTimestamp / TicksPerSecond - SecondsBefore1970), copy->AppVersion,
                  appVersion_.GetVersion());
}

namespace {

// Makes the service available under its interfaces wherever this component installs its bindings.
struct CloudPersistenceInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        container.BindInterfacesTo<EmulatorCloudPersistenceService>().AsSingle();
    }
};
REGISTER_COMPONENT(CloudPersistenceInstaller)

} // namespace
