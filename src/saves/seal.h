// The end of a save file, after the record. Older files have none.
#pragma once

#include "model/encoding/bytes.h"

struct Seal {
    int64_t SavedAt = 0;                // unix seconds; 0 if unknown
    std::vector<std::string> Purchases; // store transactions whose goods are in the record

    FIELDS(Seal, SavedAt, Purchases)
};

/// The content of a record's file.
std::vector<uint8_t> Sealed(std::vector<uint8_t> record, const Seal& seal);

struct Unsealed {
    std::span<const uint8_t> record;
    ::Seal seal;
};
/// None if any byte has changed since the file was sealed.
std::optional<Unsealed> Unseal(std::span<const uint8_t> file);
