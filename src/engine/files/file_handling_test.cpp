/*
 * Tests the file helpers on a real temporary folder, then the encodings that a saved record passes
 * through. A record becomes JSON, then Base64, then a file, and loading goes the same way back.
 * The log is captured because the number of its errors shows which failures were swallowed and
 * which were thrown. The last test needs no disk and covers only the text form of vectors.
 */
#include "engine/data/math_fields.h"
#include "engine/data/vector_json.h"
#include "engine/files/dao.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

struct FileHandlingTest : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path()};
    LogCapture log;
};

TEST_F(FileHandlingTest, WritesReadsAndLogsFailures) {
    DataPool pool;
    EXPECT_EQ(pool.Buffer.size(), 2097152u);
    auto file = folder.Path() / "saves" / "state";
    // Longer than the next content, so leftover characters would show if the second write did not
    // replace the whole file.
    FileHandling::CreateDirectoryIfDoesntExistAndWriteAllText(files, file, std::string(100, 'x'));
    std::copy_n("hello", 5, pool.Buffer.begin());
    pool.Position = 5;
    FileHandling::CreateDirectoryIfDoesntExistAndWriteBytes(files, file, pool);
    EXPECT_EQ(ReadText(files, file), "hello");

    // The parent here is a file, not a folder, so the write fails. The error must end in the log
    // and not be thrown.
    FileHandling::CreateDirectoryIfDoesntExistAndWriteAllText(files, file / "below a file", "x");
    EXPECT_EQ(log.Errors().size(), 1u);
    // There is nothing to rename, so the existing `file` as destination does no harm.
    FileHandling::RenameIfExists(files, folder.Path() / "nothing", file);
    files.Write(folder.Path() / "other", {});
    EXPECT_THROW(FileHandling::RenameIfExists(files, folder.Path() / "other", file), FileError);
    FileHandling::DeleteIfExists(files, file);
    FileHandling::DeleteIfExists(files, file);
    EXPECT_FALSE(files.Exists(file));
    // Still the one error from the failed write: deleting the missing file a second time logged
    // nothing.
    EXPECT_EQ(log.Errors().size(), 1u);

    EXPECT_TRUE(FileUtils::WriteAllText(files, folder.Path() / "new" / "text", "x"));
    // The path has no folder, so the result is false and nothing is written into the working
    // directory.
    EXPECT_FALSE(FileUtils::WriteAllText(files, "text", "x"));
    EXPECT_TRUE(FileUtils::DeleteFile(files, folder.Path() / "new" / "text"));
    EXPECT_FALSE(FileUtils::DeleteFile(files, folder.Path() / "new" / "text"));
}

TEST_F(FileHandlingTest, Base64AndGZipRestoreTheirInput) {
    // Covers each length of padding: one byte left over gives two signs, two bytes give one, and
    // three give none. The last pair also needs the character "/".
    for (auto [plain, base64] :
         {std::pair("", ""), {"M", "TQ=="}, {"Ma", "TWE="}, {"Man", "TWFu"}, {"\xff\xfe?>", "//4/Pg=="}}) {
        EXPECT_EQ(Base64Encode(plain), base64);
        EXPECT_EQ(Base64Decode(base64), plain);
    }
    // In order: a wrong length, a lone character, a character outside the alphabet, and padding in
    // the middle.
    for (const char* broken : {"TQ=", "T", "TQ*=", "T=Q="})
        EXPECT_THROW(Base64Decode(broken), std::invalid_argument) << broken;

    std::vector<uint8_t> data(100'000), compressed(100'000);
    // Runs of 100 equal bytes, starting again at 0 after 25,600 bytes, so the data must shrink a
    // lot.
    for (size_t i = 0; i < data.size(); i++) data[i] = static_cast<uint8_t>(i / 100);
    compressed.resize(GZipUtils::Compress(data, compressed));
    EXPECT_LT(compressed.size(), 3000u);
    EXPECT_EQ(GZipUtils::Decompress(compressed), data);
    // Without its last byte the stream is incomplete. That must be an error, not shorter data.
    compressed.pop_back();
    EXPECT_THROW(GZipUtils::Decompress(compressed), std::invalid_argument);
    EXPECT_THROW(GZipUtils::Compress(data, std::span(compressed).first(10)), std::length_error);
}

struct Record {
    std::string name;
    std::optional<Vector3> place;
    Quaternion rotation;
    FIELDS(Record, name, place, rotation)
};

TEST_F(FileHandlingTest, ARecordIsSavedAsOneLineOfBase64) {
    LocalStorageDao<Record> dao(files, "/record");
    EXPECT_EQ(dao.Load(), nullptr);
    // The rotation is left out and keeps its default.
    dao.Save({"Anna", Vector3{1, 2, 3}});
    EXPECT_TRUE(Base64Decode(*ReadText(files, folder.Path() / "record")).starts_with("{\"name\":\"Anna\""));
    auto loaded = dao.Load();
    EXPECT_EQ(loaded->name, "Anna");
    EXPECT_EQ(loaded->place, (Vector3{1, 2, 3}));
    dao.Remove();
    EXPECT_EQ(dao.Load(), nullptr);
}

TEST(VectorJsonTest, ComponentsAreSeparatedByBars) {
    const JsonConverter converters[] = {Vector2JsonConverter, Vector3JsonConverter, QuaternionJsonConverter};
    Record record{"", Vector3{1.5f, 0, -2}};
    Json json = ToJson(record, {.converters = converters});
    // The default rotation is written as "0|0|0|1", and whole numbers have no decimal point.
    EXPECT_EQ(json.Dump(), R"({"name":"","place":"1.5|0|-2","rotation":"0|0|0|1"})");

    auto read = [&](const char* text) {
        JsonReader reader("test");
        reader.converters = converters;
        // Starts with a place that no test text contains, so a field that was not read would be
        // noticed.
        Record result{"", Vector3{7, 7, 7}};
        reader.Read(Json::Parse(text), result);
        return result.place;
    };
    EXPECT_EQ(read(R"({"place":"1.5|0|-2"})"), record.place);
    // A decimal comma counts as a point, and a fourth component is ignored.
    EXPECT_EQ(read(R"({"place":"1,5|0|-2|4"})"), record.place);
    // Null empties the field, although it had a value before.
    EXPECT_EQ(read(R"({"place":null})"), std::nullopt);
    EXPECT_THROW(read(R"({"place":"1|2"})"), DataError);
    EXPECT_THROW(read(R"({"place":"1|2|x"})"), DataError);
}

} // namespace
