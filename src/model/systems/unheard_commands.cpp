#include "model/systems/unheard_commands.h"

void UnheardCommandsCleaner::Cleanup() {
    changes_.DestroyUnheard();
    signals_.DestroyUnheard();
    // Other actions are states that systems look up, such as where the camera turns.
    for (ActionEntity* spawn : spawns_.GetEntities())
        if (!actions_.IsHeard(*spawn)) spawn->Destroy();
}
