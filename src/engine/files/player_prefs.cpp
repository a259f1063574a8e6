/*
 * Fits five value types into the three that the platform stores, and turns them back on reading.
 * The type is not stored with the value, so the `plain` that a caller passes decides how a key is
 * read. A number, flag or text that was set under one type can thus be asked for as another. The
 * version in memory keeps the variant itself instead.
 */
#include "engine/files/player_prefs.h"

#include "engine/data/text.h"

// The platform stores only integers, floats and texts. A bool becomes 1 or 0, and an `int64_t` becomes a text.
void PersistancePlayerPrefsManager::Set(std::string_view key, Value value) {
    if (auto number = std::get_if<int32_t>(&value)) preferences_.SetInt(key, *number);
    else if (auto flag = std::get_if<bool>(&value)) preferences_.SetInt(key, *flag ? 1 : 0);
    else if (auto real = std::get_if<float>(&value)) preferences_.SetFloat(key, *real);
    else if (auto big = std::get_if<int64_t>(&value)) preferences_.SetText(key, std::to_string(*big));
    else preferences_.SetText(key, std::get<std::string>(std::move(value)));
}

IPlayerPrefsManager::Value PersistancePlayerPrefsManager::Get(std::string_view key, Value plain) const {
    if (!HasKey(key)) throw std::invalid_argument(Format("PlayerPrefs does not contain key {0}", key));
    // A key that exists but holds another type reads as zero here; only a missing key throws.
    if (std::holds_alternative<int32_t>(plain)) return preferences_.GetInt(key).value_or(0);
    if (std::holds_alternative<bool>(plain)) return preferences_.GetInt(key) == 1;
    if (std::holds_alternative<float>(plain)) return preferences_.GetFloat(key).value_or(0.f);
    std::string text = preferences_.GetText(key).value_or("");
    if (std::holds_alternative<std::string>(plain)) return text;
    // Text that is no number throws instead of reading as 0, unlike the types above.
    auto number = ParseInt(text);
    if (!number) throw std::invalid_argument(Format("PlayerPrefs holds no number under {0}: \"{1}\"", key, text));
    return *number;
}

void InMemoryPlayerPrefsManager::DeleteKey(std::string_view key) {
    if (auto found = values_.find(key); found != values_.end()) values_.erase(found);
}

IPlayerPrefsManager::Value InMemoryPlayerPrefsManager::Get(std::string_view key, Value plain) const {
    auto found = values_.find(key);
    // `GetValue` takes its type out of the result with `std::get`, which throws on another type.
    // So a stored value of another type gives way to `plain`.
    return found == values_.end() || found->second.index() != plain.index() ? plain : found->second;
}
