// Where identities come from.
#pragma once

#include "engine/files/files.h"
#include "model/uid.h"

/// Counts up for the whole life of an installation: the file "uid" in the data folder holds the number that was given
/// last. One of these is made when the program starts and lives as long; entities are numbered by the static `Next`, as
/// the contexts that they go to are one for the process too.
class UidGenerator {
public:
    /// `highestSaved` finds the highest number that the saves hold, or 0. They are believed where the file is lost, or
    /// says what cannot be.
    UidGenerator(IFiles& files, std::function<uint32_t()> highestSaved);
    /// For tests: counts from 1 and leaves no file.
    UidGenerator();
    UidGenerator(const UidGenerator&) = delete;
    UidGenerator& operator=(const UidGenerator&) = delete;
    ~UidGenerator();

    /// A number that was never given before, nor will be after a kill. From any thread.
    static Uid Next();
    /// Numbers up to this one were given elsewhere, to what is taken over from there.
    static void GoOnAbove(uint32_t highest);

private:
    struct File;
    /// The one of the program, with its last number, and locked.
    static UidGenerator& Ready(std::unique_lock<std::mutex>& lock);
    void Load();
    void Write();

    std::mutex mutex_;
    std::unique_ptr<File> file_; // none in tests
    uint32_t current_ = 0;
    UidGenerator* outer_;
};
