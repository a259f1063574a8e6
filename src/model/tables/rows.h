// What the rows of settings tables are made of, and how one is found.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

// --- marks of the fields of rows ---

/// No two rows of a list have the same value here. Several key fields count together.
constexpr uint32_t KeyMark = FirstOwnMark;
constexpr Mark Key() { return {KeyMark}; }
/// A key that all tables may name: wherever one holds a value of this enumeration, there must be a row here.
constexpr uint32_t DefinesMark = FirstOwnMark << 1;
constexpr Mark Defines() { return {KeyMark | DefinesMark}; }

// --- looking rows up ---

/// The first row that has this key, or null.
template <class Rows, class Row, class K>
const std::ranges::range_value_t<Rows>* FindRow(const Rows& rows, K Row::*key, const std::type_identity_t<K>& value) {
    for (auto& row : rows)
        if (row.*key == value) return &row;
    return nullptr;
}
/// The same for rows that hold for several keys.
template <class Rows, class Row, class K>
const Row* FindRowWith(const Rows& rows, std::vector<K> Row::*keys, const std::type_identity_t<K>& value) {
    for (const Row& row : rows)
        if (std::ranges::find(row.*keys, value) != (row.*keys).end()) return &row;
    return nullptr;
}

/// "rewardType: Coins, amount: 10": a record as logs show it.
std::string FieldsText(const void* record, const FieldTable& fields);
template <class T>
std::string FieldsText(const T& record) {
    return FieldsText(&record, T::Fields());
}
