/*
 * Runs the splash stage: starts the ads SDK, sets a time limit, asks for earlier purchases, then
 * passes the advertising and device ids to the analytics and loads the menu. Each of these
 * requests starts in the callback of the one before, while the limit runs beside them. Both ways
 * save the first start and end in LoadGame, so two flags make the second arrival harmless.
 */
#include "startup/splash.h"

#include "engine/canvas/graphics.h"
#include "engine/container/scene_containers.h"
#include "engine/device/device_kind.h"
#include "engine/log/log.h"
#include "engine/windows/ui_view.h"
#include "services/purchases/purchase_retriever.h"

void SplashManager::Initialize() {
    ads_.InitializeSdk();
    // The limit is set before the purchases are requested, because a retriever may answer at once
    // and LoadGame must then find a limit to end.
    limit_ = timers_.After(
        5,
        [this] {
            SaveFirstStart();
            LoadGame();
        },
        TimeIn::Unscaled);
    purchaseRetriever_.RestorePurchases([this] { PurchasesReceived(); });
}

void SplashManager::SaveFirstStart() {
    // The exchange sets the flag and returns its old value, so a purchase answer after the limit
    // does not save again.
    if (std::exchange(isStartSaved_, true)) return;
    firstStartService_.SaveFirstStart([this] { sdk_.ReportEvent("FirstAppLaunch", Json()); });
}

void SplashManager::PurchasesReceived() {
    SaveFirstStart();
    if (PlatformUtils::IsEditor(device_)) LoadGame();
    else HandOnIds();
}

void SplashManager::HandOnIds() {
    if (auto id = adsSdk_.AdvertisingId(); !id.empty()) analytics_.ThirdParty().SetAdvertisementId(id);
    Log::Info("[SplashManager] Request the device id");
    // Kept by the parent container, as the answer may come after the splash screen.
    container_.Parent()->Keep(sdk_.RequestDeviceId(
        [self = std::weak_ptr(alive_), this, &analytics = analytics_](const std::string& id, const std::string& error) {
            // An error is only logged. Both branches go on to load the menu.
            if (!error.empty()) {
                Log::Error("[SplashManager] No device id: {0}", error);
            } else {
                Log::Info("[SplashManager] Device id: {0}", id);
                // Uses the captured reference and not the member, because the manager may be gone
                // by now.
                analytics.ThirdParty().SetMobileAnalyticsDeviceId(id);
            }
            // The weak pointer expires together with the manager, so `this` is only used while it
            // still exists.
            if (!self.expired()) LoadGame();
        }));
}

void SplashManager::LoadGame() {
    limit_.End();
    if (!std::exchange(isLoading_, true)) sceneLoadingManager_.LoadMenuFromSplash();
}

namespace {

struct SplashView final : UiView {
    Ref<Text> TextVersion, Id;
    DERIVED_FIELDS(SplashView, UiView, (TextVersion, Part()), (Id, Part()))

    void OnLinked() override {
        const DeviceInfo& device = GetEngine().device.Info();
        TextVersion->Value("App version:" + device.appVersion);
        Id->Value("ID: " + device.identifier);
    }
};
REGISTER_COMPONENT(SplashView)

struct SplashInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        container.BindInterfacesAndSelfTo<SplashManager>().AsSingle().NonLazy();
        EPlatform platform = device_->Info().platform;
        bool isMobile = platform == EPlatform::Android || platform == EPlatform::IPhonePlayer;
        if (isMobile) container.BindInterfacesTo<MobilePurchaseRetriever>().AsSingle();
        else container.BindInterfacesTo<EmptyPurchaseRetriever>().AsSingle();
    }

    Needed<IDevice> device_{this};
};
REGISTER_COMPONENT(SplashInstaller)

} // namespace
