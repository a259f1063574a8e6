// Reads XML: elements and their attributes. Text between elements is ignored.
#pragma once

#include "engine/data/json.h"

struct XmlElement {
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes; // in the order of the text
    std::vector<XmlElement> children;
    int line = 0;

    /// Null if there is no such attribute.
    const std::string* Attribute(std::string_view name) const;
};

/// Returns the document element. Throws `DataError` with file, line and reason.
XmlElement ParseXml(std::string_view text, std::string_view file = "xml");
