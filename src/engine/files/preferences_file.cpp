/*
 * Loads the settings from the JSON file or else from its backup, keeps them in memory and writes
 * them back from another thread. A damaged file is renamed, while one that cannot be read for now
 * is left alone and blocks writing. After loading, `Set` and the deletions mark changes, `Save`
 * asks for a write, and `Step` starts it at the end of a frame once the previous one is done.
 */
#include "engine/files/preferences_file.h"

#include "engine/data/json.h"
#include "engine/log/log.h"
#include "engine/log/printable.h"

namespace {

/// Tries once more if the disk fails.
std::optional<std::string> ReadPatiently(const IFiles& files, const std::filesystem::path& file) {
    try {
        return ReadText(files, file);
    } catch (const NoFileError&) {
        // Passed on without a second try; `Load` then sets the path aside like a damaged file.
        throw;
    } catch (const FileError&) {
        return ReadText(files, file);
    }
}

} // namespace

Preferences::Preferences(IFiles& files, FrameLoop& loop)
    : files_(files), file_(files.DataFolder() / "preferences.json"),
      frame_(loop.On(EPhase::EndOfFrame, [this] { Step(); })) {
    auto before = file_;
    before += ".bak";
    // The backup is used if the file is missing, damaged or unreadable. If neither gives settings,
    // the map stays empty.
    if (!Load(file_)) Load(before);
}

Preferences::~Preferences() {
    EndWriting();
    if (!changed_) return;
    StartWriting();
    EndWriting();
}

bool Preferences::Load(const std::filesystem::path& file) {
    try {
        auto text = ReadPatiently(files_, file);
        // `values_` is replaced only after the whole text has been read, so a damaged file leaves
        // no half of its settings behind.
        if (text) values_ = Read(*text);
        return text.has_value();
    } catch (const NoFileError& error) {
        Keep(file, error);
    } catch (const FileError& error) { // the file is kept, as it may contain all settings
        Log::Error("[Preferences] {0}; the file will not be changed", error.what());
        // Nothing resets this, so until the program ends, changes stay in memory, even if the
        // backup could be loaded.
        isUnknown_ = true;
        trouble_ = "Your settings cannot be read right now. They have not been changed.";
    } catch (const std::runtime_error& error) {
        Keep(file, error);
    }
    return false;
}

/// Renames a damaged file, so that the game can start and nothing is lost.
void Preferences::Keep(const std::filesystem::path& damaged, const std::exception& fault) {
    try {
        auto aside = SetAside(files_, damaged);
        Log::Error("[Preferences] {0}; kept as {1}", fault.what(), aside.string());
        trouble_ = Format("Your settings were damaged. They are kept as {0}.", aside.filename().string());
    } catch (const FileError& error) {
        Log::Error("[Preferences] {0}; {1}", fault.what(), error.what());
        // The damaged file is still in its place, and the next write would replace it.
        isUnknown_ = true;
    }
}

Preferences::Values Preferences::Read(std::string_view text) const {
    Values values;
    Json json = Json::Parse(text, file_.filename().string());
    for (auto& [key, value] : json.Entries()) {
        switch (value.Kind()) {
        case Json::Type::Int: values[key] = static_cast<int32_t>(value.AsInt()); break;
        case Json::Type::Float: values[key] = static_cast<float>(value.AsDouble()); break;
        case Json::Type::Text: values[key] = value.AsText(); break;
        // The entry is not kept in the map, so the next write leaves it out of the file.
        default: Log::Warning("[Preferences] {0} is neither number nor text", Excerpt(key));
        }
    }
    return values;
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

void Preferences::Step() {
    // Only asks whether the thread is done, so a slow disk does not hold up the frame. `isWanted_`
    // stays set meanwhile.
    if (writing_.valid() && writing_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    EndWriting();
    if (std::exchange(isWanted_, false) && changed_) StartWriting();
}

void Preferences::StartWriting() {
    changed_ = false;
    if (isUnknown_) return;
    // The thread gets its own copy of the values, so the game can change `values_` during the
    // write without a lock.
    writing_ = std::async(std::launch::async, [this, values = values_] {
        Json::Members members;
        for (auto& [key, value] : values) members.emplace_back(key, std::visit([](auto& v) { return Json(v); }, value));
        // Must come before the write, while the file still has the previous version.
        KeepBackup(files_, file_);
        WriteSafely(files_, file_, Json::Object(std::move(members)).Dump(2) + "\n");
    });
}

void Preferences::EndWriting() {
    if (!writing_.valid()) return;
    try {
        // Throws here what the thread threw, and leaves `writing_` invalid, so a result is
        // collected only once.
        writing_.get();
        isRefused_ = false;
    } catch (const FileError& e) {
        changed_ = true;
        if (!std::exchange(isRefused_, true)) Log::Error("[Preferences] {0}", e.what()); // logged only once
    }
}
