// For tests: a disk that fails.
#pragma once

#include "engine/files/files.h"

#include <atomic>
#include <limits>

/// Allows `steps` operations on files. Then the next operation fails, or all that follow.
class FailingFiles final : public IFiles {
public:
    // Describes how the disk fails. `isForGood` decides whether one operation fails or all after
    // it do too.
    struct Fault {
        const char* reason;
        bool isForGood, isForWritingOnly;
        std::string_view file = {}; // if set, only this file fails
        bool isBadSector = false;   // the file cannot be read, but it can be moved, and the fault moves with it
    };
    FailingFiles(IFiles& files, int steps, const Fault& fault) : files_(files), steps_(steps), fault_(fault) {}

    // With 2, two matching operations succeed and the third throws; with 0, the very next one
    // throws.
    void FailAfter(int steps) {
        hasFailed_ = false;
        steps_ = steps;
    }
    // Leaves `hasFailed_` as it is, so a test can still ask about a fault that is over.
    void Heal() { steps_ = std::numeric_limits<int>::max(); }
    bool HasFailed() const { return hasFailed_; }

    const Path& DataFolder() const override { return files_.DataFolder(); }
    EKind Look(const Path& path) const override {
        // With a bad sector, only reading the content fails; finding out what is at the path still
        // works.
        if (!fault_.isBadSector) Step(path, false);
        return files_.Look(path);
    }
    std::optional<std::vector<uint8_t>> Read(const Path& file) const override {
        Step(file, false);
        return files_.Read(file);
    }
    void Write(const Path& file, std::span<const uint8_t> content) override {
        try {
            Step(file, true);
        } catch (const FileError&) {
            // Imitates a disk that fills up during the write: of 5 bytes, the first 2 arrive
            // before the caller sees the error.
            files_.Write(file, content.first(content.size() / 2));
            throw;
        }
        files_.Write(file, content);
    }
    void Flush(const Path& path) override {
        Step(path, true);
        files_.Flush(path);
    }
    void Move(const Path& from, const Path& to) override {
        Step(from, true);
        files_.Move(from, to);
        // The damage left with the file, so the old name can be read again. If the move throws,
        // this line is not reached.
        if (fault_.isBadSector && from.filename() == fault_.file) Heal();
    }
    void Replace(const Path& from, const Path& to) override {
        Step(from, true);
        files_.Replace(from, to);
    }
    void Delete(const Path& file) override {
        Step(file, true);
        files_.Delete(file);
    }
    void MakeFolder(const Path& folder) override {
        Step(folder, true);
        files_.MakeFolder(folder);
    }

private:
    // Counts down and throws when the count is used up. Operations that the fault does not concern
    // return first, without using up a step.
    void Step(const Path& path, bool writes) const {
        if (writes ? fault_.isBadSector : fault_.isForWritingOnly) return;
        if (!fault_.file.empty() && path.filename() != fault_.file) return;
        int left = steps_--;
        // The value before the decrement decides. Exactly 0 fails in both modes; below 0 fails
        // only if the fault is for good.
        if (left > 0 || (left < 0 && !fault_.isForGood)) return;
        hasFailed_ = true;
        throw FileError("Cannot touch " + path.string(), fault_.reason);
    }

    IFiles& files_;
    // Mutable because `Look` and `Read` are const but use up steps too.
    mutable std::atomic<int> steps_;
    Fault fault_;
    mutable std::atomic<bool> hasFailed_ = false;
};
