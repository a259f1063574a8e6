// Clicks of buttons and toggles that one hears.
#pragma once

#include "engine/audio/sound_player.h"
#include "engine/canvas/pointer_events.h"

constexpr uint32_t UiSoundMark = FirstOwnMark << 8;
/// On a field of a view, `(closeButton, Part(), UiSound())`: each click on the control is heard.
constexpr Mark UiSound() { return {UiSoundMark}; }

/// A view with such fields.
class IVzUiSoundPlayable {
public:
    virtual ~IVzUiSoundPlayable() = default;
};

class VzAudioUiPlayables final : public Implements<IInitializable> {
public:
    VzAudioUiPlayables(std::vector<IVzUiSoundPlayable*> playables, IVzAudio& audio)
        : playables_(std::move(playables)), audio_(audio) {}
    /// Throws for a marked field that holds no control.
    void Initialize() override;

private:
    std::vector<IVzUiSoundPlayable*> playables_;
    IVzAudio& audio_;
    Subscriptions clicks_;
};
