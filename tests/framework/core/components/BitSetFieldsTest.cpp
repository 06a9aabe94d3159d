#include <cmath>
#include <gtest/gtest.h>

#include "framework/core/components/BitSetFields.h"
#include "tests/framework/core/components/Tape.h"

using namespace Varnis;

TEST(BitSetFieldsTest, OnlyAnotherValueIsAChange) {
    BitSetFields fields;
    EXPECT_TRUE(fields.SetField(5, 7));
    EXPECT_FALSE(fields.SetField(5, 7));
    EXPECT_TRUE(fields.SetField(5, 7.0F)) << "a number of another type is another value";
    EXPECT_TRUE(fields.SetField(5, std::nanf("")));
    EXPECT_FALSE(fields.SetField(5, std::nanf("")));
    EXPECT_TRUE(fields.SetField(5, nullptr));
    EXPECT_FALSE(fields.SetField(5, nullptr));
    EXPECT_TRUE(fields.SetField(6, nullptr)) << "an absent field is not a null one";
    EXPECT_TRUE(fields.SetField(5, "seven"));
    EXPECT_FALSE(fields.SetField(5, "seven"));

    Value value = 1;
    EXPECT_TRUE(fields.TryGetField(6, value));
    EXPECT_TRUE(value.IsNull());
    value = 1;
    EXPECT_FALSE(fields.TryGetField(4, value));
    EXPECT_TRUE(value.IsNull());

    fields.Clear();
    EXPECT_TRUE(fields.IsEmpty());
    EXPECT_FALSE(fields.ExistsField(5));
    EXPECT_TRUE(fields.SetField(5, "seven"));
}

TEST(BitSetFieldsTest, PresenceIsWrittenBeforeTheValues) {
    BitSetFields fields;
    EXPECT_EQ("List 0", Tape::Of(fields).Text());
    fields.SetField(9, nullptr);
    fields.SetField(3, "three");
    fields.SetField(0, true);
    EXPECT_EQ("List 2; U8 9; U8 2; RawData True; RawData three; RawData ", Tape::Of(fields).Text());
}

TEST(BitSetFieldsTest, ReadingReplacesWhatWasThere) {
    BitSetFields sent;
    sent.SetField(1, 11);
    sent.SetField(2, nullptr);
    Tape tape = Tape::Of(sent);

    BitSetFields received;
    for (int index : {0, 1, 2, 30}) received.SetField(index, "old");
    received.io(tape);
    EXPECT_EQ(tape.Text(), Tape::Of(received).Text());

    Value value;
    EXPECT_FALSE(received.TryGetField(30, value));
    EXPECT_TRUE(value.IsNull());
}

TEST(BitSetFieldsTest, AnnouncedFieldsThatNeverArriveAreAnError) {
    BitSetFields sent;
    for (int index = 0; index < 100; ++index) sent.SetField(index, index);
    Tape tape = Tape::Of(sent);
    tape.CutAfter(1 + 13 + 50);
    BitSetFields received;
    EXPECT_THROW(received.io(tape), EOFException);
}

TEST(BitSetFieldsTest, TypedReadsConvert) {
    BitSetFields fields;
    fields.SetField(0, 3);
    fields.SetField(1, "2.5");
    fields.SetField(2, nullptr);
    fields.SetField(3, "three");

    float number = 1;
    EXPECT_TRUE(fields.TryGetField(0, number));
    EXPECT_EQ(3, number);
    EXPECT_TRUE(fields.TryGetField(2, number));
    EXPECT_EQ(0, number);
    number = 1;
    EXPECT_FALSE(fields.TryGetField(4, number));
    EXPECT_EQ(0, number);

    EXPECT_EQ(2.5F, fields.GetField<float>(1));
    EXPECT_TRUE(fields.GetField<bool>(0));
    EXPECT_THROW(fields.GetField<float>(3), Exception);
}
