/*
 * Registers the train's views and moves the train to the interactable layer when it is linked in
 * wave mode.
 */
#include "train/aimable_train_view.h"

#include "model/systems/match_mode_service.h"
#include "world/layer_masks.h"

REGISTER_COMPONENT(TrainThrottleView)
REGISTER_COMPONENT(TrainView)

void TrainView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    if (matchMode_->CurrentMode() == EMatchMode::Waves) GetObject().Layer(Layers::InteractableLayer);
}
