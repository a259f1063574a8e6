// Decides which message the player gets next.
#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"

/// Kinds of news. The earlier one in this list is shown first: a quest's reward, a completed mission, the request for a
/// review, the name of the next mission, the next task, speech, other notices, and offers from the inbox.
enum class ENews { Reward, MissionDone, Review, Mission, Task, Speech, Notice, Offer };

struct INews : Interface {
    /// Calls `show` when it is the turn of this news and the player has time. The turn ends with the subscription.
    /// `makeRoom` is called to hide a notice before a reward or the name of a mission is shown, and to hide speech when
    /// the player is down. Later, `show` is called again.
    virtual Subscription Queue(ENews kind, std::function<void()> show, std::function<void()> makeRoom = {}) = 0;
    virtual bool IsShown(ENews kind) const = 0;
    /// Whether the player has time to read and there is no news except offers.
    virtual bool IsQuiet() const = 0;
    /// Whether a window may open unasked: over another window, or while the player neither fights nor drives. Never
    /// while the player is down.
    virtual bool MayInterrupt() const = 0;
};
