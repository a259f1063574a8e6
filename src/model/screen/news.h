// Whose turn it is to tell the player something while he plays.
#pragma once

#include "engine/streams/subscription.h"

/// What comes first is told first: what a quest has paid, the mission that is done, whether he likes the game, the name
/// of the next mission beside the next task, what somebody says, what else he has reached, and what waits in the inbox.
enum class ENews { Reward, MissionDone, Review, Mission, Task, Speech, Notice, Offer };

class INews {
public:
    virtual ~INews() = default;
    /// Calls `tell` once it is its turn and the player can listen. The turn lasts as long as the subscription. Only a
    /// notice must `makeRoom` earlier, for a reward or a mission, and gets another turn after it.
    virtual Subscription Tell(ENews kind, std::function<void()> tell, std::function<void()> makeRoom = {}) = 0;
    virtual bool IsTold(ENews kind) const = 0;
    /// The player could listen, and nobody has anything to tell. An offer can wait.
    virtual bool IsQuiet() const = 0;
};
