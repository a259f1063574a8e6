// Sends the program's log to external services.

#include "engine/container/container.h"
#include "engine/data/resources.h"
#include "engine/device/device_kind.h"
#include "engine/log/logger_wrapper.h"
#include "engine/scene/component.h"
#include "services/logging/gelf_logger.h"
#include "services/logging/loggly.h"
#include "startup/build_settings.h"

namespace {

// Both installers below load the same `log_servers` resource, and each takes only its own member.
// A change to the layout of the resource therefore concerns both.
struct LogServers {
    GelfServer gelf;
    LogglyService loggly;
    FIELDS(LogServers, gelf, loggly)
};

/// Classes that write so much that their lines would hide all others.
std::vector<std::string> Talkative() {
    // Returned by value, so a caller can extend its list without changing that of another logger.
    return {"VzAnalyticsEventHandler",
            "VzAnalytics",
            "HintViewController",
            "MobileAnalyticsUiHandler",
            "ALinkableContainerViewController",
            "MobileAnalyticsViewHandler",
            "AndroidIdHelper",
            "Mobile Analytics"};
}

// In the editor no wrapper is bound at all, so nothing may require `LoggerWrapper` there.
struct LoggerWrapperInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        if (!PlatformUtils::IsEditor(*device_)) container.Bind<LoggerWrapper>().AsSingle().NonLazy();
    }

    Needed<IDevice> device_{this};
};
REGISTER_COMPONENT(LoggerWrapperInstaller)

/// Only builds for players send their log to this server.
struct GelfLoggerInstaller final : Component, IInstaller {
    // Both conditions must hold: a release build type inside the editor still gives false, and so
    // does a debug build on a phone. Has to run before `InstallBindings`, as the flag starts as
    // false.
    void Construct(IDevice& device, IBuildSetting& buildSetting) {
        sends_ = buildSetting.BuildType() == EBuildType::Release && !PlatformUtils::IsEditor(device);
    }
    void InstallBindings(Container& container) override {
        // `IGelfLogger` is bound in either case, so its users need not know whether the log is
        // sent. The addresses are loaded only in the branch that sends.
        if (!sends_) container.Bind<IGelfLogger, GelfLoggerWrapper>().AsSingle().NonLazy();
        else
            container.Bind<IGelfLogger, GelfLogger>().AsSingle().NonLazy().WithArguments(
                resources_->Load<LogServers>("log_servers").gelf, Talkative());
    }

    bool sends_ = false;
    Needed<Resources> resources_{this};
};
REGISTER_COMPONENT(GelfLoggerInstaller)

struct LogglyInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // A copy with one more entry. `CreateNewItemProcessor` is held back from Loggly alone and
        // still reaches the GELF logger. Unlike that logger, this one is bound without a look at
        // the type of build.
        auto denied = Talkative();
        denied.push_back("CreateNewItemProcessor");
        container.Bind<Loggly>().AsSingle().NonLazy().WithArguments(resources_->Load<LogServers>("log_servers").loggly,
                                                                    denied);
    }

    Needed<Resources> resources_{this};
};
REGISTER_COMPONENT(LogglyInstaller)

} // namespace
