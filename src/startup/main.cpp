#include "engine/container/substitutes.h"
#include "engine/display/display.h"
#include "engine/files/folder_lock.h"
#include "engine/input/window_input.h"
#include "engine/log/log.h"
#include "engine/render/world_picture.h"
#include "model/tables/tables.h"
#include "startup/build_settings.h"
#include "startup/options.h"
#include "startup/program.h"

#include <SDL_messagebox.h>

#include <csignal>
#include <cstdio>

namespace {

volatile std::sig_atomic_t isToldToEnd = 0;
/// The game ends as if the player had closed its window. Who asks again does not wait for that.
void EndWhenTold(int signal) {
    isToldToEnd = 1;
    std::signal(signal, SIG_DFL);
}

int Play(const Options& options) {
    for (int signal : {SIGTERM, SIGINT}) std::signal(signal, EndWhenTold);
    std::filesystem::path folder = options.dataDir;
    if (folder.empty()) folder = Files::UsualDataFolder();
    if (!options.scene.empty()) folder /= "trials"; // the player's own game stays as it is
    FolderLock lock(Files(folder).DataFolder());
    if (options.develop) ResourceSubstitute::ReplaceSubstitute<IBuildSetting>(BuildSettingFor(EBuildType::Debug));
    Program program(folder);
    Engine& engine = program.engine;
    if (!options.headless) {
        engine.device = Device(DeviceInfo::OfThisMachine(program.platform.files), true);
        engine.audio.Open();
    }
    if (options.develop) // players get what the tests have read
        if (auto faults = Tables::Check(engine.resources); !faults.empty()) throw DataError(Join(faults, "\n"));
    engine.gizmos.shown = options.gizmos;
    engine.device.Screen({.width = options.width, .height = options.height});
    bool failed = false;
    auto errors = Log::OnMessage([&](const LogMessage& message) { failed |= message.level == ELogLevel::Error; });

    Art art(engine.resources);
    Daylight daylight(engine.resources);
    std::optional<Display> display;
    if (!options.headless || !options.screenshot.empty()) {
        display.emplace(art,
                        DisplayOptions{.width = options.width, .height = options.height, .window = !options.headless});
        if (!options.headless && !display->HasWindow()) {
            Log::Error("There is no screen to show the game on. --headless --screenshot FILE writes a picture.");
            return 1;
        }
    }

    program.Start(options.scene);
    auto draw = [&] {
        auto picture = TakePicture(engine, art.palette, daylight);
        if (picture.hasWorld) engine.audio.Hear(picture.view.position, picture.view.rotation);
        display->Draw(picture, TakePortrait(engine, art.palette));
    };
    constexpr float FrameSeconds = 1 / 30.f;
    auto last = std::chrono::steady_clock::now();
    for (int frame = 0; frame != options.frames && !isToldToEnd; frame++) {
        if (options.headless) {
            engine.Step(FrameSeconds);
            continue;
        }
        if (engine.device.quits || !HandOn(display->TakeEvents(), engine.input, engine.device)) break;
        auto now = std::chrono::steady_clock::now();
        engine.Step(std::chrono::duration<float>(now - std::exchange(last, now)).count());
        display->CatchMouse(engine.input.CursorLocked());
        draw();
        std::this_thread::sleep_until(now + std::chrono::duration_cast<std::chrono::steady_clock::duration>(
                                                std::chrono::duration<float>(FrameSeconds)));
    }
    if (!options.screenshot.empty()) {
        draw();
        display->SavePng(options.screenshot);
    }
    return options.headless && failed;
}

} // namespace

int main(int count, char** arguments) {
    Options options;
    try {
        options = Options::Parse(std::span(arguments + 1, count - 1));
    } catch (const std::invalid_argument& e) {
        std::fprintf(stderr, "%s\n", e.what());
        return 2;
    }
    if (options.help) {
        std::printf("%s", std::string(Options::Help()).c_str());
        return 0;
    }
    try {
        return Play(options);
    } catch (const std::exception& e) {
        Log::Error("{0}", e.what());
        if (!options.headless) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, ThisGame::Name, e.what(), nullptr);
        return 1;
    }
}
