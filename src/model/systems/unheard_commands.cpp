#include "model/systems/unheard_commands.h"

void UnheardCommandsCleaner::Cleanup() {
    attributeAction_.DestroyUnheard();
    signal_.DestroyUnheard();
    // Only `SpawnEnemy`, as other actions can be states that systems read, such as the direction of the camera.
    for (ActionEntity* spawn : spawns_.GetEntities())
        if (!action_.IsHeard(*spawn)) spawn->Destroy();
}
