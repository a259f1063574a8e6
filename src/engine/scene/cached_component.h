#pragma once

#include "engine/scene/component.h"

/// A component that its view keeps and finds by class.
class CachedComponent : public Component {};

extern template const TypeInfo& TypeOf<std::vector<Ref<CachedComponent>>>();
