#pragma once

#include "engine/tween/tween.h"
#include "world/interactable_view.h"

class IRandomProvider;
class ISoundBase;
class IVzAudio;

/// Shakes under the axe, falls when it is used up, sinks into the ground, and stands again when it has grown back.
class TreeView final : public InteractableView {
public:
    DERIVED_FIELDS(TreeView, InteractableView, shakeTarget_, (kinds_, Named("kinds")))

    void OnInteracted(GameEntity& entity) override;
    void OnInvisible(GameEntity& entity) override;
    void OnInvisibleRemoved(GameEntity& entity) override;
    Tween DoShake(float seconds, float degrees);

protected:
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;

private:
    Quaternion Fallen() const;

    Ref<Transform> shakeTarget_;          // itself, if nothing is said
    std::vector<Ref<SceneObject>> kinds_; // one of them is seen; who is named twice grows twice as often
    Tween fall_;
    bool stands_ = false;
    Needed<IRandomProvider> random_{this};
    Needed<IVzAudio> audio_{this};
    Needed<ISoundBase> sounds_{this};
};
