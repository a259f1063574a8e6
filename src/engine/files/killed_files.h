// For tests: a program that is killed while it works on the disk.
#pragma once

#include "engine/files/files.h"

#include <functional>

struct Killed {};

/// Allows `steps` operations on files, and throws `Killed` instead of the next one. A write stops half way.
class KilledFiles final : public IFiles {
public:
    KilledFiles(IFiles& files, int steps) : files_(files), steps_(steps) {}

    /// Runs `work` again and again: each time it is killed one step later, and the last time not at all. `prepare`
    /// makes the state before each run, and `look` checks the state after it.
    static void AtEveryStep(IFiles& files, const std::function<void()>& prepare,
                            const std::function<void(IFiles&)>& work, const std::function<void(bool finished)>& look) {
        for (int steps = 0;; steps++) {
            prepare();
            bool finished = true;
            try {
                KilledFiles killed(files, steps);
                work(killed);
            } catch (const Killed&) {
                finished = false;
            }
            look(finished);
            if (finished) return;
        }
    }

    const Path& DataFolder() const override { return files_.DataFolder(); }
    EKind Look(const Path& path) const override { return files_.Look(path); }
    std::optional<std::vector<uint8_t>> Read(const Path& file) const override { return files_.Read(file); }
    void Write(const Path& file, std::span<const uint8_t> content) override {
        if (steps_ == 0) files_.Write(file, content.first(content.size() / 2));
        Step([&] { files_.Write(file, content); });
    }
    void Flush(const Path& path) override {
        Step([&] { files_.Flush(path); });
    }
    void Move(const Path& from, const Path& to) override {
        Step([&] { files_.Move(from, to); });
    }
    void Replace(const Path& from, const Path& to) override {
        Step([&] { files_.Replace(from, to); });
    }
    void Delete(const Path& file) override {
        Step([&] { files_.Delete(file); });
    }
    void MakeFolder(const Path& folder) override {
        Step([&] { files_.MakeFolder(folder); });
    }

private:
    void Step(const std::function<void()>& step) {
        steps_--;
        if (steps_ >= 0) step();
        else if (steps_ == -1) throw Killed(); // code that cleans up after the kill cannot reach the disk either
    }
    IFiles& files_;
    int steps_;
};
