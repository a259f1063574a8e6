/*
 * Posts each accepted log message as a JSON request of its own, to a URL that contains the
 * service's token. The constructor builds the URL and takes a snapshot of the device; for each
 * message, the encoder copies the snapshot and adds the level and the text. Take keeps no queue
 * and no state, so requests may overlap.
 */
#include "services/logging/loggly.h"

namespace {

// The member names are also the JSON keys, so renaming a member changes what the service receives.
struct LogModel {
    std::string LogType, OS, OSVersion, Device, DeviceUid;
    int Session = 0;
    std::string Resolution, AppVersion, AppId, AppName, Cpu, Opengl, MemorySize;
    int GpuMemorySize = 0;
    std::string Battery, Orientation, Online, Message, StackTrace;

    FIELDS(LogModel, LogType, OS, OSVersion, Device, DeviceUid, Session, Resolution, AppVersion, AppId, AppName, Cpu,
           Opengl, MemorySize, GpuMemorySize, Battery, Orientation, Online, Message, StackTrace)
};

// Fills in what all lines of a session share. LogType and Message stay empty here, because they
// differ from line to line.
LogModel Describe(const IDevice& device, int session) {
    const DeviceInfo& info = device.Info();
    const ScreenInfo& screen = device.Screen();
    std::string os = LogText::Os(device);
    return {.OS = os == "iphoneplayer" ? "ios" : os,
            .OSVersion = info.operatingSystem,
            .Device = info.name,
            .DeviceUid = info.identifier,
            .Session = session,
            .Resolution = screen.Resolution(),
            .AppVersion = info.appVersion,
            .AppId = info.appId,
            .AppName = info.productName,
            .Cpu = info.processor,
            .Opengl = info.graphics,
            .MemorySize = std::to_string(info.memoryMb),
            .GpuMemorySize = info.graphicsMemoryMb,
            .Battery = LogText::Battery(device),
            .Orientation = std::string(NameOf(screen.orientation)),
            .Online = LogText::Online(device)};
}

std::string UrlOf(const LogglyService& service) {
    // Comes before the encryption check, so an empty address is no error. Take sees the empty URL
    // and sends nothing.
    if (service.address.empty()) return "";
    if (!IsPrivate(service.address))
        throw std::invalid_argument("[Loggly] The address of the log service must begin with https://");
    // No slash is added, so the address must end with one: "inputs/" and the token "secret" give
    // "inputs/secret/tag/http".
    return service.address + service.token + "/tag/http";
}

} // namespace

// url_ is initialized before sink_, so a bad address throws before the session number is raised.
Loggly::Loggly(IHttp& http, IDevice& device, IPlayerPrefsManager& prefs, const LogglyService& service,
               std::vector<std::string> deniedNames)
    : http_(http), url_(UrlOf(service)), sink_(prefs, "Loggly.Session.Number", std::move(deniedNames),
                                               [this](const LogMessage& message) { Take(message); }) {
    // Needs the session number, so it can be set only once sink_ exists and is already listening.
    // Describe must therefore not log anything that the sink takes: Take would call an empty
    // function, which throws.
    encode_ = [model = Describe(device, sink_.SessionNumber())](const LogMessage& message) {
        LogModel line = model;
        line.LogType = message.level == ELogLevel::Info ? "Log" : std::string(NameOf(message.level));
        line.Message = message.text;
        return ToJson(line).Dump();
    };
}

void Loggly::Take(const LogMessage& message) const {
    if (!url_.empty()) http_.Send({.url = url_, .body = encode_(message), .isSecret = true});
}
