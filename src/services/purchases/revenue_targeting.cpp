#include "services/purchases/revenue_targeting.h"

static constexpr const char* RevenueTargetingPlayerTypeKey = "RevenueTargetingPlayerType";

void RevenueTargetingHolder::Initialize() {
    type_ = static_cast<ERevenueTargetingType>(playerPrefs_.GetValue(RevenueTargetingPlayerTypeKey, 0));
}

void RevenueTargetingHolder::SetPlayerType(ERevenueTargetingType type) {
    playerPrefs_.SetValue(RevenueTargetingPlayerTypeKey, static_cast<int>(type));
    playerPrefs_.Save();
    type_ = type;
}
