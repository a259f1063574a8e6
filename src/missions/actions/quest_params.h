// What the steps of a running quest leave on the screen: it goes when a later action takes it away, or with the quest.
#pragma once

#include "engine/streams/subscription.h"
#include "model/components/standard.h"
#include "model/quest.h"

namespace QuestParams {

constexpr std::string_view Finger = "finger", Arrow = "tutorial_arrow", EmptyMarker = "EmptyMarkerUid",
                           TouchFilter = "touch_filter", BlockedStick = "blocked_stick", Tooltip = "tooltip";

inline bool Has(const QuestEntity& quest, std::string_view name) {
    return quest.questParams().contains(std::string(name));
}
inline void Remove(QuestEntity& quest, std::string_view name) {
    auto params = quest.questParams();
    if (auto removed = params.extract(std::string(name))) quest.ReplaceQuestParams(std::move(params));
}
/// In the place of what was left under that name.
inline void Leave(QuestEntity& quest, std::string_view name, std::function<void()> remove) {
    Remove(quest, name);
    auto params = quest.questParams();
    params[std::string(name)] = std::make_shared<Subscription>(std::move(remove));
    quest.ReplaceQuestParams(std::move(params));
}

} // namespace QuestParams
