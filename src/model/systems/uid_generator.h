// Creates the identities of entities.
#pragma once

#include "engine/files/files.h"
#include "model/uid.h"

/// Counts up for the whole life of an installation. The file "uid" in the data folder contains the last number. Create
/// one generator when the program starts and keep it until the end. `Next` is static because the contexts are shared by
/// the whole process too.
class UidGenerator {
public:
    /// `highestSaved` returns the highest number in all saves, or 0. It is used if the file is missing or contains an
    /// impossible number.
    UidGenerator(IFiles& files, std::function<uint32_t()> highestSaved);
    /// For tests: counts from 1 and writes no file.
    UidGenerator();
    UidGenerator(const UidGenerator&) = delete;
    UidGenerator& operator=(const UidGenerator&) = delete;
    ~UidGenerator();

    /// Returns a number that is never used again, even if the program is killed. Thread-safe.
    static Uid Next();
    /// Skips all numbers up to `highest`, because entities of a loaded copy use them.
    static void GoOnAbove(uint32_t highest);

private:
    struct File;
    /// Returns the program's generator, locked and with its last number loaded.
    static UidGenerator& Ready(std::unique_lock<std::mutex>& lock);
    void Load();
    void Write();

    std::mutex mutex_;
    std::unique_ptr<File> file_; // null in tests
    uint32_t current_ = 0;
    UidGenerator* outer_;
};
