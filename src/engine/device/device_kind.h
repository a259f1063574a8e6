#pragma once

#include "engine/container/container.h"
#include "engine/device/device.h"
#include "engine/scene/component.h"

namespace PlatformUtils {

/// Whether the platform is an editor. This is also true in tests and in runs without a window.
inline bool IsEditor(const IDevice& device) {
    EPlatform platform = device.Info().platform;
    return platform == EPlatform::WindowsEditor || platform == EPlatform::OSXEditor ||
           platform == EPlatform::LinuxEditor;
}
/// Also true in an editor. If that makes a difference, call `IsEditor` first.
inline bool IsAndroid(const IDevice& device) {
    return device.Info().platform == EPlatform::Android || IsEditor(device);
}
inline bool IsIPhone(const IDevice& device) { return device.Info().platform == EPlatform::IPhonePlayer; }
/// Phones have a store and an ad network. Elsewhere the game simulates both.
inline bool HasStore(const IDevice& device) { return device.Info().platform == EPlatform::Android || IsIPhone(device); }

} // namespace PlatformUtils

/// Binds services on one platform only.
class PlatformBasedMonoInstaller : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) final {
        if (device_->Info().platform == RequiredRuntimePlatform()) InternalInstallBindings(container);
    }

protected:
    virtual EPlatform RequiredRuntimePlatform() const = 0;
    virtual void InternalInstallBindings(Container& container) = 0;

private:
    Needed<IDevice> device_{this};
};
