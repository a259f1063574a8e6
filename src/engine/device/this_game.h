// The name of the game, for code that needs it. Its titles on the screen are in `data/`.
#pragma once

namespace ThisGame {

inline constexpr const char* Name = "Grimvaller";
inline constexpr const char* Maker = "Vorlenza";
inline constexpr const char* Id = "com.vorlenza.grimvaller";
/// Older versions kept their data in a folder of this name.
inline constexpr const char* FormerName = "Ashline";
/// Defined in `device.cpp`, so that few files are compiled again for a new version.
extern const char* const Version;

} // namespace ThisGame
