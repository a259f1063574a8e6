#include "places/world_objects.h"

#include "engine/container/container.h"
#include "engine/container/named_services.h"
#include "engine/math/weights.h"
#include "engine/render/model.h"
#include "engine/scene/scenes.h"
#include "engine/time/clock.h"
#include "environment/environment_settings.h"
#include "items/object_settings.h"
#include "model/components/blockage_vo.h"
#include "places/location_objects.h"
#include "places/location_settings.h"
#include "places/object_spawn_settings.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_link.h"

// --- by chance ---

EObjectType ObjectService::GetLootByChance(const std::vector<LootChanceVo>& lootChances) {
    return lootChances.empty() ? EObjectType::None : WeightUtils::GetByWeight(lootChances, random_).type;
}
EObjectType ObjectService::GetLootByChance() {
    return GetLootByChance(settings_.GetLootChances());
}

std::string ObjectService::Choose(const std::vector<EnvironmentObjectChanceVo>& chances) {
    return chances.empty() ? "" : WeightUtils::GetByWeight(chances, random_).PrefabName;
}
std::string ObjectService::GetEnvironmentByChance() {
    return Choose(settings_.GetEnvironmentChances());
}
std::string ObjectService::GetInterestPointByChance() {
    return Choose(settings_.GetInterestPointChances());
}
std::string ObjectService::GetOasisByChance() {
    return Choose(settings_.GetOasisesChances());
}

GameEntity* ObjectService::SpawnLoot(EObjectType lootType, const Vector3& spawnPosition) {
    float yaw = random_.Range(0.f, 360.f);
    if (lootType == EObjectType::None) return nullptr;
    GameEntity& loot = objects_.Create(lootType);
    loot.AddPosition(spawnPosition);
    loot.AddRotation(Quaternion::Euler(0, yaw, 0));
    loot.isInstantiate(true);
    return &loot;
}

std::optional<std::string> ObjectService::GetTutorialOasis() {
    return locations_.GetTutorialLocation().Name;
}

// --- on the way ---

GameEntity& BlockageFactory::Create(const BlockageVo& blockageVo, BlockageView& view) {
    Ref<ILocationView> location = location_.Value();
    GameEntity& entity = GameExtensions::CreateBlockage(game_, view.Index(), location ? location->LocationUid() : Uid::Empty());
    InitExisting(entity, blockageVo, view);
    return entity;
}

void BlockageFactory::InitExisting(GameEntity& entity, const BlockageVo& blockageVo, BlockageView& view) {
    entity.ReplaceBlockageVo(blockageVo);
    view.Link(entity, game_);
    entity.ReplaceLink(&view);
    if (entity.isInvisible()) return; // cleared
    entity.isCanBeInteracted(true);
    linkedEntities_.Add(view.Hash(), entity);
}

// --- what was taken fades ---

namespace {

/// A part of the model of a thing that is gone.
class FadingLoot final : public Component, public IFrameHook {
public:
    void Start(const Material& look, int frames) {
        frames_ = frames;
        for (Model* model : GetObject().GetAllInChildren<Model>(true)) {
            model->material = look;
            models_.push_back(model);
        }
        step_ = look.color.a / static_cast<float>(frames);
    }
    void Frame() override {
        for (Ref<Model>& model : models_)
            if (model) model->material->color.a -= step_;
        if (--frames_ <= 0) GetObject().Destroy();
    }

private:
    std::vector<Ref<Model>> models_;
    float step_ = 0;
    int frames_ = 1;
};

} // namespace

void ObjectPreviewService::Show(EObjectType type, const Vector3& position, const Quaternion& rotation) {
    float frame = container_.Resolve<Clock>().DeltaTime();
    int frames = frame > 0 ? static_cast<int>(std::nearbyint(settings_.PreviewLootDestroyDelaySec() / frame)) : 1;
    SceneObject& copy = container_.InstantiateTemplate(objects_.Get(type).name, {.position = position, .rotation = rotation});
    copy.Add<FadingLoot>().Start(settings_.GetPreviewLootCollectedMaterial(), std::max(frames, 1));
}

REGISTER_SERVICE(BlockageFactory)
REGISTER_SERVICE(ObjectPreviewService)
REGISTER_SERVICE(ObjectService)
