#include "engine/files/preferences.h"

#include "engine/data/json.h"
#include "engine/log/log.h"

Preferences::Preferences(IFiles& files) : files_(files), file_(files.DataFolder() / "preferences.json") {
    try {
        Load();
    } catch (const DataError& e) {
        // Somebody edited it by hand. The game starts all the same, and nothing is thrown away.
        auto aside = file_;
        aside += ".broken";
        Log::Error("[Preferences] {0}; kept as {1}", e.what(), aside.string());
        files_.Replace(file_, aside);
        values_.clear();
    }
}

Preferences::~Preferences() { Save(); }

void Preferences::Load() {
    auto text = ReadText(files_, file_);
    if (!text) return;
    Json json = Json::Parse(*text, file_.filename().string());
    for (auto& [key, value] : json.Entries()) {
        switch (value.Kind()) {
        case Json::Type::Int: values_[key] = static_cast<int32_t>(value.AsInt()); break;
        case Json::Type::Float: values_[key] = static_cast<float>(value.AsDouble()); break;
        case Json::Type::Text: values_[key] = value.AsText(); break;
        default: Log::Warning("[Preferences] {0} is neither number nor text", key);
        }
    }
}

void Preferences::Set(std::string_view key, Value value) {
    auto found = values_.find(key);
    if (found == values_.end()) found = values_.emplace(key, 0).first;
    else if (found->second == value) return;
    found->second = std::move(value);
    changed_ = true;
}

void Preferences::Delete(std::string_view key) {
    auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    changed_ = true;
}

void Preferences::DeleteAll() {
    changed_ |= !values_.empty();
    values_.clear();
}

bool Preferences::Save() {
    if (!changed_) return true;
    Json json = Json::Object();
    for (auto& [key, value] : values_) std::visit([&, &name = key](auto& v) { json.Set(name, Json(v)); }, value);
    try {
        WriteSafely(files_, file_, json.Dump(2) + "\n");
    } catch (const FileError& e) {
        Log::Error("[Preferences] {0}", e.what());
        return false;
    }
    changed_ = false;
    return true;
}
