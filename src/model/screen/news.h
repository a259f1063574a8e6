// Whose turn it is to tell the player something while he plays.
#pragma once

#include "engine/streams/subscription.h"

/// What comes first is told first: what a quest has paid, the mission that is done, whether he likes the game, the name
/// of the next mission beside the next task, what somebody says, what else he has reached, and what waits in the inbox.
enum class ENews { Reward, MissionDone, Review, Mission, Task, Speech, Notice, Offer };

class INews {
public:
    virtual ~INews() = default;
    /// Calls `tell` once it is its turn and the player can listen. The turn lasts as long as the subscription. Only
    /// these must `makeRoom` earlier, and get another turn after it: a notice for a reward or a mission, and words for
    /// who is down and has to get up.
    virtual Subscription Tell(ENews kind, std::function<void()> tell, std::function<void()> makeRoom = {}) = 0;
    virtual bool IsTold(ENews kind) const = 0;
    /// The player could listen, and nobody has anything to tell. An offer can wait.
    virtual bool IsQuiet() const = 0;
    /// What nobody has asked for may open at once: over the window before him, or else when he neither fights nor
    /// rides. Never over who is down.
    virtual bool MayInterrupt() const = 0;
};
