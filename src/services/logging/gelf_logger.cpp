/*
 * Turns log messages into JSON lines and posts them one by one over HTTP. The sink hands each
 * message to Take, which encodes it into a bounded queue. SendNext moves the front line into
 * sending_, Send posts it, and Answered either goes on to the next line or starts a timer that
 * sends the same line again. While sending_ has a value, Take only queues, so two lines are never
 * under way together.
 */
#include "services/logging/gelf_logger.h"

namespace {

constexpr float FirstPause = 0.03f, LongestPause = 60;

/// The severity numbers of syslog.
int LevelOf(ELogLevel level) {
    switch (level) {
    case ELogLevel::Exception: return 2;
    case ELogLevel::Error: return 3;
    case ELogLevel::Warning: return 4;
    case ELogLevel::Info: return 6;
    }
    // A level without a case gets 7, the least severe number.
    return 7;
}

struct GelfMessage {
    std::string short_message;
    int64_t timestamp = 0;
    int level = 0;
    std::string stackTrace, os, osVersion, device, deviceUid, resolution, appVersion, appId, appName, cpu, opengl;
    int memorySize = 0, gpuMemorySize = 0;
    std::string battery, orientation, online, session, source, analyticsDeviceId;

    // GELF wants a leading underscore on additional fields, so these are renamed with Named. The
    // first three belong to the format itself and keep their member names.
    FIELDS(GelfMessage, short_message, timestamp, level, (stackTrace, Named("_stack_trace")), (os, Named("_os")),
           (osVersion, Named("_os_version")), (device, Named("_device")), (deviceUid, Named("_device_uid")),
           (resolution, Named("_resolution")), (appVersion, Named("_app_version")), (appId, Named("_app_id")),
           (appName, Named("_app_name")), (cpu, Named("_cpu")), (opengl, Named("_opengl")),
           (memorySize, Named("_memory_size")), (gpuMemorySize, Named("_gpu_memory_size")),
           (battery, Named("_battery")), (orientation, Named("_orientation")), (online, Named("_online")),
           (session, Named("_session")), (source, Named("_source")), (analyticsDeviceId, Named("_analytics_device_id")))
};

/// Whether the server will never accept this line.
bool IsRefused(const HttpAnswer& answer) {
    // A 4xx status blames the request, so the same line would fail again. 408 (timeout) and 429
    // (too many requests) depend on the moment, so they lead to another try, as 503 does.
    return answer.status >= 400 && answer.status < 500 && answer.status != 408 && answer.status != 429;
}

} // namespace

// sink_ is the last member: everything that Take uses exists before the first message can arrive,
// and is destroyed only after the sink.
GelfLogger::GelfLogger(IHttp& http, Timers& timers, IDevice& device, Clock& clock, IPlayerPrefsManager& prefs,
                       GelfServer server, std::vector<std::string> deniedNames)
    : http_(http), timers_(timers), device_(device), clock_(clock), server_(std::move(server)),
      sink_(prefs, "GelfLogger.Session.Number", std::move(deniedNames),
            [this](const LogMessage& message) { Take(message); }) {}

void GelfLogger::Take(const LogMessage& message) {
    if (server_.host.empty()) return;
    if (waiting_.size() == MostWaiting) waiting_.pop_front();
    waiting_.push_back(Encode(message));
    if (!sending_) SendNext();
}

// Runs when the message is logged, not when it is sent, so the time, battery and orientation fit
// the message even after a long wait. Lines encoded before SetAnalyticsDeviceId keep an empty ID.
std::string GelfLogger::Encode(const LogMessage& message) const {
    const DeviceInfo& info = device_.Info();
    const ScreenInfo& screen = device_.Screen();
    return ToJson(GelfMessage{.short_message = message.text,
                              .timestamp =
                                  std::chrono::floor<std::chrono::seconds>(clock_.UtcNow().time_since_epoch()).count(),
                              .level = LevelOf(message.level),
                              .os = LogText::Os(device_),
                              .osVersion = info.operatingSystem,
                              .device = info.name,
                              .deviceUid = info.identifier,
                              .resolution = screen.Resolution(),
                              .appVersion = info.appVersion,
                              .appId = info.appId,
                              .appName = info.productName,
                              .cpu = info.processor,
                              .opengl = info.graphics,
                              .memorySize = info.memoryMb,
                              .gpuMemorySize = info.graphicsMemoryMb,
                              .battery = LogText::Battery(device_),
                              .orientation = std::string(NameOf(screen.orientation)),
                              .online = LogText::Online(device_),
                              .session = std::to_string(sink_.SessionNumber()),
                              .source = server_.source,
                              .analyticsDeviceId = analyticsDeviceId_})
        .Dump();
}

void GelfLogger::SendNext() {
    // Must come before the early return: an empty sending_ is what lets the next Take start
    // sending again.
    sending_.reset();
    pause_ = FirstPause;
    if (waiting_.empty()) return;
    sending_ = std::move(waiting_.front());
    waiting_.pop_front();
    Send();
}

// Also called by the retry timer, so the line stays in sending_ until it is answered for good.
void GelfLogger::Send() {
    request_ = http_.Send({.url = server_.host, .body = *sending_, .timeout = 5, .isSecret = true},
                          [this](const HttpAnswer& answer) { Answered(answer); });
}

void GelfLogger::Answered(const HttpAnswer& answer) {
    if (answer.Succeeded() || IsRefused(answer)) return SendNext();
    retry_ = timers_.After(
        pause_, [this] { Send(); }, TimeIn::Unscaled);
    // Doubled only after the timer was started, so the first retry of a line waits for FirstPause.
    pause_ = std::min(pause_ * 2, LongestPause);
}
