/*
 * Registers the train's views and, in the wave mode, moves a train to the interactable layer when
 * it is linked.
 */
#include "world/views/train_view.h"

#include "foundation/match_mode_service.h"
#include "foundation/utils/layer_masks.h"

REGISTER_COMPONENT(TrainThrottleView)
REGISTER_COMPONENT(TrainView)

void TrainView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    if (matchMode_->CurrentMode() == EMatchMode::Waves) GetObject().Layer(Layers::InteractableLayer);
}
