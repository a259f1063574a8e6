// What the steps of a running quest leave for later ones, by name.
#pragma once

#include "model/components/standard.h"
#include "model/quest.h"

namespace QuestParams {

constexpr std::string_view Finger =
    "finger"; // a subscription, `std::shared_ptr<Subscription>`: the finger goes with it
constexpr std::string_view Arrow = "tutorial_arrow";       // its scene object, `Ref<SceneObject>`
constexpr std::string_view EmptyMarker = "EmptyMarkerUid"; // of the marker at a point

inline bool Has(const QuestEntity& quest, std::string_view name) {
    return quest.questParams().contains(std::string(name));
}
inline void Put(QuestEntity& quest, std::string_view name, std::any value) {
    auto params = quest.questParams();
    params[std::string(name)] = std::move(value);
    quest.ReplaceQuestParams(std::move(params));
}
/// Takes it away. None if it is not there, or is something else.
template <class T>
std::optional<T> Take(QuestEntity& quest, std::string_view name) {
    auto params = quest.questParams();
    auto found = params.extract(std::string(name));
    if (!found) return {};
    quest.ReplaceQuestParams(std::move(params));
    T* value = std::any_cast<T>(&found.mapped());
    return value ? std::optional(std::move(*value)) : std::nullopt;
}

} // namespace QuestParams
