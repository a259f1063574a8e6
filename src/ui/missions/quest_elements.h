// One line with a quest's title and rewards. The diary, the reward window and the window at the end of a mission use
// it.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/windows/view_collections.h"
#include "model/records/keys.h"
#include "model/records/reward_vo.h"

struct IIconsDatabase;
struct ILocationSettingsBase;

/// The task shown while the mission continues at another location.
std::string GoToLocation(ELocationType place, const ILocationSettingsBase& locations);
std::shared_ptr<const Sprite> IconOf(const RewardVo& reward, const IIconsDatabase& icons);

class QuestReward final : public UiView {
public:
    Ref<Image> rewardIcon;
    Ref<Text> amount;
    DERIVED_FIELDS(QuestReward, UiView, (rewardIcon, Part()), (amount, Part()))
};
class CollectionQuestReward final : public UiListCollection<QuestReward> {};

class QuestElement final : public UiView {
public:
    Ref<Text> textTitle;
    Ref<SceneObject> checkboxCompleted; // a tick
    Ref<CollectionQuestReward> rewards;
    /// Adds to the rewards that are already shown.
    void SetRewards(const std::vector<RewardVo>& rewards);
    DERIVED_FIELDS(QuestElement, UiView, (textTitle, Part()), checkboxCompleted, (rewards, Part()))

private:
    Needed<IIconsDatabase> icons_{this};
};
class CollectionQuest final : public UiListCollection<QuestElement> {};
