// The states of the current match mode, in files.
#pragma once

#include "model/systems/match_mode_service.h"
#include "saves/older_versions.h"
#include "saves/state_store.h"
#include "world/state_dao.h"

// Connects a typed DAO contract with the untyped `StateStore`, which works with a file name and a
// `TypeInfo`. A derived class supplies the name and the upgrade of old states.
template <class T, class Contract>
class AStateDao : public Implements<Contract> {
public:
    bool Exists() const override { return store_.Exists(File()); }
    std::shared_ptr<const T> Load() override {
        auto loaded = store_.Load(File(), TypeOf<T>(), Upgrading());
        // The cast is valid because the store makes the state from the same `TypeOf<T>()`. A
        // missing save stays null.
        auto state = std::static_pointer_cast<T>(loaded.state);
        // The purchases are kept in the seal of the file, so they arrive beside the state and are
        // put back here.
        if constexpr (HasPurchases)
            if (state) state->Purchases = std::move(loaded.purchases);
        return state;
    }
    void Save(std::shared_ptr<const T> state, std::function<void(bool)> done) override {
        std::vector<std::string> purchases;
        // Copied before the call below, which moves `state` away.
        if constexpr (HasPurchases) purchases = state->Purchases;
        store_.Save(File(), std::move(state), TypeOf<T>(), std::move(purchases), std::move(done));
    }
    void Remove() override { store_.Delete(File()); }

protected:
    AStateDao(StateStore& store, IMatchModeService& matchMode, std::string name)
        : store_(store), matchMode_(matchMode), name_(std::move(name)) {}
    // The function holds `this`, so the DAO must exist until the store has called it.
    StateStore::Upgrade Upgrading() {
        return [this](void* state, const Version& from) { Upgrade(*static_cast<T*>(state), from); };
    }
    // Worked out on each call, so that the file follows the current match mode: for the waves, the
    // name gets the ending `.waves`.
    std::string File() const { return FileOf(name_, matchMode_.CurrentMode()); }

    StateStore& store_;

private:
    static constexpr bool HasPurchases = std::is_same_v<T, GeneralState>;
    // Changes the state in place. The store calls this during `Load` if the state is older than
    // the newest layout, and then writes the result to the disk.
    virtual void Upgrade(T& state, const Version& from) = 0;

    IMatchModeService& matchMode_;
    std::string name_;
};

class GeneralStateDao final : public AStateDao<GeneralState, IGeneralStateDao> {
public:
    GeneralStateDao(StateStore& store, IMatchModeService& matchMode, IPlayerParametersBase& parameters, IFiles& files,
                    IPlayerPrefsManager& prefs)
        : AStateDao(store, matchMode, GeneralStateFile), parameters_(parameters), files_(files), playerPrefs_(prefs) {}

    void Upgrade(GeneralState& state, const Version& from) override {
        UpgradeGeneralState(state, from, parameters_.Parameters(), files_, playerPrefs_);
    }

private:
    IPlayerParametersBase& parameters_;
    IFiles& files_;
    IPlayerPrefsManager& playerPrefs_;
};

class LocationStateDao final : public AStateDao<LocationState, ILocationStateDao> {
public:
    LocationStateDao(StateStore& store, IMatchModeService& matchMode, ELocationType location)
        : AStateDao(store, matchMode, NameOf(location)) {}

    std::shared_ptr<const LocationState> Load() override {
        auto state = AStateDao::Load(); // `isKnown_` is set later, as callbacks may save during this call
        // Not reached if `Load` throws, so a file that could not be read is not overwritten by a
        // later save.
        isKnown_ = true;
        return state;
    }
    // Leaves `isKnown_` as it is. The next `Load` takes the result from the store, and then saves
    // are written.
    void LoadAhead(bool isLastTry) override {
        store_.LoadAhead(File(), TypeOf<LocationState>(), Upgrading(), isLastTry);
    }
    void Save(std::shared_ptr<const LocationState> state, std::function<void(bool)> done) override {
        if (isKnown_) AStateDao::Save(std::move(state), std::move(done));
        else if (done) done(true); // a location that was not loaded has not changed
    }

private:
    void Upgrade(LocationState& state, const Version& from) override { UpgradeLocationState(state, from); }

    mutable bool isKnown_ = false; // whether `Load` has run, even if it found nothing
};
