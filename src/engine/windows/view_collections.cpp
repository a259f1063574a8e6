/*
 * Creates a collection's views from its template, through its container.
 */
#include "engine/windows/view_collections.h"

#include "engine/scene/scenes.h"

SceneObject& ViewMaker::MakeCopy(SceneObject* parent) const {
    return container_->InstantiateTemplate(viewTemplate.name, {.parent = parent});
}
