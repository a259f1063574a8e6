// What the graph of a mission calls by its name in the location.
#pragma once

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/scene/scenes.h"

/// None if nothing active is called that, or if it has no such view.
template <class T>
T* FindNamed(const Scenes& scenes, std::string_view name) {
    SceneObject* object = scenes.FindObject(name);
    return object ? object->Get<T>() : nullptr;
}

/// For tasks that want it from the start of their quest on: a miss is logged, and the task will fail.
template <class T>
Ref<T> Prepare(const Scenes& scenes, std::string_view name) {
    T* found = FindNamed<T>(scenes, name);
    if (!found) Log::Error(Format("[Missions] No {0} is called {1}", NameOf(IdOf<T>), name));
    return found;
}
