/*
 * Switches a station's models and process effects to match its state. `OnLink` prepares the
 * effects and puts off the models until the next frame, while `Link` subscribes to the craft
 * events. Those events lead to `ShowWork` and a restoration leads to `OnRestored`; both pick the
 * model through `ShowModel`.
 */
#include "crafting/station_view.h"

#include "crafting/station_setup.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/restorable.h"
#include "world/sound_fx_helper.h"

REGISTER_COMPONENT(StationView)
REGISTER_COMPONENT(ProductModel)

void StationView::OnLink(GameEntity& entity) {
    if (!effects_->IsInitialized()) InitBelow(*effects_, GetObject(), processFxObjects_);
    FurnitureView::OnLink(entity);
    nextFrame_ = timers_->NextFrame([this] { ShowModels(); }); // by then the station has its `CraftStationEntity`
}

void StationView::OnUnlink(GameEntity& entity) {
    // A frame still pending would run `ShowModels`, which needs the linked entity, so this ends
    // before the base class unlinks.
    nextFrame_.End();
    crafting_.End();
    restoring_.End();
    FurnitureView::OnUnlink(entity);
}

void StationView::Link(CraftStationEntity& craftStation) {
    crafting_ = craftStation.Listen(*this);
    effects_->SetInProcess(craftStation.isInProcessing());
}

void StationView::OnInProcessing(CraftStationEntity& station) {
    effects_->SetInProcess(true);
    ShowWork(station);
}

void StationView::OnInProcessingRemoved(CraftStationEntity& station) {
    effects_->SetInProcess(false);
    ShowWork(station);
}

/// The station may have started or finished its work while it was hidden.
void StationView::OnHiddenRemoved(GameEntity& entity) {
    FurnitureView::OnHiddenRemoved(entity);
    const CraftStationEntity* station = craftStations_->GetEntityWithUid(entity.uid());
    effects_->SetInProcess(station && station->isInProcessing());
}

void StationView::OnRestored(RestorableEntity&) { ShowModel(true); }

void StationView::ShowModels() {
    Uid uid = LinkedEntity()->uid();
    // These stations use the same two objects for working and resting, so they don't listen for
    // restoration: `OnRestored` would show the working model.
    if (changeInProcessing_) {
        if (CraftStationEntity* station = craftStations_->GetEntityWithUid(uid)) ShowWork(*station);
        return;
    }
    RestorableEntity* restorable = restorables_->GetEntityWithUid(uid);
    if (restorable) restoring_ = restorable->Listen(*this);
    // A station without a `RestorableEntity` counts as restored.
    ShowModel(!restorable || restorable->isRestored());
}

void StationView::ShowWork(const CraftStationEntity& station) {
    if (!changeInProcessing_) return;
    // A finished product stays hidden while the station is working again.
    bool isDone = station.isCompleted() && !station.isInProcessing();
    ShowModel(station.isInProcessing());
    if (!doneObject_) return;
    doneObject_->SetActive(isDone);
    if (isDone) ShowProduct(station.uid());
    // Has to follow `ShowModel`, which switched the resting model on: completed and not processing
    // gives restored off, broken on, then done on, broken off.
    if (isDone && brokenObject_) brokenObject_->SetActive(false);
}

void StationView::ShowProduct(Uid station) {
    auto models = doneObject_->GetAllInChildren<ProductModel>(true);
    const ContainerItemEntity* slot = models.empty() ? nullptr : slots_->GetStationSlot(station);
    // With no slot, or no object type in it, every product model is hidden.
    for (ProductModel* model : models)
        model->GetObject().SetActive(slot && slot->hasObjectType() && slot->objectType() == model->of);
}

void StationView::ShowModel(bool restored) {
    if (restoredObject_) restoredObject_->SetActive(restored);
    if (brokenObject_) brokenObject_->SetActive(!restored);
}
