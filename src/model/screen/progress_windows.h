// Interfaces through which the systems use the windows of quests, notes and purchases.
#pragma once

#include "engine/streams/subscription.h"
#include "model/records/keys.h"
#include "model/records/mission_types.h"
#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"
#include "model/uid.h"

class QuestEntity;
class Sprite;

class INoteViewController {
public:
    virtual ~INoteViewController() = default;
    virtual void SetNoteUid(Uid note) = 0;
};

// During the tutorial these show nothing and do not call back.

class IQuestViewController {
public:
    virtual ~IQuestViewController() = default;
    virtual void Show(QuestEntity& quest) = 0;
    virtual void Hide(QuestEntity& quest) = 0;
    /// Ticks the quest off.
    virtual void Complete() = 0;
    /// Where the player has to travel for the next task. None if there is something to do here.
    virtual std::optional<ELocationType> Goal() const = 0;
};
class IQuestRewardsViewController {
public:
    virtual ~IQuestRewardsViewController() = default;
    virtual void Show(const std::string& title, const std::vector<RewardVo>& rewards,
                      std::function<void()> onClosed) = 0;
};
class IMissionCompleteViewController {
public:
    virtual ~IMissionCompleteViewController() = default;
    virtual void Show(EMissionId missionId) = 0;
};
/// The banner with a mission's name.
class IMissionViewController {
public:
    virtual ~IMissionViewController() = default;
    virtual void Discover(EMissionId missionId) = 0;
    virtual void Start(EMissionId missionId) = 0;
};

// These are also used in the tutorial.

class IQuestMonologueViewController {
public:
    virtual ~IQuestMonologueViewController() = default;
    /// `continueAction` runs when the player has read the text. It stays as long as the subscription, unless another
    /// text replaces it.
    [[nodiscard]] virtual Subscription Show(const std::string& description, std::function<void()> continueAction,
                                            bool background) = 0;
    virtual void Hide() = 0;
};
class IQuestTooltipController {
public:
    static constexpr float Permanent = std::numeric_limits<float>::max();
    virtual ~IQuestTooltipController() = default;
    /// `showTime` is in seconds. `deltaCoorY` is the distance above the usual place. `sprite` may be null.
    virtual void Show(const std::string& description, float showTime, float deltaCoorY,
                      std::shared_ptr<const Sprite> sprite) = 0;
    virtual void HideDescription() = 0;
};

// `onComplete` runs after the payment. It gets the number of points bought, which can be higher than requested.

class ICoinsToSurvivalPointsConvertViewController {
public:
    virtual ~ICoinsToSurvivalPointsConvertViewController() = default;
    virtual void Show(int requiredPoints, std::function<void(int)> onComplete) = 0;
};
class ICoinsToPerkPointsConvertViewController {
public:
    virtual ~ICoinsToPerkPointsConvertViewController() = default;
    virtual void Show(int requiredPoints, std::function<void(int)> onComplete) = 0;
};
/// Sells the items or coins that the player is short of.
class IFrictionlessIapPurchaseViewController {
public:
    virtual ~IFrictionlessIapPurchaseViewController() = default;
    virtual void Open(std::function<void(int)> successAction, const RewardVo& reward,
                      std::vector<EIapSourceType> sourceTypes) = 0;
};
