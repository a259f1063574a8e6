// The device's address for push notifications.
#pragma once

#include "engine/container/service.h"
#include "engine/device/device.h"
#include "engine/scene/scenes.h"

struct INotificationsService : Interface {
    using Result = std::function<void(const std::string& token)>;
    /// Calls `result` when the platform has the token, and again whenever the platform renews it. The token is secret:
    /// never log it.
    virtual void GetToken(Result result) = 0;
};

/// A scene object that the platform finds by its name, to send it the token.
class AndroidBridge final : public Component {
public:
    /// Replaces the previous callback.
    void ListenTokenResult(INotificationsService::Result callback) { onTokenResult_ = std::move(callback); }
    void OnTokenResult(const std::string& token) {
        if (auto callback = onTokenResult_) callback(token);
    }

private:
    INotificationsService::Result onTokenResult_;
};

class AndroidNotificationsService final : public Implements<INotificationsService> {
public:
    static constexpr const char* PackageName = "com.vorlenza.services.notifications.RemoteNotificationsService";
    static constexpr const char* BridgeName = "[Android] Bridge";

    AndroidNotificationsService(Scenes& scenes, IDevice& device);
    void GetToken(Result result) override;

private:
    IDevice& device_;
    Ref<AndroidBridge> bridge_;
};

/// For platforms without push notifications: returns a placeholder at once.
class EditorNotificationsService final : public Implements<INotificationsService> {
public:
    void GetToken(Result result) override {
        if (result) result("editor-token");
    }
};

/// The implementation that the game uses.
class ProxyNotificationsService final : public Implements<INotificationsService> {
public:
    ProxyNotificationsService(Scenes& scenes, IDevice& device) : service_(scenes, device) {}
    void GetToken(Result result) override { service_.GetToken(std::move(result)); }

private:
    AndroidNotificationsService service_;
};
