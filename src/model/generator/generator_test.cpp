/*
 * Tests the generator from both ends. One test runs the game's own tables through Generate and
 * compares the resulting model.tsv with a stored copy. The others write small inputs to a
 * temporary folder and compare the full error text, including file and line number. The fixture
 * supplies the context and type lists that those small tables refer to.
 */
#include "engine/data/resources.h"
#include "engine/data/text.h"
#include "engine/files/temporary_folder.h"
#include "model/generator/code.h"

#include <fstream>
#include <gmock/gmock.h>
#include <sstream>

namespace Generator {

namespace {

const std::filesystem::path Model = Resources::ShippedData().parent_path() / "src/model";

/// A source folder with test tables.
struct GeneratorTest : testing::Test {
    TemporaryFolder folder;

    GeneratorTest() {
        folder.Write("contexts.list", "Game\nInput\nQuest silent\n");
        // The error cases rely on these names: "EDor" is close enough to EDoor to get a
        // suggestion, and Tree, declared with "class*", is refused as a plain value.
        folder.Write("types.list",
                     "enum game/door.h EDoor\nlight model/uid.h Uid\nstruct game/loot.h Loot\nclass* Tree\n");
    }

    /// Returns the error for a table with one component.
    std::string Error(std::string_view table) {
        // Two lines come before the table, so its first line is reported as a.table:3 and its
        // second as a.table:4.
        folder.Write("a.table", Format("# The first line.\nnamespace Ecs.Game.Components in Game\n{0}\n", table));
        try {
            Table read(folder.Path());
        } catch (const TableError& e) {
            return e.what();
        }
        return "none";
    }
};

std::string ReadFile(const std::filesystem::path& path) {
    std::stringstream text;
    // A file that can't be opened gives an empty text, not an exception, so it shows up as a
    // difference in the comparison.
    text << std::ifstream(path).rdbuf();
    return text.str();
}

/// Line by line, so that failures show the difference.
std::vector<std::string> Lines(const std::string& text) {
    std::vector<std::string> lines;
    // Copies each piece into its own string, because the text may be a temporary that is gone
    // after the call.
    for (std::string_view line : Split(text, '\n')) lines.emplace_back(line);
    return lines;
}

TEST(GameTables, GiveTheExpectedSlotsIndicesAndEvents) {
    auto files = Generate(Table(Model / "components"), ReadSystems(Model / "systems.list"));
    auto made = Lines(files["model.tsv"]), expected = Lines(ReadFile(Model / "test_data/model.tsv"));
    // Stops at the first difference, since one inserted line would shift all that follow. The
    // shorter length bounds the loop, and the size check below catches surplus lines.
    for (size_t i = 0; i < std::min(made.size(), expected.size()); i++)
        ASSERT_EQ(made[i], expected[i])
            << "If the tables were changed on purpose, copy model.tsv from the build folder to test_data. Line "
            << i + 1;
    EXPECT_EQ(made.size(), expected.size());
}

TEST_F(GeneratorTest, ErrorsSayWhereAndWhy) {
    const std::pair<std::string, std::string> cases[] = {
        {"Door(EDoor Value) event(added 5, removed)", "none"},
        {"Door(EDor Value)", "a.table:3: Door: types.list has no type \"EDor\"; did you mean \"EDoor\"?"},
        {"Door(EDoor Value", "a.table:3: \")\" is missing at the end"},
        {"Door(EDoor)", "a.table:3: \"EDoor\" is no field: a type and a name are needed"},
        {"Door(EDoor Value)\n    evnt(added)", "a.table:4: \"evnt\" is no mark; did you mean \"event\"?"},
        {"Door(EDoor Value) event(changed)", "a.table:3: an event is either \"added\" or \"removed\""},
        {"Door(EDoor Value)\n# a comment\nDoor",
         "a.table:5: Door: Game already has a component with this name, see a.table:3"},
        {"Door(EDoor Value, Uid Key) key(one)", "a.table:3: Door: a component with a key can have no other field"},
        {"Door : AThing", "a.table:3: no abstract component is called \"AThing\""},
        {"Door(Tree Value)", "a.table:3: Door: Tree can only be pointed to"},
        {"namespace Ecs.Other\nDoor(EDoor Value)", "a.table:4: Door is in no context"},
        {"namespace Ecs.Other\nDoor in(Game,\n  Imput)",
         "a.table:5: no context is called \"Imput\"; did you mean \"Input\"?"},
    };
    // EXPECT_EQ lets the remaining cases run after a failure, and the printed table tells which
    // one failed.
    for (auto& [table, error] : cases) EXPECT_EQ(Error(table), error) << table;
}

TEST_F(GeneratorTest, ASystemListedTwiceIsAnError) {
    folder.Write("systems.list", "phase Urgent\nA\nB debug\nA\n");
    EXPECT_THAT([&] { ReadSystems(folder.Path() / "systems.list"); },
                testing::ThrowsMessage<TableError>("systems.list:4: A is already in the list, see systems.list:2"));
}

} // namespace

} // namespace Generator
