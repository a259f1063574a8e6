// Small settings that are kept when the game ends.
#pragma once

#include "engine/interface.h"

#include <cstdint>
#include <optional>
#include <string>

/// Three types of values under text keys. The owner of a key decides what it means.
struct IPreferences : Interface {
    /// None if the key is missing or has another type.
    virtual std::optional<int32_t> GetInt(std::string_view key) const = 0;
    virtual std::optional<float> GetFloat(std::string_view key) const = 0;
    virtual std::optional<std::string> GetText(std::string_view key) const = 0;
    virtual void SetInt(std::string_view key, int32_t value) = 0;
    virtual void SetFloat(std::string_view key, float value) = 0;
    virtual void SetText(std::string_view key, std::string value) = 0;

    virtual bool Has(std::string_view key) const = 0;
    virtual void Delete(std::string_view key) = 0;
    virtual void DeleteAll() = 0;
    /// Changes reach the disk soon after this, or when the program ends. If the disk fails, they wait for the next
    /// call.
    virtual void Save() = 0;
    /// A message for the player if something is wrong with the preferences; otherwise empty.
    virtual std::string Trouble() const = 0;
};
