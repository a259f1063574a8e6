// What stands behind the record in a save file. Older files have none.
#pragma once

#include "model/encoding/bytes.h"

struct Seal {
    int64_t SavedAt = 0;                // unix seconds; 0 where nobody knows
    std::vector<std::string> Purchases; // transactions of the store whose goods are in the record

    FIELDS(Seal, SavedAt, Purchases)
};

/// The file of a record.
std::vector<uint8_t> Sealed(std::vector<uint8_t> record, const Seal& seal);

struct Unsealed {
    std::span<const uint8_t> record;
    ::Seal seal;
};
/// None if any byte has changed since the file was sealed.
std::optional<Unsealed> Unseal(std::span<const uint8_t> file);
