#include "camera/world_picture.h"
#include "engine/container/substitutes.h"
#include "engine/display/display.h"
#include "engine/display/x_server.h"
#include "engine/files/folder_lock.h"
#include "engine/input/window_input.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "model/tables/tables.h"
#include "startup/build_settings.h"
#include "startup/looks.h"
#include "startup/options.h"
#include "startup/program.h"
#include "startup/start_watch.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <csignal>
#include <cstdio>
#include <ctime>

namespace {

volatile std::sig_atomic_t isToldToEnd = 0;
/// Ends the game as if the player had closed its window. A second signal ends it at once, except when the terminal is
/// closed: then the shell and the system both send a signal.
void EndWhenTold(int signal) {
    isToldToEnd = 1;
    if (signal != SIGHUP) std::signal(signal, SIG_DFL);
}

/// The vibration motor of a game controller, if there is one.
class Motor {
public:
    Motor() {
        if (SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0) return;
        for (int i = 0; i < SDL_NumHaptics() && !haptic_; i++) {
            haptic_.reset(SDL_HapticOpen(i));
            if (haptic_ && SDL_HapticRumbleInit(haptic_.get()) != 0) haptic_.reset();
        }
    }
    /// Vibrates once for all requests since the last call.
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

constexpr float FrameSeconds = 1 / 30.f;

/// Draws the game in a window or to pictures.
class Screen {
public:
    Screen(Engine& engine, const Options& options)
        : engine_(engine), art_(engine.resources), daylight_(engine.resources),
          display_(art_, {.width = options.width,
                          .height = options.height,
                          .window = !options.headless,
                          .fitsScreen = !options.hasSize}) {
        ScreenInfo screen = engine.device.Screen();
        screen.width = RoundToInt(display_.Size().x);
        screen.height = RoundToInt(display_.Size().y);
        screen.dpi = display_.Dpi().value_or(screen.dpi);
        engine.device.Screen(screen);
    }

    Display& GetDisplay() { return display_; }
    void Draw() {
        Clearing clearing;
        auto picture = TakePicture(engine_, art_.palette, daylight_, &clearing);
        if (picture.hasWorld) engine_.audio.Hear(picture.ears, picture.view.rotation);
        display_.Draw(picture, TakePortrait(engine_, art_.palette), clearing);
    }
    /// Saves a picture of each look to its own file: "village-1.png".
    void Take(const std::vector<Look>& looks, Program& program, const std::filesystem::path& file) {
        for (size_t i = 0; i < looks.size(); i++) {
            Clearing clearing; // empty, so that nothing fades
            Picture picture = TakeLook(program, looks[i], art_.palette, daylight_, &clearing.water);
            display_.Draw(picture, {}, clearing);
            std::string name = Format("{0}-{1}{2}", file.stem().string(), i + 1, file.extension().string());
            display_.SavePng(std::filesystem::path(file).replace_filename(name));
        }
    }

private:
    Engine& engine_;
    Art art_;
    Daylight daylight_;
    Display display_;
};

std::filesystem::path FolderFor(const Options& options) {
    std::filesystem::path folder = options.dataDir;
    if (folder.empty()) folder = Files::UsualDataFolder();
    if (!options.scene.empty()) folder /= "trials"; // protects the player's own game
    return folder;
}

/// Turns on features that tests and pictures do not need, such as sounds.
void ServePlayer(Program& program) {
    Engine& engine = program.engine;
    engine.device = Device(DeviceInfo::OfThisMachine(program.platform.files), true);
    engine.audio.Open();
    NavMeshSurface::KeepNobodyWaiting(engine.navigation);
    engine.loop.RestAfter(0.004f);
    program.LetStoreAsk();
}

/// Returns seconds from a clock that nobody can set, and that continues while the device sleeps.
double MachineTime() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

void Run(Program& program, Screen& screen, const Options& options) {
    Engine& engine = program.engine;
    bool rests = false; // true while the player uses another window
    auto focus = engine.device.OnFocus([&](bool hasFocus) {
        rests = !hasFocus;
        if (rests) Mix_Pause(-1); // the next frame resumes the sounds
    });
    Display& display = screen.GetDisplay();
    Motor motor;
    std::optional<StartWatch> start;
    if (options.scene.empty()) start.emplace(program); // --scene is for developers, who see the log
    double last = MachineTime();
    for (int frame = 0; frame != options.frames && !isToldToEnd; frame++) {
        if (engine.device.quits || !HandOn(display.TakeEvents(), engine.input, engine.device)) break;
        auto now = std::chrono::steady_clock::now();
        double time = MachineTime(), passed = time - std::exchange(last, time);
        if (rests) engine.clock.Miss(passed);
        else engine.Step(static_cast<float>(passed));
        if (start) start->Check();
        motor.Obey(engine.device);
        display.CatchMouse(engine.input.CursorLocked() && !rests);
        screen.Draw();
        std::this_thread::sleep_until(now + std::chrono::duration_cast<std::chrono::steady_clock::duration>(
                                                std::chrono::duration<float>(FrameSeconds)));
    }
}

/// Leaves out lines that help developers, but mean nothing to players. Other observers of the log still get them.
Subscription ShowOnlyErrors() {
    Log::ToConsole(false);
    return Log::OnMessage([](const LogMessage& message) {
        if (message.level >= ELogLevel::Error) std::fprintf(stderr, "error: %s\n", message.text.c_str());
    });
}

int Play(const Options& options) {
    for (int signal : {SIGTERM, SIGINT}) std::signal(signal, EndWhenTold);
    if (std::signal(SIGHUP, EndWhenTold) == SIG_IGN) std::signal(SIGHUP, SIG_IGN); // stays ignored, as after `nohup`
    std::signal(SIGXFSZ, SIG_IGN); // a file that is too large then causes a normal disk error
    std::filesystem::path folder = FolderFor(options);
    FolderLock lock(Files(folder).DataFolder());
    if (options.develop) ResourceSubstitute::ReplaceSubstitute<IBuildSetting>(BuildSettingFor(EBuildType::Debug));
    auto owned = std::make_unique<Program>(folder);
    Program& program = *owned;
    Engine& engine = program.engine;
    auto serverGone = OnXServerGone([&] { owned.reset(); }); // the destructor saves the match
    if (!options.headless) ServePlayer(program);
    if (options.develop) // not for players, as the tests have checked the tables
        if (auto faults = Tables::Check(engine.resources); !faults.empty()) throw DataError(Join(faults, "\n"));
    engine.gizmos.shown = options.gizmos;
    engine.device.Screen({.width = options.width, .height = options.height});
    bool failed = false;
    auto errors = Log::OnMessage([&](const LogMessage& message) { failed |= message.level >= ELogLevel::Error; });

    std::optional<Screen> screen;
    if (!options.headless || !options.screenshot.empty()) screen.emplace(engine, options);
    if (!options.headless && !screen->GetDisplay().HasWindow()) {
        Log::Error("There is no screen to show the game on. --headless --screenshot FILE writes a picture.");
        return 1;
    }

    program.Start(options.scene);
    if (!options.looks.empty()) {
        screen->Take(options.looks, program, options.screenshot);
        return failed;
    }
    if (!options.headless) Run(program, *screen, options);
    else
        for (int frame = 0; frame != options.frames && !isToldToEnd; frame++) engine.Step(FrameSeconds);
    if (!options.screenshot.empty()) {
        screen->Draw();
        screen->GetDisplay().SavePng(options.screenshot);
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
    Subscription errors;
    if (!options.develop) errors = ShowOnlyErrors();
    try {
        return Play(options);
    } catch (const std::exception& e) {
        Log::Error("{0}", e.what());
        if (!options.headless) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, ThisGame::Name, e.what(), nullptr);
        return 1;
    }
}
