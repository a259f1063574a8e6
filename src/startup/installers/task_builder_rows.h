// The nodes of missions, each of which brings a class that builds its task.
#pragma once

#include "engine/container/named_services.h"

/// "StartStepNode" is `StartStepNode::TaskBuilder`.
inline void BindTaskBuilders(Container& container, std::initializer_list<std::string_view> nodes) {
    for (std::string_view node : nodes) BindService(container, std::string(node) + "::TaskBuilder").AsSingle();
}
