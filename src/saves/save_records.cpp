/*
 * Holds the single instantiation of both record descriptions that the header declares.
 */
#include "saves/save_records.h"

template const TypeInfo& TypeOf<GeneralState>();
template const TypeInfo& TypeOf<LocationState>();
