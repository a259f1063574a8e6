// Writes states to files and reads them.
#pragma once

#include "engine/device/installation.h"
#include "engine/time/date_time.h"
#include "engine/time/frame_loop.h"
#include "model/encoding/layout.h"
#include "model/records/match_mode.h"
#include "saves/save_files.h"
#include "saves/save_news.h"
#include "saves/seal.h"
#include "services/purchases/purchase_ledger.h"

#include <future>

/// The file name of a state in each match mode.
std::string FileOf(const std::string& state, EMatchMode mode);
constexpr const char* GeneralStateFile = "generalState";

/// Converts states to bytes, a little in each frame, and writes them on another thread. States that are saved in the
/// same frame are written as one. A file beside each save contains the version of the game that wrote it.
class StateStore {
public:
    StateStore(IFiles& files, FrameLoop& loop, IAppVersionService& appVersion, IPlayerPrefsManager& prefs,
               IDateTimeService& dateTime, SaveNews& news);
    /// The ledger receives the purchases that have been saved.
    void Construct(PurchaseLedger* ledger) { ledger_ = ledger; }
    /// Completes pending saves, but does not call their callbacks.
    ~StateStore();

    /// `purchases` are the transactions whose goods are in the state. Save an empty state for a location that has to
    /// begin from scratch: then `Load` returns null and ignores the backup.
    void Save(std::string file, std::shared_ptr<const void> state, const TypeInfo& type,
              std::vector<std::string> purchases, std::function<void(bool saved)> done);

    // These functions wait for the end of a running save.

    bool Exists(std::string_view file);
    void Delete(std::string_view file);
    /// `upgrade` converts a state from an older version. The file is then written again.
    using Upgrade = std::function<void(void* state, const Version& from)>;
    struct Loaded {
        std::shared_ptr<void> state; // null if neither the file nor its backup exists
        std::vector<std::string> purchases;
    };
    /// Throws `SaveError` if there is a save, or may be one, that cannot be read now. Then nothing is written.
    Loaded Load(const std::string& file, const TypeInfo& type, const Upgrade& upgrade);
    /// Reads a location's file for the next `Load`, so that a trip begins only if the player can arrive. Only one file
    /// can be read ahead. If the last try fails too, a message warns the player. If that happens again, even after a
    /// restart, the game moves the file away and continues without it.
    void LoadAhead(const std::string& file, const TypeInfo& type, const Upgrade& upgrade, bool isLastTry);

    /// Call it when a match starts to load. Nothing is saved until `EndLoading`. Set `isLastTry` if the disk will not
    /// be tried again.
    void BeginLoading(bool isLastTry = false) {
        isLastTry_ = isLastTry;
        loaded_.clear();
        ahead_.reset();
        isLoading_ = true;
        isTrial_ = false;
    }
    /// Loads a match as if there were no save, to find out whether the save prevents the start.
    void BeginTrial() { isLoading_ = isTrial_ = true; }
    void EndLoading() { isLoading_ = isTrial_ = false; }
    bool IsLastTry() const { return isLastTry_; }
    /// Whether anything was loaded for the latest match.
    bool HasLoaded() const { return !loaded_.empty(); }
    /// For scripted play: each save is completed in the next frame, even if that takes long.
    static inline bool IsInstant = false;
    /// Call it if the match does not start with the loaded saves. They are set aside, together with all files of the
    /// last save, and the previous saves replace them. If there are none, the next match starts from the beginning.
    /// Returns a message for the player.
    std::string GoBack();

private:
    struct Conversion;
    struct Found;
    using Time = std::chrono::steady_clock::time_point;

    void Step();
    void StartNextSave();
    void Convert(Time end);
    void ReportResult();
    void FinishSaving();
    void Write(std::vector<SaveFiles::File> files);
    Found TryRead(const std::string& file, const TypeInfo& type, std::optional<Version> noted) const;
    Found ReadBackup(const std::string& file, const TypeInfo& type) const;
    Found ReadSaveOrBackup(const std::string& file, const TypeInfo& type);
    std::filesystem::path MoveGameAway(EMatchMode mode);
    std::optional<std::filesystem::path> MoveUnreadableAway(const std::string& file);
    void BringUpToDate(const std::string& file, const TypeInfo& type, const Found& found, const Upgrade& upgrade);
    std::optional<Version> NotedVersion(const std::string& file) const;
    std::optional<Version> ReadVersion(const std::string& versionFile) const;

    SaveFiles files_;
    IPlayerPrefsManager& prefs_;
    IDateTimeService& dateTime_;
    SaveNews& news_;
    PurchaseLedger* ledger_ = nullptr;
    Version version_;
    std::vector<Conversion> waiting_, running_, refused_; // for the next save; being saved; could not be saved
    std::future<void> writing_;
    bool isRefused_ = false;                              // whether the last save could not be written
    std::set<std::string> loaded_;                        // files of the latest match
    std::set<std::string> together_;                      // files of the last save, which were written as one
    std::optional<std::pair<std::string, Loaded>> ahead_; // a file, and the result for its next `Load`
    bool isLoading_ = false, isLastTry_ = false, isTrial_ = false;
    Subscription frame_;
};
