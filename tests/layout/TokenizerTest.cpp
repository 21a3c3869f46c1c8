#include "text/SCRIPTPARSINGUTIL.h"

#include <gtest/gtest.h>

namespace {

using Tokens = std::deque<std::string>;

TEST(Tokenizer, CutsTheParametersOfControls) {
    const std::pair<const char*, Tokens> cases[] = {
        {"(LineItemCount=3)", {"LineItemCount", "3"}},
        {"<btn>ok", {"btn", "ok"}},
        {"a,,b", {"a", "b"}},
        {"a, b ", {"a", "b"}},
        {"a, ,b", {"a", "", "b"}},
        {"TEXT= Hello, (world) \nnext,last", {"TEXT", " Hello, (world) ", "next", "last"}},
        {"text=", {"text"}},
        {"1,0,2", {"1", "0", "2"}},
        {"(),=\n", {}},
        {nullptr, {}},
    };
    for (const auto& [text, tokens] : cases)
        EXPECT_EQ(SCRIPTPARSINGUTIL::scriptParser(text), tokens) << (text ? text : "null");
    EXPECT_EQ(SCRIPTPARSINGUTIL::scriptParser("a,b", false, nullptr), Tokens());
}

TEST(Tokenizer, AZeroPadsItsGroupOfFour) {
    EXPECT_EQ(SCRIPTPARSINGUTIL::scriptParser("1,0,2", true), Tokens({"1", "", "", "", "2"}));
    EXPECT_EQ(SCRIPTPARSINGUTIL::scriptParser("0,00", true), Tokens({"", "", "", "", "00"}));
}

} // namespace
