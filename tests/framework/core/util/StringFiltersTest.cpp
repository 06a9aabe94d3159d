/*
 * Checks filters made of regular expressions separated by semicolons, where a plus or no sign
 * includes and a minus excludes.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/StringFilters.h"

using namespace Varnis;

TEST(StringFilters, AcceptsByItsPatterns) {
    struct Case {
        std::string_view filter, text;
        bool accepted;
    };
    // Exclusion beats inclusion, as tmp/a.png shows. With an including pattern the text has to
    // match one; with excluding ones alone whatever they miss is accepted. Empty parts are
    // skipped, case matters, and a dot matches a whole character, not a byte.
    for (const auto& [filter, text, accepted] : std::initializer_list<Case>{
             {"", "anything", true},
             {R"(+\.png$;-^tmp)", "a.png", true},
             {R"(+\.png$;-^tmp)", "tmp/a.png", false},
             {R"(+\.png$;-^tmp)", "a.jpg", false},
             {R"(\.png$;;+\.jpg$;)", "a.jpg", true},
             {R"(-\.bmp$)", "a.txt", true},
             {R"(-\.bmp$)", "a.bmp", false},
             {R"(-\.bmp$)", "a.BMP", true},
             {"^图.$", "图片", true},
         })
        EXPECT_EQ(StringFilters(filter).Accept(text), accepted) << filter << " on " << text;
}

TEST(StringFilters, InvalidPatternIsAnArgumentError) {
    for (const std::string_view filter : {"a;+(b", "-[", "*"})
        EXPECT_THROW(StringFilters{filter}, ArgumentException) << filter;
}

TEST(StringFilters, LongTextsNeedNoStack) {
    // A matcher that recurses for each character would exhaust the stack here, and one that
    // backtracks through the nested stars would hardly finish.
    const std::string text(5'000'000, 'a');
    EXPECT_TRUE(StringFilters("(a|b)*$").Accept(text));
    EXPECT_FALSE(StringFilters("(a*)*b$").Accept(text));
}

TEST(StringFilters, UsageIsTheTrimmedText) {
    const std::string usage = StringFilters::Usage("# ");
    EXPECT_TRUE(usage.starts_with("格式：\r\n"));
    EXPECT_TRUE(usage.ends_with("所有.bmp文件)"));
    EXPECT_NE(usage.find(R"(-\.svn$/ (排除所有.svn目录))"), usage.npos);
}
