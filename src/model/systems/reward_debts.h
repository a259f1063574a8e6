// Rewards that have not reached the player yet.
#pragma once

class ActionContext;
class AttributeActionContext;
class AttributePointActionContext;
class ContainerActionContext;
class CraftStationActionContext;
class MissionActionContext;
class QuestActionContext;
class RestorableActionContext;

/// Rewards are commands, and some are carried out only in the next frame. Saves wait for them: otherwise a quest could
/// be saved as completed, and its reward would be lost.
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

/// Whether all rewards have reached the player. Call the object once a frame until it returns true. It does so after 10
/// frames in any case.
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
