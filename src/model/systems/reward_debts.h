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

/// Whoever waits until all has arrived asks once a frame. For what never does, nobody waits for ever.
class AllArrived final {
public:
    explicit AllArrived(const RewardDebts& debts) : debts_(debts) {}
    bool operator()() {
        constexpr int LongestWait = 10;
        frames_ = debts_.IsAnyDue() ? frames_ + 1 : 0;
        return frames_ == 0 || frames_ > LongestWait;
    }

private:
    const RewardDebts& debts_;
    int frames_ = 0;
};
