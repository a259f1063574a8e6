// For developers: the tunnel between two locations without the rest of the game, in the scene "develop/Tunnel".

#include "engine/canvas/controls.h"
#include "engine/container/container.h"
#include "engine/engine.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "train/chunk_loader.h"
#include "train/chunk_views.h"
#include "train/dolly_entity_extensions.h"
#include "train/train_views.h"

namespace {

/// Repeats the same chunk endlessly.
class LoopLocationProvider final : public ILocationProvider {
public:
    LoopLocationProvider(int chunkSize, Template chunk) : chunkSize_(chunkSize), chunk_(std::move(chunk)) {}
    int ChunkSize() const override { return chunkSize_; }
    int InTransitionChunkPosition() const override { return 0; }
    int TransitionLength() const override { return Endless; }
    int GetTransitionTimeS(float) const override { return Endless; }
    void UnloadLocationCompleted() override {}
    // Only the row y = 0 has chunks, and there x does not matter: {5, 0} and {900, 0} give the
    // same template, {5, 1} gives null. The pointer leads into this object and is valid only as
    // long as the provider lives.
    const Template* GetChunk(ChunkPosition position) override { return position.y == 0 ? &chunk_ : nullptr; }
    ChunkPosition GetLastChunkPosition() const override { return {Endless, 0}; }

private:
    // The greatest int serves as a length, a time and a position that are not reached in practice.
    // Adding to it would overflow.
    static constexpr int Endless = std::numeric_limits<int>::max();
    int chunkSize_;
    Template chunk_;
};

/// Keeps chunks around a moving object.
struct SceneLoaderBehaviour final : Component, IFrameHook {
    int chunkSize = 200;
    Template chunkResourcePath;
    Ref<Transform> playerTransform;
    DERIVED_FIELDS(SceneLoaderBehaviour, Component, chunkSize, chunkResourcePath, (playerTransform, Required()))

    void Frame() override { chunks_->UpdatePosition(playerTransform->Position()); }

    void OnLinked() override {
        // The loader takes ownership of the provider. Size and template are copied at this moment,
        // so later changes of the two fields have no effect.
        chunks_->SetLocationProvider(std::make_unique<LoopLocationProvider>(chunkSize, chunkResourcePath));
    }

    Needed<IChunkLoader> chunks_{this};
};
REGISTER_COMPONENT(SceneLoaderBehaviour)

/// A locomotive that follows the tracks of all chunks.
struct TunnelTrain final : Component, IInstaller, IFrameHook {
    Ref<DollyCartView> train;
    Ref<Slider> speed;
    DERIVED_FIELDS(TunnelTrain, Component, (train, Required()), (speed, Required()))

    void InstallBindings(Container& container) override {
        container_ = &container;
        BindContexts(container, Contexts::sharedInstance());
    }
    void Frame() override {
        auto& game = container_->Resolve<GameContext>();
        auto path = container_->Resolve<ITransitionLocomotivePathService>().DollyPath();
        // The locomotive is set up in the first frame in which there are tracks, not at the start,
        // because the path is still empty before a chunk has brought its waypoints.
        if (!game.isLocomotive()) {
            if (path->Waypoints().empty()) return;
            // Setting the flag creates the entity that locomotiveEntity() returns, so it has to
            // come before the next line.
            game.isLocomotive(true);
            GameEntity& entity = *game.locomotiveEntity();
            entity.AddDollyPath(path);
            // Starts 100 units of distance along the path and not at its very beginning.
            entity.AddDollyPosition(100, PositionUnits::Distance);
            train->Link(entity, game);
        }
        GameEntity& entity = *game.locomotiveEntity();
        auto [position, unit] = entity.dollyPosition();
        // The new position keeps the unit of the old one. With the slider at 20, a frame of 0.05
        // seconds moves the train by 1.
        DollyEntityExtensions::SilentReplaceDollyPositionImmediate(
            entity, position + speed->Value() * GetEngine().clock.DeltaTime(), unit);
    }

    void OnDestroyed() override {
        // The contexts are shared beyond this scene, so a locomotive left behind would make the
        // next TunnelTrain skip its setup. The pointer is null if the bindings were never
        // installed.
        if (container_) container_->Resolve<GameContext>().isLocomotive(false);
    }

    Container* container_ = nullptr;
};
REGISTER_COMPONENT(TunnelTrain)

} // namespace
