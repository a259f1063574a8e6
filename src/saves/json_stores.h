// Stores records as JSON, for data that is not worth a layout of its own. Fields with their default value are left out,
// and a vector is written as "1.5|0|-2".
#pragma once

#include "engine/files/dao.h"
#include "engine/files/player_prefs.h"
#include "engine/log/log.h"
#include "engine/time/separate_thread_executor.h"
#include "saves/save_records.h"

namespace PersistenceUtils {

std::string ToText(const void* value, const TypeInfo& type);
/// Ignores unknown fields. Throws `DataError` if the text cannot be read.
void FromText(std::string_view text, void* value, const TypeInfo& type, std::string_view file);

template <class T>
std::string ToText(const T& value) {
    return ToText(&value, TypeOf<T>());
}
template <class T>
std::shared_ptr<T> FromText(std::string_view text, std::string_view file = "json") {
    auto value = std::make_shared<T>();
    FromText(text, value.get(), TypeOf<T>(), file);
    return value;
}

} // namespace PersistenceUtils

/// Stores one record in a file whose name begins with "/".
template <class T>
class JsonLocalStorage : public Implements<IDao<T>> {
public:
    JsonLocalStorage(IFiles& files, const std::string& filename)
        : files_(files), path_(files.DataFolder().string() + filename) {}

    // Failures are only logged.

    void Save(const T& record) override {
        try {
            WriteSafely(files_, path_, PersistenceUtils::ToText(record));
        } catch (const FileError& error) {
            Log::Error("{0}", error.what());
        }
    }
    std::shared_ptr<T> Load() override {
        try {
            if (auto text = ReadText(files_, path_)) return PersistenceUtils::FromText<T>(*text, path_.string());
        } catch (const std::runtime_error& error) {
            Log::Error("{0}", error.what());
        }
        return nullptr;
    }
    void Remove() override { FileHandling::DeleteIfExists(files_, path_); }
    bool Exists() const { return files_.Exists(path_); }

private:
    IFiles& files_;
    std::filesystem::path path_;
};

/// Stores the player's whole game as one text, apart from the saves.
class RegularGameLocalStorage final : public JsonLocalStorage<GeneralState> {
public:
    using JsonLocalStorage::JsonLocalStorage;
};
class SandboxGameLocalStorage final : public JsonLocalStorage<GeneralState> {
public:
    using JsonLocalStorage::JsonLocalStorage;
};

/// Stores one record in the preferences.
template <class T>
class PersistenceService final {
public:
    PersistenceService(ISeparateThreadExecutor<std::string>& thread, IPlayerPrefsManager& playerPrefs, std::string key)
        : thread_(thread), playerPrefs_(playerPrefs), key_(std::move(key)) {}

    /// The text is made on another thread, so the preferences change a few frames later.
    void Store(const T& record) {
        thread_.Execute([record] { return PersistenceUtils::ToText(record); },
                        [&prefs = playerPrefs_, key = key_](std::string text) {
                            prefs.SetValue(key, std::move(text));
                            prefs.Save();
                        });
    }
    std::shared_ptr<T> Load() {
        return playerPrefs_.HasKey(key_) ? PersistenceUtils::FromText<T>(playerPrefs_.GetValue<std::string>(key_), key_)
                                         : nullptr;
    }
    void RemoveStored() {
        playerPrefs_.DeleteKey(key_);
        playerPrefs_.Save();
    }

private:
    ISeparateThreadExecutor<std::string>& thread_;
    IPlayerPrefsManager& playerPrefs_;
    std::string key_;
};

/// Stores one record in a file, on another thread. If several records are saved during a write, only the last one is
/// written next. The previous file is kept as ".old".
template <class T>
class ThreadedLocalStorageDao final : public Implements<IDao<T>> {
public:
    ThreadedLocalStorageDao(ISeparateThreadExecutor<>& thread, IFiles& files, std::string_view filename)
        : state_(std::make_shared<State>(thread, files, files.DataFolder() / filename)) {}

    void Save(const T& record) override {
        state_->waiting = std::make_shared<const T>(record);
        if (!state_->isWriting) Write(state_);
    }
    std::shared_ptr<T> Load() override {
        for (auto& path : {state_->path, state_->With(".old")})
            if (auto text = ReadText(state_->files, path)) return PersistenceUtils::FromText<T>(*text, path.string());
        return nullptr;
    }
    void Remove() override {
        FileHandling::DeleteIfExists(state_->files, state_->path);
        FileHandling::DeleteIfExists(state_->files, state_->With(".old"));
    }

private:
    struct State {
        State(ISeparateThreadExecutor<>& thread, IFiles& files, std::filesystem::path path)
            : thread(thread), files(files), path(std::move(path)) {}
        ISeparateThreadExecutor<>& thread;
        IFiles& files;
        std::filesystem::path path;
        std::shared_ptr<const T> waiting;
        bool isWriting = false;

        std::filesystem::path With(const char* ending) const { return path.string() + ending; }
    };

    static void Write(const std::shared_ptr<State>& state) {
        state->isWriting = true;
        auto write = [state, record = std::exchange(state->waiting, nullptr)] {
            try {
                WriteSafely(state->files, state->With(".new"), PersistenceUtils::ToText(*record));
                if (state->files.Exists(state->path)) state->files.Replace(state->path, state->With(".old"));
                state->files.Replace(state->With(".new"), state->path);
            } catch (const FileError& error) {
                Log::Error("{0}", error.what());
            }
        };
        state->thread.Execute(write, [state] {
            state->isWriting = false;
            if (state->waiting) Write(state);
        });
    }

    std::shared_ptr<State> state_;
};
