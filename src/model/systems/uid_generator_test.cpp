/*
 * Tests the uid counter with real files in a temporary folder: the bytes written, the replacement
 * of damaged files, the last number, several threads and a process killed while counting. The
 * tests get uids through the static `Next`, which uses the generator created last, and read or
 * write the file directly to compare.
 */
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "model/systems/uid_generator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <csignal>
#include <sys/wait.h>

namespace {

using Bytes = std::vector<uint8_t>;

// `files` and `file` are built from `folder`, so it must stay the first member.
struct UidGeneratorTest : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path()};
    std::filesystem::path file = folder.Path() / "uid";
    LogCapture log;

    Bytes Content() { return files.Read(file).value_or(Bytes()); }
};

TEST_F(UidGeneratorTest, EachUidIsSavedBeforeItIsReturned) {
    {
        // Ends with the block, so that the second generator loads the file that is written in
        // between.
        UidGenerator generator(files, nullptr);
        EXPECT_EQ(UidGenerator::Next(), Uid{1});
        EXPECT_EQ(Content(), (Bytes{1, 0, 0, 0}));
        EXPECT_EQ(UidGenerator::Next(), Uid{2});
    }
    // This is 0x1ff. The next number, 0x200, carries into the second byte, which shows that
    // reading and writing use the same byte order.
    files.Write(file, Bytes{0xff, 0x01, 0, 0});
    UidGenerator generator(files, nullptr);
    EXPECT_EQ(UidGenerator::Next(), Uid{0x200});
    EXPECT_EQ(Content(), (Bytes{0, 2, 0, 0}));
    EXPECT_TRUE(log.Messages().empty());
}

TEST_F(UidGeneratorTest, ADamagedUidFileIsReplacedFromTheSaves) {
    struct Case {
        const char* what;
        std::optional<Bytes> content;
        uint32_t next;
        Bytes after;
        size_t errors;
    };
    // The saves end at 70, so each rejected file leads to 71. A wrong size is logged, while a
    // number that does not fit the saves is replaced silently.
    for (auto& [what, content, next, after, errors] : {Case{"missing", {}, 71, {71, 0, 0, 0}, 0},
                                                       {"empty", Bytes{}, 71, {71, 0, 0, 0}, 1},
                                                       {"short", Bytes{9, 1}, 71, {71, 0, 0, 0}, 1},
                                                       {"long", Bytes{9, 0, 0, 0, 5, 6}, 71, {71, 0, 0, 0}, 1},
                                                       {"too low", Bytes{9, 0, 0, 0}, 71, {71, 0, 0, 0}, 0},
                                                       {"at its end", Bytes(4, 0xff), 71, {71, 0, 0, 0}, 0}}) {
        SCOPED_TRACE(what);
        // Hides the log of the fixture, so that each case counts its own errors.
        LogCapture log;
        files.Delete(file);
        if (content) files.Write(file, *content);
        UidGenerator generator(files, [] { return 70u; });
        EXPECT_EQ(UidGenerator::Next().value, next);
        EXPECT_EQ(Content(), after);
        EXPECT_EQ(log.Errors().size(), errors);
    }
}

TEST_F(UidGeneratorTest, TheGeneratorThrowsAfterTheLastPossibleUid) {
    files.Write(file, Bytes{0xfe, 0xff, 0xff, 0xff});
    UidGenerator generator(files, nullptr);
    EXPECT_EQ(UidGenerator::Next(), Uid{0xffffffff});
    // Twice, as the first throw must leave the counter at its end.
    for (int i = 0; i < 2; i++)
        EXPECT_THAT([] { UidGenerator::Next(); },
                    testing::ThrowsMessage<std::overflow_error>("[UidGenerator] Uid reached max value: 4294967295"));
    EXPECT_EQ(Content(), Bytes(4, 0xff));
}

TEST_F(UidGeneratorTest, ThreadsNeverGetTheSameUid) {
    UidGenerator generator(files, nullptr);
    std::array<std::vector<Uid>, 4> given;
    std::vector<std::thread> threads;
    for (auto& mine : given)
        threads.emplace_back([&mine] {
            for (int i = 0; i < 500; i++) mine.push_back(UidGenerator::Next());
        });
    for (auto& thread : threads) thread.join();
    // The set drops duplicates, so 4 times 500 different uids leave 2000. A highest uid of 2000
    // then means that none was skipped.
    std::set<Uid> all;
    for (auto& mine : given) all.insert(mine.begin(), mine.end());
    EXPECT_EQ(all.size(), 2000u);
    EXPECT_EQ(*all.rbegin(), Uid{2000});
}

TEST_F(UidGeneratorTest, NoUidIsRepeatedAfterTheGameWasKilled) {
    // A child process creates numbers and reports them through a pipe until it is killed.
    uint32_t last = 0;
    for (int round = 0; round < 10; round++) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        pid_t child = fork();
        if (child == 0) {
            UidGenerator generator(files, nullptr);
            // The child leaves this loop only through `_exit` or the kill, so it never runs the
            // rest of the test or the destructors of the fixture.
            for (;;) {
                uint32_t given = UidGenerator::Next().value;
                if (write(ends[1], &given, sizeof given) != sizeof given) _exit(1);
            }
        }
        // While the parent holds a writing end, the last `read` loop would never see the end of
        // the pipe.
        close(ends[1]);
        uint32_t given = 0, first = 0;
        // Waits for 50 numbers in the first round and 500 in the last, so that the kill comes at
        // different points.
        for (int i = 0; i < 50 * (round + 1) && read(ends[0], &given, sizeof given) == sizeof given; i++)
            if (!first) first = given;
        kill(child, SIGKILL);
        // Drains what was reported before the kill, so that `given` ends as the highest reported
        // number.
        while (read(ends[0], &given, sizeof given) == sizeof given) {}
        close(ends[0]);
        waitpid(child, nullptr, 0);
        // Not `last + 1`, as the child may have saved a number that it could no longer report.
        EXPECT_GT(first, last);
        last = given;
    }
}

} // namespace
