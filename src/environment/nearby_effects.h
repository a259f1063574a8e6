// Effects that run only for things near the player.
#pragma once

#include "engine/render/model.h"
#include "environment/location_effects.h"

/// An object that is shown only while the player is within its sphere.
class ARenderableBehaviour : public Component {
public:
    Vector3 Position() const { return GetTransform().Position() + center_; }
    float Radius() const { return radius_; }
    void SetActive(bool active);
    DERIVED_FIELDS(ARenderableBehaviour, Component, center_, radius_)

protected:
    virtual void RenderEnable() = 0;
    virtual void RenderDisable() = 0;

private:
    Vector3 center_;
    float radius_ = 0;
    bool rendered_ = true;
};

class MeshRenderableBehaviour final : public ARenderableBehaviour {
public:
    DERIVED_FIELDS(MeshRenderableBehaviour, ARenderableBehaviour, (renderers_, Near()))

protected:
    void RenderEnable() override { Show(true); }
    void RenderDisable() override { Show(false); }

private:
    void Show(bool show);
    std::vector<Ref<Model>> renderers_;
};

class RenderDisableBehaviour final : public Component, public IRendererDisableService, public IFrameHook {
public:
    void SetTarget(Transform& target) override { target_ = target; }
    void Frame() override;
    DERIVED_FIELDS(RenderDisableBehaviour, Component, (renderables_, Near()), sqrExecutionOffset_)

protected:
    void OnStarted() override;

private:
    std::vector<Ref<ARenderableBehaviour>> renderables_;
    int sqrExecutionOffset_ = 0; // square metres; how far the player moves before the next update
    Ref<Transform> target_;
    Vector3 previousPosition_;
};

/// The parts of a tree that the wind moves.
class TreeCrownView final : public Component {
public:
    std::vector<Ref<Transform>> crowns;
    DERIVED_FIELDS(TreeCrownView, Component, crowns)
};

/// Sways the crowns of trees near the player, each in its own time. If `crowns_` is empty, it finds all trees, even
/// those that appear later.
class TreesAnimationBehaviour final : public Component, public ITreeAnimationService, public IFrameHook {
public:
    void SetTarget(Transform& target) override { target_ = target; }
    void Frame() override;
    DERIVED_FIELDS(TreesAnimationBehaviour, Component, crowns_, amplitudeAngle_, speed_, detail_)

private:
    struct Standing {
        Ref<Transform> crown;
        Vector3 place;
    };
    void FindTrees();

    std::vector<Ref<Transform>> crowns_;
    std::vector<Standing> standing_;
    float findAgainAt_ = 0;
    float amplitudeAngle_ = 15; // degrees to each side
    float speed_ = 0.5f, detail_ = 1;
    Ref<Transform> target_;
};
