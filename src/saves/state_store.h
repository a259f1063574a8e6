// Between the states of saves and their files.
#pragma once

#include "engine/device/installation.h"
#include "engine/time/frame_loop.h"
#include "model/encoding/layout.h"
#include "model/records/match_mode.h"
#include "saves/save_files.h"

#include <future>

/// The file of a state in each match mode.
std::string FileOf(const std::string& state, EMatchMode mode);
constexpr const char* GeneralStateFile = "generalState";

/// Turns states into bytes, a little in each frame, and has them written by another thread. Those that are handed over
/// in one frame come to the disk as one. Beside each file stands the version of the game that wrote it.
class StateStore {
public:
    StateStore(IFiles& files, FrameLoop& loop, IAppVersionService& appVersion, IPlayerPrefsManager& prefs);
    /// What was handed over still comes to the disk, but nobody is told.
    ~StateStore();

    void Save(std::string file, std::shared_ptr<const void> state, const TypeInfo& type,
              std::function<void(bool saved)> done);

    // These wait for the end of a save.

    bool Exists(std::string_view file);
    void Delete(std::string_view file);
    /// `upgrade` makes a state of today out of one that an older version wrote; the file then follows.
    using Upgrade = std::function<void(void* state, const Version& from)>;
    std::shared_ptr<void> Load(const std::string& file, const TypeInfo& type, const Upgrade& upgrade);

private:
    struct Conversion;
    using Time = std::chrono::steady_clock::time_point;

    void Step();
    void Convert(Time end);
    void Deliver();
    void Finish();
    void Write(std::vector<SaveFiles::File> files);
    std::optional<Version> NotedVersion(const std::string& file) const;
    std::optional<Version> ReadVersion(const std::string& versionFile) const;

    SaveFiles files_;
    IPlayerPrefsManager& prefs_;
    Version version_;
    std::vector<Conversion> waiting_, running_; // for the next save, in this one
    std::future<void> writing_;
    Subscription frame_;
};

/// The highest identity in a state, or 0.
uint32_t HighestUid(const void* state, const TypeInfo& type);
/// The highest identity in all saves of a data folder, or 0.
uint32_t HighestSavedUid(IFiles& files);
