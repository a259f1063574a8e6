// Marks for the fields of table rows, and functions that find rows.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

// --- marks ---

/// Marks a field whose value no two rows of a list share. If rows have several key fields, only the combination is
/// unique.
constexpr uint32_t KeyMark = FirstOwnMark;
constexpr Mark Key() { return {KeyMark}; }
/// Marks a key that other tables refer to: every value of this enumeration in any table must have a row here.
constexpr uint32_t DefinesMark = FirstOwnMark << 1;
constexpr Mark Defines() { return {KeyMark | DefinesMark}; }

// --- finding rows ---

/// Returns the first row that has this key, or null.
template <class Rows, class Row, class K>
const std::ranges::range_value_t<Rows>* FindRow(const Rows& rows, K Row::*key, const std::type_identity_t<K>& value) {
    for (auto& row : rows)
        if (row.*key == value) return &row;
    return nullptr;
}
/// Like `FindRow`, for rows that have several keys.
template <class Rows, class Row, class K>
const Row* FindRowWith(const Rows& rows, std::vector<K> Row::*keys, const std::type_identity_t<K>& value) {
    for (const Row& row : rows)
        if (std::ranges::find(row.*keys, value) != (row.*keys).end()) return &row;
    return nullptr;
}

/// Returns a record as text for logs: "rewardType: Coins, amount: 10".
std::string FieldsText(const void* record, const FieldTable& fields);
template <class T>
std::string FieldsText(const T& record) {
    return FieldsText(&record, T::Fields());
}
