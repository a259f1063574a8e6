// The clicks of buttons and toggles.
#pragma once

#include "engine/audio/sound_player.h"
#include "engine/canvas/pointer_events.h"
#include "engine/interface.h"

constexpr uint32_t UiSoundMark = FirstOwnMark << 8;
/// Makes the clicks on a control audible. Write it on a field of a view: `(closeButton, Part(), UiSound())`.
constexpr Mark UiSound() { return {UiSoundMark}; }

/// A view with fields that are marked with `UiSound`.
struct IVzUiSoundPlayable : Interface {};

class VzAudioUiPlayables final : public Implements<IInitializable> {
public:
    VzAudioUiPlayables(std::vector<IVzUiSoundPlayable*> playables, IVzAudio& audio)
        : playables_(std::move(playables)), audio_(audio) {}
    /// Throws if a marked field holds no control.
    void Initialize() override;

private:
    std::vector<IVzUiSoundPlayable*> playables_;
    IVzAudio& audio_;
    Subscriptions clicks_;
};
