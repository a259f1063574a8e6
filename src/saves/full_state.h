// For tests: states in which every field has a value.
#pragma once

#include "saves/save_records.h"

/// Fills a value completely. Each list gets two elements.
inline void Fill(void* value, const TypeInfo& type, int& number) {
    switch (type.kind) {
    case TypeKind::Record:
        for (auto& field : type.fields().fields) Fill(field.In(value), field.type(), number);
        break;
    case TypeKind::Optional:
    case TypeKind::List:
        type.resize(value, type.kind == TypeKind::List ? 2 : 1);
        for (size_t i = 0; i < type.count(value); i++)
            Fill(const_cast<void*>(type.at(value, i)), type.element(), number);
        break;
    case TypeKind::Bool: *static_cast<bool*>(value) = true; break;
    case TypeKind::Int: *static_cast<uint32_t*>(value) = static_cast<uint32_t>(++number); break;
    case TypeKind::Text: *static_cast<std::string*>(value) = std::to_string(++number); break;
    case TypeKind::Enum: *static_cast<int*>(value) = ++number % 100; break;
    case TypeKind::Float: *static_cast<float*>(value) = static_cast<float>(++number); break;
    default:
        if (&type == &TypeOf<ConstructionPlace>()) *static_cast<ConstructionPlace*>(value) = {++number, 2, 3};
        else *static_cast<Quaternion*>(value) = {static_cast<float>(++number), 2, 3, 4};
    }
}
template <class T>
T Full() {
    T value;
    int number = 0;
    Fill(&value, TypeOf<T>(), number);
    return value;
}
