/*
 * Hands the state of the sun and the clouds to the renderer: rotation gives the direction of the
 * light, radius its strength, and the rain flag starts or stops the particles.
 */
#include "world/views/sky_views.h"

#include "engine/engine.h"
#include "model/game.h"

REGISTER_COMPONENT(SunView)
REGISTER_COMPONENT(CloudsView)

void SunView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    // A radius set before the link is applied here.
    if (entity.hasRadius()) OnRadius(entity, entity.radius().Value);
}

void SunView::OnRotation(GameEntity& entity, Quaternion value) {
    // The base goes first, since the direction is read from the transform afterwards.
    ObjectView::OnRotation(entity, value);
    GetEngine().render.sun.direction = GetTransform().Forward();
}

void SunView::OnRadius(GameEntity&, float value) { GetEngine().render.sun.strength = value; }

void CloudsView::OnClouds(GameEntity&, bool rainEnabled) {
    if (rainEnabled) rain_->Play();
    else rain_->Stop();
}
