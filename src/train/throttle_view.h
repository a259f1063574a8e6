// Handles that the player can use, such as the throttle of the train.
#pragma once

#include "engine/render/model.h"
#include "world/linkable_view.h"
#include "world/object_highlight_service.h"

struct IFxHelper;

/// Blinks while the player looks at it, and shows effects while it is in use. Remains when its entity is destroyed.
class UsableView : public LinkableView,
                   public IUsedListener,
                   public IUsedRemovedListener,
                   public IInteractingListener,
                   public IInteractingRemovedListener {
public:
    DERIVED_FIELDS(UsableView, LinkableView, (renderer_, Near()), fxRoot_)

    void OnUsed(GameEntity& entity) override;
    void OnUsedRemoved(GameEntity& entity) override;
    void OnInteracting(GameEntity& entity) override;
    void OnInteractingRemoved(GameEntity& entity) override;

protected:
    void OnStarted() override;
    void DestroyObject() override;
    void OnDestroyed() override;
    /// Adds more parts that blink.
    virtual void ConfigureHighlight(IObjectHighlightHandler& /*handler*/) {}

private:
    Ref<Model> renderer_;
    Ref<Transform> fxRoot_; // the object with the effects; by default this object
    Needed<IObjectHighlightService> highlights_{this};
    Needed<IFxHelper> effects_{this};
    std::shared_ptr<IObjectHighlightHandler> highlight_;
};
