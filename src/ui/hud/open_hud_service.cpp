#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/windows/windows_controller.h"
#include "model/game.h"
#include "player/progress/attribute_points_service.h"
#include "player/progress/point_settings.h"
#include "ui/hud/open_hud_service.h"
#include "world/in_game_settings.h"

class GameHudWindow;
class WavesGameHudWindow;

void OpenHudService::OpenGameHud() {
    // Each match mode binds its own.
    if (container_.HasBinding<GameHudWindow>()) OpenWindow<GameHudWindow>(bus_, EWindowLayer::Local);
    if (container_.HasBinding<WavesGameHudWindow>()) OpenWindow<WavesGameHudWindow>(bus_, EWindowLayer::Local);
}

void OpenHudService::LateTick() {
    if (windows_.Windows().empty()) OpenGameHud();
}

float AttributePointsService::GetDeltaByPoints(EPlayerAttribute attribute, int points) {
    float delta = 0;
    for (int i = 1; i <= points; i++) delta += settings_.GetAttributeValueByPoints(attribute, i).delta;
    return delta;
}

namespace {

/// A match begins with music, and sounds as its player has set it.
class VzAudioManager final : public Implements<IInitializable> {
public:
    VzAudioManager(IVzAudio& audio, IVzAudioSettings& wanted, GameContext& game, IInGameSettingsService& settings)
        : audio_(audio), wanted_(wanted), game_(game), settings_(settings) {}
    void Initialize() override {
        const InGameSettingsVo& settings = settings_.Settings();
        audio_.PlayMusic();
        audio_.SetMusicVolume(settings.MusicVolume);
        audio_.SetFxAndUiVolume(settings.SoundFxVolume);
        game_.ReplaceSoundFx(settings.SoundFxVolume);
        wanted_.MusicEnabled(settings.MusicEnabled);
        wanted_.SoundFxEnabled(settings.SoundFxEnabled);
        game_.isSoundFxEnabled(settings.SoundFxEnabled);
    }

private:
    IVzAudio& audio_;
    IVzAudioSettings& wanted_;
    GameContext& game_;
    IInGameSettingsService& settings_;
};

} // namespace

REGISTER_SERVICE(VzAudioManager)
REGISTER_SERVICE(OpenHudService)
REGISTER_SERVICE(AttributePointsService)
