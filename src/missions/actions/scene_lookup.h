// Finds scene objects by the names in the graph of a mission.
#pragma once

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/scene/scenes.h"

/// Null if no active object has that name, or if it has no such view.
template <class T>
T* FindNamed(const Scenes& scenes, std::string_view name) {
    SceneObject* object = scenes.FindObject(name);
    return object ? object->Get<T>() : nullptr;
}

/// Finds an object for a task at the start of its quest. Logs an error if there is none, and the task will fail.
template <class T>
Ref<T> Prepare(const Scenes& scenes, std::string_view name) {
    T* found = FindNamed<T>(scenes, name);
    if (!found) Log::Error(Format("[Missions] No {0} is called {1}", NameOf(IdOf<T>), name));
    return found;
}
