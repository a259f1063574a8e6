/*
 * Collects facts about the running machine and implements the parts of Device that do more than
 * return a setting. OfThisMachine combines compile-time platform checks, SDL and uname with an
 * identifier kept in the data folder. Device records each URL and platform call in public lists;
 * of these, only URLs can reach the system.
 */
#include "engine/device/device.h"

#include "engine/data/text.h"
#include "engine/log/log.h"

#include <SDL_cpuinfo.h>
#include <SDL_locale.h>
#include <SDL_misc.h>
#include <SDL_stdinc.h>

#include <random>
#include <sys/utsname.h>

// The default of DeviceInfo::appVersion, which AppVersionService passes to Version::FromString, so
// its first three parts must stay numbers.
const char* const ThisGame::Version = "1.9.5";

namespace {

// Accepts lower-case hexadecimal digits only. Stored text that fails this test is replaced by a
// new identifier.
bool IsIdentifier(std::string_view text) {
    return text.size() == 32 && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

std::string IdentifierOf(IFiles& files) {
    auto file = files.DataFolder() / "device";
    auto tryTo = [](const std::function<void()>& step) { // if the disk fails, the identifier lasts only for this run
        try {
            step();
        } catch (const FileError& error) {
            Log::Error("[DeviceInfo] {0}", error.what());
        }
    };
    std::optional<std::string> known;
    tryTo([&] { known = ReadText(files, file); });
    if (known && IsIdentifier(*known)) return *known;
    std::random_device random;
    std::string fresh;
    // Four random values of eight digits each make the 32 that IsIdentifier demands. Without the
    // padding, a small value would make the text too short to be accepted in the next run.
    for (int i = 0; i < 4; i++) fresh += Format("{0:x8}", static_cast<int64_t>(random()));
    tryTo([&] { WriteSafely(files, file, fresh); });
    return fresh;
}

std::string PreferredLanguage() {
    std::string language = "en";
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
        // Only the first, most preferred entry counts. A three-letter code such as "fil" leaves
        // "en" in place. The text is copied before the list is freed.
        if (locales->language && std::strlen(locales->language) == 2) language = locales->language;
        SDL_free(locales);
    }
    return language;
}

} // namespace

std::string DeviceInfo::LanguageName() const {
    static const std::map<std::string_view, const char*> names = {
        {"ar", "Arabic"},    {"cs", "Czech"},      {"de", "German"},   {"en", "English"}, {"es", "Spanish"},
        {"fr", "French"},    {"it", "Italian"},    {"ja", "Japanese"}, {"ko", "Korean"},  {"nl", "Dutch"},
        {"pl", "Polish"},    {"pt", "Portuguese"}, {"ru", "Russian"},  {"sv", "Swedish"}, {"tr", "Turkish"},
        {"uk", "Ukrainian"}, {"zh", "Chinese"},
    };
    auto found = names.find(language);
    return found == names.end() ? language : found->second;
}

// Fields that are not set here, such as graphics and androidApiLevel, keep their defaults.
DeviceInfo DeviceInfo::OfThisMachine(IFiles& files) {
    DeviceInfo info;
#if defined(__ANDROID__)
    info.platform = EPlatform::Android;
#elif defined(__APPLE__)
    info.platform = EPlatform::OSXPlayer;
#else
    info.platform = EPlatform::LinuxPlayer;
#endif
    info.identifier = IdentifierOf(files);
    info.language = PreferredLanguage();
    info.memoryMb = SDL_GetSystemRAM();
    utsname machine{};
    // If uname fails, the name, model, processor and system stay at "headless" and "none".
    if (uname(&machine) == 0) {
        info.name = machine.nodename;
        info.model = info.processor = machine.machine;
        info.operatingSystem = Format("{0} {1}", machine.sysname, machine.release);
    }
    return info;
}

std::string ScreenInfo::Resolution() const { return Format("{0} x {1} @ {2}Hz", width, height, refreshRate); }

Device::Device(DeviceInfo info, bool opensUrls) : info_(std::move(info)), opensUrls_(opensUrls) {}
Device& Device::operator=(Device&&) noexcept = default;
Device::~Device() = default;

void Device::OpenUrl(const std::string& url) {
    // Recorded first, so the list also holds URLs that fail to open or that opensUrls_ keeps from
    // SDL.
    openedUrls.push_back(url);
    if (opensUrls_ && SDL_OpenURL(url.c_str()) != 0) Log::Error("[Device] Cannot open {0}: {1}", url, SDL_GetError());
}

// Only records the call as "class.method"; no object is created.
void Device::CallPlatformClass(std::string_view className, std::string_view method) {
    platformCalls.push_back(Format("{0}.{1}", className, method));
}
