#include "engine/audio/sound_player.h"
#include "engine/engine.h"
#include "engine/math/random.h"
#include "engine/tween/scene_tweens.h"
#include "engine/tween/tween.h"
#include "model/game.h"
#include "world/interactable_view.h"
#include "world/location_parts.h"
#include "world/sound_settings.h"

namespace {

/// Shakes when it is hit, falls when it is used up, sinks into the ground, and stands again when it has grown back.
class TreeView final : public InteractableView {
public:
    DERIVED_FIELDS(TreeView, InteractableView, shakeTarget_, (model_, Near()), meshes_)

    void OnInteracted(GameEntity& entity) override;
    void OnInvisible(GameEntity& entity) override;
    void OnInvisibleRemoved(GameEntity& entity) override;
    Tween DoShake(float seconds, float degrees);

protected:
    void OnLink(GameEntity& entity) override;
    void OnUnlink(GameEntity& entity) override;

private:
    Quaternion Fallen() const;

    Ref<Transform> shakeTarget_; // by default the whole tree
    Ref<Model> model_;
    /// What grows in each location. A mesh that is listed twice is twice as likely.
    std::map<ELocationType, std::vector<std::string>> meshes_;
    Tween fall_;
    bool stands_ = false;
    Needed<IRandomProvider> random_{this};
    Needed<IVzAudio> audio_{this};
    Needed<ISoundBase> sounds_{this};
    Needed<ILocationViewHolder> location_{this};
};
REGISTER_COMPONENT(TreeView)

} // namespace

Tween TreeView::DoShake(float seconds, float degrees) {
    return ShakeRotation(shakeTarget_ ? *shakeTarget_ : GetTransform(), seconds, degrees, 10, 90);
}

void TreeView::OnInteracted(GameEntity& entity) {
    InteractableView::OnInteracted(entity);
    DoShake(0.4f, 1.3f);
    audio_->PlayFx(sounds_->GetRandomClip(ESoundFxType::TreeChop));
}

Quaternion TreeView::Fallen() const {
    Vector3 axis{random_->Value(), 0, random_->Value()};
    axis = axis.Magnitude() < 1e-5f ? Vector3() : axis.Normalized();
    return Quaternion::Euler({0, GetTransform().EulerAngles().y, 0}) * Quaternion::AngleAxis(90, axis);
}

void TreeView::OnInvisible(GameEntity& entity) {
    if (!std::exchange(stands_, false)) return InteractableView::OnInvisible(entity); // felled before the player came
    SetColliders(false);
    entity.isResourceDestroying(true);
    // The trunk is visible until it has sunk into the ground.
    fall_.Kill();
    Sequence fall = SequenceOf(*this);
    fall.Append(RotateTo(GetTransform(), Fallen(), 2.5f).Ease(Ease::InCubic));
    fall.Append(DoShake(0.6f, 1.5f));
    fall.Wait(2);
    fall.Append(LocalMoveYTo(GetTransform(), GetTransform().LocalPosition().y - 3, 15));
    fall.OnComplete([this] {
        if (GameEntity* tree = LinkedEntity()) tree->isResourceDestroying(false);
        ShowRenderers(false);
    });
    fall_ = fall;
}

void TreeView::OnInvisibleRemoved(GameEntity& entity) {
    fall_.Kill();
    stands_ = true;
    InteractableView::OnInvisibleRemoved(entity);
}

void TreeView::OnLink(GameEntity& entity) {
    InteractableView::OnLink(entity);
    auto location = location_->Value();
    if (!location || !entity.hasPosition()) return;
    auto found = meshes_.find(location->LocationType());
    if (found == meshes_.end()) return;
    // The same place always has the same tree, so saves need not store its look.
    Vector3 place = entity.position();
    auto number = static_cast<size_t>(std::abs(std::lround(place.x * 7) + std::lround(place.z * 3)));
    model_->mesh = found->second[number % found->second.size()];
}

void TreeView::OnUnlink(GameEntity& entity) {
    fall_.Kill();
    stands_ = false;
    InteractableView::OnUnlink(entity);
}
