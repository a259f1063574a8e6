// Signals about the match, the player's progress and purchases.
#pragma once

#include "model/records/match_mode.h"
#include "model/records/payment.h"
#include "model/records/purchase_types.h"
#include "model/records/virtual_balance_source.h"
#include "model/signals/marks.h"
#include "model/uid.h"

struct SignalStart {
    EMatchMode Mode = EMatchMode::Regular;

    FIELDS(SignalStart, Mode)
    static SignalMarks Marks() { return Analytics("game_started"); }
};
// The empty `FIELDS` describes a signal without parameters, so the name of the event is all that
// it reports.
struct SignalNew {
    FIELDS(SignalNew)
    static SignalMarks Marks() { return Analytics("game_new"); }
};
// Pausing and resuming share one event, and only `IsPaused` tells them apart.
struct SignalPause {
    bool IsPaused = false;

    FIELDS(SignalPause, IsPaused)
    static SignalMarks Marks() { return Analytics(); }
};
struct SignalRevive {
    FIELDS(SignalRevive)
    static SignalMarks Marks() { return Analytics(); }
};
// The given name replaces "player_dead", which would follow from the type. Renaming the struct
// therefore leaves the event as it is.
struct SignalPlayerDead {
    FIELDS(SignalPlayerDead)
    static SignalMarks Marks() { return Analytics("game.player.death"); }
};
struct SignalSeekerAppear {
    FIELDS(SignalSeekerAppear)
    static SignalMarks Marks() { return Analytics(); }
};
// This signal and the next two have no marks, so they ask for no report, log line or notification.
struct SignalPlayAgain {};
struct SignalGameStored {};
struct SignalRoundTimerUpdate {
    int TimeLeftS = 0;
};

struct SignalPlayerLevelUp {
    int Level = 0;

    FIELDS(SignalPlayerLevelUp, Level)
    static SignalMarks Marks() { return Analytics("game.player.levelup"); }
};

struct SignalDealDamageEnemy {
    Uid EnemyUid;
    EObjectType WeaponType{};
    EEnemyType EnemyType{};
    bool EnemyKilled = false;
    float Damage = 0;

    FIELDS(SignalDealDamageEnemy, EnemyUid, WeaponType, EnemyType, EnemyKilled, Damage)
    static SignalMarks Marks() {
        // `SendIf` holds back hits that do not kill: with `Damage` at 12.5 and `EnemyKilled`
        // false, neither service gets an event. `Damage` is hidden from both. `EnemyKilled` is
        // hidden only from the SDK, so `Maker` still receives it, and there it is true whenever
        // the event is sent.
        return Analytics("kill_enemy").SendIf("EnemyKilled").Hide("Damage").Hide("EnemyKilled", EAnalyst::Sdk);
    }
};

/// The analytics SDK has its own handler for this signal.
struct SignalChangeVirtualCurrencyBalance {
    ECurrency Currency{};
    int64_t Delta = 0;
    VirtualBalanceSource Source;

    // `Maker` gets the currency and the source, but not the amount.
    FIELDS(SignalChangeVirtualCurrencyBalance, Currency, Delta, Source)
    static SignalMarks Marks() { return Analytics().Ignore(EAnalyst::Sdk).Hide("Delta", EAnalyst::Maker); }
};

struct SignalFirstPurchase {
    int Level = 0;
    std::string ProductId;
    double Price = 0;
    int DayOfPlay = 0, AdOffers = 0;

    FIELDS(SignalFirstPurchase, Level, ProductId, Price, DayOfPlay, AdOffers)
    static SignalMarks Marks() { return Analytics("game.firstpurchase"); }
};

/// Opens the window that sells a product.
struct SignalIapPurchase {
    // Carries callbacks and has no marks. The analytics event about the source of a purchase comes
    // from `SignalIapSuccessPurchase`.
    EProductName ProductName{};
    std::vector<EIapSourceType> SourceTypes;
    std::function<void()> PurchasedAction, ExecuteAction;
};

// `Build` fills `SourceTypes` in the joined form. As it returns none for an empty list, its
// callers have to check the result before they fire the signal.
struct SignalIapSuccessPurchase {
    EProductName ProductId{};
    std::string SourceTypes; // "Offers|Travel"

    FIELDS(SignalIapSuccessPurchase, ProductId, SourceTypes)
    static SignalMarks Marks() {
        // Only the parameter names are shortened, to "pid" and "s"; code that reads the signal
        // uses the field names.
        return Analytics("purchase_source").Rename("ProductId", "pid").Rename("SourceTypes", "s");
    }

    /// None if `sources` is empty.
    static std::optional<SignalIapSuccessPurchase> Build(EProductName product, std::span<const EIapSourceType> sources);
};

// The offer signals from here on give `Analytics()` no name, so each is an event of its own, such
// as "start_offer_displayed".
struct SignalStartOfferDisplayed {
    int Number = 0;

    FIELDS(SignalStartOfferDisplayed, Number)
    static SignalMarks Marks() { return Analytics(); }
};
struct SignalStartIapOfferPurchased {
    int Number = 0;

    FIELDS(SignalStartIapOfferPurchased, Number)
    static SignalMarks Marks() { return Analytics(); }
};
// Has no `Number`, unlike the other offer signals here, so its reports cannot tell one such offer
// from another.
struct SignalStartSpecialOfferPurchased {
    FIELDS(SignalStartSpecialOfferPurchased)
    static SignalMarks Marks() { return Analytics(); }
};
struct SignalStartVideoOfferDisplayed {
    int Number = 0;

    FIELDS(SignalStartVideoOfferDisplayed, Number)
    static SignalMarks Marks() { return Analytics(); }
};
// Carries the same single field as `SignalStartVideoOfferDisplayed`, so the two events can be
// compared by `Number`.
struct SignalStartVideoOfferCompleted {
    int Number = 0;

    FIELDS(SignalStartVideoOfferCompleted, Number)
    static SignalMarks Marks() { return Analytics(); }
};
