// The systems that run before and after those of the ordered list.
#pragma once

class Container;
class Contexts;

/// Run before all others: see countdown_systems.h.
void BindCountdownSystems(Container& container);
/// Run after all others: see destroyed_cleaner.h.
void BindDestroyedCleaners(Container& container, Contexts& contexts);
