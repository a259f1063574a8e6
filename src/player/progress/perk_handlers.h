// The effects of perks. Each class of parameters has one handler.
#pragma once

#include "engine/container/service.h"
#include "player/progress/perk_settings.h"

struct IPerkHandler : Interface {
    virtual const std::type_info& ParametersType() const = 0;
    /// Throws if the parameters are of another class.
    virtual void ActivatePerk(const IPerkParameters& parameters) = 0;
    virtual void DeactivatePerk(const IPerkParameters& parameters) = 0;
};

template <class T>
class APerkHandler : public Implements<IPerkHandler> {
public:
    const std::type_info& ParametersType() const final { return typeid(T); }
    void ActivatePerk(const IPerkParameters& parameters) final { Activate(dynamic_cast<const T&>(parameters)); }
    void DeactivatePerk(const IPerkParameters& parameters) final { Deactivate(dynamic_cast<const T&>(parameters)); }

protected:
    virtual void Activate(const T& parameters) = 0;
    virtual void Deactivate(const T& parameters) = 0;
};

struct IPerkHandlers : Interface {
    /// Logs an error if the parameters have no handler.
    virtual void ActivatePerk(const IPerkParameters& parameters) = 0;
    virtual void DeactivatePerk(const IPerkParameters& parameters) = 0;
};
