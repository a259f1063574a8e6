/*
 * Finds objects by following dotted names through the field tables of components, and prepares
 * them for lessons. FindViewPart does the search, and the functions after it use the result to
 * allow touches or to hide a button. Missing parts are skipped or returned as null, not reported.
 */
#include "ui/tutorial/view_parts.h"

#include "engine/engine.h"
#include "ui/framework/touch_filter.h"

namespace {

SceneObject* Follow(const SceneObject& object, std::string_view member) {
    for (auto& component : object.Components()) {
        const ComponentType* type = ComponentType::Of(*component);
        if (!type) continue;
        // A field matches by either of its two names, but it must be a reference; others of that
        // name are passed over.
        for (const Field& field : type->fields().fields)
            if ((field.name == member || field.member == member) && field.type().name == "reference")
                return static_cast<const RefInfo*>(field.type().extra)
                    ->object(field.In(dynamic_cast<const void*>(component.get())));
    }
    return nullptr;
}

} // namespace

SceneObject* FindViewPart(const Scenes& scenes, std::string_view path) {
    // Without a dot, find returns npos, which min cuts to the length, so the loop ends.
    // "MoveView.stick.touch" takes two rounds: stick, then touch.
    auto end = std::min(path.find('.'), path.size());
    SceneObject* object = scenes.FindObject(path.substr(0, end), true);
    while (object && end < path.size()) {
        path.remove_prefix(end + 1);
        end = std::min(path.find('.'), path.size());
        object = Follow(*object, path.substr(0, end));
    }
    return object;
}

std::vector<int64_t> IdsOf(const SceneObject& object) {
    std::vector<int64_t> ids;
    object.Visit([&](const SceneObject& part) { ids.push_back(part.InstanceId()); });
    return ids;
}

void AllowAtAnyTime(const Scenes& scenes, IUiFilter& filter) {
    auto allow = [&](std::string_view part) {
        if (SceneObject* allowed = FindViewPart(scenes, part)) filter.SetFilter(IdsOf(*allowed));
    };
    allow("InteractView.ButtonInGameMenu");
    if (!scenes.GetEngine().input.IsAtDesk()) return;
    for (auto part : {"MoveView", "TouchpadView", "InteractView.ButtonJump", "InteractView.ButtonStealth",
                      "InteractView.ButtonTogglePerson"})
        allow(part);
}

std::function<void()> HideUseButton(const Scenes& scenes) {
    SceneObject* button = FindViewPart(scenes, "InteractView.interactLinkableButton");
    // Callers get a function they can call in either case.
    if (!button) return [] {};
    button->SetActive(false);
    // The button may be destroyed before the lesson ends, so the Ref is tested again.
    return [button = Ref(*button)] {
        if (button) button->SetActive(true);
    };
}
