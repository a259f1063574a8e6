/*
 * Defines the fixture's constructor and destructor once, outside the header.
 */
#include "services/services_harness.h"

ServicesFixture::ServicesFixture() = default;
ServicesFixture::~ServicesFixture() = default;
