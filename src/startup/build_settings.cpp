// The settings of this build.
#include "startup/build_settings.h"

#include "engine/data/resources.h"
#include "model/tables/tables.h"

namespace {

struct GameScene {
    std::string scene; // path of the scene
    bool requirePreProcessBuild = false;

    // The file name without folders and extension: "scenes/world/Forest.scene" gives "Forest".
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
    // Compares short names exactly, upper and lower case included, and takes the first match. A
    // scene that is not in the list counts as false.
    bool IfScenePreProcessBuild(std::string_view sceneName) const override {
        auto scene = std::ranges::find(scenes, sceneName, &GameScene::ShortName);
        return scene != scenes.end() && scene->requirePreProcessBuild;
    }

    FIELDS(BuildSetting, buildType, storeType, scenes)
};

} // namespace

std::shared_ptr<IBuildSetting> BuildSettingFor(EBuildType build) {
    // The stored table is changed as JSON before it is parsed, so the store and the scenes stay as
    // shipped and only the build type differs.
    Json::Members settings = Resources().Load("tables/BuildSetting")->Entries();
    // Replaces an existing entry and does not add a lacking one.
    for (auto& [name, value] : settings)
        if (name == "buildType") value = Json(std::string(NameOf(build)));
    // The name under which the class is registered below.
    settings.emplace_back("table", Json("BuildSetting"));
    return Tables::FromJson<IBuildSetting>(Json::Object(std::move(settings)));
}

REGISTER_TABLE(IBuildSetting, BuildSetting)
