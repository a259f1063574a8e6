#pragma once

#include "engine/files/files.h"
#include "engine/files/preferences.h"
#include "engine/time/frame_loop.h"

#include <future>
#include <map>
#include <variant>

/// Keeps the preferences in "preferences.json" in the data folder, and the previous version in a ".bak" beside it.
/// Another thread writes the file, at most once a frame. The destructor waits until the file is complete. If the file
/// cannot be read because the disk fails, it is not changed.
class Preferences final : public IPreferences {
public:
    Preferences(IFiles& files, FrameLoop& loop);
    ~Preferences() override;

    std::optional<int32_t> GetInt(std::string_view key) const override { return Get<int32_t>(key); }
    std::optional<float> GetFloat(std::string_view key) const override { return Get<float>(key); }
    std::optional<std::string> GetText(std::string_view key) const override { return Get<std::string>(key); }
    void SetInt(std::string_view key, int32_t value) override { Set(key, value); }
    void SetFloat(std::string_view key, float value) override { Set(key, value); }
    void SetText(std::string_view key, std::string value) override { Set(key, std::move(value)); }

    bool Has(std::string_view key) const override { return values_.find(key) != values_.end(); }
    void Delete(std::string_view key) override;
    void DeleteAll() override;
    void Save() override { isWanted_ = true; }
    std::string Trouble() const override { return trouble_; }

private:
    using Value = std::variant<int32_t, float, std::string>;
    using Values = std::map<std::string, Value, std::less<>>;

    template <class T>
    std::optional<T> Get(std::string_view key) const {
        auto found = values_.find(key);
        const T* value = found == values_.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? std::optional(*value) : std::nullopt;
    }
    void Set(std::string_view key, Value value);
    /// Whether the file exists and can be read.
    bool Load(const std::filesystem::path& file);
    void Keep(const std::filesystem::path& damaged, const std::exception& fault);
    Values Read(std::string_view text) const;
    void Step();
    void StartWriting();
    void EndWriting();

    IFiles& files_;
    std::filesystem::path file_;
    Values values_;
    std::string trouble_;
    bool isUnknown_ = false; // the file could not be read, so it is not overwritten
    bool changed_ = false, isWanted_ = false, isRefused_ = false;
    std::future<void> writing_;
    Subscription frame_;
};
