/*
 * Chooses objects by weight, creates loot, and lets picked up loot fade out. When a loot entity is
 * marked as destroyed, PreviewObjectWhenDestroyedSystem passes its type and pose to
 * ObjectPreviewService. That service creates a separate copy from the template and starts
 * FadingLoot on it, so the fade does not depend on the entity. FadingLoot then counts frames and
 * destroys the copy.
 */
#include "places/world_objects.h"

#include "engine/container/container.h"
#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "engine/math/weights.h"
#include "engine/physics/collider.h"
#include "engine/render/model.h"
#include "engine/scene/scenes.h"
#include "engine/time/clock.h"
#include "environment/environment_settings.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "places/location_settings.h"
#include "places/object_spawn_settings.h"
#include "world/presentation.h"
#include "world/scene_link.h"

// --- random objects ---

namespace {

struct ObjectService final : Implements<IObjectService> {
    EObjectType GetLootByChance(const std::vector<LootChanceVo>& lootChances) override {
        // An empty list is answered here, so the weighted choice gets at least one entry.
        return lootChances.empty() ? EObjectType::None : WeightUtils::GetByWeight(lootChances, random_).type;
    }
    EObjectType GetLootByChance() override { return GetLootByChance(settings_.GetLootChances()); }
    std::string GetEnvironmentByChance() override { return Choose(settings_.GetEnvironmentChances()); }
    std::string GetInterestPointByChance() override { return Choose(settings_.GetInterestPointChances()); }
    std::string GetOasisByChance() { return Choose(settings_.GetOasisesChances()); }
    GameEntity* SpawnLoot(EObjectType lootType, const Vector3& spawnPosition) override {
        // Drawn before the check for None, so each call takes one random number whether or not
        // loot appears.
        float yaw = random_.Range(0.f, 360.f);
        if (lootType == EObjectType::None) return nullptr;
        GameEntity& loot = objects_.Create(lootType);
        loot.AddPosition(spawnPosition);
        loot.AddRotation(Quaternion::Euler(0, yaw, 0));
        // Set after position and rotation, so whoever reacts to the flag finds the pose complete.
        loot.isInstantiate(true);
        return &loot;
    }
    std::optional<std::string> GetTutorialOasis() override { return locations_.GetTutorialLocation().Name; }

    std::string Choose(const std::vector<EnvironmentObjectChanceVo>& chances) {
        return chances.empty() ? "" : WeightUtils::GetByWeight(chances, random_).PrefabName;
    }

    IObjectSpawnSettingsBase& settings_ = Need();
    IRandomProvider& random_ = Need();
    ILocationBase& locations_ = Need();
    IWorldObjectFactory& objects_ = Need();
};
REGISTER_SERVICE(ObjectService)

// --- fading loot ---

/// Fades a copy of an item that was picked up, and then destroys it.
class FadingLoot final : public Component, public IFrameHook {
public:
    // Must run before the first Frame, with at least 1 frame, because the alpha is divided by that
    // number.
    void Start(const Material& look, int frames) {
        frames_ = frames;
        for (Model* model : GetObject().GetAllInChildren<Model>(true)) {
            model->material = look;
            models_.push_back(model);
        }
        for (Collider* collider : GetObject().GetAllInChildren<Collider>()) collider->Enabled(false); // cannot be used
        // An alpha of 0.8 over 40 frames loses 0.02 in each.
        step_ = look.color.a / static_cast<float>(frames);
    }
    void Frame() override {
        // A model may disappear during the fade, so each reference is tested.
        for (Ref<Model>& model : models_)
            if (model) model->material->color.a -= step_;
        // The count ends the fade, not the alpha, so a copy without models is destroyed too.
        if (--frames_ <= 0) GetObject().Destroy();
    }

private:
    std::vector<Ref<Model>> models_;
    float step_ = 0;
    int frames_ = 1;
};

/// Lets loot that was picked up fade in its place.
struct PreviewObjectWhenDestroyedSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Destroyed().Added(); }
    bool Filter(const GameEntity& entity) const override {
        // ExecuteOne reads type, position and rotation without asking, so all three are required
        // here.
        return entity.isDestroyed() && entity.isLoot() && entity.isTemp() && entity.hasObjectType() &&
               entity.hasPosition() && entity.hasRotation();
    }
    void ExecuteOne(GameEntity& entity) override {
        previews_.Show(entity.objectType(), entity.position(), entity.rotation());
    }

    IObjectPreviewService& previews_ = Need();
};
REGISTER_GAME_SYSTEM(PreviewObjectWhenDestroyedSystem)

} // namespace

void ObjectPreviewService::Show(EObjectType type, const Vector3& position, const Quaternion& rotation) {
    float frame = container_.Resolve<Clock>().DeltaTime();
    // Converts the delay into frames by the length of the current one: 0.5 seconds at 0.02 seconds
    // per frame gives 25. A frame time of 0 would divide by zero and gives 1 instead. A delay
    // below half a frame rounds to 0, which the max below raises to 1.
    int frames = frame > 0 ? static_cast<int>(std::nearbyint(settings_.PreviewLootDestroyDelaySec() / frame)) : 1;
    SceneObject& copy =
        container_.InstantiateTemplate(objects_.Get(type).name, {.position = position, .rotation = rotation});
    copy.Add<FadingLoot>().Start(settings_.GetPreviewLootCollectedMaterial(), std::max(frames, 1));
}

REGISTER_MATCH_SERVICE(ObjectPreviewService)
