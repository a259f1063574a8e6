/*
 * Fills and shows the result when a match ends. OnPlayingRemoved compares the match with the saved
 * best, writes the texts and saves the new best. OnShow and OnHide deal with the window alone:
 * they delay the table, blur the camera and hold back the buttons. The two buttons ask for a new
 * match or load the menu.
 */
#include "ui/waves/wave_end.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/tween/scene_tweens.h"
#include "items/object_localizer.h"
#include "model/components/wave_mode_stats.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "ui/menu/scene_loading_manager.h"
#include "waves/wave_mode_stats_service.h"
#include "waves/waves_settings.h"
#include "world/camera_holders.h"

REGISTER_COMPONENT(WaveStatsRow)
REGISTER_COMPONENT(WavesStatsView)
REGISTER_SERVICE(WavesStatsViewController)

struct WaveModeEndWindow final : WindowBase, IWatched {
    // The controller is given by name, which has to stay the same as the class registered above.
    WaveModeEndWindow() : WindowBase("WaveModeEnd", {"WavesStatsViewController"}) {}
};
REGISTER_SERVICE(WaveModeEndWindow)

void WaveStatsRow::Show(int your, int best) {
    textYour->Value(Format("{0}", your));
    textBest->Value(Format("{0}", best));
}

void WavesStatsViewController::InitializeUi() {
    subscriptions_ += wave_.CreateEntity().Listen(*this);
    // Just raises a flag on the entity; starting the match is left to whoever reacts to it.
    subscriptions_ += View().ButtonPlayAgain->onClick.Add([this] { waveAction_.CreateEntity().isStartWaveMode(true); });
    subscriptions_ += View().ButtonExit->onClick.Add([this] { scenes_.LoadMenuFromGame(); });
}

/// The window takes the controls at once. Its table comes after the player has seen the end of the match, and ignores
/// presses for a second: the player may still be shooting.
void WavesStatsViewController::OnShow() {
    SceneObject& table = *View().Table;
    table.SetActive(false);
    auto takePresses = [this](bool takes) {
        for (auto& button : {View().ButtonPlayAgain, View().ButtonExit}) button->Interactable(takes);
    };
    auto show = [this, &table, takePresses] {
        constexpr float FadeS = 0.3f;
        table.SetActive(true);
        table.Get<CanvasGroup>()->Alpha(0);
        FadeTo(*table.Get<CanvasGroup>(), 1, FadeS);
        camera_.SetCameraBlurEnabled(true);
        game_.isWindowOpened(true); // stops the enemies
        // The buttons are blocked in the same step that makes them visible, so no press can slip
        // in before.
        takePresses(false);
    };
    // With SecondsToSee at 2, the table appears after 2 seconds, is opaque at 2.3 and takes
    // presses from 3.
    waiting_ =
        SequenceOf(View()).Wait(View().SecondsToSee).Append(show).Wait(1).Append([takePresses] { takePresses(true); });
}
void WavesStatsViewController::OnHide() {
    // Otherwise the table and the blur could still appear after the window has been closed.
    waiting_.Kill();
    camera_.SetCameraBlurEnabled(false);
}

void WavesStatsViewController::OnPlayingRemoved(WaveEntity&) {
    if (!wave_.hasWaveStats()) return;
    WaveModeStats stats = wave_.waveStats();
    StatsWithTotalScore current = StatsWithTotalScore::Of(stats);
    // Loaded before SaveStats below, so that isBest compares with the earlier record and not with
    // this match.
    StatsWithTotalScore before = stats_.LoadStats(), best = before.TakeBetterParams(current);
    WavesStatsView& view = View();
    const GameEntity* player = game_.playerEntity();
    // A dead player is named as the reason even if the train is lost as well.
    std::string reason = player && player->isPlayerDead() ? "You have fallen" : "The train was destroyed";
    // A first match has nothing to beat and is not praised, and neither is an equal score: after
    // 500, it takes 501.
    bool isBest = before.totalScore > 0 && current.totalScore > before.totalScore;
    view.TextReason->Value(reason + (isBest ? ". Your best match yet!" : WhatWasNear(stats.wavesCompleted)));
    view.WavesCompleted->Show(stats.wavesCompleted, best.value.wavesCompleted);
    view.DamageDealt->Show(stats.damageDealt, best.value.damageDealt);
    view.ZomsKilled->Show(stats.zomsKilled, best.value.zomsKilled);
    view.TotalScore->Show(current.totalScore, best.totalScore);
    stats_.SaveStats(best);
}

std::string WavesStatsViewController::WhatWasNear(int wavesCompleted) const {
    // Starts after the last completed wave: with 3 completed, it tries 4, 5 and so on until a wave
    // has a reward. The search ends when there is no wave of that number, and then the reason
    // stands alone.
    for (int ahead = 1; const Wave* wave = waves_.TryGetWaveByIndex(wavesCompleted + ahead); ahead++)
        if (wave->reward != EObjectType::None)
            return Format(". Clear wave {0} in time for a weapon: {1}", wave->waveIndex,
                          texts_.GetLocalization(wave->reward).title);
    return "";
}
