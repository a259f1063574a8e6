// Generates the C++ code for the component tables.
#pragma once

#include "model/generator/table.h"

namespace Generator {

/// The content of each file, by its path below the output folder.
using GeneratedFiles = std::map<std::string, std::string>;

GeneratedFiles Generate(const Table& table, const std::vector<SystemRow>& systems);

} // namespace Generator
