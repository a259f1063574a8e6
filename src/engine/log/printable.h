// Makes texts from outside safe to write to the log, which may be read in a terminal.
#pragma once

#include <string>

/// Replaces control characters with codes such as \x1B. In a terminal they could colour later lines, hide some, or act
/// like typed commands. Line ends and tabs stay.
std::string Printable(std::string_view text);
/// The first 200 bytes of a text, on one line.
std::string Excerpt(std::string_view text);
