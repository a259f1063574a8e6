/*
 * Tests the audio service inside a real engine and container, with settings kept in memory. A
 * listener writes down the name of each clip that the engine plays, so the tests compare lists of
 * names instead of samples. The last test needs neither engine nor container: it counts the
 * vibrations of a device.
 */
#include "engine/audio/audio_installer.h"
#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/device/vibration.h"
#include "engine/engine.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

// Only the button carries the `UiSound` mark. The picture has none, and must not be refused for
// being an image.
struct ClickView final : Component, Implements<IVzUiSoundPlayable> {
    Ref<Button> button;
    Ref<Image> picture;
    DERIVED_FIELDS(ClickView, Component, (button, UiSound()), picture)
};
REGISTER_COMPONENT(ClickView)

struct WrongView final : Component, Implements<IVzUiSoundPlayable> {
    Ref<Image> picture;
    DERIVED_FIELDS(WrongView, Component, (picture, UiSound()))
};
REGISTER_COMPONENT(WrongView)

struct VzAudioTest : testing::Test {
    Engine engine;
    InMemoryPlayerPrefsManager prefs;
    EngineRandomProvider random;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");
    std::vector<std::string> heard;
    // Declared after `engine` and `heard`, so it is destroyed before both of them.
    Subscription listener =
        engine.audio.OnPlay([this](auto&, const AudioClip& clip, float) { heard.push_back(clip.name); });

    // Runs before the members are destroyed, so what the container made can still use the engine
    // while it is disposed.
    ~VzAudioTest() override { container->Dispose(); }

    // Call it once per test. The installer gets its tracks before it binds, and the engine makes
    // one step before the service is handed out.
    IVzAudio& Start(std::vector<AudioClip> tracks) {
        container->Bind<Scenes>().FromInstance(engine.scenes);
        container->Bind<Audio>().FromInstance(engine.audio);
        container->Bind<IPlayerPrefsManager>().FromInstance(prefs);
        container->Bind<IRandomProvider>().FromInstance(random);
        auto& installer = engine.scenes.Create("audio").Add<AudioInstaller>();
        installer.Tracks = std::move(tracks);
        installer.InstallBindings(*container);
        container->Start(engine.clock, engine.loop);
        engine.Step(0.01f);
        return container->Resolve<IVzAudio>();
    }
};

TEST_F(VzAudioTest, PlaysOnlyWhatTheSettingsAllow) {
    // With a single track, the random choice is certain.
    IVzAudio& audio = Start({{"Music/Morning"}});
    auto& settings = container->Resolve<IVzAudioSettings>();
    AudioSource& music = *engine.scenes.FindAll<AudioSource>()[0];
    audio.PlayMusic();
    audio.PlayFx("TreeChop");
    audio.PlayUi("Click");
    EXPECT_THAT(heard, ElementsAre("Music/Morning", "Fx/TreeChop", "Ui/Click"));
    EXPECT_THAT([&] { audio.PlayFx("Nothing"); }, testing::ThrowsMessage<std::invalid_argument>(
                                                      "Ui clip with name Nothing in path Sound/Fx does not exist"));

    settings.MusicEnabled(false);
    settings.SoundFxEnabled(false);
    EXPECT_FALSE(music.IsPlaying());
    audio.PlayMusic();
    // The name is unknown, yet nothing is thrown, because the setting is checked first. The list
    // therefore stays at three.
    audio.PlayUi("Nothing");
    EXPECT_EQ(heard.size(), 3u);
    // The default is true, so false can only come from a stored value.
    EXPECT_FALSE(prefs.GetValue("musicon", true) || prefs.GetValue("soundfxon", true));
    settings.MusicEnabled(true);
    EXPECT_TRUE(music.IsPlaying());
}

TEST_F(VzAudioTest, NoMusicPlaysWithoutTracks) {
    Start({}).PlayMusic();
    EXPECT_TRUE(heard.empty());
}

TEST_F(VzAudioTest, MarkedButtonsPlayAClick) {
    IVzAudio& audio = Start({});
    SceneObject& view = engine.scenes.Create("view");
    auto& clicks = view.Add<ClickView>();
    clicks.button = view.AddChild("button").Add<Button>();
    VzAudioUiPlayables playables({&clicks}, audio);
    playables.Initialize();
    // Added after the click sound, and closes the view during the same click. The sound must be
    // heard nevertheless.
    Subscription closing = clicks.button->onClick.Add([&] { view.SetActive(false); });
    PointerEvent event;
    SendPointer(clicks.button->GetObject(), EPointerEvent::Click, event);
    EXPECT_THAT(heard, ElementsAre("Ui/Click"));

    // Here the mark is on an image, which cannot be clicked like a button, so `Initialize` must
    // name the view in its error.
    auto& wrong = view.Add<WrongView>();
    wrong.picture = view.AddChild("picture").Add<Image>();
    EXPECT_THAT([&] { VzAudioUiPlayables({&wrong}, audio).Initialize(); },
                testing::ThrowsMessage<std::invalid_argument>(
                    "Ui sound attribute can be applied only to UI.Button, UI.Toggle, sound playable: WrongView"));
}

TEST(VibrationTest, VibratesOnlyIfSwitchedOn) {
    InMemoryPlayerPrefsManager prefs;
    Device device;
    VibrationService service(prefs, device);
    service.Vibrate();
    service.Enabled(false);
    service.Vibrate();
    // The first call counts, as vibration is on without a stored setting. A new service with the
    // same settings then finds it switched off.
    EXPECT_EQ(device.vibrations, 1);
    EXPECT_FALSE(VibrationService(prefs, device).Enabled());
}

} // namespace
