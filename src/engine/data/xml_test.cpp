/*
 * Checks the tree and line numbers from a valid text, and the error position for several broken
 * ones.
 */
#include "engine/data/xml.h"

#include <gtest/gtest.h>

namespace {

TEST(Xml, ReadsElementsAndAttributesInOrder) {
    auto root =
        ParseXml("<?xml version=\"1.0\"?>\n<tree>\n <!-- first -->\n <wait_time min=\"0.5\" text=\"a &lt; &#228;\">"
                 "<leaf/> words <leaf/></wait_time>\n <other/>\n</tree>");
    EXPECT_EQ(root.name, "tree");
    ASSERT_EQ(root.children.size(), 2u);
    auto& wait = root.children[0];
    EXPECT_EQ(wait.name, "wait_time");
    // Three line breaks come before it: after the declaration, after the tree tag and after the
    // comment.
    EXPECT_EQ(wait.line, 4);
    EXPECT_EQ(wait.children.size(), 2u);
    EXPECT_EQ(wait.attributes[0].first, "min");
    EXPECT_EQ(*wait.Attribute("text"), "a < \u00e4");
    EXPECT_FALSE(wait.Attribute("max"));
}

TEST(Xml, BrokenTextNamesFileAndLine) {
    for (auto text : {"<a>\n<b></a>", "<a>\n<b", "\n<a/><b/>", "<a>\n<b x='1' x='2'/></a>", "\n  "}) {
        try {
            ParseXml(text, "ai.xml");
            ADD_FAILURE() << text;
        } catch (const DataError& e) {
            EXPECT_EQ(std::string(e.what()).substr(0, 9), "ai.xml:2:") << text << ": " << e.what();
        }
    }
}

} // namespace
