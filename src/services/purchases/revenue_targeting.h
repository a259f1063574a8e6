// Who pays and who does not: they are offered different things.
#pragma once

#include "engine/container/service.h"
#include "engine/data/enums.h"
#include "foundation/vzutils/prefs/player_prefs.h"

/// None: not known yet. A player who once paid stays `Paying`.
ENUM(ERevenueTargetingType, None, Paying, NonPaying)

class IRevenueTargetingHolder {
public:
    virtual ~IRevenueTargetingHolder() = default;
    virtual ERevenueTargetingType Type() const = 0;
    virtual void SetPlayerType(ERevenueTargetingType type) = 0;
};

class RevenueTargetingHolder final : public Implements<IRevenueTargetingHolder, IInitializable> {
public:
    explicit RevenueTargetingHolder(IPlayerPrefsManager& playerPrefs) : playerPrefs_(playerPrefs) {}
    void Initialize() override;
    ERevenueTargetingType Type() const override { return type_; }
    void SetPlayerType(ERevenueTargetingType type) override;

private:
    IPlayerPrefsManager& playerPrefs_;
    ERevenueTargetingType type_{};
};
