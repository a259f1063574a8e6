#include "model/systems/uid_generator.h"

#include "engine/log/log.h"

#include <fstream>

struct UidGenerator::File {
    IFiles& files;
    std::function<uint32_t()> highestSaved;
    std::filesystem::path path = files.DataFolder() / "uid";
    std::fstream stream; // open once something was given
};

static UidGenerator* theOne = nullptr;

UidGenerator::UidGenerator() : outer_(std::exchange(theOne, this)) {}
UidGenerator::UidGenerator(IFiles& files, std::function<uint32_t()> highestSaved) : UidGenerator() {
    file_.reset(new File{files, std::move(highestSaved)});
}
UidGenerator::~UidGenerator() { theOne = outer_; }

UidGenerator& UidGenerator::Ready(std::unique_lock<std::mutex>& lock) {
    if (!theOne) throw std::logic_error("[UidGenerator] There is none: make one before the first entity");
    lock = std::unique_lock(theOne->mutex_);
    if (theOne->file_ && !theOne->file_->stream.is_open()) theOne->Load();
    return *theOne;
}

Uid UidGenerator::Next() {
    std::unique_lock<std::mutex> lock;
    UidGenerator& self = Ready(lock);
    constexpr uint32_t max = std::numeric_limits<uint32_t>::max();
    if (self.current_ == max)
        throw std::overflow_error(Format("[{0}] Uid reached max value: {1}", "UidGenerator", max));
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

void UidGenerator::Load() {
    auto& [files, highestSaved, path, stream] = *file_;
    auto content = files.Read(path);
    if (content && content->size() != 4) Log::Error("[UidGenerator] Uid data corrupted");
    if (content && content->size() >= 4) {
        auto& bytes = *content;
        current_ = bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
    } else {
        current_ = std::max(current_, highestSaved ? highestSaved() : 0);
        if (!content) files.Write(path, {});
    }
    // Its four bytes are overwritten in place, which a kill cannot halve.
    stream.open(path, std::ios::in | std::ios::out | std::ios::binary);
}

void UidGenerator::Write() {
    char bytes[4];
    for (int i = 0; i < 4; i++) bytes[i] = static_cast<char>(current_ >> i * 8);
    auto& stream = file_->stream;
    stream.clear();
    if (!stream.seekp(0) || !stream.write(bytes, 4) || !stream.flush())
        throw FileError(Format("Cannot write {0}", file_->path.string()));
}

void UidGenerator::Flush() {
    if (!theOne || !theOne->file_) return;
    {
        std::lock_guard lock(theOne->mutex_);
        if (!theOne->file_->stream.is_open()) return;
    }
    theOne->file_->files.Flush(theOne->file_->path); // takes long; others get numbers meanwhile
}
