// Decides which message the player gets next.
#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"

/// Kinds of news. The earlier one in this list is shown first: a quest's reward, a completed mission, the request for a
/// review, the name of the next mission, the next task, speech, other notices, and offers from the inbox.
enum class ENews { Reward, MissionDone, Review, Mission, Task, Speech, Notice, Offer };

struct INews : Interface {
    /// Calls `tell` when its turn comes and the player has time. The turn lasts as long as the subscription. Two kinds
    /// can be interrupted by `makeRoom`, and get another turn later: a notice, by a reward or the name of a mission,
    /// and speech, when the player is down.
    virtual Subscription Tell(ENews kind, std::function<void()> tell, std::function<void()> makeRoom = {}) = 0;
    virtual bool IsTold(ENews kind) const = 0;
    /// Whether the player has time to read and there is no news except offers.
    virtual bool IsQuiet() const = 0;
    /// Whether a window may open unasked: over another window, or while the player neither fights nor drives. Never
    /// while the player is down.
    virtual bool MayInterrupt() const = 0;
};
