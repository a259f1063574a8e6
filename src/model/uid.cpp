/*
 * Turns a Uid into text and back; text in any other form throws.
 */
#include "model/uid.h"

#include "engine/data/text.h"

static constexpr std::string_view Prefix = "Uid #";

std::string ToText(Uid uid) { return Format("Uid #{0}", uid.value); }

Uid Uid::Parse(std::string_view text) {
    auto number = text.starts_with(Prefix) ? ParseInt(text.substr(Prefix.size())) : std::nullopt;
    // Checked before the cast below, which would turn 4294967296 into 0, the value of the empty
    // Uid.
    if (!number || *number < 0 || *number > std::numeric_limits<uint32_t>::max())
        throw std::invalid_argument(Format("\"{0}\" is no Uid", text));
    return {static_cast<uint32_t>(*number)};
}
