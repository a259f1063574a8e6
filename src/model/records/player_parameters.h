/*
 * Gives read-only access to the numbers behind the player's movement, stealth and aiming, so
 * callers need not know how they are worked out.
 */
#pragma once

#include "engine/interface.h"

struct IPlayerGameParameters : Interface {
    virtual float Speed() const = 0; // metres per second, like `StealthSpeed`
    virtual float StealthSpeed() const = 0;
    virtual float JumpForce() const = 0;
    virtual float JumpSpeed() const = 0;
    virtual float GravityDivider() const = 0;
    virtual float StealthBonusInStealthMode() const = 0;
    virtual float StealthPenaltyIfOverloaded() const = 0;
    virtual float AimTime() const = 0; // seconds
};
