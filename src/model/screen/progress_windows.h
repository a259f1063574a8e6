// Interfaces through which the systems use the windows of quests, notes and purchases.
#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"
#include "model/records/keys.h"
#include "model/records/mission_types.h"
#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"
#include "model/uid.h"

class QuestEntity;
class Sprite;

struct INoteViewController : Interface {
    virtual void SetNoteUid(Uid note) = 0;
};

// Windows that show nothing during the tutorial, and call no callbacks then.

struct IQuestViewController : Interface {
    virtual void Show(QuestEntity& quest) = 0;
    virtual void Hide(QuestEntity& quest) = 0;
    /// Shows that the quest is completed.
    virtual void Complete() = 0;
    /// Returns the location to which the player has to travel for the next task. None if there is a task here.
    virtual std::optional<ELocationType> Goal() const = 0;
};
struct IQuestRewardsViewController : Interface {
    virtual void Show(const std::string& title, const std::vector<RewardVo>& rewards,
                      std::function<void()> onClosed) = 0;
};
struct IMissionCompleteViewController : Interface {
    virtual void Show(EMissionId missionId) = 0;
};
/// The banner with a mission's name.
struct IMissionViewController : Interface {
    virtual void Discover(EMissionId missionId) = 0;
    virtual void Start(EMissionId missionId) = 0;
};

// Windows that the tutorial uses too.

struct IQuestMonologueViewController : Interface {
    /// `continueAction` runs when the player has read the text. The text stays until the subscription ends or another
    /// text replaces it.
    [[nodiscard]] virtual Subscription Show(const std::string& description, std::function<void()> continueAction,
                                            bool background) = 0;
    virtual void Hide() = 0;
};
struct IQuestTooltipController : Interface {
    static constexpr float Permanent = std::numeric_limits<float>::max();
    /// `showTime` is in seconds. `deltaCoorY` is the distance above the usual place. `sprite` may be null.
    virtual void Show(const std::string& description, float showTime, float deltaCoorY,
                      std::shared_ptr<const Sprite> sprite) = 0;
    virtual void HideDescription() = 0;
};

// `onComplete` runs after the payment. It gets the number of points bought, which can be higher than requested.

struct ICoinsToSurvivalPointsConvertViewController : Interface {
    virtual void Show(int requiredPoints, std::function<void(int)> onComplete) = 0;
};
struct ICoinsToPerkPointsConvertViewController : Interface {
    virtual void Show(int requiredPoints, std::function<void(int)> onComplete) = 0;
};
/// Sells the items or coins that the player is short of.
struct IFrictionlessIapPurchaseViewController : Interface {
    virtual void Open(std::function<void(int)> successAction, const RewardVo& reward,
                      std::vector<EIapSourceType> sourceTypes) = 0;
};
