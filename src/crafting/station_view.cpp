#include "crafting/station_view.h"

#include "model/craft_station.h"
#include "model/game.h"
#include "model/restorable.h"
#include "world/sound_fx_helper.h"

REGISTER_COMPONENT(StationView)

void StationView::OnLink(GameEntity& entity) {
    if (!effects_->IsInitialized()) InitBelow(*effects_, GetObject(), processFxObjects_);
    FurnitureView::OnLink(entity);
    nextFrame_ = timers_->NextFrame([this] { ShowModels(); }); // by then the station has its other entities
}

void StationView::OnUnlink(GameEntity& entity) {
    nextFrame_.End();
    crafting_.End();
    restoring_.End();
    FurnitureView::OnUnlink(entity);
}

void StationView::Link(CraftStationEntity& craftStation) {
    crafting_ = craftStation.Listen(*this);
    effects_->SetInProcess(craftStation.isInProcessing());
}

void StationView::OnInProcessing(CraftStationEntity&) {
    effects_->SetInProcess(true);
    if (changeInProcessing_) ShowModel(true);
}

void StationView::OnInProcessingRemoved(CraftStationEntity&) {
    effects_->SetInProcess(false);
    if (changeInProcessing_) ShowModel(false);
}

/// It may have worked while it was carried.
void StationView::OnHiddenRemoved(GameEntity& entity) {
    FurnitureView::OnHiddenRemoved(entity);
    const CraftStationEntity* station = craftStations_->GetEntityWithUid(entity.uid());
    effects_->SetInProcess(station && station->isInProcessing());
}

void StationView::OnRestored(RestorableEntity&) { ShowModel(true); }

void StationView::ShowModels() {
    Uid uid = LinkedEntity()->uid();
    if (changeInProcessing_) {
        if (CraftStationEntity* station = craftStations_->GetEntityWithUid(uid)) ShowModel(station->isInProcessing());
        return;
    }
    RestorableEntity* restorable = restorables_->GetEntityWithUid(uid);
    if (restorable) restoring_ = restorable->Listen(*this);
    ShowModel(!restorable || restorable->isRestored());
}

void StationView::ShowModel(bool restored) {
    if (restoredObject_) restoredObject_->SetActive(restored);
    if (brokenObject_) brokenObject_->SetActive(!restored);
}
