// What the game is called, for whoever has to name it. Its titles on the screen stand in `data/`.
#pragma once

namespace ThisGame {

inline constexpr const char* Name = "Grimvaller";
inline constexpr const char* Maker = "Vorlenza";
inline constexpr const char* Id = "com.vorlenza.grimvaller";
/// Older games lie in a folder of this name.
inline constexpr const char* FormerName = "Ashline";
/// Stands in `device.cpp`, so that a new one compiles little.
extern const char* const Version;

} // namespace ThisGame
