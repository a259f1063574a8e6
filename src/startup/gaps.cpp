/*
 * Starts the program in a temporary folder, plays 300 frames from the splash scene, and gathers
 * the gaps of the containers it meets into one text, followed by those of the systems.
 */
#include "startup/gaps.h"

#include "engine/files/killed_files.h"
#include "engine/log/log.h"
#include "model/game_ecs_systems.h"
#include "startup/scenes/scene_loading_manager.h"

std::string GapsOfProgram() {
    LogCapture log;
    TemporaryFolder folder;
    Program program(folder.Path());
    program.engine.scenes.LoadAsync("Splash");
    std::map<std::string, std::map<std::string, std::string>> gaps; // by container
    for (int frame = 0; frame < 300; frame++) {
        program.engine.Step(1 / 30.f);
        // Scenes come and go, so each frame is searched. Containers of the same name share one
        // entry, and the first reason for a gap stays.
        for (auto* object : program.engine.scenes.FindAll<ContainerObject>(true))
            if (auto& container = object->GetContainer())
                for (auto& [name, reason] : container->Gaps()) gaps[container->Name()].emplace(name, reason);
    }
    std::string text;
    for (auto& [container, rows] : gaps) {
        text += Format("{0} lacks {1}:\n", container, rows.size());
        for (auto& [name, reason] : rows) text += Format("  {0}: {1}\n", name, reason);
    }
    return text + GameEcsSystems::Gaps();
}
