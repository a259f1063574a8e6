/*
 * Requests the push token from the Android side and receives it through a named scene object,
 * which is kept alive so that a late or renewed token still finds it.
 */
#include "services/notifications/push_token.h"

AndroidNotificationsService::AndroidNotificationsService(Scenes& scenes, IDevice& device) : device_(device) {
    SceneObject& object = scenes.Create(BridgeName);
    scenes.KeepAlive(object);
    bridge_ = object.Add<AndroidBridge>();
}

void AndroidNotificationsService::GetToken(Result result) {
    // Listens before asking, so an immediate answer is not lost.
    bridge_->ListenTokenResult(std::move(result));
    device_.CallPlatformClass(PackageName, "getToken");
}
