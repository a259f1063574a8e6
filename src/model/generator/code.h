// What the generator makes of the component table.
#pragma once

#include "model/generator/table.h"

namespace Generator {

/// Files by their path below the output folder.
using GeneratedFiles = std::map<std::string, std::string>;

GeneratedFiles Generate(const Table& table, const std::vector<SystemRow>& systems);

} // namespace Generator
