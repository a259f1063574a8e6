#include "saves/state_store.h"

#include "engine/log/log.h"
#include "saves/limits.h"
#include "saves/save_records.h"
#include "world/state_dao.h"

/// Converts one state to bytes. Each step converts one field, or one element of a list.
struct StateStore::Conversion {
    std::string file;
    std::shared_ptr<const void> state;
    const TypeInfo& type;
    Seal seal;
    std::vector<std::function<void(bool saved)>> done;
    ByteWriter writer{NewestLayout};
    size_t part = 0, element = 0;

    std::vector<uint8_t> Content() const { return Sealed(writer.ToArray(), seal); }
    /// Returns false when everything is written.
    bool Step() {
        auto& parts = type.fields().fields;
        while (part < parts.size() && !IsIn(parts[part], NewestLayout)) part++;
        if (part == parts.size()) return false;
        const void* value = parts[part].In(state.get());
        const TypeInfo& partType = parts[part].type();
        if (partType.kind != TypeKind::List) {
            writer.Write(value, partType);
            part++;
            return true;
        }
        size_t count = partType.count(value);
        if (element == 0) writer.Write(static_cast<int32_t>(count));
        if (element < count) writer.Write(partType.at(value, element++), partType.element());
        if (element == count) {
            part++;
            element = 0;
        }
        return true;
    }
};

namespace {

constexpr auto TimePerFrame = std::chrono::milliseconds(5);
constexpr int64_t LongestWork = 30 * 24 * 3600;  // in seconds; longer than any craft or trip
constexpr int64_t LatestClock = 253'402'300'799; // the end of the year 9999

std::string VersionFileOf(const std::string& file) { return file + ".version"; }

/// All files of a game. The player's own files come last.
std::vector<std::string> FilesOf(EMatchMode mode) {
    std::vector<std::string> names;
    auto add = [&](const std::string& state) {
        std::string file = FileOf(state, mode);
        names.insert(names.end(), {VersionFileOf(file), file});
    };
    for (ELocationType location : AllOf<ELocationType>()) add(NameOf(location));
    add(GeneralStateFile);
    return names;
}
std::set<std::string, std::less<>> AllFiles() {
    std::set<std::string, std::less<>> names;
    for (EMatchMode mode : AllOf<EMatchMode>()) std::ranges::copy(FilesOf(mode), std::inserter(names, names.end()));
    return names;
}
/// The match mode of a general state, by its file name.
std::optional<EMatchMode> ModeOf(std::string_view general) {
    for (EMatchMode mode : AllOf<EMatchMode>())
        if (general == FileOf(GeneralStateFile, mode)) return mode;
    return std::nullopt;
}

struct Fitting {
    std::shared_ptr<void> state;
    Version version;
    ::Seal seal;
};

/// No match saves an empty state.
bool IsEmpty(std::span<const uint8_t> record, const TypeInfo& type, uint32_t layout) {
    ByteWriter nothing(layout);
    nothing.Write(type.make().get(), type);
    return std::ranges::equal(record, nothing.ToArray());
}

/// Reads a state that uses exactly these bytes. Tries the layout of the noted version first, then the others from the
/// newest on.
Fitting Fit(std::span<const uint8_t> file, const TypeInfo& type, std::optional<Version> noted) {
    auto unsealed = Unseal(file);
    if (!unsealed) return {};
    auto versions = LayoutsOf(type);
    if (noted) versions.insert(versions.begin(), *noted);
    for (auto& version : versions) {
        try {
            auto state = type.make();
            ByteReader reader(unsealed->record, LayoutOf(version));
            reader.Read(state.get(), type);
            if (reader.Position() != reader.Length()) continue;
            bool mayBeEmpty = &type == &TypeOf<LocationState>() && unsealed->seal.SavedAt > 0; // see `Save`
            bool isLost = !mayBeEmpty && IsEmpty(unsealed->record, type, LayoutOf(version));
            if (isLost || HasLostPlayer(state.get(), type)) return {};
            return {state, version, unsealed->seal};
        } catch (const std::out_of_range&) {}
    }
    return {};
}

} // namespace

std::string FileOf(const std::string& state, EMatchMode mode) {
    switch (mode) {
    case EMatchMode::Regular: return state;
    case EMatchMode::Waves: return state + ".waves";
    }
    throw std::out_of_range(Format("There are no saves for the match mode {0}", mode));
}

/// The result of reading a save or its backup.
struct StateStore::Found : Fitting {
    bool isThere = false;
    std::optional<FileError> trouble;
};

StateStore::StateStore(IFiles& files, FrameLoop& loop, IAppVersionService& appVersion, IPlayerPrefsManager& prefs,
                       IDateTimeService& dateTime, SaveNews& news)
    : files_(files, AllFiles()), prefs_(prefs), dateTime_(dateTime), news_(news), version_(appVersion.GetVersion()),
      frame_(loop.On(EPhase::Posted, [this] { Step(); })) {
    for (auto* type : {&TypeOf<GeneralState>(), &TypeOf<LocationState>()})
        if (version_ < LayoutsOf(*type).front())
            throw std::logic_error(
                Format("The game is version {0}, but its saves are those of {1}", version_, LayoutsOf(*type).front()));
}

StateStore::~StateStore() {
    for (auto* conversions : {&waiting_, &running_})
        for (auto& conversion : *conversions) conversion.done.clear();
    FinishSaving();
}

void StateStore::Save(std::string file, std::shared_ptr<const void> state, const TypeInfo& type,
                      std::vector<std::string> purchases, std::function<void(bool)> done) {
    if (isLoading_) {
        if (done) done(false);
        return;
    }
    auto known = std::ranges::find(waiting_, file, &Conversion::file);
    Conversion& conversion =
        known != waiting_.end() ? *known : waiting_.emplace_back(Conversion{std::move(file), nullptr, type});
    if (ahead_ && ahead_->first == conversion.file) ahead_.reset();
    conversion.state = std::move(state); // replaces an older state that is still waiting
    conversion.seal = {dateTime_.UtcNow().ToUnixTimeSeconds(), std::move(purchases)};
    if (done) conversion.done.push_back(std::move(done));
}

bool StateStore::Exists(std::string_view file) {
    FinishSaving();
    files_.Finish();
    return files_.Exists(file);
}

void StateStore::Delete(std::string_view file) {
    FinishSaving();
    if (ahead_ && ahead_->first == file) ahead_.reset();
    files_.Delete(file);
}

void StateStore::Step() {
    if (IsInstant && !waiting_.empty()) return FinishSaving();
    if (writing_.valid()) {
        if (writing_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        ReportResult();
    }
    Convert(std::chrono::steady_clock::now() + TimePerFrame);
}

/// Takes all waiting states, and those that could not be written before. One of these may be the only record of a
/// location that the player has left.
void StateStore::StartNextSave() {
    running_.swap(waiting_);
    for (auto& refused : std::exchange(refused_, {}))
        if (std::ranges::find(running_, refused.file, &Conversion::file) == running_.end())
            running_.push_back(std::move(refused));
}

void StateStore::Convert(Time end) {
    if (running_.empty() && !waiting_.empty()) StartNextSave();
    if (running_.empty()) return;
    std::vector<SaveFiles::File> files;
    for (auto& conversion : running_) {
        while (conversion.Step())
            if (std::chrono::steady_clock::now() > end) return;
        files.push_back({conversion.file, conversion.Content()});
    }
    writing_ = std::async(std::launch::async, [this, files = std::move(files)] { Write(files); });
}

void StateStore::ReportResult() {
    auto saved = std::exchange(running_, {});
    std::vector<std::function<void(bool)>> callbacks;
    for (auto& conversion : saved) std::ranges::move(std::exchange(conversion.done, {}), std::back_inserter(callbacks));
    bool isSafe = true;
    try {
        writing_.get();
        isRefused_ = false;
        together_.clear();
        for (auto& conversion : saved) together_.insert(conversion.file);
    } catch (const std::exception& error) {
        isSafe = false;
        refused_ = std::move(saved);
        if (!std::exchange(isRefused_, true)) { // only the first failure is reported
            Log::Error("[StateStore] {0}", error.what());
            auto* failure = dynamic_cast<const FileError*>(&error);
            news_.Add(Format("The game cannot be saved: {0}", failure ? failure->reason : error.what()));
        }
    }
    for (auto& conversion : saved)
        if (isSafe && ledger_ && conversion.file == GeneralStateFile)
            FrameLoop::Guarded([&] { ledger_->Saved(conversion.seal.Purchases); });
    for (auto& done : callbacks) FrameLoop::Guarded([&] { done(isSafe); });
}

void StateStore::FinishSaving() {
    if (running_.empty() && waiting_.empty()) StartNextSave(); // tries refused states again, as the disk may work now
    while (writing_.valid() || !running_.empty() || !waiting_.empty()) {
        if (writing_.valid()) ReportResult();
        else Convert(Time::max());
    }
}

/// Writes a file and its version together.
void StateStore::Write(std::vector<SaveFiles::File> files) {
    std::string version = ToText(version_);
    for (size_t i = 0, count = files.size(); i < count; i++) {
        std::string versionFile = VersionFileOf(files[i].name);
        if (ReadVersion(versionFile) != version_) files.push_back({versionFile, {version.begin(), version.end()}});
    }
    files_.Write(files);
}

std::optional<Version> StateStore::ReadVersion(const std::string& versionFile) const {
    try {
        if (auto content = files_.Read(versionFile))
            return Version::FromString({reinterpret_cast<const char*>(content->data()), content->size()});
    } catch (const std::invalid_argument&) { // no version, so `Fit` tries all layouts
    } catch (const FileError&) {}
    return std::nullopt;
}

/// Returns the version that wrote the file. Early versions kept it in the preferences, and the first ones nowhere.
std::optional<Version> StateStore::NotedVersion(const std::string& file) const {
    std::string key = VersionFileOf(file);
    if (files_.Exists(key)) return ReadVersion(key);
    try {
        return Version::FromString(prefs_.GetValue<std::string>(key, "1.3.0"));
    } catch (const std::invalid_argument&) {
        return std::nullopt;
    }
}

StateStore::Found StateStore::TryRead(const std::string& file, const TypeInfo& type,
                                      std::optional<Version> noted) const {
    Found found;
    try {
        auto content = files_.Read(file);
        if (content) found = {Fit(*content, type, noted), true, {}};
    } catch (const NoFileError&) { // not in `trouble`, as trying again would not help
        found.isThere = true;
    } catch (const FileError& error) {
        found.isThere = true;
        found.trouble = error;
    }
    return found;
}

/// Throws if the disk fails, because a file that was not read may be undamaged.
StateStore::Found StateStore::ReadBackup(const std::string& file, const TypeInfo& type) const {
    Found before = TryRead(file + ".bak", type, ReadVersion(VersionFileOf(file) + ".bak"));
    if (before.trouble) throw *before.trouble;
    return before;
}

/// Returns the save, or else its backup. Moves a damaged save aside, and tells the player.
StateStore::Found StateStore::ReadSaveOrBackup(const std::string& file, const TypeInfo& type) {
    files_.Finish();
    auto noted = NotedVersion(file);
    Found found = TryRead(file, type, noted);
    if (found.trouble) found = TryRead(file, type, noted); // a second try, as the error may have passed
    if (found.trouble) throw *found.trouble;               // not replaced by the backup, as the save may be undamaged
    if (found.state) return found;
    Found before = ReadBackup(file, type);
    bool isThere = found.isThere || before.isThere;
    if (!isThere) return {};
    if (noted && version_ < *noted && (found.isThere || !before.state))
        throw SaveError(Format("Your game was saved by a newer version, {0}. Please update the game.", *noted));
    if (before.state && !found.isThere) return before;
    Log::Error("[StateStore] {0} cannot be read and is kept aside; {1}", file,
               before.state ? "the state before it is taken" : "a new one begins");
    if (auto mode = ModeOf(file); mode && !before.state) {
        news_.Add(
            Format("Your save was damaged. It is kept in {0}, and a new game begins.", MoveGameAway(*mode).string()));
    } else {
        files_.SetAside(file, before.state != nullptr);
        news_.Add(before.state ? "Your save was damaged. The previous one took its place."
                               : "Your save was damaged. It is kept beside the new one.");
    }
    return before;
}

/// Moves the save of the player and those of all locations, which belong to the same game, into a new folder. Returns
/// the folder.
std::filesystem::path StateStore::MoveGameAway(EMatchMode mode) {
    std::vector<std::string> names;
    for (auto& file : FilesOf(mode)) names.insert(names.end(), {file + ".bak", file});
    return files_.MoveAway(names);
}

void StateStore::LoadAhead(const std::string& file, const TypeInfo& type, const Upgrade& upgrade, bool isLastTry) {
    // The preference that holds a file which could not be read, after the player has been warned.
    constexpr const char* Unreadable = "UnreadableSave";
    bool isWarned = prefs_.GetValue<std::string>(Unreadable, "") == file;
    auto forget = [&] {
        if (!isWarned) return;
        prefs_.DeleteKey(Unreadable);
        prefs_.Save(); // at once, or after a crash the next fault would move the file away without a warning
    };
    ahead_.reset();
    try {
        ahead_ = {file, Load(file, type, upgrade)};
        forget();
    } catch (const SaveOutOfReach& error) {
        if (!isLastTry) throw;
        if (!isWarned) {
            prefs_.SetValue(Unreadable, file);
            prefs_.Save(); // the player may close the game before the next try
            throw SaveOutOfReach(
                Format("{0} If it fails again, the save of this place will be set aside.", error.what()));
        }
        auto kept = MoveUnreadableAway(file);
        if (!kept) throw;
        ahead_ = {file, Load(file, type, upgrade)};
        forget();
        news_.Add(
            Format(ahead_->second.state
                       ? "The save of this place could not be read. It is kept in {0}, and the previous save is used."
                       : "The save of this place could not be read. It is kept in {0}, and the place starts afresh.",
                   kept->string()));
    } catch (const SaveError&) {
        throw;
    } catch (const std::exception& error) { // only logged, as the next `Load` will report it
        Log::Error("[StateStore] {0}", error.what());
    }
}

/// If only this file cannot be read, for example after a bad sector, moves it with its version to its own folder, and
/// returns that folder. Perhaps the file can be read later. From now on, the backup is the save. If the backup cannot
/// be read either, the next call moves it away.
std::optional<std::filesystem::path> StateStore::MoveUnreadableAway(const std::string& file) {
    try {
        files_.Read(GeneralStateFile); // throws if the whole disk fails: then nothing is moved
        if (auto noted = NotedVersion(file); noted && version_ < *noted) return std::nullopt; // a newer game wrote it
        const char* ending = files_.Exists(file) ? "" : ".bak";
        return files_.MoveAway(std::vector{VersionFileOf(file) + ending, file + ending});
    } catch (const FileError& error) {
        Log::Error("[StateStore] {0}", error.what());
        return std::nullopt;
    }
}

StateStore::Loaded StateStore::Load(const std::string& file, const TypeInfo& type, const Upgrade& upgrade) {
    FinishSaving();
    if (isTrial_) return {};
    if (ahead_ && ahead_->first == file) return std::exchange(ahead_, {})->second;
    Found found;
    auto refused = std::ranges::find(refused_, file, &Conversion::file);
    try {
        if (refused == refused_.end()) found = ReadSaveOrBackup(file, type);
        else found = {Fit(refused->Content(), type, version_), true, {}}; // newest state, which could not be written
    } catch (const FileError& error) {
        Log::Error("[StateStore] {0}", error.what());
        throw SaveOutOfReach(
            Format("Your saved game cannot be read: {0}. Nothing was changed; please try again.", error.reason));
    }
    if (!found.state || SameFields(found.state.get(), type.make().get(), type)) return {};
    if (refused == refused_.end()) BringUpToDate(file, type, found, upgrade);
    loaded_.insert(file);
    KeepInLimits(found.state.get(), type);
    // If the device's clock was set back, end times move back too. Otherwise crafts and trips would take longer.
    int64_t now = dateTime_.UtcNow().ToUnixTimeSeconds(), savedAt = std::min(found.seal.SavedAt, LatestClock),
            ahead = savedAt > now ? savedAt - now : 0;
    MoveTimes(found.state.get(), type, -ahead, now + LongestWork);
    return {found.state, found.seal.Purchases};
}

/// Converts an old state, and writes it to the disk.
void StateStore::BringUpToDate(const std::string& file, const TypeInfo& type, const Found& found,
                               const Upgrade& upgrade) {
    bool isOld = found.version < LayoutsOf(type).front();
    if (isOld) upgrade(found.state.get(), found.version);
    try {
        if (isOld) {
            ByteWriter writer;
            writer.Write(found.state.get(), type);
            Write({{file, Sealed(writer.ToArray(), found.seal)}});
        } else if (auto versionFile = VersionFileOf(file); ReadVersion(versionFile) != version_) {
            std::string version = ToText(version_);
            const SaveFiles::File files[] = {{versionFile, {version.begin(), version.end()}}};
            files_.Write(files);
        }
    } catch (const FileError& error) { // only logged, as the old file can still be read
        Log::Error("[StateStore] {0}", error.what());
    }
}

std::string StateStore::GoBack() {
    constexpr const char* Kept = "The game did not start. Your save has not been changed.";
    FinishSaving();
    auto loaded = std::exchange(loaded_, {}), latest = std::exchange(together_, {});
    std::vector<std::string> places;
    std::ranges::copy_if(loaded, std::back_inserter(places), [](auto& file) { return !ModeOf(file); });
    bool isAnother = false;
    try {
        if (!refused_.empty()) return Kept; // the newest states are only in memory
        auto isLatest = [&](auto& file) { return latest.contains(file); };
        if (std::ranges::none_of(loaded, isLatest)) latest.clear(); // the last save was that of the other match mode
        std::vector<std::string> created; // locations that the player had not been to before the last save
        std::ranges::copy_if(latest, std::back_inserter(created),
                             [&](auto& file) { return !ModeOf(file) && !files_.Exists(file + ".bak"); });
        latest.insert(loaded.begin(), loaded.end());
        for (auto& file : latest) {
            auto& type = ModeOf(file) ? TypeOf<GeneralState>() : TypeOf<LocationState>();
            if (!ReadBackup(file, type).state || files_.Read(file + ".bak") == files_.Read(file)) continue;
            files_.SetAside(file, true);
            isAnother = true;
        }
        if (isAnother)
            for (auto& file : created) files_.SetAside(file, false);
        if (!isAnother && !places.empty()) {
            for (auto& file : places) files_.SetAside(file, false);
            return "This place did not load. Its save was kept, and it starts afresh.";
        }
        if (!isAnother && !loaded.empty())
            return Format("Your saved game does not load. It is kept in {0}, and a new one begins.",
                          MoveGameAway(*ModeOf(*loaded.begin())).string());
    } catch (const FileError& error) {
        Log::Error("[StateStore] {0}", error.what());
    }
    return isAnother ? "Your saved game did not load. It was kept, and the previous one took its place." : Kept;
}
