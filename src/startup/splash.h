// The start of the game behind the splash screen.
#pragma once

#include "engine/device/installation.h"
#include "engine/engine.h"
#include "engine/store/analytics_sdk.h"
#include "services/ads/mediation.h"
#include "services/analytics/vz_analytics.h"
#include "services/purchases/purchases.h"
#include "ui/menu/scene_loading_manager.h"

/// Collects data about the player, then loads the menu once: after five seconds at the latest, even if an answer is
/// missing.
class SplashManager final : public Implements<IInitializable> {
public:
    SplashManager(IFirstStartService& firstStartService, ISceneLoadingManager& sceneLoadingManager,
                  IAnalyticsSdk& analyticsSdk, IVzAnalytics& vzAnalytics, IAdsSdk& adsSdk, MediationInitializer& ads,
                  IPurchaseRetriever& purchaseRetriever, IDevice& device, Timers& timers, Container& container)
        : firstStartService_(firstStartService), sceneLoadingManager_(sceneLoadingManager), sdk_(analyticsSdk),
          analytics_(vzAnalytics), adsSdk_(adsSdk), ads_(ads), purchaseRetriever_(purchaseRetriever), device_(device),
          timers_(timers), container_(container) {}

    void Initialize() override;

private:
    void SaveFirstStart();
    void PurchasesReceived();
    void HandOnIds();
    void LoadGame();

    IFirstStartService& firstStartService_;
    ISceneLoadingManager& sceneLoadingManager_;
    IAnalyticsSdk& sdk_;
    IVzAnalytics& analytics_;
    IAdsSdk& adsSdk_;
    MediationInitializer& ads_;
    IPurchaseRetriever& purchaseRetriever_;
    IDevice& device_;
    Timers& timers_;
    Container& container_;
    Subscription limit_;
    bool isStartSaved_ = false, isLoading_ = false;
    std::shared_ptr<void> alive_ = std::make_shared<char>();
};
