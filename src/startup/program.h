// The whole game, for players, tests and scenarios.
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

    /// Starts at the splash screen, or with the given scene. If that is a location, a match begins there.
    void Start(const std::string& scene = {});
    /// From now on, players have to confirm each purchase, and can only spend their vouchers. Without this call,
    /// scripts and tests can buy anything without a question.
    void LetStoreAsk();
    /// The container that lives as long as the program. It exists once the first scene has loaded.
    Container& Project() const {
        if (!project_) project_ = ProgramContainer::Find(engine.scenes);
        return *project_->GetContainer();
    }

    Engine engine;
    Platform platform;
    Localizer localizer;
    UidGenerator uids;

private:
    /// Asks whether the player wants to buy the product.
    void Ask(const StoreProduct& product, const std::function<void(bool)>& answer);
    /// Starts a match without the tutorial and the request for a review.
    void PlayIn(const std::string& scene);

    WebAddresses addresses_;
    std::shared_ptr<Container> machine_ =
        std::make_shared<Container>("machine"); // the parent of the program's own container
    SceneContainers containers_;
    mutable Ref<ProgramContainer> project_;
    Subscription start_;
};
