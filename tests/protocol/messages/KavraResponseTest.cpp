/*
 * Checks how a KavraResponse builds its message from a text and arguments, and how it compares
 * with plain codes. The text is built in EndRead, so both s2c_args and s2c_msg have to be set
 * before that call.
 */
#include <gtest/gtest.h>

#include "framework/core/collections/ArrayOf.h"
#include "protocol/messages/KavraResponse.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

TEST(KavraResponse, PutsTheArgumentsIntoItsText) {
    // As a format with a width this would pad the value to 900,000 characters, so it has to stay
    // plain text.
    const std::string padded = "{0,900000}";
    std::string repeated;
    // With an argument of 100 characters the result would have 100,000, which is too long, so the
    // text stays unchanged.
    for (int i = 0; i < 1000; ++i) repeated += "{1}";
    const std::pair<Text, Text> cases[] = {
        {"{0} is {1}", "a is 100 times x"},
        {"no place", "no place"},
        // Places without a value stay as they are.
        {"{0} {2}", "{0} {2}"},
        {"{0", "{0"},
        {padded, padded},
        {repeated, repeated},
    };
    for (const auto& [text, expected] : cases) {
        KavraResponse response(711, ArrayOf<Text>({"a", "100 times x"}));
        if (text == repeated) (*response.s2c_args)[1] = std::string(100, 'x');
        response.s2c_msg = text;
        response.EndRead();
        EXPECT_EQ(response.s2c_msg, expected);
    }
    KavraResponse bare(711);
    bare.s2c_msg = "{0}";
    bare.EndRead();
    EXPECT_EQ(bare.s2c_msg, "{0}");
}

TEST(KavraResponse, IsComparedByItsCode) {
    // A plain number converts to a response with that code.
    const KavraResponse response = 612;
    EXPECT_FALSE(response.IsSuccess());
    EXPECT_TRUE(response == 612);
    EXPECT_TRUE(response != 200);
    // A null reference can be compared as well and is unequal to any code tried here.
    const Ref<KavraResponse> missing;
    EXPECT_FALSE(missing == 612);
    EXPECT_TRUE(missing != 612);
    // Two responses are only equal if they are the same object.
    EXPECT_FALSE(MakeRef<KavraResponse>(612) == MakeRef<KavraResponse>(612));
}
