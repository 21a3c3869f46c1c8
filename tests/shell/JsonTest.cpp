/*
 * Checks the JSON wrapper: reads that do not fit fail and leave the caller's variable alone, part
 * objects look into a document that the parsed one owns, and whole numbers keep all their 64-bit
 * digits. The last test mutates a text and expects whatever parses to be written in a form that
 * parses again.
 */
#include "cJSONObject.h"
#include "tests/support/Fuzz.h"

#include <gtest/gtest.h>

namespace {

TEST(Json, ReadsFailSoftly) {
    cJSONObject root, list;
    // A byte order mark ahead of the document is skipped.
    ASSERT_TRUE(root.parse("\xEF\xBB\xBF"
                           R"({"port": 20890, "five": "5", "list": ["a", -2.9]})"));
    int number = 0;
    std::string text = "kept";
    EXPECT_TRUE(root.getParamInt("port", number));
    EXPECT_FALSE(root.getParamInt("five", number) || root.getParamInt("none", number));
    EXPECT_FALSE(root.getParamString("port", text) || root.getParamString(1, text));
    EXPECT_EQ(number, 20890);
    EXPECT_EQ(text, "kept");
    // An object is no array: -1 sets it apart from an empty one.
    EXPECT_EQ(root.getArraySize(), -1);

    ASSERT_TRUE(root.getParamObject("list", list));
    EXPECT_EQ(list.getArraySize(), 2);
    EXPECT_TRUE(list.getParamString(0, text) && list.getParamInt(1, number));
    EXPECT_EQ(text, "a");
    EXPECT_EQ(number, -2);
    cJSONObject element;
    EXPECT_TRUE(list.getNextElement(element) && list.getNextElement(element));
    EXPECT_EQ(element.toString(), "-2.9");
    EXPECT_FALSE(list.getNextElement(element) || root.getNextElement(element));
    EXPECT_FALSE(list.getObjectItem(2) || list.getObjectItem(-1) || list.getObjectItem("a"));
}

TEST(Json, OnlyTheOwnerFreesTheDocument) {
    cJSONObject root, part;
    ASSERT_TRUE(root.parse(R"({"a": {"b": [1]}})"));
    ASSERT_TRUE(root.getParamObject("a", part));
    part.clear();
    // Empty text leaves the old document in place, whereas the broken text further down drops it.
    EXPECT_FALSE(root.parse(""));
    EXPECT_EQ(root.toString(), R"({"a":{"b":[1]}})");

    // Source and target are one object, so the part has to stay valid after the whole is given up.
    ASSERT_TRUE(root.getParamObject("a", root));
    EXPECT_EQ(root.toString(), R"({"b":[1]})");
    EXPECT_FALSE(root.parse("{"));
    EXPECT_FALSE(root.isValid());
    EXPECT_EQ(root.toString(), "");
}

TEST(Json, WholeNumbersAreExactOverAll64Bits) {
    // Digits in names and texts, and an escaped quotation mark, must not be taken for numbers.
    const std::string document =
        R"({"1\"2":"3\\","in":[0.5,9007199254740993],"max":9223372036854775807,"min":-9223372036854775807})";
    cJSONObject root, list;
    ASSERT_TRUE(root.parse(document) && root.getParamObject("in", list));
    EXPECT_EQ(root.toString(), document);

    const auto read = [](const cJSONObject& from, cJSONObject::Key key) {
        std::int64_t value = 0;
        EXPECT_TRUE(from.getParamInt64(key, value));
        return value;
    };
    // This is 2^53 + 1, the smallest positive whole number that a double cannot hold.
    EXPECT_EQ(read(list, 1), 9007199254740993);
    EXPECT_EQ(read(root, "max"), INT64_MAX);
    EXPECT_EQ(read(root, "min"), -INT64_MAX);

    ASSERT_TRUE(list.parse("[5000000000, 1e3, 99999999999999999999, -1e999]"));
    EXPECT_EQ(read(list, 0), 5'000'000'000);
    EXPECT_EQ(read(list, 1), 1000);
    // Values out of range stop at the nearest limit: the row of nines at INT64_MAX, -1e999 at
    // INT64_MIN.
    EXPECT_EQ(read(list, 2), INT64_MAX);
    EXPECT_EQ(read(list, 3), INT64_MIN);
}

TEST(Json, WhatWasReadCanBeWrittenAndReadAgain) {
    fuzz({R"({"a\"":[12345678901234567890,-1e5,"\u0031",true],"b":-1234567890123456789})"}, 0.3,
         [](std::string_view text) {
             cJSONObject first, second;
             if (first.parse(text)) {
                 ASSERT_TRUE(second.parse(first.toString())) << text;
             }
         });
}

} // namespace
