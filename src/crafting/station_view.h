#pragma once

#include "building/furniture_view.h"
#include "engine/interface.h"
#include "engine/time/timers.h"
#include "model/events/craft_station.h"
#include "model/events/restorable.h"
#include "world/indexed_view.h"

class CraftStationContext;
class CraftStationEntity;
struct IFxHelper;
struct IStationSlotService;
class RestorableContext;
class RestorableEntity;

struct IRestorableView : Interface {
    virtual bool IsRestorable() const = 0;
};

/// A view that is linked to a `CraftStationEntity` besides its `GameEntity`.
struct ICraftStationLinkable : Interface {
    virtual void Link(CraftStationEntity& craftStation) = 0;
};

/// One of several models below the `doneObject` of a station. Each shows one type of product.
class ProductModel final : public Component {
public:
    EObjectType of{};
    DERIVED_FIELDS(ProductModel, Component, (of, Required()))
};

/// A station, which glows and rattles while it works. Stations that can be restored have one model for broken and one
/// for restored. Stations that change with their work have one model for working and one for resting, and sometimes a
/// third for a waiting product.
class StationView final : public FurnitureView,
                          public IIndexedView,
                          public IRestorableView,
                          public ICraftStationLinkable,
                          public ICraftStationInProcessingListener,
                          public ICraftStationInProcessingRemovedListener,
                          public ICraftStationCompletedListener,
                          public ICraftStationCompletedRemovedListener,
                          public IRestoredListener {
public:
    EObjectType objectType{};
    EStationType stationType = EStationType::None;
    DERIVED_FIELDS(StationView, FurnitureView, index_, objectType, stationType, restorable_, changeInProcessing_,
                   restoredObject_, brokenObject_, doneObject_, processFxObjects_)

    int Index() const override { return index_; }
    void Index(int index) override { index_ = index; }
    bool IsRestorable() const override { return restorable_; }

    using FurnitureView::Link;
    void Link(CraftStationEntity& craftStation) override;
    void OnInProcessing(CraftStationEntity& entity) override;
    void OnInProcessingRemoved(CraftStationEntity& entity) override;
    void OnCompleted(CraftStationEntity& entity) override { ShowWork(entity); }
    void OnCompletedRemoved(CraftStationEntity& entity) override { ShowWork(entity); }
    void OnRestored(RestorableEntity& entity) override;
    void OnHiddenRemoved(GameEntity& entity) override;

    void OnInteracted(GameEntity&) override {}

protected:
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;

private:
    void ShowModels();
    void ShowModel(bool restored);
    void ShowWork(const CraftStationEntity& station);
    void ShowProduct(Uid station);

    int index_ = 0;
    bool restorable_ = false, changeInProcessing_ = false;
    Ref<SceneObject> restoredObject_, brokenObject_, doneObject_;
    std::vector<Ref<SceneObject>> processFxObjects_;
    Needed<CraftStationContext> craftStations_{this};
    Needed<RestorableContext> restorables_{this};
    Needed<IFxHelper> effects_{this};
    Needed<Timers> timers_{this};
    Needed<IStationSlotService> slots_{this};
    Subscription crafting_, restoring_, nextFrame_;
};
