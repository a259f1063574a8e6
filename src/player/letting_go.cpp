// The player lets go of everything when they are knocked down, die or leave the location.

#include "engine/container/named_services.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/game_mode.h"
#include "places/location_service.h"
#include "player/player_services.h"
#include "train/locomotive_service.h"

namespace {

struct LettingGoService final : Implements<ILettingGoService, IOnUnloadLocationHandler> {
    void LetGo() override {
        locomotive_.StopMove();
        input_.isInteractHeld(false);
        game_.ReplaceGameMode(GameMode::Game); // also ends building
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        player->isClimbingOn(false);
        if (player->hasOnLadder()) player->RemoveOnLadder();
        if (player->hasInWater()) player->RemoveInWater(); // players who are still in the water swim again
        if (player->hasTarget()) player->RemoveTarget();
        player->isAiming(false);
    }
    void OnUnloadLocation() override { LetGo(); }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
    ILocomotiveService& locomotive_ = Need();
};
REGISTER_SERVICE(LettingGoService)

} // namespace
