// For developers: single techniques in scenes of their own, such as "develop/Tracks".

#include "engine/canvas/controls.h"
#include "engine/canvas/graphics.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/render/particle_system.h"

namespace {

/// Preloads a scene and activates it on demand.
struct ScenePreloadBehaviour final : Component, IFrameHook {
    std::string sceneName;
    Ref<Text> progressBar;
    Ref<Button> loadButton, activeButton;
    DERIVED_FIELDS(ScenePreloadBehaviour, Component, sceneName, progressBar, loadButton, activeButton)

    void LoadAdditiveScene() {
        // The operation is kept after it is done, so further clicks do not load the scene a second
        // time.
        if (operation_) return;
        operation_ = GetEngine().scenes.LoadAsync(sceneName, LoadMode::Additive);
        // Activation is held back here until Frame allows it. Without this line, the scene could
        // appear before the second button is pressed.
        operation_->AllowActivation(false);
    }
    // Just remembers the wish. A click before the scene is ready is not lost, because Frame looks
    // at the flag again once the progress suffices.
    void ActiveScene() { active_ = true; }

    void Frame() override {
        if (!operation_ || operation_->IsDone()) return;
        // While activation is held back, a progress of 0.9 counts as ready. At 0.45 the text shows
        // 45%, and from 0.9 on it shows the prompt.
        bool isReady = operation_->Progress() >= 0.9f;
        progressBar->Value(isReady ? "Press the 'Active scene' to continue"
                                   : Format("Loading progress: {0}%", operation_->Progress() * 100));
        if (isReady && active_) operation_->AllowActivation(true);
    }

    void OnLinked() override {
        clicks_ += loadButton->onClick.Add([this] { LoadAdditiveScene(); });
        clicks_ += activeButton->onClick.Add([this] { ActiveScene(); });
    }

    // Null until the first click on loadButton.
    std::shared_ptr<SceneOperation> operation_;
    bool active_ = false;
    Subscriptions clicks_;
};
REGISTER_COMPONENT(ScenePreloadBehaviour)

/// Measures how many copies of a template can be created in one frame.
struct TestInstanceSpeedBehaviour final : Component, IFrameHook {
    Template instance;
    DERIVED_FIELDS(TestInstanceSpeedBehaviour, Component, instance)

    void Frame() override {
        // The grid has 10000 * 10000 = 100,000,000 places, which still fits into an int.
        constexpr int Side = 10000;
        auto start = std::chrono::steady_clock::now();
        // The time is checked before each copy, so the last one may exceed the 10 milliseconds.
        // The number of copies per frame is the growth of next_ between two frames.
        while (next_ < Side * Side && std::chrono::steady_clock::now() - start <= std::chrono::milliseconds(10)) {
            // The quotient gives x and the remainder gives z: copy 12345 stands at x = 1, z =
            // 2345.
            GetEngine().scenes.Instantiate(instance.name, {.position = Vector3{static_cast<float>(next_ / Side), 0,
                                                                               static_cast<float>(next_ % Side)}});
            next_++;
        }
    }

    int next_ = 0; // number of the next copy in a grid, row by row
};
REGISTER_COMPONENT(TestInstanceSpeedBehaviour)

/// A train on an endless floor. There are always three tiles: below the train, ahead of it and behind it.
struct TutorialLocationPrototypeManager final : Component, IFrameHook {
    Template locationTile;
    Ref<Slider> speedSlider;
    Ref<Text> speedText;
    Ref<Transform> trainTransform;
    // The distance between tiles along z. It must match the length of the template, or there are
    // gaps or overlaps, and it must not be 0, because Frame divides by it.
    float chunkLength = 10;
    DERIVED_FIELDS(TutorialLocationPrototypeManager, Component, locationTile, speedSlider, speedText, trainTransform,
                   chunkLength)

    void Frame() override {
        // The train moves along its own forward direction, but the tiles are chosen by z alone. It
        // therefore has to face along the z axis.
        trainTransform->Position(trainTransform->Position() +
                                 trainTransform->Forward() * (trainSpeed_ * GetEngine().clock.DeltaTime()));
        // Rounds down, also below zero: with a length of 10, z = 25 gives 2 and z = -3 gives -1. A
        // plain cast would turn -3 into 0.
        int below = static_cast<int>(std::floor(trainTransform->Position().z / chunkLength));
        std::erase_if(tiles_, [&](auto& tile) {
            if (std::abs(tile.first - below) <= 1) return false;
            // Erasing the entry drops just the reference, so the object itself has to be destroyed
            // first.
            tile.second->Destroy();
            return true;
        });
        // The first frame creates all three tiles. When the train passes from tile 2 to tile 3,
        // tile 1 has just been destroyed and only tile 4 is new.
        for (int point : {below + 1, below, below - 1})
            if (!tiles_.contains(point))
                tiles_.emplace(point, GetEngine().scenes.Instantiate(
                                          locationTile.name,
                                          {.position = Vector3{0, 0, chunkLength * static_cast<float>(point)}}));
    }

    void OnLinked() override {
        // The speed comes from changes of the slider alone, so it stays 0 until the first one. The
        // text is rounded to a whole number, the speed is not.
        change_ = speedSlider->onChange.Add([this](float speed) {
            trainSpeed_ = speed;
            speedText->Value(Format("{0:F0}", speed));
        });
    }

    std::map<int, Ref<SceneObject>> tiles_; // by their position along the track
    float trainSpeed_ = 0;
    Subscription change_;
};
REGISTER_COMPONENT(TutorialLocationPrototypeManager)

/// Removes all particles at once.
struct ParticleBehaviour2 final : Component {
    Ref<ParticleSystem> particleSystem;
    DERIVED_FIELDS(ParticleBehaviour2, Component, (particleSystem, Near()))

    void KillParticles() { particleSystem->Clear(); }
};
REGISTER_COMPONENT(ParticleBehaviour2)

struct FpsCounterBehavior final : Component, IFrameHook {
    // Shows the inverse of the unscaled frame time, so slow motion does not change the result:
    // 0.02 seconds give 50.
    Ref<Text> text;
    DERIVED_FIELDS(FpsCounterBehavior, Component, (text, Near()))

    void Frame() override { text->Value(Format("FPS: {0:F0}", 1 / GetEngine().clock.UnscaledDeltaTime())); }
};
REGISTER_COMPONENT(FpsCounterBehavior)

} // namespace
