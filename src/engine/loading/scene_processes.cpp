/*
 * Implements the steps that load, activate and unload scenes or wait for frames. Those that finish
 * later keep their subscription in a member, so it lasts as long as the step.
 */
#include "engine/loading/scene_processes.h"

#include "engine/data/text.h"
#include "engine/time/frame_loop.h"

void LoadingProcess::Do(std::function<void()> complete) {
    operation_ = scenes_.LoadAsync(sceneName_, mode_);
    done_ = operation_->OnDone(std::move(complete));
}

void SetActiveSceneProcess::Do(std::function<void()> complete) {
    Scene* scene = scenes_.Find(name_);
    // The processor catches this and ends the chain.
    if (!scene) throw std::runtime_error(Format("[SetActiveSceneProcess] The scene \"{0}\" is not loaded", name_));
    scenes_.Active(*scene);
    complete();
}

void UnloadProcess::Do(std::function<void()> complete) {
    done_ = scenes_.UnloadAsync({sceneName_})->OnDone(std::move(complete));
}

void WaitFramesProcessor::Do(std::function<void()> complete) {
    frame_ = loop_.On(EPhase::EndOfFrame, [this, complete = std::move(complete)] {
        // With 3 frames the count goes 2, 1, 0 and the third call completes. A count of 0 or less
        // completes at the first call.
        if (--frames_ > 0) return;
        frame_.End();
        complete();
    });
}
