// Stores one record, in a file or in memory.
#pragma once

#include "engine/container/service.h"
#include "engine/data/encodings.h"
#include "engine/data/fields.h"
#include "engine/files/file_handling.h"

template <class T>
struct IDao : Interface {
    virtual void Save(const T& entity) = 0;
    /// Null if none was saved.
    virtual std::shared_ptr<T> Load() = 0;
    virtual void Remove() = 0;
};

/// Stores the record in a file of the data folder, as JSON in Base64.
template <class T>
class LocalStorageDao final : public Implements<IDao<T>> {
public:
    /// `filename` begins with "/".
    LocalStorageDao(IFiles& files, const std::string& filename)
        : files_(files), path_(files.DataFolder().string() + filename) {}

    void Save(const T& entity) override {
        FileHandling::CreateDirectoryIfDoesntExistAndWriteAllText(files_, path_, Base64Encode(ToJson(entity).Dump()));
    }
    std::shared_ptr<T> Load() override {
        auto text = ReadText(files_, path_);
        return text ? std::make_shared<T>(FromJson<T>(Json::Parse(Base64Decode(*text)), path_.string(), false))
                    : nullptr;
    }
    void Remove() override { FileHandling::DeleteIfExists(files_, path_); }

private:
    IFiles& files_;
    std::filesystem::path path_;
};

/// Keeps the record only in memory.
template <class T>
class DaoEmpty final : public Implements<IDao<T>> {
public:
    void Save(const T& entity) override { data_ = std::make_shared<T>(entity); }
    std::shared_ptr<T> Load() override { return data_; }
    void Remove() override { data_ = nullptr; }

private:
    std::shared_ptr<T> data_;
};
