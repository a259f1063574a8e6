/*
 * Remembers the text of the first exception in the log and throws it as a message at the next
 * check. Once the menu exists and loading is over, it stops listening and later checks return at
 * once.
 */
#include "startup/start_watch.h"

#include "engine/loading/loading_progress.h"
#include "engine/log/log.h"
#include "ui/menu/scene_loading_manager.h"

StartWatch::StartWatch(Program& program)
    : program_(program), exceptions_(Log::OnMessage([this](const LogMessage& message) {
          if (fault_.empty() && message.level == ELogLevel::Exception) fault_ = message.text;
      })) {}

void StartWatch::Check() {
    if (isOver_) return;
    // The fault is tested before the menu, so an exception from the frame that brings the menu
    // still ends the start.
    if (!fault_.empty()) throw std::runtime_error(DoesNotStart(fault_, program_.engine.resources));
    isOver_ = SceneContainer::Find(program_.engine.scenes, SceneContexts::MENU_CONTEXT) &&
              !program_.Project().Resolve<ILoadingProgressHolder>().Value();
    if (isOver_) exceptions_.End();
}
