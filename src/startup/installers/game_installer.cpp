// The services of a match, except those of `REGISTER_MATCH_SERVICE`. Entities, the contents of windows and some
// features have their own installers.

#include "building/placement_service.h"
#include "enemies/ai_task_builder.h"
#include "engine/ecs/system.h"
#include "engine/scene/component.h"
#include "engine/signals/declare_signals.h"
#include "engine/time/separate_thread_executor.h"
#include "model/signals/crafts.h"
#include "model/signals/execute_action.h"
#include "model/signals/items.h"
#include "model/signals/missions.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/systems/match_mode_service.h"
#include "services/analytics/analytics_installers.h"
#include "services/review/app_review.h"
#include "startup/installers/view_rows.h"

// Interfaces that tests and scenarios can replace.
struct IDropContainerService;
// Declarations are enough, because this file only passes these types as template arguments and
// never calls their methods.
class IGameLocationViewHolder;
struct ILocationEffectService;
struct ILocationService;
struct ILocomotiveService;
struct IMeleeWeaponService;
struct IPlayerAttackService;
struct IPlayerMoveService;
struct IRangeWeaponService;
struct IThrowableWeaponService;
struct ITravelService;
class IWaveLocationViewHolder;

namespace {

// Fills the container of a match in one pass: signals, analytics, the registered services, then
// windows, managers and payments. The mode is read once in `Construct`, and `isWaves_` then
// decides which windows, location views and revive service are bound. The other bindings are the
// same in both modes.
struct GameInstaller final : Component, IInstaller {
    // The mode is copied into a flag, so a change of mode after this call has no effect on the
    // bindings of this match.
    void Construct(IMatchModeService& matchMode) { isWaves_ = matchMode.CurrentMode() == EMatchMode::Waves; }

    void InstallBindings(Container& container) override {
        DeclareSignalsOfMatch(container);
        // Both analytics installers are static functions that `MenuInstaller` calls too, so a
        // change in them affects the menu as well as the match.
        VzAnalyticsServiceInstaller::Install(container);
        MobileAnalyticsServiceInstaller::Install(container);
        BindMatchServices(container);
        BindServices(container, {"PlayerCameraHolder"});
        // `NonLazy` creates the audio manager together with the match, even if no other service
        // has asked for it yet.
        BindService(container, "VzAudioManager").AsSingle().NonLazy();
        // Transient, unlike `WorldLoudness` below: each user has its own helper, while the
        // loudness of the world is one value that all its users have to share.
        BindService(container, "QueueHelper").AsTransient();
        BindService(container, "WorldLoudness").AsSingle();
        BindService(container, "FxHelper").AsTransient();
        BindAll<ITaskBuilder>(container);
        BindServices(container, {"RestorableController"});
        BindWindows(container);
        BindManagers(container);
        BindMoney(container);
        // The condition limits this binding to one class. Another class that asks for the strategy
        // does not get it from here and needs a binding of its own.
        BindService(container, "DefaultLocomotiveTransitionStrategy")
            .AsSingle()
            .WhenInjectedInto("LocomotiveTransitionService");
    }

    // The signals are grouped by one option. Those with `subscriberNeeded = false` may be fired
    // while nobody listens; the other groups keep the default of the option. Choose the group of a
    // new signal by whether a missing listener is normal for it.
    static void DeclareSignalsOfMatch(Container& container) {
        DeclareSignals<SignalRoundTimerUpdate, SignalStart, SignalPlayerDead>(container);
        // Storing the game is a normal event even when no window or service wants to hear of it.
        DeclareSignals<SignalGameStored>(container, {.subscriberNeeded = false});
        DeclareSignals<SignalPlayAgain, SignalMarkerAdd, SignalMarkerUpdate, SignalMarkerRemove, SignalContainerExpand,
                       SignalInfoMessage, SignalOpenStation, SignalNew, SignalPause, SignalRevive,
                       SignalOpenDropContainer, SignalOpenComplexContainer, SignalToolRequired>(container);
        // These two come from actions on containers, which are complete without a listener.
        DeclareSignals<SignalTakeCraftedItem, SignalTakeAllItemsFromContainer>(container, {.subscriberNeeded = false});
        DeclareSignals<SignalUnlockDropContainer, SpeedUpCraftingItemResponse, SignalEnterLocation, SignalExitLocation,
                       SignalLocationDespawned, SignalPlaceObject, SignalChangeVirtualCurrencyBalance,
                       SignalVideoAdOrCoins, SignalActionForCoins, SignalActionForSurvivalPoints, SignalActionForAd,
                       SignalKeysCoinsOrAds, SignalAddItemInContainer, SignalRemoveItemFromContainer>(container);
        // A failed or refused addition may happen while no panel is open to show it, so a missing
        // listener is accepted here too.
        DeclareSignals<SignalFailAddItemToContainer, SignalNoRoom>(container, {.subscriberNeeded = false});
        DeclareSignals<SignalSplitItemInContainer, SignalDisplayLog, SignalDisplayHint, SignalAcceptHint,
                       SignalSeekerAppear, SignalShowNotification, SignalShowItemInfo, SignalCloseItemInfo,
                       SignalShowRepairItemInfo, SignalShowImprovementItemInfo, SignalEquipItem, SignalItemEquipped,
                       SignalDealDamageEnemy, SignalFirstPurchase, SignalMissionStarted, SignalMissionCompleted,
                       SignalMissionCreated, SignalMissionStopped, SignalMissionQuestCompleted,
                       SignalMissionQuestStarted, SignalDoorLocked, SignalDoorInteracted, SignalCannotExpandDuringCraft,
                       SignalDisplayConsent, SignalOpenRateUsWindow, SignalRateUsState, SignalShowConstructionInfo,
                       SignalHideConstructionInfo, SignalShowDialogPopup, SignalPlayerLevelUp, SignalShowLockedDoor,
                       SignalShowStationCraftQuantity, SignalStationUpgraded, SignalItemRepaired, SignalItemImproved,
                       CraftResponse, SignalChangeStationMenuToUpgrade, SignalOpenRestorableWindow>(container);
    }

    // The two windows bound first exist in both modes. After them the method splits, and each mode
    // gets its own holder of location views and its own set of windows.
    void BindWindows(Container& container) const {
        BindServices(container, {"InGameMenuWindow", "InGameSettingsWindow"});
        // The early return keeps the wave mode to its own windows. A binding added after this
        // block is absent from waves, as `InboxService` and the registered windows are; one that
        // both modes need belongs before it.
        if (isWaves_) {
            // The two modes bind different interfaces, not two versions of one. A class that
            // requires `IGameLocationViewHolder` therefore cannot get it from this installer in
            // the wave mode, and the reverse holds for a regular match.
            BindServiceFromSubstitute<IWaveLocationViewHolder>(container, "WaveLocationViewHolder").AsSingle();
            BindServices(container, {"WavesGameHudWindow", "WaveModeEndWindow"});
            return;
        }
        BindServiceFromSubstitute<IGameLocationViewHolder>(container, "GameLocationViewHolder").AsSingle();
        BindServices(container, {"InboxService", "LoadingWindow"});
        // Comes after the return above, so windows that register themselves are bound by this
        // installer in regular matches only.
        BindRegisteredWindows(container);
    }

    // Runs in both modes. Only the choice of the revive service and the statistics of waves depend
    // on `isWaves_`. Services bound through an interface with a substitute can be exchanged from
    // outside; those bound by name alone cannot be exchanged in that way.
    void BindManagers(Container& container) const {
        // Created at once, since nothing in this installer asks for it by name.
        BindService(container, "RevenueTargetingVisibilityUiManager").AsSingle().NonLazy();
        BindServiceFromSubstitute<ILocationEffectService>(container, "LocationEffectService").AsSingle();
        BindServices(container, {"OpenHudService"});
        BindServiceFromSubstitute<IDropContainerService>(container, "DropContainerService").AsSingle();
        // Takes three types where the neighbouring calls take an interface and a name: the
        // contract, the service itself and the proxy that belongs to it. Users should depend on
        // `IPlacementService`, so that they do not care which of the two classes they hold.
        BindToProxyFromSubstituteAsSingle<IPlacementService, PlacementService, PlacementServiceProxy>(container);
        BindServices(container, {"ObjectHighlightService"});
        // Its `IBootstrap` needs all systems.
        BindService(container, "GameStateService").AsSingle().NeedsAll<ISystem>().NonLazy();
        BindServices(container, {"LettingGoService", "SurvivalPointsLimit", "DailyService"});
        BindServiceFromSubstitute<ILocomotiveService>(container, "LocomotiveService").AsSingle();
        // Created with the match, so that it does not depend on which user happens to ask for it
        // first.
        BindService(container, "EventBus").AsSingle().NonLazy();
        // Executors for different results are unrelated types, so the one for `std::string` and
        // the one with the default argument below each need a binding. An executor for a further
        // type would need a third.
        container
            .BindSubstituteInterfacesTo<ISeparateThreadExecutor<std::string>,
                                        DefaultSeparateThreadExecutor<std::string>>()
            .AsSingle();
        // The empty brackets choose the default template argument. `MenuInstaller` binds this
        // executor too, but not the one for strings.
        container.BindSubstituteInterfacesTo<ISeparateThreadExecutor<>, DefaultSeparateThreadExecutor<>>().AsSingle();
        BindService(container, "RayCastProvider").AsSingle().NonLazy();
        BindServices(container, {"GameNotifications"});
        // Each handler is bound under its own name and as transient, so two places that offer the
        // same kind of action do not share a handler.
        for (auto handler :
             {"ActionForKeysHandler", "ActionForCoinsHandler", "ActionForAdHandler", "ActionForSurvivalPointsHandler"})
            BindService(container, handler).AsTransient();
        // Lower numbers are initialised earlier, so -100 puts the settings before services with a
        // higher order, which may read them while they start. `MenuInstaller` uses the same
        // number; keep the two equal.
        BindService(container, "InGameSettingsService").AsSingle().InitOrder(-100);
        // How far the player can use things, and aim with a melee weapon, in metres.
        BindService(container, "DetectInteractableService").AsSingle().WithArguments(3.5f);
        // The two distances differ on purpose of use: a target 4 metres away is within the 5
        // metres for aiming, while a thing 4 metres away is beyond the 3.5 metres for using it.
        BindService(container, "DetectTargetService").AsSingle().WithArguments(5.f);
        BindService(container, "RevenueTargetingService").AsSingle().NonLazy();
        BindService(container, "FirstPurchaseEventService").AsSingle().NonLazy();
        BindServiceFromSubstitute<IPlayerMoveService>(container, "PlayerMoveService").AsSingle();
        BindServiceFromSubstitute<IPlayerAttackService>(container, "PlayerAttackService").AsSingle();
        BindServiceFromSubstitute<IMeleeWeaponService>(container, "MeleeWeaponService").AsSingle();
        BindServiceFromSubstitute<IRangeWeaponService>(container, "RangeWeaponService").AsSingle();
        BindServiceFromSubstitute<IThrowableWeaponService>(container, "ThrowableWeaponService").AsSingle();
        // Melee, range and throwable weapons each have one strategy to begin an attack and one to
        // execute it. The names come in pairs, so a change to one kind of weapon usually concerns
        // two entries here and its service above.
        BindServices(container, {"MeleeBeginAttackStrategy", "RangeBeginAttackStrategy", "ThrowableBeginAttackStrategy",
                                 "MeleeExecuteAttackStrategy", "RangeExecuteAttackStrategy",
                                 "ThrowableExecuteAttackStrategy", "PlaceEffects"});
        BindService(container, "SoundFxHelper").AsTransient();
        // The class has another name than its interface, so a search for `LocationService` alone
        // does not lead straight to it.
        BindServiceFromSubstitute<ILocationService>(container, "LocationServiceSimple").AsSingle();
        BindServiceFromSubstitute<ITravelService>(container, "TravelService").AsSingle();
        // Exactly one of the two revive services is bound, so the other does not exist in this
        // match. Code that runs in both modes must not require either class by its own name.
        BindServices(container, {isWaves_ ? "WaveReviveService" : "GameReviveService"});
        // Absent from regular matches, so only classes that belong to the wave mode may require
        // it.
        if (isWaves_) BindServices(container, {"WaveModeStatsService"});
        BindServices(container, {"WorldMapHolder"});
        // Created with the match and not on the first request.
        BindService(container, "PopularResourcesOnLocationService").AsSingle().NonLazy();

        BindService(container, "LocalStorageNicknameDao").AsTransient();
        BindServices(container, {"NicknameService", "LocomotiveThrottleSimpleUsableHandler"});
        // The two throttle handlers form a chain: the simple one is bound above for its users, and
        // this default one is meant only to be injected into it. Without the condition, other
        // classes could receive the inner handler directly.
        BindService(container, "DefaultLocomotiveThrottleUsableHandler")
            .AsSingle()
            .WhenInjectedInto("LocomotiveThrottleSimpleUsableHandler");
        // The template argument is part of the name, so each kind of panel needs its own entry,
        // written exactly as the class is registered.
        BindServices(container, {"TakeAllItemsContainerHandler<DropContainerPanelView>",
                                 "TakeAllItemsContainerHandler<ChestPanelView>",
                                 "ComplexTakeAllItemsContainerHandler<InnerDropContainerView>", "ChestConstructor",
                                 "InteractableConstructor", "StructureConstructor"});
    }

    /// Ads, purchases, rewards and payments.
    static void BindMoney(Container& container) {
        // An ad fails if it has not opened after this many seconds.
        BindService(container, "RewardVideoService").AsSingle().WithArguments(20.f);
        // The limit is half of that for rewarded ads. An ad that opens after 15 seconds is in time
        // as a rewarded ad, but has already failed as an interstitial.
        BindService(container, "InterstitialService").AsSingle().WithArguments(10.f);
        // Nothing here depends on this initialiser, so without `NonLazy` it might not be created
        // before the first purchase.
        BindService(container, "SetPurchaseActionInitializer").AsSingle().NonLazy();
        // One resolver for each kind of reward. Each is cached, so repeated rewards of one kind go
        // through the same object.
        for (auto resolver : {"CoinsRewardResolver", "ObjectRewardResolver", "GasolineRewardResolver",
                              "ExperienceRewardResolver", "SurvivalPointsRewardResolver", "PerkPointsRewardResolver"})
            BindService(container, resolver).AsCached();

        // The services that execute paid actions are bound per receiver. A new system that wants
        // one has to be named in such a condition, or this container has no binding for it here.
        BindService(container, "ExecuteActionForAdOrCoinsService")
            .AsTransient()
            .WhenInjectedInto("ExpandContainerSystem");
        // Binds the same service four times, once for each system that spends points on an
        // attribute. As the bindings are transient, each system works with its own instance.
        for (auto system : {"ApplyStaminaAttributePointSystem", "ApplyStealthAttributePointSystem",
                            "ApplyStrengthAttributePointSystem", "ApplyVitalityAttributePointSystem"})
            BindService(container, "ExecuteActionForSurvivalPointsService").AsTransient().WhenInjectedInto(system);
        BindService(container, "ExecuteActionForCoinsService")
            .AsTransient()
            .WhenInjectedInto("InteractedWithDropContainerSystem");
    }

    // False stands for a regular match, which is what gets bound if `Construct` has not run.
    bool isWaves_ = false;
};
REGISTER_COMPONENT(GameInstaller)

} // namespace
