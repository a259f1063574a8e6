#include "environment/nearby_effects.h"

#include "engine/engine.h"

REGISTER_COMPONENT(MeshRenderableBehaviour)
REGISTER_COMPONENT(RenderDisableBehaviour)
REGISTER_COMPONENT(TreeCrownView)
REGISTER_COMPONENT(TreesAnimationBehaviour)

// --- shown only nearby ---

void ARenderableBehaviour::SetActive(bool active) {
    if (std::exchange(rendered_, active) == active) return;
    if (active) RenderEnable();
    else RenderDisable();
}

void MeshRenderableBehaviour::Show(bool show) {
    for (auto& renderer : renderers_)
        if (renderer) renderer->Enabled(show);
}

void RenderDisableBehaviour::OnStarted() {
    for (auto& renderable : renderables_) renderable->SetActive(false);
}

void RenderDisableBehaviour::Frame() {
    if (!target_) return;
    Vector3 position = target_->Position();
    if ((position - previousPosition_).SqrMagnitude() < static_cast<float>(sqrExecutionOffset_)) return;
    previousPosition_ = position;
    for (auto& renderable : renderables_)
        if (renderable)
            renderable->SetActive((position - renderable->Position()).SqrMagnitude() <
                                  renderable->Radius() * renderable->Radius());
}

// --- trees in the wind ---

void TreesAnimationBehaviour::OnLinked() {
    if (!crowns_.empty()) return;
    for (TreeCrownView* tree : GetObject().GetAllInChildren<TreeCrownView>(true))
        crowns_.insert(crowns_.end(), tree->crowns.begin(), tree->crowns.end());
}

void TreesAnimationBehaviour::Frame() {
    constexpr float Reach = 50; // metres, seen from above
    if (!target_) return;
    Vector3 player = target_->Position();
    float time = static_cast<float>(GetEngine().clock.Time()) * speed_;
    for (auto& crown : crowns_) {
        if (!crown) continue;
        Vector3 place = crown->Position(), way = place - player;
        if (way.x * way.x + way.z * way.z > Reach * Reach) continue;
        float phase = Vector2{place.x * detail_, place.z * detail_}.Magnitude() + time;
        crown->LocalRotation(
            Quaternion::AngleAxis(amplitudeAngle_ * (2 * std::abs(std::sin(phase)) - 1), Vector3::Right()));
    }
}
