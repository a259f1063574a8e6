// What this build is made for.
#include "startup/build_settings.h"

#include "engine/data/resources.h"
#include "model/tables/patches.h"
#include "model/tables/tables.h"

namespace {

struct GameScene {
    std::string scene; // with its folders
    bool requirePreProcessBuild = false;

    std::string ShortName() const { return std::filesystem::path(scene).stem().string(); }
    FIELDS(GameScene, (scene, Key()), requirePreProcessBuild)
};

class BuildSetting final : public IBuildSetting {
    EBuildType buildType{};
    EStoreType storeType = EStoreType::Editor;
    std::vector<GameScene> scenes;

public:
    EBuildType BuildType() const override { return buildType; }
    EStoreType StoreType() const override { return storeType; }
    bool IfScenePreProcessBuild(std::string_view sceneName) const override {
        auto scene = std::ranges::find(scenes, sceneName, &GameScene::ShortName);
        return scene != scenes.end() && scene->requirePreProcessBuild;
    }

    FIELDS(BuildSetting, buildType, storeType, scenes)
};

class ServiceTypesBase final
    : public Patchable<ServiceTypesBase, IServiceTypesBase, RemoteConfigParameter::ServiceTypes> {
    EExecuteActionServiceType executeActionServiceType{};

public:
    EExecuteActionServiceType ExecuteActionServiceType() const override { return executeActionServiceType; }
    void Patch(const ServiceTypesBase& patch) { executeActionServiceType = patch.executeActionServiceType; }

    FIELDS(ServiceTypesBase, executeActionServiceType)
};

class TimeIntervalSettings final : public ITimeIntervalSettings {
    float timeDelayShowGameResult = 0;

public:
    float TimeDelayShowGameResult() const override { return timeDelayShowGameResult; }

    FIELDS(TimeIntervalSettings, timeDelayShowGameResult)
};

} // namespace

std::shared_ptr<IBuildSetting> BuildSettingFor(EBuildType build) {
    Json::Members settings = Resources().Load("tables/BuildSetting")->Entries();
    for (auto& [name, value] : settings)
        if (name == "buildType") value = Json(std::string(NameOf(build)));
    settings.emplace_back("table", Json("BuildSetting"));
    return Tables::FromJson<IBuildSetting>(Json::Object(std::move(settings)));
}

REGISTER_TABLE(IBuildSetting, BuildSetting)
REGISTER_TABLE(IServiceTypesBase, ServiceTypesBase)
REGISTER_TABLE(ITimeIntervalSettings, TimeIntervalSettings)
