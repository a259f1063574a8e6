// What is on its way to the player.
#pragma once

class ActionContext;
class AttributeActionContext;
class AttributePointActionContext;
class ContainerActionContext;
class CraftStationActionContext;
class MissionActionContext;
class QuestActionContext;
class RestorableActionContext;

/// Whatever somebody gives is a command, carried out in the next frame at times. A save waits for it: what counts as
/// done without its reward would never give it.
class RewardDebts final {
public:
    RewardDebts(ActionContext& action, AttributeActionContext& attributeAction,
                AttributePointActionContext& attributePointAction, ContainerActionContext& containerAction,
                CraftStationActionContext& craftStationAction, MissionActionContext& missionAction,
                QuestActionContext& questAction, RestorableActionContext& restorableAction);

    bool IsAnyDue() const {
        return std::ranges::any_of(debts_, [](auto& isDue) { return isDue(); });
    }

private:
    std::vector<std::function<bool()>> debts_;
};
