/*
 * Converts between dotted text and three integers, writing through a list of pointers so that the
 * order in the text decides the field.
 */
#include "engine/data/version.h"

#include "engine/data/text.h"
#include "engine/log/printable.h"

Version Version::FromString(std::string_view version) {
    Version result;
    auto parts = Split(version, '.');
    int* numbers[] = {&result.major, &result.minor, &result.patch};
    for (size_t i = 0; i < std::size(numbers) && i < parts.size(); i++) {
        auto number = ParseInt(parts[i]);
        // The cast must give the number back, so 3000000000 is refused instead of being cut down
        // to another int.
        if (!number || *number != static_cast<int>(*number))
            throw std::invalid_argument(Format("version {0} has wrong format", Excerpt(version)));
        *numbers[i] = static_cast<int>(*number);
    }
    return result;
}

std::string ToText(const Version& version) {
    return Format("{0}.{1}.{2}", version.major, version.minor, version.patch);
}
