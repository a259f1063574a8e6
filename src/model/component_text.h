// Converts fields of components to text for logs. `text("…")` in the component tables uses these functions.
#pragma once

#include "engine/data/text.h"
#include "engine/math/math.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/transform.h"
#include "engine/tree/behaviour_tree.h"

class AModelView;
struct ILinkable;
struct IMissionTriggerProvider;

/// Set by the modules that define these types, because this module cannot include them.
template <class T>
inline std::string (*textOf)(const T& value) = nullptr;
template <class T>
std::string TextFrom(const T& value) {
    return value && textOf<T> ? textOf<T>(value) : "Null";
}

inline std::string ToText(const Vector3& v) { return Format("({0:F2}, {1:F2}, {2:F2})", v.x, v.y, v.z); }
inline std::string ToText(const Ref<Transform>& transform) {
    return transform ? std::string(transform->GetObject().Name()) : "Null";
}
inline std::string ToText(const std::shared_ptr<BehaviourTree>& tree) { return tree ? tree->Name() : "Null"; }
inline std::string ToText(const Ref<NavMeshAgent>& agent) { return agent ? NameOf(agent->PathStatus()) : "Null"; }
inline std::string ToText(const Ref<AModelView>& view) { return TextFrom(view); }
inline std::string ToText(const Ref<ILinkable>& view) { return TextFrom(view); }
inline std::string ToText(IMissionTriggerProvider* const& provider) { return TextFrom(provider); }
