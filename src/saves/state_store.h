// Between the states of saves and their files.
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

/// The file of a state in each match mode.
std::string FileOf(const std::string& state, EMatchMode mode);
constexpr const char* GeneralStateFile = "generalState";

/// Turns states into bytes, a little in each frame, and has them written by another thread. Those that are handed over
/// in one frame come to the disk as one. Beside each file stands the version of the game that wrote it.
class StateStore {
public:
    StateStore(IFiles& files, FrameLoop& loop, IAppVersionService& appVersion, IPlayerPrefsManager& prefs,
               IDateTimeService& dateTime, SaveNews& news);
    /// Who hears of the purchases that have come to the disk.
    void Construct(PurchaseLedger* ledger) { ledger_ = ledger; }
    /// What was handed over still comes to the disk, but nobody is told.
    ~StateStore();

    /// `purchases` are those whose goods are in the state.
    void Save(std::string file, std::shared_ptr<const void> state, const TypeInfo& type,
              std::vector<std::string> purchases, std::function<void(bool saved)> done);

    // These wait for the end of a save.

    bool Exists(std::string_view file);
    void Delete(std::string_view file);
    /// `upgrade` makes a state of today out of one that an older version wrote; the file then follows.
    using Upgrade = std::function<void(void* state, const Version& from)>;
    struct Loaded {
        std::shared_ptr<void> state; // none if there is none: neither the file nor the one before it
        std::vector<std::string> purchases;
    };
    /// Throws `SaveError` if something is there, or may be, that cannot be read now. Nothing is written then.
    Loaded Load(const std::string& file, const TypeInfo& type, const Upgrade& upgrade);
    /// Reads the file of a place for the next `Load`, as one who sets out must know that he can arrive. One at a time.
    /// If the disk refuses the last try, the player is warned; the next time that happens, the file is given up.
    void LoadAhead(const std::string& file, const TypeInfo& type, const Upgrade& upgrade, bool isLastTry);

    /// A match is being loaded. Until it is up, nothing of it is saved. `isLastTry` if nobody will ask the disk again.
    void BeginLoading(bool isLastTry = false) {
        isLastTry_ = isLastTry;
        loaded_.clear();
        ahead_.reset();
        isLoading_ = true;
        isTrial_ = false;
    }
    /// Loads one as if nothing had been saved, to see what keeps the last one from coming up.
    void BeginTrial() { isLoading_ = isTrial_ = true; }
    void EndLoading() { isLoading_ = isTrial_ = false; }
    bool IsLastTry() const { return isLastTry_; }
    /// For the match that began to load last.
    bool HasLoaded() const { return !loaded_.empty(); }
    /// Each save ends in the next frame, however long that takes. For those who play by a script.
    static inline bool IsInstant = false;
    /// The match does not come up from what was loaded: that is kept aside, and the saves before take its place. If
    /// there are no others, the next match begins anew. Gives what the player should know.
    std::string GoBack();

private:
    struct Conversion;
    struct Found;
    using Time = std::chrono::steady_clock::time_point;

    void Step();
    void Begin();
    void Convert(Time end);
    void Deliver();
    void Finish();
    void Write(std::vector<SaveFiles::File> files);
    Found Look(const std::string& file, const TypeInfo& type, std::optional<Version> noted) const;
    Found LookBefore(const std::string& file, const TypeInfo& type) const;
    Found LookAtAll(const std::string& file, const TypeInfo& type);
    std::filesystem::path BeginAnew(EMatchMode mode);
    bool GiveUp(const std::string& file, const TypeInfo& type);
    void Follow(const std::string& file, const TypeInfo& type, const Found& found, const Upgrade& upgrade);
    std::optional<Version> NotedVersion(const std::string& file) const;
    std::optional<Version> ReadVersion(const std::string& versionFile) const;

    SaveFiles files_;
    IPlayerPrefsManager& prefs_;
    IDateTimeService& dateTime_;
    SaveNews& news_;
    PurchaseLedger* ledger_ = nullptr;
    Version version_;
    std::vector<Conversion> waiting_, running_, refused_; // for the next save, in this one, by the disk in the last
    std::future<void> writing_;
    bool isRefused_ = false;                              // by the disk, since the last save that came there
    std::set<std::string> loaded_;                        // for this match
    std::optional<std::pair<std::string, Loaded>> ahead_; // a file, and what the next `Load` finds in it
    std::string warnedOf_;                                // a file that the disk refuses
    bool isLoading_ = false, isLastTry_ = false, isTrial_ = false;
    Subscription frame_;
};

/// The highest identity in a state, or 0.
uint32_t HighestUid(const void* state, const TypeInfo& type);
/// The highest identity in all saves of a data folder that can be read, or 0.
uint32_t HighestSavedUid(IFiles& files);
