#pragma once

#include "engine/tween/tween.h"
#include "world/views/usable_view.h"

/// The throttle: two levers that go up and down together, and the speed with them.
class LocomotiveMoveHandleView final : public UsableView {
public:
    /// A locked one can not be pulled.
    void Locked(bool locked);
    void OnUsed(GameEntity& entity) override;
    void OnUsedRemoved(GameEntity& entity) override;
    DERIVED_FIELDS(LocomotiveMoveHandleView, UsableView, (rendererSecond_, Named("rendererSecond"), Near()), (throttleHandle1_, Named("throttleHandle1")),
                   (throttleHandle2_, Named("throttleHandle2")))

protected:
    void OnUnlink(GameEntity& entity) override;
    void ConfigureHighlight(IObjectHighlightHandler& handler) override;

private:
    void Move(float height, float speed);

    Ref<Model> rendererSecond_;
    Ref<Transform> throttleHandle1_, throttleHandle2_;
    Tween moving_;
};
