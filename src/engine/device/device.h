// The machine that the game runs on.
#pragma once

#include "engine/data/enums.h"
#include "engine/device/this_game.h"
#include "engine/files/files.h"
#include "engine/interface.h"
#include "engine/math/math.h"
#include "engine/streams/observers.h"

ENUM(EPlatform, OSXEditor, OSXPlayer, WindowsPlayer, WindowsEditor, IPhonePlayer, Android, LinuxPlayer, LinuxEditor)
ENUM(EScreenOrientation, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation)

/// Facts about the device that do not change while the game runs.
struct DeviceInfo {
    /// Decides which store, catalogue and ads the game uses. Only phones have a real store and real ads.
    EPlatform platform = EPlatform::WindowsEditor;
    std::string appVersion = ThisGame::Version;
    std::string appId = ThisGame::Id;
    std::string productName = ThisGame::Name;
    std::string identifier = "headless"; // of this device, the same in every run
    std::string name = "headless", model = "headless";
    std::string operatingSystem = "none", processor = "none", graphics = "none";
    int memoryMb = 0, graphicsMemoryMb = 0;
    std::string language = "en"; // two letters
    int androidApiLevel = 0;
    std::string androidId;

    /// "English", for example; just the two letters if the language's name is not known here.
    std::string LanguageName() const;
    /// Describes the machine that runs this program. Its identifier is made once and kept in the data folder.
    static DeviceInfo OfThisMachine(IFiles& files);
};

struct ScreenInfo {
    int width = 1280, height = 720;
    int refreshRate = 60;
    float dpi = 96;
    EScreenOrientation orientation = EScreenOrientation::LandscapeLeft;
    /// The part without notches and rounded corners. If unset, it is the whole screen.
    std::optional<Rect> safeArea;

    Rect SafeArea() const {
        return safeArea.value_or(Rect{0, 0, static_cast<float>(width), static_cast<float>(height)});
    }
    /// "1280 x 720 @ 60Hz"
    std::string Resolution() const;
};

struct IDevice : Interface {
    virtual const DeviceInfo& Info() const = 0;
    virtual const ScreenInfo& Screen() const = 0;
    virtual void Screen(const ScreenInfo& screen) = 0;

    /// Call this when the player switches to the game or away from it.
    virtual void Focus(bool hasFocus) = 0;
    virtual Subscription OnFocus(std::function<void(bool hasFocus)> listener) = 0;

    /// Whether the machine has a connection to the internet. This does not mean that any server answers.
    virtual bool IsOnline() const = 0;
    /// 0 to 1, or -1 if unknown.
    virtual float Battery() const = 0;
    virtual void Vibrate() = 0;
    /// Opens the URL in the browser, the mail program or whatever else the platform uses.
    virtual void OpenUrl(const std::string& url) = 0;
    /// Creates an object of one of the platform's own classes, and calls a method without arguments on it.
    virtual void CallPlatformClass(std::string_view className, std::string_view method) = 0;
    /// Ends the program after this frame.
    virtual void Quit() = 0;
};

/// Returns values from its settings, and records all calls. Links are opened only with `opensUrls`.
class Device final : public IDevice {
public:
    explicit Device(DeviceInfo info = {}, bool opensUrls = false);
    Device& operator=(Device&&) noexcept;
    ~Device() override;

    const DeviceInfo& Info() const override { return info_; }
    const ScreenInfo& Screen() const override { return screen_; }
    void Screen(const ScreenInfo& screen) override { screen_ = screen; }
    void Focus(bool hasFocus) override { focus_.Notify(hasFocus); }
    Subscription OnFocus(std::function<void(bool)> listener) override { return focus_.Add(std::move(listener)); }
    bool IsOnline() const override { return isOnline; }
    float Battery() const override { return battery; }
    void Vibrate() override { vibrations++; }
    void OpenUrl(const std::string& url) override;
    void CallPlatformClass(std::string_view className, std::string_view method) override;
    void Quit() override { quits = true; }

    bool quits = false; // checked by the program's loop
    bool isOnline = true;
    float battery = -1;

    int vibrations = 0;
    std::vector<std::string> openedUrls;
    std::vector<std::string> platformCalls; // "class.method"

private:
    DeviceInfo info_;
    ScreenInfo screen_;
    bool opensUrls_;
    Observers<bool> focus_;
};
