/*
 * Limits work to what is near a target that is set from outside; without one, the frame methods do
 * nothing. One behaviour shows and hides objects as the target moves, the other sways tree crowns
 * from a list that it rebuilds about twice a second.
 */
#include "environment/nearby_effects.h"

#include "engine/engine.h"

REGISTER_COMPONENT(MeshRenderableBehaviour)
REGISTER_COMPONENT(RenderDisableBehaviour)
REGISTER_COMPONENT(TreeCrownView)
REGISTER_COMPONENT(TreesAnimationBehaviour)

// --- shown only nearby ---

void ARenderableBehaviour::SetActive(bool active) {
    // The flag starts as true, so a first call with false really hides the object. Repeated calls
    // do nothing.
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
    // Both sides are squared: a setting of 25 means a move of 5 metres.
    if ((position - previousPosition_).SqrMagnitude() < static_cast<float>(sqrExecutionOffset_)) return;
    previousPosition_ = position;
    for (auto& renderable : renderables_)
        if (renderable)
            renderable->SetActive((position - renderable->Position()).SqrMagnitude() <
                                  renderable->Radius() * renderable->Radius());
}

// --- trees in the wind ---

void TreesAnimationBehaviour::FindTrees() {
    standing_.clear();
    auto add = [this](const Ref<Transform>& crown) {
        // A parent that leans more than about 18 degrees (cosine 0.95) counts as felled. A crown
        // without a parent counts as standing.
        bool isFelled = crown && crown->Parent() && crown->Parent()->Up().y < 0.95f;
        if (crown && !isFelled) standing_.push_back({crown, crown->Position()});
    };
    std::ranges::for_each(crowns_, add);
    if (!crowns_.empty()) return;
    for (const TreeCrownView* tree : std::get<0>(GetEngine().scenes.KnownOf<TreeCrownView>()))
        std::ranges::for_each(tree->crowns, add);
}

void TreesAnimationBehaviour::Frame() {
    constexpr float Reach = 50, // metres, seen from above
        FindEveryS = 0.5f;      // trees appear and are felled
    if (!target_) return;
    float now = GetEngine().clock.Time();
    if (now >= findAgainAt_) {
        findAgainAt_ = now + FindEveryS;
        FindTrees();
    }
    Vector3 player = target_->Position();
    for (auto& [crown, place] : standing_) {
        Vector3 way = place - player;
        if (!crown || way.x * way.x + way.z * way.z > Reach * Reach) continue;
        float phase = Vector2{place.x * detail_, place.z * detail_}.Magnitude() + now * speed_;
        // The sine without its sign, 0 to 1, is stretched to -1 to 1: with an amplitude of 15, a
        // phase of 0 gives -15 degrees and a phase of pi / 2 gives 15.
        crown->LocalRotation(
            Quaternion::AngleAxis(amplitudeAngle_ * (2 * std::abs(std::sin(phase)) - 1), Vector3::Right()));
    }
}
