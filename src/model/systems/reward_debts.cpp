/*
 * Builds the list of questions that `IsAnyDue` asks, one for each context of commands. Each is a
 * closure over live groups, so the constructor runs once and later calls see the counts of that
 * moment. Two contexts are filtered by kind of command; in the other six, whatever is not marked
 * as destroyed counts.
 */
#include "model/systems/reward_debts.h"

#include "model/action.h"
#include "model/attribute_action.h"
#include "model/attribute_point_action.h"
#include "model/container_action.h"
#include "model/craft_station_action.h"
#include "model/mission_action.h"
#include "model/quest_action.h"
#include "model/restorable_action.h"

RewardDebts::RewardDebts(ActionContext& action, AttributeActionContext& attributeAction,
                         AttributePointActionContext& attributePointAction, ContainerActionContext& containerAction,
                         CraftStationActionContext& craftStationAction, MissionActionContext& missionAction,
                         QuestActionContext& questAction, RestorableActionContext& restorableAction) {
    auto add = [this](auto& commands, auto matcher) {
        using M = typename std::remove_reference_t<decltype(commands)>::Matcher;
        // Commands marked as destroyed may still exist in the context, but they no longer hold up
        // a save.
        debts_.push_back([due = commands.GetGroup(matcher.NoneOf(M::Destroyed()))] { return due.Count() > 0; });
    };
    // In these two contexts, only rewards count. There are always other commands too, such as changes of hunger.
    using A = ActionMatcher;
    using P = AttributeActionMatcher;
    add(action, A::AnyOf(A::ClaimReward(), A::CompletePurchaseProduct(), A::AddAllRewardsInContainer(),
                         A::CompleteRemoveBlockage()));
    add(attributeAction, P::AnyOf(P::ChangeCoins(), P::ChangeExperience(), P::ChangeFuel(), P::ChangeLevel(),
                                  P::ChangePerkPoints(), P::ChangeSurvivalPoints()));

    auto addAll = [this](auto& commands) {
        using M = typename std::remove_reference_t<decltype(commands)>::Matcher;
        // With 3 commands, 2 of them destroyed, 3 > 2 and something is due; with 2 of 2, nothing
        // is. The context is captured by reference and must outlive this object.
        debts_.push_back(
            [&commands, done = commands.GetGroup(M::Destroyed())] { return commands.Count() > done.Count(); });
    };
    addAll(attributePointAction);
    addAll(containerAction);
    addAll(craftStationAction);
    addAll(missionAction);
    addAll(questAction);
    addAll(restorableAction);
}
