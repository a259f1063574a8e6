// All texts in data/ that players can read.
#include "scenarios/harness/player_texts.h"

#include "engine/data/resources.h"
#include "items/object_localizer.h"
#include "items/object_settings.h"
#include "model/signals/hint_texts.h"
#include "model/tables/tables.h"

#include <gtest/gtest.h>

namespace {

// Walks through the data as plain JSON, so new files in the two folders are checked without any
// change here.
struct ShippedTexts : testing::Test {
    Resources resources;

    // The second argument only tells where a text was found: the name of the file, or "hint".
    static void Read(const std::string& text, const std::string& where) {
        EXPECT_EQ(WordOfSource(text), "") << where << ": " << text;
        EXPECT_EQ(text.find("  "), std::string::npos) << where << ": two spaces in \"" << text << "\"";
    }
    // Checks the text of this object, then goes down into list items and named entries alike, so
    // nested objects are found at any depth.
    static void ReadTemplate(const Json& json, const std::string& where) {
        if (const Json* text = json["Text"].Find("text")) Read(text->AsText(), where);
        for (const Json& item : json.Items()) ReadTemplate(item, where);
        for (auto& [name, value] : json.Entries()) ReadTemplate(value, where);
    }
    /// Reads the texts of a table: translations, texts with several words, and fields such as "title".
    static void ReadTable(const Json& json, const std::string& where) {
        // A list that starts with "EN" is a translation, and all its items are read, even single
        // words. In ["EN", "Water"], "Water" has no space and would otherwise be taken for an
        // identifier and not checked.
        bool isTranslation = !json.Items().empty() && json.Items().front().AsText() == "EN";
        for (const Json& item : json.Items())
            if (isTranslation || item.AsText().find(' ') != std::string::npos) Read(item.AsText(), where);
            else ReadTable(item, where);
        // Fields with these names are read whatever they contain, so a title of one word is
        // checked too.
        for (auto& [name, value] : json.Entries())
            if (name == "title" || name == "name" || name == "description") Read(value.AsText(), where);
            else ReadTable(value, where);
    }
};

TEST_F(ShippedTexts, ContainNoNamesFromTheSource) {
    for (const std::string& file : resources.List("templates")) ReadTemplate(*resources.Load(file), file);
    for (const std::string& file : resources.List("tables")) ReadTable(*resources.Load(file), file);
    // Hints come from the code and not from the data folders, so they need a loop of their own.
    for (EHintType type : AllOf<EHintType>()) {
        const HintTexts& hint = HintTexts::GetTexts(type);
        Read(hint.Message, "hint");
        Read(hint.ButtonText, "hint");
    }
}

TEST_F(ShippedTexts, EachItemHasATitleAndADescription) {
    auto texts = Tables::Load<IObjectsLocalizationBase>(resources);
    std::map<EObjectType, ObjectLocalizationValue> known;
    // Only the first translation is kept. Items without any stay out of the map.
    for (const ObjectLocalization& thing : texts->GetValues())
        if (!thing.values.empty()) known[thing.id] = thing.values.front();
    const Json& settings = *resources.Load("tables/ObjectsSettingBase");
    int things = 0;
    for (auto& [name, rows] : settings.Entries())
        for (const Json& row : rows.Items()) {
            // The first cell of a row names the item's type. Empty rows, and rows whose first cell
            // is no such name, are not items and are skipped.
            auto type = row.Items().empty() ? std::nullopt : ParseEnum<EObjectType>(row.Items().front().AsText());
            if (!type) continue;
            things++;
            // Looking up an unknown type adds an entry with empty texts, so an item without a
            // localization fails here like one with an empty title.
            EXPECT_FALSE(known[*type].title.empty() || known[*type].description.empty()) << NameOf(*type);
        }
    // Guards against a change in the table's layout that would leave every row skipped and the
    // test without anything to check.
    EXPECT_GT(things, 50);
}

} // namespace
