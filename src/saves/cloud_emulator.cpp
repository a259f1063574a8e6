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

static constexpr int64_t TicksPerSecond = 10'000'000, SecondsBefore1970 = 62'135'596'800;
static constexpr const char* NoCopy = "A copy of your game could not be saved.";

EmulatorCloudPersistenceService::EmulatorCloudPersistenceService(
    StateStore& store, IPlayerParametersBase& parameters, IFiles& files, IPlayerPrefsManager& prefs,
    SandboxGameLocalStorage& sandbox, ILoadController& loadController, IAppVersionService& appVersion,
    IDateTimeService& dateTime, Timers& timers, SignalBus& bus, StateSaver* match)
    : general_(store, regular_, parameters, files, prefs), sandbox_(sandbox), file_(files, "/brannowvale.save"),
      loadController_(loadController), appVersion_(appVersion), dateTime_(dateTime), timers_(timers), bus_(bus),
      match_(match) {}

void EmulatorCloudPersistenceService::Authenticate(std::function<void()> onAuthenticated) {
    authenticated_ = true;
    if (onAuthenticated) onAuthenticated();
}

void EmulatorCloudPersistenceService::CheckSavedGames(std::function<void()> onSuccess) {
    if (!file_.Load()) ShowAlert(bus_, "No saving file.");
    else if (onSuccess) onSuccess();
}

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
    pending_.End();
    match_->Save(true, [this, alive = std::weak_ptr(alive_)](bool saved) {
        if (alive.expired()) return;
        if (saved) return Copy();
        loadController_.Close();
        ShowAlert(bus_, NoCopy);
    });
}

void EmulatorCloudPersistenceService::Copy() {
    std::shared_ptr<const GeneralState> saved;
    try {
        saved = general_.Load();
    } catch (const SaveError& error) {
        loadController_.Close();
        return ShowAlert(bus_, error.what());
    }
    auto now = std::chrono::duration_cast<std::chrono::microseconds>(dateTime_.UtcNow().utc.time_since_epoch()).count();
    int64_t ticks = now * 10 + SecondsBefore1970 * TicksPerSecond;
    file_.Save({saved, sandbox_.Load(), ticks, appVersion_.GetVersion()});
    loadController_.Close();
    auto copy = file_.Load();
    bool isThere = copy && copy->UtcCreatedTimestamp == ticks;
    ShowAlert(bus_, isThere ? "A copy of your game has been saved." : NoCopy);
}

void EmulatorCloudPersistenceService::ShowCloudSaveFile() { ShowAlert(bus_, Describe("Save file information. ")); }

void EmulatorCloudPersistenceService::RestoreSavingsFromFile() {
    Confirm(Describe("Restore savings? "), SignalConfirmation::Color::Green,
            [this] { After(2, [this] { Restore(); }); });
}

void EmulatorCloudPersistenceService::Restore() {
    auto copy = file_.Load();
    if (!copy) {
        loadController_.Close();
        return ShowAlert(bus_, "No saving file.");
    }
    if (copy->SandboxGeneralState) sandbox_.Save(*copy->SandboxGeneralState);
    if (!copy->RegularGeneralState) return Restored(true);
    auto state = std::make_shared<GeneralState>(*copy->RegularGeneralState);
    if (copy->AppVersion < appVersion_.GetVersion()) general_.Upgrade(*state, copy->AppVersion);
    if (HasLostPlayer(state.get(), TypeOf<GeneralState>())) {
        loadController_.Close();
        return ShowAlert(bus_, "The copy of your game is damaged.");
    }
    UidGenerator::GoOnAbove(HighestUid(state.get(), TypeOf<GeneralState>())); // the copy may come from another device
    general_.Save(state, [this, alive = std::weak_ptr(alive_)](bool saved) {
        if (!alive.expired()) Restored(saved);
    });
}

void EmulatorCloudPersistenceService::Restored(bool saved) {
    loadController_.Close();
    ShowAlert(bus_, saved ? "Your game savings has been successfully restored from a save file."
                          : "Your game has been restored, but it could not be saved.");
}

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
    pending_ = timers_.After(seconds, std::move(step), TimeIn::Unscaled);
}

void EmulatorCloudPersistenceService::Confirm(std::string message, SignalConfirmation::Color color,
                                              std::function<void()> action) {
    auto ifAlive = [alive = std::weak_ptr(alive_), action = std::move(action)] {
        if (!alive.expired()) action();
    };
    bus_.Fire(SignalConfirmation{std::move(message), ifAlive, color});
    OpenWindow<ConfirmationWindow>(bus_, EWindowLayer::Project);
}

std::string EmulatorCloudPersistenceService::Describe(std::string_view question) const {
    auto copy = file_.Load();
    if (!copy) copy = std::make_shared<CloudSaveFile>();
    return Format("{0}\n\n\nSave file created time: {1}\nSave file app version: {2}\nCurrent app version: {3}",
                  question, UtcText(copy->UtcCreatedTimestamp / TicksPerSecond - SecondsBefore1970), copy->AppVersion,
                  appVersion_.GetVersion());
}

namespace {

struct CloudPersistenceInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        container.BindInterfacesTo<EmulatorCloudPersistenceService>().AsSingle();
    }
};
REGISTER_COMPONENT(CloudPersistenceInstaller)

} // namespace
