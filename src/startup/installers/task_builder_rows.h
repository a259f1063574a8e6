// The nodes of missions, each of which knows its task.
#pragma once

#include "engine/container/named_services.h"
#include "engine/data/text.h"

/// "StartStepNode" is `TaskBuilder<StartStepNode>`.
inline void BindTaskBuilders(Container& container, std::initializer_list<std::string_view> nodes) {
    for (std::string_view node : nodes) BindService(container, Format("TaskBuilder<{0}>", node)).AsSingle();
}
