/*
 * Plays from the menu into a match once for each pairing of match mode and build type in `All`,
 * and shows the containers it meets to a visitor. For each pairing, the build settings are
 * substituted before a new program starts in a temporary folder.
 */
#include "startup/compositions.h"

#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "model/systems/match_mode_service.h"
#include "startup/build_settings.h"
#include "ui/menu/scene_loading_manager.h"

std::string ToText(const Composition& composition) { return Format("{0}, {1}", composition.mode, composition.build); }

namespace {

constexpr Composition All[] = {{EMatchMode::Regular, EBuildType::Debug},
                               {EMatchMode::Regular, EBuildType::Release},
                               {EMatchMode::Waves, EBuildType::Debug},
                               {EMatchMode::Waves, EBuildType::Release}};

void Play(const Composition& composition, const std::function<void(Container&, const Composition&)>& visit) {
    TemporaryFolder folder;
    Program program(folder.Path());
    program.Start();
    // Shared by both calls of `playUntil`, so that a container that lives on from the menu into
    // the match is visited once.
    std::set<Container*> visited;
    auto playUntil = [&](std::string_view context) {
        // 1000 frames of 1/30 second are about 33 seconds of game time, the limit for a context to
        // start.
        for (int frame = 0; frame < 1000; frame++) {
            program.engine.Step(1 / 30.f);
            bool found = false;
            for (auto* object : program.engine.scenes.FindAll<ContainerObject>(true)) {
                // An object without a container yet is looked at again in the next frame.
                if (!object->GetContainer()) continue;
                found |= object->GetContainer()->Name() == context;
                if (visited.insert(object->GetContainer().get()).second) visit(*object->GetContainer(), composition);
            }
            // The container can already exist while loading goes on, so both conditions must hold
            // in the same frame.
            if (found && !program.Project().Resolve<ILoadingProgressHolder>().Value()) return;
        }
        throw std::runtime_error(Format("{0} does not start ({1})", context, composition));
    };
    playUntil(SceneContexts::MENU_CONTEXT);
    program.Project().Resolve<IMatchModeService>().SetMode(composition.mode);
    program.Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
    playUntil(SceneContexts::GAME_CONTEXT);
}

} // namespace

void EachContainer(const std::function<void(Container&, const Composition&)>& visit) {
    for (const Composition& composition : All) {
        ResourceSubstitute::ReplaceSubstitute<IBuildSetting>(BuildSettingFor(composition.build));
        // Takes the substitute away at the end of each round, also when `Play` throws, so that it
        // does not leak into later tests.
        Subscription restore([] { ResourceSubstitute::RemoveSubstitute<IBuildSetting>(); });
        Play(composition, visit);
    }
}
