/*
 * Builds the services in declaration order: `disk_` must precede `files`, which refers to its
 * object, and `files` must precede `preferences`.
 */
#include "engine/platform.h"

Platform::Platform(Engine& engine, std::shared_ptr<IFiles> disk)
    : disk_(std::move(disk)), files(*disk_), preferences(files, engine.loop), http(engine.mainThread),
      store(engine.timers), analytics(engine.timers), review(engine.timers), notifications(engine.loop, engine.clock) {}
Platform::~Platform() = default;
