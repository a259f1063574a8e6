/*
 * Tells the game whether the tutorial is over and notifies others when it ends. Start and Complete
 * both store the same flag, but only Complete sets launched_, so the tutorial still counts as
 * unfinished while it is being played. Initialize reads the flag and must run before the first
 * query.
 */
#include "world/tutorial_service.h"

#include "engine/container/named_services.h"
#include "engine/files/player_prefs.h"
#include "engine/log/log.h"
#include "engine/streams/observers.h"
#include "model/systems/match_mode_service.h"
#include "player/player_settings.h"

namespace {

class TutorialService final : public Implements<ITutorialService, IInitializable> {
public:
    // Only the presence of the key counts; its value is not read.
    void Initialize() override { launched_ = !settings_.EnableTutorial() || playerPrefs_.HasKey(Key); }

    bool IsTutorialCompleted() const override { return launched_ || matchMode_.CurrentMode() == EMatchMode::Waves; }
    Subscription OnCompleted(std::function<void()> callback) override { return onCompleted_.Add(std::move(callback)); }
    void Start() override {
        if (IsTutorialCompleted()) return Log::Error("[TutorialService] Cannot start tutorial once completed");
        Remember(); // only the next start of the game skips the tutorial
    }
    void Complete() override {
        // Set before the callbacks run, so one that calls IsTutorialCompleted gets true.
        launched_ = true;
        Remember();
        onCompleted_.Notify();
    }

private:
    static constexpr std::string_view Key = "tutorial_launched";
    void Remember() {
        playerPrefs_.SetValue(Key, true);
        playerPrefs_.Save();
    }

    IPlayerPrefsManager& playerPrefs_ = Need();
    IMatchModeService& matchMode_ = Need();
    IDebugSettingsBase& settings_ = Need();
    bool launched_ = false;
    Observers<> onCompleted_;
};
REGISTER_SERVICE(TutorialService)

} // namespace
