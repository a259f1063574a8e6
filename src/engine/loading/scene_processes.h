// The basic steps between scenes.
#pragma once

#include "engine/loading/loading_processor.h"
#include "engine/scene/scenes.h"

/// Loads a scene.
class LoadingProcess final : public Process, public IProgressable {
public:
    LoadingProcess(Scenes& scenes, std::string sceneName, LoadMode mode)
        : scenes_(scenes), sceneName_(std::move(sceneName)), mode_(mode) {}
    void Do(std::function<void()> complete) override;
    float Progress() const override { return operation_ ? operation_->Progress() : 0; }

private:
    Scenes& scenes_;
    std::string sceneName_;
    LoadMode mode_;
    std::shared_ptr<SceneOperation> operation_;
    Subscription done_;
};

/// Makes a scene the active one, in which new objects are created.
class SetActiveSceneProcess final : public Process, public IProgressable {
public:
    SetActiveSceneProcess(Scenes& scenes, std::string name) : scenes_(scenes), name_(std::move(name)) {}
    void Do(std::function<void()> complete) override;
    float Progress() const override { return 0.5f; }

private:
    Scenes& scenes_;
    std::string name_;
};

class UnloadProcess final : public Process {
public:
    UnloadProcess(Scenes& scenes, std::string sceneName) : scenes_(scenes), sceneName_(std::move(sceneName)) {}
    void Do(std::function<void()> complete) override;

private:
    Scenes& scenes_;
    std::string sceneName_;
    Subscription done_;
};

/// Waits for this many frames, and completes at the end of the last one.
class WaitFramesProcessor final : public Process {
public:
    WaitFramesProcessor(FrameLoop& loop, int frames) : loop_(loop), frames_(frames) {}
    void Do(std::function<void()> complete) override;

private:
    FrameLoop& loop_;
    int frames_;
    Subscription frame_;
};
