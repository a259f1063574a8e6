/*
 * Searches for the largest identity in two ways: in a state in memory, through `EachValue`, and in
 * the bytes of a save file, by following the type description without building a state. A file is
 * unsealed first, and its record is then tried with one layout after another. `HighestSavedUid`
 * does this for the general state and each location, in each mode, and keeps the maximum.
 */
#include "saves/highest_uid.h"

#include "model/uid.h"
#include "saves/limits.h"
#include "saves/save_records.h"
#include "saves/seal.h"
#include "saves/state_store.h"

// Turns an identity above 2^30 into 0, so that it cannot win: from 7 and 3,000,000,000 the result
// is 7.
static uint32_t Counted(uint32_t uid) { return uid <= HighestCounted ? uid : 0; }

uint32_t HighestUid(const void* state, const TypeInfo& type) {
    uint32_t highest = 0;
    EachValue(const_cast<void*>(state), type, [&, uid = &TypeOf<Uid>()](auto, void* value, const TypeInfo& kind) {
        if (&kind == uid) highest = std::max(highest, Counted(static_cast<const Uid*>(value)->value));
    });
    return highest;
}

/// Finds the highest identity in the next value, and skips everything else.
static uint32_t HighestUid(ByteReader& reader, const TypeInfo& type, uint32_t layout) {
    if (&type == &TypeOf<Uid>()) return Counted(reader.Read<uint32_t>());
    uint32_t highest = 0;
    auto look = [&](const TypeInfo& part) { highest = std::max(highest, HighestUid(reader, part, layout)); };
    if (type.kind == TypeKind::Record) {
        for (const Field& field : type.fields().fields)
            if (IsIn(field, layout)) look(field.type());
    } else if (type.kind == TypeKind::Optional) {
        if (reader.ReadBytes(1).front() == 1) look(type.element());
    } else if (type.kind == TypeKind::List) {
        auto count = reader.Read<int32_t>();
        // Stops a damaged count before the loop trusts it: with 10 bytes left, a count of 11
        // throws, and the caller goes on to the next layout.
        if (count < 0 || static_cast<size_t>(count) > reader.Length() - reader.Position())
            throw std::out_of_range("A list is longer than its file");
        while (count--) look(type.element());
    } else {
        // Passes no target, because only the position of the reader has to move on.
        reader.Read(nullptr, type);
    }
    return highest;
}

/// Uses the newest layout that needs exactly these bytes. Creates no state, because every start of the game
/// reads all files this way.
static uint32_t HighestUid(std::span<const uint8_t> file, const TypeInfo& type) {
    if (auto unsealed = Unseal(file))
        for (auto& version : LayoutsOf(type)) {
            try {
                ByteReader reader(unsealed->record, LayoutOf(version));
                uint32_t highest = HighestUid(reader, type, LayoutOf(version));
                // A wrong layout may read without an exception but leave bytes over, so the result
                // counts only at the exact end.
                if (reader.Position() == reader.Length()) return highest;
            } catch (const std::out_of_range&) {}
        }
    return 0;
}

uint32_t HighestSavedUid(IFiles& files) {
    uint32_t highest = 0;
    auto look = [&](const std::string& state, const TypeInfo& type) {
        for (EMatchMode mode : AllOf<EMatchMode>())
            for (const char* ending : {"", ".bak", ".tmp"}) {
                try {
                    // An identity that is only in a ".bak" or ".tmp" file raises the result too.
                    auto content = files.Read(files.DataFolder() / (FileOf(state, mode) + ending));
                    if (content) highest = std::max(highest, HighestUid(*content, type));
                } catch (const FileError&) { // ignored here, as `StateStore::Load` reports it
                }
            }
    };
    look(GeneralStateFile, TypeOf<GeneralState>());
    for (ELocationType location : AllOf<ELocationType>()) look(NameOf(location), TypeOf<LocationState>());
    return highest;
}
