// Makes texts from outside safe to write to the log, which may be read in a terminal.
#pragma once

/// Removes control characters. In a terminal they could colour later lines, hide some, or type. Line ends and tabs
/// stay.
std::string Printable(std::string_view text);
/// The beginning of a text, on one line, in case it is long.
std::string Excerpt(std::string_view text);
