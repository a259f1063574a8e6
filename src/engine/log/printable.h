// What somebody else wrote, for the log and whoever reads it in a terminal.
#pragma once

/// Without what a terminal obeys: it could colour the lines that follow, hide some, or type. Line ends and tabs stay.
std::string Printable(std::string_view text);
/// The beginning of a text that may be long, on one line.
std::string Excerpt(std::string_view text);
