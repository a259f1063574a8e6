/*
 * Builds the engine around one argument: the data path, moved into the resources.
 */
#include "engine/engine.h"

Engine::Engine(std::filesystem::path data) : resources(std::move(data)) {}
Engine::~Engine() = default;
