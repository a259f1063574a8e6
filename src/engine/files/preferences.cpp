/*
 * Holds all settings in a map in memory and writes them to one JSON file from another thread.
 * `Set` and the deletions mark a change, `Save` asks for a write, and `Step` starts it at the end
 * of a frame. Only one write runs at a time, and its result is collected by `EndWriting` before
 * the next begins.
 */
#include "engine/files/preferences.h"

#include "engine/data/json.h"
#include "engine/log/log.h"

Preferences::Preferences(IFiles& files, FrameLoop& loop)
    : files_(files), file_(files.DataFolder() / "preferences.json"),
      frame_(loop.On(EPhase::EndOfFrame, [this] { Step(); })) {
    try {
        Load();
    } catch (const std::runtime_error& e) {
        // Somebody touched it. The game starts all the same, and nothing is thrown away.
        auto aside = file_;
        aside += ".broken";
        Log::Error("[Preferences] {0}; kept as {1}", e.what(), aside.string());
        // `Load` fills the map entry by entry, so a failure could leave a part of the settings in
        // it.
        values_.clear();
        try {
            files_.Replace(file_, aside);
        } catch (const FileError& error) {
            Log::Error("[Preferences] {0}", error.what());
        }
    }
}

// Waits for a running write first, as both would write the same file. If that write failed,
// `changed_` is set again and it gets one more try. Changes are written here even if nobody called
// `Save`.
Preferences::~Preferences() {
    EndWriting();
    if (!changed_) return;
    StartWriting();
    EndWriting();
}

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
    // The 0 only fills the place. A new key counts as a change even if its value is 0 too.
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

void Preferences::Step() {
    // Waiting for zero seconds only asks whether the thread is done. If it is not, `isWanted_`
    // stays set for a later frame.
    if (writing_.valid() && writing_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    EndWriting();
    if (std::exchange(isWanted_, false) && changed_) StartWriting();
}

void Preferences::StartWriting() {
    // Cleared before the thread starts, so that a change during the write sets it again.
    changed_ = false;
    writing_ = std::async(std::launch::async, [this, values = values_] {
        Json::Members members;
        for (auto& [key, value] : values) members.emplace_back(key, std::visit([](auto& v) { return Json(v); }, value));
        WriteSafely(files_, file_, Json::Object(std::move(members)).Dump(2) + "\n");
    });
}

void Preferences::EndWriting() {
    if (!writing_.valid()) return;
    try {
        writing_.get();
        isRefused_ = false;
    } catch (const FileError& e) {
        changed_ = true;
        if (!std::exchange(isRefused_, true)) Log::Error("[Preferences] {0}", e.what()); // once is enough
    }
}
