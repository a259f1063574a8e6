// Replaces a cloud service: the copy of the player's game is a file on the same device.
#pragma once

#include "engine/signals/signal_bus.h"
#include "engine/time/date_time.h"
#include "engine/time/timers.h"
#include "model/signals/prompts.h"
#include "saves/cloud_persistence_service.h"
#include "saves/json_stores.h"
#include "saves/saver.h"
#include "saves/state_daos.h"

struct ILoadController;

/// The content of the copy.
struct CloudSaveFile {
    std::shared_ptr<const GeneralState> RegularGeneralState, SandboxGeneralState;
    int64_t UtcCreatedTimestamp = 0; // in units of 100 ns since the year 1
    Version AppVersion;
    using SavedLocations = std::map<ELocationType, LocationState>;
    std::optional<SavedLocations> Locations = {}; // of the regular mode; older copies have none
    std::vector<std::string> Purchases = {};      // those of `RegularGeneralState`, which its fields omit

    FIELDS(CloudSaveFile, RegularGeneralState, SandboxGeneralState, UtcCreatedTimestamp, AppVersion, Locations,
           Purchases)
};

/// Shows its questions and results in windows. If several actions are started at once, only the last one runs.
class EmulatorCloudPersistenceService final : public Implements<ICloudPersistenceService> {
public:
    EmulatorCloudPersistenceService(StateStore& store, IPlayerParametersBase& parameters, IFiles& files,
                                    IPlayerPrefsManager& prefs, SandboxGameLocalStorage& sandbox,
                                    ILoadController& loadController, IAppVersionService& appVersion,
                                    IDateTimeService& dateTime, Timers& timers, SignalBus& bus, StateSaver* match);

    bool Authenticated() const override { return authenticated_; }
    void Authenticate(std::function<void()> onAuthenticated) override;
    void CheckSavedGames(std::function<void()> onSuccess) override;
    void SaveGame() override;
    void ShowCloudSaveFile() override;
    void RestoreSavingsFromFile() override;
    void DeleteSaveFile(std::function<void()> onSuccess) override;

private:
    struct RegularMode final : IMatchModeService {
        EMatchMode CurrentMode() const override { return EMatchMode::Regular; }
        void SetMode(EMatchMode) override {}
    };

    void SaveAndCopy();
    void Copy();
    void After(float seconds, std::function<void()> step);
    void Restore();
    void Restored(bool saved);
    CloudSaveFile::SavedLocations LoadLocations();
    void End(const std::string& result);
    void Confirm(std::string message, SignalConfirmation::Color color, std::function<void()> action);
    std::string Describe(std::string_view question) const;

    RegularMode regular_;
    StateStore& store_;
    GeneralStateDao general_; // always of the regular mode
    SandboxGameLocalStorage& sandbox_;
    mutable JsonLocalStorage<CloudSaveFile> file_;
    ILoadController& loadController_;
    IAppVersionService& appVersion_;
    IDateTimeService& dateTime_;
    Timers& timers_;
    SignalBus& bus_;
    StateSaver* match_; // saves the present match; null in the menu
    bool authenticated_ = false;
    Subscription pending_;
    std::shared_ptr<bool> alive_ = std::make_shared<bool>(true); // for callbacks that outlive this service
};
