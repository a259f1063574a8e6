#include "engine/container/substitutes.h"
#include "engine/display/display.h"
#include "engine/files/folder_lock.h"
#include "engine/input/window_input.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/render/world_picture.h"
#include "model/tables/tables.h"
#include "startup/build_settings.h"
#include "startup/looks.h"
#include "startup/options.h"
#include "startup/program.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <csignal>
#include <cstdio>

namespace {

volatile std::sig_atomic_t isToldToEnd = 0;
/// The game ends as if the player had closed its window. Who asks again does not wait for that.
void EndWhenTold(int signal) {
    isToldToEnd = 1;
    std::signal(signal, SIG_DFL);
}

/// What shakes in the player's hands, if anything does.
class Motor {
public:
    Motor() {
        if (SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0) return;
        for (int i = 0; i < SDL_NumHaptics() && !haptic_; i++) {
            haptic_.reset(SDL_HapticOpen(i));
            if (haptic_ && SDL_HapticRumbleInit(haptic_.get()) != 0) haptic_.reset();
        }
    }
    /// Once for all that the game has asked for since it was last called.
    void Obey(const Device& device) {
        if (std::exchange(felt_, device.vibrations) != device.vibrations && haptic_)
            SDL_HapticRumblePlay(haptic_.get(), 0.6f, 150);
    }

private:
    struct Close {
        void operator()(SDL_Haptic* haptic) const { SDL_HapticClose(haptic); }
    };
    std::unique_ptr<SDL_Haptic, Close> haptic_;
    int felt_ = 0;
};

int Play(const Options& options) {
    for (int signal : {SIGTERM, SIGINT}) std::signal(signal, EndWhenTold);
    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow is a fault of the disk, as any other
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
        NavMeshSurface::KeepNobodyWaiting(engine.navigation);
        engine.loop.RestAfter(0.004f);
        program.LetStoreAsk();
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
        ScreenInfo screen = engine.device.Screen();
        screen.dpi = display->Dpi().value_or(screen.dpi);
        engine.device.Screen(screen);
    }

    program.Start(options.scene);
    auto draw = [&] {
        Clearing clearing;
        auto picture = TakePicture(engine, art.palette, daylight, &clearing);
        if (picture.hasWorld) engine.audio.Hear(picture.view.position, picture.view.rotation);
        display->Draw(picture, TakePortrait(engine, art.palette), clearing);
    };
    for (size_t i = 0; i < options.looks.size(); i++) {
        Clearing clearing; // nothing gives way to nobody
        Picture picture = TakeLook(program, options.looks[i], art.palette, daylight, &clearing.water);
        display->Draw(picture, {}, clearing);
        std::filesystem::path file = options.screenshot;
        display->SavePng(
            file.replace_filename(Format("{0}-{1}{2}", file.stem().string(), i + 1, file.extension().string())));
    }
    if (!options.looks.empty()) return failed;
    bool rests = false; // as long as the player has turned to another window, as on a phone
    auto focus = engine.device.OnFocus([&](bool hasFocus) {
        rests = !hasFocus;
        if (rests) Mix_Pause(-1); // the next frame lets them sound again
    });
    constexpr float FrameSeconds = 1 / 30.f;
    std::optional<Motor> motor;
    if (!options.headless) motor.emplace();
    auto last = std::chrono::steady_clock::now();
    for (int frame = 0; frame != options.frames && !isToldToEnd; frame++) {
        if (options.headless) {
            engine.Step(FrameSeconds);
            continue;
        }
        if (engine.device.quits || !HandOn(display->TakeEvents(), engine.input, engine.device)) break;
        auto now = std::chrono::steady_clock::now();
        float passed = std::chrono::duration<float>(now - std::exchange(last, now)).count();
        if (!rests) engine.Step(passed);
        motor->Obey(engine.device);
        display->CatchMouse(engine.input.CursorLocked() && !rests);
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
