#pragma once

#include "model/tables/tables.h"

/// Returns a table with these rows.
template <class I>
std::shared_ptr<I> Table(std::string_view json = "{}") {
    return Tables::FromJson<I>(Json::Parse(json));
}
