// What somebody else wrote, for a line of the log.
#pragma once

/// Short, and without control characters.
std::string Printable(std::string_view text);
