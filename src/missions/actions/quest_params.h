// Things that the steps of a running quest show on the screen, such as an arrow. They disappear when a later action
// removes them, or when the quest ends.
#pragma once

#include "engine/streams/subscription.h"
#include "model/components/standard.h"
#include "model/quest.h"

namespace QuestParams {

constexpr std::string_view Finger = "finger", Arrow = "tutorial_arrow", EmptyMarker = "EmptyMarkerUid", Taker = "taker",
                           TouchFilter = "touch_filter", BlockedStick = "blocked_stick", Tooltip = "tooltip";

inline bool Has(const QuestEntity& quest, std::string_view name) {
    return quest.questParams().contains(std::string(name));
}
inline void Remove(QuestEntity& quest, std::string_view name) {
    auto params = quest.questParams();
    if (auto removed = params.extract(std::string(name))) quest.ReplaceQuestParams(std::move(params));
}
/// Calls `remove` when the name is removed or used again, or when the quest ends.
inline void Leave(QuestEntity& quest, std::string_view name, std::function<void()> remove) {
    Remove(quest, name);
    auto params = quest.questParams();
    params[std::string(name)] = std::make_shared<Subscription>(std::move(remove));
    quest.ReplaceQuestParams(std::move(params));
}

/// The changes that the actions after a step have made in the scene so far. They become permanent when all of these
/// actions have run.
class Unfinished {
public:
    Unfinished() = default;
    Unfinished(const Unfinished&) = delete;
    Unfinished& operator=(const Unfinished&) = delete;
    ~Unfinished() {
        while (!putRight_.empty()) {
            putRight_.back()();
            putRight_.pop_back();
        }
    }
    void Add(std::function<void()> putRight) { putRight_.push_back(std::move(putRight)); }
    void Stays() { putRight_.clear(); }

private:
    std::vector<std::function<void()>> putRight_; // undone in reverse order
};
constexpr std::string_view SceneChanges = "scene_changes";

/// Calls `putRight` if the quest is stopped before `StepIsDone` is called.
inline void PutRightIfLeft(QuestEntity& quest, std::function<void()> putRight) {
    if (!Has(quest, SceneChanges)) {
        auto params = quest.questParams();
        params[std::string(SceneChanges)] = std::make_shared<Unfinished>();
        quest.ReplaceQuestParams(std::move(params));
    }
    auto& changes = quest.questParams().at(std::string(SceneChanges));
    std::any_cast<const std::shared_ptr<Unfinished>&>(changes)->Add(std::move(putRight));
}
inline void StepIsDone(QuestEntity& quest) {
    if (!Has(quest, SceneChanges)) return;
    auto& changes = quest.questParams().at(std::string(SceneChanges));
    std::any_cast<const std::shared_ptr<Unfinished>&>(changes)->Stays();
}

} // namespace QuestParams
