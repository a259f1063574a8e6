// Whether the player has ever paid. Offers depend on it.
#pragma once

#include "engine/container/service.h"
#include "engine/data/fields.h"
#include "engine/files/player_prefs.h"
#include "engine/signals/signal_bus.h"
#include "world/tutorial_service.h"

/// `None`: not known yet. A player who has paid once stays `Paying`.
ENUM(ERevenueTargetingType, None, Paying, NonPaying)

struct IRevenueTargetingHolder : Interface {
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

/// Updates the player's type while a match runs.
class RevenueTargetingService final : public Implements<IInitializable, IDisposable> {
public:
    RevenueTargetingService(IRevenueTargetingHolder& revenueTargetingHolder, ITutorialService& tutorialService,
                            SignalBus& signalBus)
        : revenue_(revenueTargetingHolder), tutorialService_(tutorialService), bus_(signalBus) {}
    void Initialize() override;
    void Dispose() override { subscriptions_.Clear(); }

private:
    void TryNonPaying();

    IRevenueTargetingHolder& revenue_;
    ITutorialService& tutorialService_;
    SignalBus& bus_;
    Subscriptions subscriptions_;
};

// --- parts of views that only some players see ---

constexpr uint32_t RevenueTargetingMark = FirstOwnMark << 9; // one bit for each type of player
/// Marks a field of a view. Despite the name of this function, only players of these types see the field: `(offer,
/// InvisibleByRevenueTargeting({ERevenueTargetingType::NonPaying}))`.
constexpr Mark InvisibleByRevenueTargeting(std::initializer_list<ERevenueTargetingType> types) {
    uint32_t bits = 0;
    for (auto type : types) bits |= RevenueTargetingMark << static_cast<int>(type);
    return {bits};
}

/// A view with fields that are marked with `InvisibleByRevenueTargeting`.
struct IRevenueTargetingUiVisibility : Interface {};

class RevenueTargetingVisibilityUiManager final : public Implements<IInitializable> {
public:
    RevenueTargetingVisibilityUiManager(std::vector<IRevenueTargetingUiVisibility*> uiVisibilities,
                                        IRevenueTargetingHolder& revenueTargetingHolder)
        : uiVisibilities_(std::move(uiVisibilities)), revenue_(revenueTargetingHolder) {}
    /// Throws if a marked field is empty.
    void Initialize() override;

private:
    std::vector<IRevenueTargetingUiVisibility*> uiVisibilities_;
    IRevenueTargetingHolder& revenue_;
};
