/*
 * Checks that structs and classes with declared fields can be filled from JSON and written back.
 * Most tests pass a text through Read, which parses it into a tree and then fills a Door from that
 * tree. They look at the members, at the text that ToJson gives back, or at the message of the
 * DataError. The last test works on the JSON tree without any fields.
 */
#include "engine/data/math_fields.h"
#include "engine/data/text.h"

#include <gtest/gtest.h>

namespace {

ENUM(EDoor, Default, Wood, Metal)

struct Cost {
    std::string item;
    int count = 1;
    // The order matters too: a record given as a list is filled by position, so ["Nail", 3] sets
    // item and then count.
    FIELDS(Cost, (item, Required()), count)
};

class Thing {
public:
    virtual ~Thing() = default;
    // The field is called "weight" in the text, without the underscore.
    FIELDS(Thing, weight_)
    float weight_ = 2.5f;
};

class Door final : public Thing {
public:
    EDoor Kind() const { return kind; }
    std::vector<Cost> costs;
    std::optional<float> chance;
    std::map<EDoor, std::string> names;
    Vector3 place;
    std::shared_ptr<Cost> key;
    Color color;

private:
    EDoor kind{};

public:
    // The macro stands inside the class, so it reaches the private kind. Fields are written in
    // this order after those of Thing, and the round trip below compares whole texts.
    DERIVED_FIELDS(Door, Thing, (kind, Named("doorType")), costs, chance, names, place, key, color)
};

Door Read(std::string_view text) {
    Door door;
    JsonReader("door.json").Read(Json::Parse(text, "door.json"), door);
    return door;
}

TEST(Fields, CanBeReadAndWrittenBack) {
    std::string text =
        R"({"weight":1.5,"doorType":"Metal","costs":[{"item":"Plank","count":1},{"item":"Nail","count":-3}],)"
        R"("chance":0.1,"names":{"Wood":"oak"},"place":[1.0,2.0,3.5],"key":{"item":"Key","count":1},"color":"#FF8000"})";
    Door door = Read(text);
    EXPECT_EQ(door.Kind(), EDoor::Metal);
    EXPECT_EQ(door.costs[1].count, -3);
    EXPECT_EQ(door.names.at(EDoor::Wood), "oak");
    // Compared character by character: chance must come back as 0.1, not as the longer digits of a
    // float widened to double.
    EXPECT_EQ(ToJson(door).Dump(), text);
    EXPECT_EQ(Read(R"({"costs": [["Plank"], ["Nail", 3]]})").costs[1].item, "Nail"); // records as lists
}

TEST(Fields, DefaultValuesCanBeLeftOut) {
    Door door = Read(R"({"costs": [["Plank", 1]]})");
    // The count was given, but it equals the initial value 1 in Cost, so it is dropped.
    EXPECT_EQ(ToJson(door, {.skipDefaults = true}).Dump(), R"({"costs":[{"item":"Plank"}]})");
    EXPECT_EQ(ToJson(Door(), {.skipDefaults = true}).Dump(), "{}");
}

TEST(Fields, ErrorsNameThePlaceAndSuggestAFix) {
    struct {
        const char* text;
        const char* error;
    } cases[] = {
        {"{\n\"doorType\": \"Metall\"}", R"(door.json:2: doorType: "Metall" is no EDoor; did you mean "Metal"?)"},
        {R"({"costs": [["Plank", 1], {"count": 2}]})", R"(door.json:1: costs[1]: Cost needs "item")"},
        {R"({"costs": [["Plank", 1.5]]})", "door.json:1: costs[0].count: 1.5 is no whole number"},
        {R"({"costs": [["Plank", 1e30]]})", "door.json:1: costs[0].count: 1e+30 is no whole number"},
        {R"({"plaze": [0, 0, 0]})", R"(door.json:1: Door has no field "plaze"; did you mean "place"?)"},
        {R"({"weight": null})", "door.json:1: weight: null is no number"},
        {"{\"a\": 1,\n\"a\": 2}", "door.json:2: there are two members \"a\""},
        {"{\"a\": 1", "door.json:1: a comma or } is missing"},
        {"{\"a\": nope}", "door.json:1: \"nope\" is no value"},
    };
    for (auto& c : cases) {
        try {
            Read(c.text);
            ADD_FAILURE() << c.text;
        } catch (const DataError& e) {
            EXPECT_STREQ(e.what(), c.error);
        }
    }
}

TEST(Fields, ExternalDataMayContainUnknownFields) {
    // With false as the last argument, the unknown "news" is passed over and the null keeps the
    // initial 2.5, where Read throws for both.
    Door door = FromJson<Door>(Json::Parse(R"({"news": 1, "weight": null, "doorType": 1})"), "reply", false);
    EXPECT_EQ(door.weight_, 2.5f);
    EXPECT_EQ(door.Kind(), EDoor::Wood);
}

TEST(Json, TextsAndNumbersAreWrittenAsTheyWereRead) {
    for (const char* text : {R"(["ä\n\"\\",1,-2.5,1e+300,true,null,{"a":[]}])", R"({"b":1.0,"a":2})"})
        EXPECT_EQ(Json::Parse(text).Dump(), text);
    EXPECT_EQ(Json::Parse(R"("\u00e4\ud83d\ude00")").AsText(), "ä😀");
    EXPECT_EQ(Json::Parse("// note\n[1, 2,] /* end */").Items().size(), 2u);
    // Must end in a DataError at the nesting limit instead of using up the stack.
    EXPECT_THROW(Json::Parse(std::string(100000, '[')), DataError);
}

} // namespace
