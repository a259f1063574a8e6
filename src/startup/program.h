// The whole game, as a player, a test or a scenario starts it.
#pragma once

#include "engine/container/scene_containers.h"
#include "engine/platform.h"
#include "foundation/ecs/uid_generator.h"
#include "foundation/localization/localizer.h"
#include "foundation/vzutils/web/web_addresses.h"

class Program {
public:
    explicit Program(const std::filesystem::path& dataFolder, const DeviceInfo& device = {});
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    Engine engine;
    Platform platform;
    Localizer localizer;
    UidGenerator uids;

private:
    std::shared_ptr<Container> Machine();

    WebAddresses addresses_;
    SceneContainers containers_;
};
