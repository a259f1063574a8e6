// The result of a match in the wave mode, beside the player's best result.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/tween/tween.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "model/events/wave.h"

class GameContext;
struct IObjectLocalizer;
struct IPlayerCameraHolder;
struct ISceneLoadingManager;
struct IWaveModeStatsService;
struct IWavesSettingsBase;
class WaveActionContext;
class WaveContext;

// One line of the table: a value from this match and the best value beside it, both shown as whole
// numbers.
class WaveStatsRow final : public Component {
public:
    Ref<Text> textYour, textBest;
    void Show(int your, int best);
    DERIVED_FIELDS(WaveStatsRow, Component, (textYour, Part()), (textBest, Part()))
};

class WavesStatsView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    float SecondsToSee = 0; // before the table covers the end of the match
    // Switched separately from the view, so that the window can be open while the table is still
    // hidden.
    Ref<SceneObject> Table;
    Ref<Text> TextReason;
    Ref<WaveStatsRow> WavesCompleted, DamageDealt, ZomsKilled, TotalScore;
    Ref<Button> ButtonPlayAgain, ButtonExit;
    DERIVED_FIELDS(WavesStatsView, UiView, SecondsToSee, (Table, Required()), (TextReason, Part()),
                   (WavesCompleted, Part()), (DamageDealt, Part()), (ZomsKilled, Part()), (TotalScore, Part()),
                   (ButtonPlayAgain, Part(), UiSound()), (ButtonExit, Part(), UiSound()))
};

// Listens for the end of a match from InitializeUi on, and fills the table from that event, not
// from the opening of the window.
class WavesStatsViewController final : public Extends<UiController<WavesStatsView>, IUiInitializable>,
                                       public Object,
                                       public IPlayingRemovedListener {
public:
    void InitializeUi() override;
    // Does nothing if the match has left no statistics; then the saved best stays as it is.
    void OnPlayingRemoved(WaveEntity&) override;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    /// Names the next wave that would have won a weapon.
    std::string WhatWasNear(int wavesCompleted) const;

    GameContext& game_ = Need();
    // Gives the statistics of the match that has ended.
    WaveContext& wave_ = Need();
    // Takes the request to play again.
    WaveActionContext& waveAction_ = Need();
    IWaveModeStatsService& stats_ = Need();
    IWavesSettingsBase& waves_ = Need();
    const IObjectLocalizer& texts_ = Need();
    ISceneLoadingManager& scenes_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    // Holds the listener and the button callbacks, which use this controller.
    Subscriptions subscriptions_;
    // The delay before the table and the second in which it ignores presses. OnHide ends it early.
    Tween waiting_;
};
