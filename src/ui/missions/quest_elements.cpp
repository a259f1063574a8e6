/*
 * Turns rewards into rows with an icon and an amount, and words the task that sends the player to
 * another location.
 */
#include "ui/missions/quest_elements.h"

#include "engine/data/text.h"
#include "items/icons.h"
#include "model/records/object_type.h"
#include "places/location_settings.h"

REGISTER_COMPONENT(QuestReward)
REGISTER_COMPONENT(CollectionQuestReward)
REGISTER_COMPONENT(QuestElement)
REGISTER_COMPONENT(CollectionQuest)

std::string GoToLocation(ELocationType place, const ILocationSettingsBase& locations) {
    return "Go to location " + locations.GetTitle(place);
}

// Only a reward of type `Object` uses `objectType`; for the other types that field is ignored.
Icon IconOf(const RewardVo& reward, const IIconsDatabase& icons) {
    switch (reward.rewardType) {
    case ERewardType::Coins: return icons.GetCoinIcon();
    case ERewardType::Experience: return icons.GetExperiencePointIcon();
    case ERewardType::Gasoline: return icons.GetIconObject(EObjectType::Gasoline);
    case ERewardType::Object: return icons.GetIconObject(reward.objectType);
    case ERewardType::SurvivalPoints: return icons.GetSurvivalPointIcon();
    case ERewardType::PerkPoints: return Sprite::Of("star"); // the same as on the button to the perks
    }
    // Reached only by a value that no case names. `SetRewards` then passes an empty icon to the
    // image.
    return nullptr;
}

void QuestElement::SetRewards(const std::vector<RewardVo>& added) {
    // Creates one row per reward, in the given order. An empty list leaves the rows as they are.
    for (const RewardVo& reward : added) {
        QuestReward& view = rewards->Create();
        view.rewardIcon->Sprite(IconOf(reward, *icons_));
        view.amount->Value(Format("{0}", reward.amount));
    }
}
