// The whole game, as a player, a test or a scenario starts it.
#pragma once

#include "engine/container/scene_containers.h"
#include "engine/localization/localizer.h"
#include "engine/net/web_addresses.h"
#include "engine/platform.h"
#include "model/systems/uid_generator.h"

class Program {
public:
    explicit Program(const std::filesystem::path& dataFolder, const DeviceInfo& device = {})
        : Program(std::make_shared<Files>(dataFolder), device) {}
    explicit Program(std::shared_ptr<IFiles> files, const DeviceInfo& device = {});
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    /// At the splash screen; or in a match in the location that is the scene of that name; or with any other scene.
    void Start(const std::string& scene = {});
    /// For players, who have a purse. Scripts and tests buy without a question and without end.
    void LetStoreAsk();
    /// What lives as long as the program; there once the first scene is loaded.
    Container& Project() const {
        if (!project_) project_ = ProgramContainer::Find(engine.scenes);
        return *project_->GetContainer();
    }

    Engine engine;
    Platform platform;
    Localizer localizer;
    UidGenerator uids;

private:
    /// Whether the player wants to buy it.
    void Ask(const StoreProduct& product, const std::function<void(bool)>& answer);
    /// A match in that scene, in which nobody asks anything.
    void PlayIn(const std::string& scene);

    WebAddresses addresses_;
    std::shared_ptr<Container> machine_ =
        std::make_shared<Container>("machine"); // stands above the program's own services
    SceneContainers containers_;
    mutable Ref<ProgramContainer> project_;
    Subscription start_;
};
