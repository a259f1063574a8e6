// Between the states of saves and their files.
#pragma once

#include "engine/time/main_thread.h"
#include "foundation/match_mode.h"
#include "foundation/utils/separate_thread_executor.h"
#include "foundation/vzutils/app/installation.h"
#include "persistence/encoding/layout.h"
#include "persistence/files/save_files.h"

/// The file of a state in each match mode.
std::string FileOf(const std::string& state, EMatchMode mode);
constexpr const char* GeneralStateFile = "generalState";

/// Turns states into bytes, a little in each frame, and has them written by another thread. Those that are handed over
/// in one frame come to the disk as one. Beside each file stands the version of the game that wrote it.
class StateStore {
public:
    StateStore(IFiles& files, FrameLoop& loop, MainThread& mainThread, IAppVersionService& appVersion, IPlayerPrefsManager& prefs);
    /// Brings to the disk what still waits.
    ~StateStore();

    bool Exists(std::string_view file) const { return files_.Exists(file); }
    void Delete(std::string_view file) { files_.Delete(file); }

    void Save(std::string file, std::shared_ptr<const void> state, const TypeInfo& type, std::function<void(bool saved)> done);
    /// `upgrade` makes a state of today out of one that an older version wrote; the file then follows.
    using Upgrade = std::function<void(void* state, const Version& from)>;
    std::shared_ptr<void> Load(const std::string& file, const TypeInfo& type, const Upgrade& upgrade);

private:
    struct Conversion;
    using Conversions = std::vector<Conversion>;

    void Step();
    void StartWriting();
    void Write(std::vector<SaveFiles::File> files);
    std::optional<Version> NotedVersion(const std::string& file) const;
    std::optional<Version> ReadVersion(const std::string& versionFile) const;

    SaveFiles files_;
    IPlayerPrefsManager& prefs_;
    Version version_;
    Conversions waiting_, running_;
    bool isWriting_ = false;
    Subscription frame_;
    std::unique_ptr<DefaultSeparateThreadExecutor<bool>> thread_;
};

/// The highest identity in all saves of a data folder, or 0.
uint32_t HighestSavedUid(IFiles& files);
