/*
 * Holds back the setup in derived systems until the environment entity exists and has a location
 * type.
 */
#include "model/systems/location_initialize_system.h"

#include "model/environment.h"

void ALocationInitializeSystem::Initialize() {
    EnvironmentEntity* environment = environment_.environmentEntity();
    if (environment && environment->hasLocationType()) InitializeLocation();
}
