/*
 * Hands out rising numbers from a counter and, while the file can be written, stores each number
 * there before returning it. The static calls go through `Ready`, which finds the current
 * generator, locks it and loads the file on first use. After a failed write, counting goes on in
 * memory only.
 */
#include "model/systems/uid_generator.h"

#include "engine/log/log.h"

#include <fstream>

struct UidGenerator::File {
    IFiles& files;
    std::function<uint32_t()> highestSaved;
    // Uses `files`, which must therefore stay declared above.
    std::filesystem::path path = files.DataFolder() / "uid";
    bool isLoaded = false;
    std::fstream stream; // closed if writing has failed
};

static UidGenerator* theOne = nullptr;

// Generators nest: the new one becomes current and the destructor puts the one before back, so
// they must be destroyed in reverse order.
UidGenerator::UidGenerator() : outer_(std::exchange(theOne, this)) {}
UidGenerator::UidGenerator(IFiles& files, std::function<uint32_t()> highestSaved) : UidGenerator() {
    file_.reset(new File{files, std::move(highestSaved)});
}
UidGenerator::~UidGenerator() { theOne = outer_; }

// The caller receives the lock, so that loading, counting and writing happen under one hold of the
// mutex. `highestSaved` runs under it too and must not ask for a uid.
UidGenerator& UidGenerator::Ready(std::unique_lock<std::mutex>& lock) {
    if (!theOne) throw std::logic_error("[UidGenerator] No generator exists: create one before the first entity");
    lock = std::unique_lock(theOne->mutex_);
    if (theOne->file_ && !theOne->file_->isLoaded) theOne->Load();
    return *theOne;
}

Uid UidGenerator::Next() {
    std::unique_lock<std::mutex> lock;
    UidGenerator& self = Ready(lock);
    constexpr uint32_t max = std::numeric_limits<uint32_t>::max();
    // Checked before counting, as the counter would wrap to 0 and repeat numbers.
    if (self.current_ == max) throw std::overflow_error(Format("[UidGenerator] Uid reached max value: {0}", max));
    self.current_++;
    if (self.file_) self.Write();
    return {self.current_};
}

void UidGenerator::GoOnAbove(uint32_t highest) {
    std::unique_lock<std::mutex> lock;
    UidGenerator& self = Ready(lock);
    if (highest <= self.current_) return;
    self.current_ = highest;
    if (self.file_) self.Write();
}

/// The number in the file, if it can be read.
static std::optional<uint32_t> Noted(IFiles& files, const std::filesystem::path& path) {
    try {
        auto content = files.Read(path);
        if (!content) return std::nullopt;
        auto& bytes = *content;
        // Lowest byte first: 0xff, 0x01, 0, 0 is 0x1ff. The cast keeps the top byte out of the
        // sign bit of an int.
        if (bytes.size() == 4) return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
        Log::Error("[UidGenerator] Uid data corrupted");
    } catch (const FileError& error) {
        Log::Error("[UidGenerator] {0}", error.what());
    }
    return std::nullopt;
}

void UidGenerator::Load() {
    constexpr uint32_t MostBetweenSaves = 1 << 30;
    auto& [files, highestSaved, path, isLoaded, stream] = *file_;
    isLoaded = true;
    auto noted = Noted(files, path);
    uint32_t saved = highestSaved ? highestSaved() : 0;
    // A number below the saves would repeat uids. With 70 in the saves, both 9 and 0xffffffff are
    // rejected and 71 comes next. Comparing first keeps the subtraction from wrapping.
    if (highestSaved && noted && (*noted < saved || *noted - saved > MostBetweenSaves)) noted.reset();
    current_ = noted.value_or(saved);
    try {
        // Opening for reading and writing below does not create a file, so it must exist by then.
        if (!noted) WriteSafely(files, path, std::string(4, '\0'));
    } catch (const FileError& error) { // only logged, as the next start can use the saves
        return Log::Error("[UidGenerator] {0}", error.what());
    }
    // Overwrites the four bytes in place, so that a killed program cannot leave half of them.
    stream.open(path, std::ios::in | std::ios::out | std::ios::binary);
}

void UidGenerator::Write() {
    char bytes[4];
    for (int i = 0; i < 4; i++) bytes[i] = static_cast<char>(current_ >> i * 8);
    auto& stream = file_->stream;
    if (!stream.is_open() || (stream.seekp(0) && stream.write(bytes, 4) && stream.flush())) return;
    Log::Error("[UidGenerator] Cannot write {0}", file_->path.string());
    stream.close();
}
