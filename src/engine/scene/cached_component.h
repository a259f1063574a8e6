#pragma once

#include "engine/scene/component.h"

/// Base class of components that a view keeps in a list and finds by class.
class CachedComponent : public Component {};

extern template const TypeInfo& TypeOf<std::vector<Ref<CachedComponent>>>();
