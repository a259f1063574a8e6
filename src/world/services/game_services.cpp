/*
 * Keeps a HUD open by checking for an empty window list at every late tick, and adds up what
 * attribute points are worth.
 */
#include "engine/container/named_services.h"
#include "persistence/tables/points.h"
#include "ui/framework/windows_controller.h"
#include "world/services/attribute_points_service.h"
#include "world/services/open_hud_service.h"

class GameHudWindow;
class WavesGameHudWindow;

void OpenHudService::OpenGameHud() {
    // Each match mode binds its own.
    if (container_.HasBinding<GameHudWindow>()) OpenWindow<GameHudWindow>(bus_, EWindowLayer::Local);
    if (container_.HasBinding<WavesGameHudWindow>()) OpenWindow<WavesGameHudWindow>(bus_, EWindowLayer::Local);
}

void OpenHudService::LateTick() {
    if (windows_.Windows().empty()) OpenGameHud();
}

float AttributePointsService::GetDeltaByPoints(EPlayerAttribute attribute, int points) {
    float delta = 0;
    // The table holds the gain of each single point, so 3 points give the deltas of 1, 2 and 3
    // together; 0 points give 0.
    for (int i = 1; i <= points; i++) delta += settings_.GetAttributeValueByPoints(attribute, i).delta;
    return delta;
}

REGISTER_SERVICE(OpenHudService)
REGISTER_SERVICE(AttributePointsService)
