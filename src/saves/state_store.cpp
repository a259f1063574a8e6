#include "saves/state_store.h"

#include "engine/log/log.h"
#include "model/encoding/bytes.h"
#include "model/systems/uid_generator.h"
#include "saves/save_records.h"

using Bytes = std::vector<uint8_t>;

/// One state on its way into bytes: a part, or an element of a list, at each step.
struct StateStore::Conversion {
    std::string file;
    std::shared_ptr<const void> state;
    const TypeInfo& type;
    std::function<void(bool saved)> done;
    ByteWriter writer{NewestLayout};
    size_t part = 0, element = 0;

    /// False once all is written.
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
        if (element == count) part++, element = 0;
        return true;
    }
};

namespace {

constexpr auto TimePerFrame = std::chrono::milliseconds(5);

std::string VersionFileOf(const std::string& file) { return file + ".version"; }

struct Found {
    std::shared_ptr<void> state;
    Version version;
};

/// A state that needs exactly these bytes: in the layout that the version says, or else in the newest that fits.
Found Fit(const Bytes& bytes, const TypeInfo& type, std::optional<Version> noted) {
    auto versions = LayoutsOf(type);
    if (noted) versions.insert(versions.begin(), *noted);
    for (auto& version : versions) {
        try {
            auto state = type.make();
            ByteReader reader(bytes, LayoutOf(version));
            reader.Read(state.get(), type);
            if (reader.Position() == bytes.size()) return {state, version};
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

StateStore::StateStore(IFiles& files, FrameLoop& loop, IAppVersionService& appVersion, IPlayerPrefsManager& prefs)
    : files_(files), prefs_(prefs), version_(appVersion.GetVersion()),
      frame_(loop.On(EPhase::Posted, [this] { Step(); })) {
    for (auto* type : {&TypeOf<GeneralState>(), &TypeOf<LocationState>()})
        if (version_ < LayoutsOf(*type).front())
            throw std::logic_error(
                Format("The game is version {0}, but its saves are those of {1}", version_, LayoutsOf(*type).front()));
}

StateStore::~StateStore() {
    for (auto* conversions : {&waiting_, &running_})
        for (auto& conversion : *conversions) conversion.done = {};
    Finish();
}

void StateStore::Save(std::string file, std::shared_ptr<const void> state, const TypeInfo& type,
                      std::function<void(bool)> done) {
    auto before = std::ranges::find(waiting_, file, &Conversion::file);
    if (before == waiting_.end()) {
        waiting_.push_back({std::move(file), std::move(state), type, std::move(done)});
        return;
    }
    before->state = std::move(state); // nobody needs the older one any more
    before->done = [first = std::move(before->done), second = std::move(done)](bool saved) {
        if (first) first(saved);
        if (second) second(saved);
    };
}

bool StateStore::Exists(std::string_view file) {
    Finish();
    return files_.Exists(file);
}

void StateStore::Delete(std::string_view file) {
    Finish();
    files_.Delete(file);
}

void StateStore::Step() {
    if (writing_.valid()) {
        if (writing_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        Deliver();
    }
    Convert(std::chrono::steady_clock::now() + TimePerFrame);
}

void StateStore::Convert(Time end) {
    if (running_.empty()) running_.swap(waiting_);
    if (running_.empty()) return;
    std::vector<SaveFiles::File> files;
    for (auto& conversion : running_) {
        while (conversion.Step())
            if (std::chrono::steady_clock::now() > end) return;
        files.push_back({conversion.file, conversion.writer.ToArray()});
    }
    writing_ = std::async(std::launch::async, [this, files = std::move(files)] { Write(files); });
}

void StateStore::Deliver() {
    auto saved = std::exchange(running_, {});
    bool isSafe = true;
    try {
        writing_.get();
    } catch (const std::exception& error) {
        Log::Error("[StateStore] {0}", error.what());
        isSafe = false;
    }
    for (auto& conversion : saved)
        if (conversion.done) conversion.done(isSafe);
}

void StateStore::Finish() {
    while (writing_.valid() || !running_.empty() || !waiting_.empty()) {
        if (writing_.valid()) Deliver();
        else Convert(Time::max());
    }
}

/// A file and its version always change together.
void StateStore::Write(std::vector<SaveFiles::File> files) {
    UidGenerator::Flush();
    std::string version = ToText(version_);
    for (size_t i = 0, count = files.size(); i < count; i++) {
        std::string versionFile = VersionFileOf(files[i].name);
        if (ReadVersion(versionFile) != version_) files.push_back({versionFile, {version.begin(), version.end()}});
    }
    files_.Write(files);
}

std::optional<Version> StateStore::ReadVersion(const std::string& versionFile) const {
    auto content = files_.Read(versionFile);
    try {
        if (content) return Version::FromString({reinterpret_cast<const char*>(content->data()), content->size()});
    } catch (const std::invalid_argument&) { // then the file itself has to tell
    }
    return std::nullopt;
}

/// The first versions kept it in the preferences, and before that nowhere.
std::optional<Version> StateStore::NotedVersion(const std::string& file) const {
    std::string key = VersionFileOf(file);
    if (files_.Exists(key)) return ReadVersion(key);
    try {
        return Version::FromString(prefs_.GetValue<std::string>(key, "1.3.0"));
    } catch (const std::invalid_argument&) {
        return std::nullopt;
    }
}

std::shared_ptr<void> StateStore::Load(const std::string& file, const TypeInfo& type, const Upgrade& upgrade) {
    Finish();
    auto content = files_.Read(file);
    auto found = content ? Fit(*content, type, NotedVersion(file)) : Found();
    if (!found.state) {
        auto backup = files_.Read(file + ".bak");
        if (!content && !backup) return nullptr;
        if (backup) found = Fit(*backup, type, ReadVersion(VersionFileOf(file) + ".bak"));
        if (content || !found.state) {
            Log::Error("[StateStore] {0} cannot be read and is kept aside; {1}", file,
                       found.state ? "the state before it is taken" : "a new one begins");
            files_.SetAside(file, found.state != nullptr);
        }
        if (!found.state) return nullptr;
    }
    bool isOld = found.version < LayoutsOf(type).front();
    if (isOld) upgrade(found.state.get(), found.version);
    try {
        if (isOld) {
            ByteWriter writer;
            writer.Write(found.state.get(), type);
            Write({{file, writer.ToArray()}});
        } else if (auto versionFile = VersionFileOf(file); ReadVersion(versionFile) != version_) {
            std::string version = ToText(version_);
            const SaveFiles::File files[] = {{versionFile, {version.begin(), version.end()}}};
            files_.Write(files);
        }
    } catch (const FileError& error) { // it can be read again as it is
        Log::Error("[StateStore] {0}", error.what());
    }
    return found.state;
}

/// Calls `visit` with every identity in a value.
static void EachUid(const void* value, const TypeInfo& type, const std::function<void(Uid)>& visit) {
    if (&type == &TypeOf<Uid>()) return visit(*static_cast<const Uid*>(value));
    if (type.kind == TypeKind::Record)
        for (const Field& field : type.fields().fields) EachUid(field.In(value), field.type(), visit);
    if (type.kind == TypeKind::Optional || type.kind == TypeKind::List)
        for (size_t i = 0; i < type.count(value); i++) EachUid(type.at(value, i), type.element(), visit);
}

uint32_t HighestUid(const void* state, const TypeInfo& type) {
    uint32_t highest = 0;
    EachUid(state, type, [&](Uid uid) { highest = std::max(highest, uid.value); });
    return highest;
}

uint32_t HighestSavedUid(IFiles& files) {
    uint32_t highest = 0;
    auto look = [&](const std::string& state, const TypeInfo& type) {
        for (EMatchMode mode : AllOf<EMatchMode>())
            for (const char* ending : {"", ".bak", ".tmp"})
                if (auto content = files.Read(files.DataFolder() / (FileOf(state, mode) + ending)))
                    if (auto found = Fit(*content, type, std::nullopt); found.state)
                        highest = std::max(highest, HighestUid(found.state.get(), type));
    };
    look(GeneralStateFile, TypeOf<GeneralState>());
    for (ELocationType location : AllOf<ELocationType>()) look(NameOf(location), TypeOf<LocationState>());
    return highest;
}
