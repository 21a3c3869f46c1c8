/*
 * Checks how a control's name is split into a `<...>` tag and its own name, how the tag gives a
 * type and a child mark, and how JSON metadata is merged and queried. The Tags cases call static
 * functions only, so each stands alone. The metadata case loads several texts into one
 * CCZ4UIMetaInfo, so its later checks rest on the order of the earlier loads, until clear()
 * empties it.
 */
#include "z4render/layer/CCZ4UIControl.h"
#include "z4render/layer/CCZ4UILayer.h"

#include <cJSON.h>
#include <gtest/gtest.h>

using eType = CCZ4UIControl::eType;
using ePolicy = CCZ4UIMetaInfo::ePolicy;

TEST(Tags, GiveTypeChildMarkAndTokens) {
    const struct {
        const char* name;
        eType type;
        bool isChild;
        const char* tag;
        // Splitting and typing are separate: "a<btn>x" still yields the tag "<btn>" and the name
        // "x", but its type is None because text stands before the tag. A tag that is never closed
        // counts as part of the name.
        const char* ownName;
    } cases[] = {
        {"<btn>ok", eType::Button, false, "<btn>", "ok"},
        {"<_TEXT>a>b", eType::Text, true, "<_TEXT>", "a>b"},
        {"<Spine>", eType::Spine, false, "<Spine>", ""},
        {"<_imgNum>x", eType::None, true, "<_imgNum>", "x"},
        {"< btn>x", eType::None, false, "< btn>", "x"},
        {"<_>x", eType::None, true, "<_>", "x"},
        {"<btn", eType::None, false, "", "<btn"},
        {"a<btn>x", eType::None, false, "<btn>", "x"},
        {"", eType::None, false, "", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Both outputs start with values that no row expects, so a function that leaves one of
        // them unset fails here.
        eType type = eType::Clip;
        bool isChild = !c.isChild;
        ASSERT_TRUE(CCZ4UIControl::getControlType(c.name, type, isChild));
        EXPECT_EQ(type, c.type);
        EXPECT_EQ(isChild, c.isChild);
        EXPECT_EQ(CCZ4UILayer::typeTokenFromString(c.name), c.tag);
        EXPECT_EQ(CCZ4UILayer::nameTokenFromString(c.name), c.ownName);
    }

    eType untouched = eType::Clip;
    bool isChild = true;
    EXPECT_FALSE(CCZ4UIControl::getControlType(nullptr, untouched, isChild));
    EXPECT_EQ(untouched, eType::Clip);
}

TEST(Tags, TheFirstRelativeScaleOptionDecides) {
    EXPECT_TRUE(CCZ4UILayer::scriptHaveRelativeScale("a:b:c,\r\nrelativeScale:true"));
    EXPECT_FALSE(CCZ4UILayer::scriptHaveRelativeScale("relativeScale:no,relativeScale:true"));
    // Spaces around the colon keep the option from being recognised.
    EXPECT_FALSE(CCZ4UILayer::scriptHaveRelativeScale("relativeScale : true"));
    EXPECT_FALSE(CCZ4UILayer::scriptHaveRelativeScale(nullptr));
}

TEST(Tags, AnEndOfATextIsTrimmedByItself) {
    // The second argument is a set of characters, not a prefix: both quote marks go whatever their
    // order, and the other end is left alone.
    std::string text = "\"'ok'\"";
    CCZ4UILayer::_ltrim(text, "'\"");
    EXPECT_EQ(text, "ok'\"");
    CCZ4UILayer::_rtrim(text, "'\"");
    EXPECT_EQ(text, "ok");
}

TEST(MetaInfo, AddsUpObjectsAndIgnoresAnythingElse) {
    CCZ4UIMetaInfo meta;
    ASSERT_TRUE(meta.load(R"({"timeline": {"tracknames": ["a", 1, "b"]}, "property": {"N": 200, "s": "old"}})"));
    // A second load adds to the first: the tracks become a, b and c less the excluded b, and "S"
    // replaces "s" because property names ignore case.
    ASSERT_TRUE(
        meta.load(R"({"timeline": {"tracknames": ["c"], "exclude": ["b"]}, "property": {"S": ["x", "y"]}})"));
    for (const char* bad : {"", "[1]", R"({"timeline": {"tracknames": "all"})"})
        EXPECT_FALSE(meta.load(bad));

    for (const char* name : {"a", "c"})
        EXPECT_TRUE(meta.matchPolicy(ePolicy::Timeline, name));
    // Track names do respect case. "d" would match if the "all" in the unclosed text above had
    // been taken over.
    for (const char* name : {"A", "b", "d"})
        EXPECT_FALSE(meta.matchPolicy(ePolicy::Timeline, name));
    EXPECT_FALSE(meta.matchPolicy(ePolicy::LoopScene, "a"));

    std::string value;
    ASSERT_TRUE(meta.getProperty("n", value));
    EXPECT_EQ(value, "200");
    // Reading with true as the last argument takes the property out, so the next read fails and
    // leaves `value` as it was.
    ASSERT_TRUE(meta.getProperty("S", value, true));
    EXPECT_FALSE(meta.getProperty("s", value));
    EXPECT_EQ(value, R"("x", "y")");

    meta.clear();
    EXPECT_FALSE(meta.matchPolicy(ePolicy::Timeline, "a") || meta.getProperty("n", value));
    CCZ4UIMetaInfo::CPolicyInfo policy;
    cJSON* all = cJSON_Parse(R"({"tracknames": "all"})");
    policy.Add(all);
    // The policy is asked only after the JSON is deleted, so it must not rely on the tree it was
    // given.
    cJSON_Delete(all);
    EXPECT_TRUE(policy.isMatch("a"));
    policy.clear();
    EXPECT_FALSE(policy.isMatch("a"));
}
