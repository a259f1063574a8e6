// What the player can do with the object in focus.
#pragma once

#include "model/records/keys.h"
#include "model/uid.h"

/// The details of one type of interaction.
struct IInteractParameters {
    virtual ~IInteractParameters() = default;
    virtual Uid GetInteractedObjectUid() const = 0;
    virtual bool Equals(const IInteractParameters& other) const = 0;
};

struct InteractInfo {
    InteractType Type{};
    std::shared_ptr<const IInteractParameters> Parameters;
    bool Success = true; // false if the interaction is not possible now

    bool operator==(const InteractInfo& other) const {
        bool same =
            Parameters && other.Parameters ? Parameters->Equals(*other.Parameters) : Parameters == other.Parameters;
        return same && Type == other.Type && Success == other.Success;
    }
};
