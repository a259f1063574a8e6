// When ads are shown, and how the emulated ones behave.
#pragma once

#include "engine/data/fields.h"
#include "engine/interface.h"
#include "services/ads/ad_types.h"

struct IAdEmulatorSettings : Interface {
    /// How loading ends: `Fail` and `Forbidden` are failures.
    virtual EAdState AdState() const = 0;
    virtual EAdType AdType() const = 0;
    virtual float DelayTimeS() const = 0; // until an ad is loaded
    virtual int LoadFailsInRow() const = 0;
    virtual bool PreloadAutomatically() const = 0;
};

/// How many windows are opened or closed between two ads.
struct IShowAdsSettingsBase : Interface {
    virtual int ShowInterstitialWhenInventoryOpenedTimes() const = 0;
    virtual int ShowInterstitialWhenCraftOpenedTimes() const = 0;
    virtual int ShowInterstitialAfterCloseTimes() const = 0;
};

ENUM(LogicOperator, And, Or)

/// One condition for showing an ad. The conditions are combined in the order of their indices.
struct IAdBattleCondition : Interface {
    virtual int Index() const = 0;
    virtual ::LogicOperator LogicOperator() const = 0;
    virtual bool Activated() const = 0;
    /// Throws until `SetComparision` was called.
    virtual bool Resolve() const = 0;
};

class BasicAdBattleCondition : public IAdBattleCondition {
public:
    int Index() const override { return index; }
    ::LogicOperator LogicOperator() const override { return logicOperator; }
    bool Activated() const override { return activated; }

    FIELDS(BasicAdBattleCondition, index, (logicOperator, Named("operator")), activated)

private:
    int index = 0;
    ::LogicOperator logicOperator{};
    bool activated = false;
};

class BattleRanksCondition final : public BasicAdBattleCondition {
public:
    void SetComparision(int rank) { rank_ = rank; }
    bool Resolve() const override {
        if (!rank_) throw std::invalid_argument("Rank is not set");
        return std::ranges::find(ranks, *rank_) != ranks.end();
    }

    DERIVED_FIELDS(BattleRanksCondition, BasicAdBattleCondition, ranks)

private:
    std::vector<int> ranks;
    std::optional<int> rank_;
};

class SessionCondition final : public BasicAdBattleCondition {
public:
    void SetComparision(int sessionCount) { sessionCount_ = sessionCount; }
    bool Resolve() const override {
        if (!sessionCount_) throw std::invalid_argument("Session count is not set");
        return *sessionCount_ > sessionCountGreaterThen;
    }

    DERIVED_FIELDS(SessionCondition, BasicAdBattleCondition, sessionCountGreaterThen)

private:
    int sessionCountGreaterThen = 0;
    std::optional<int> sessionCount_;
};

class BattleCountCondition final : public BasicAdBattleCondition {
public:
    void SetComparision(int battleCount) { battleCount_ = battleCount; }
    bool Resolve() const override {
        if (!battleCount_) throw std::invalid_argument("Battle count is not set");
        return *battleCount_ > battleCountGreaterThen;
    }

    DERIVED_FIELDS(BattleCountCondition, BasicAdBattleCondition, battleCountGreaterThen)

private:
    int battleCountGreaterThen = 0;
    std::optional<int> battleCount_;
};

struct IAdBattleResolveConditions : Interface {
    // Call `SetComparision` on each condition before you use `GetList`.
    virtual BattleRanksCondition& BattleRanks() = 0;
    virtual SessionCondition& Session() = 0;
    virtual BattleCountCondition& BattleCount() = 0;
    virtual std::vector<IAdBattleCondition*> GetList() = 0;
};
