/*
 * Checks a field container that keeps current values apart from changes that wait for a flush. The
 * tests set fields, flush them and compare the set handed out as text; received fields are merged
 * with and without an immediate flush. Flushing consumes the pending changes, so the order of the
 * expectations within a test matters.
 */
#include <gtest/gtest.h>

#include "framework/core/components/DiffTrackingBitSetFields.h"
#include "tests/framework/core/components/Tape.h"

using namespace Varnis;

namespace {

// Returns the fields as "1=one 4=four".
std::string TextOf(const BitSetFields& fields) {
    std::string text;
    fields.ForEachField([&text](int index, const Value& value) {
        text += (text.empty() ? "" : " ") + std::to_string(index) + "=" + value.ToString();
    });
    return text;
}

// A null result of Flush means that there was nothing to hand out. The call changes the fields, so
// a second one straight after it gives "nothing".
std::string Flushed(DiffTrackingBitSetFields& fields) {
    const Ref<BitSetFields> changed = fields.Flush();
    return changed ? TextOf(*changed) : "nothing";
}

}  // namespace

TEST(DiffTrackingBitSetFieldsTest, ChangesArePendingUntilFlushed) {
    DiffTrackingBitSetFields fields;
    EXPECT_EQ("nothing", Flushed(fields));

    EXPECT_TRUE(fields.SetField(2, "a"));
    EXPECT_FALSE(fields.SetField(2, "a"));
    EXPECT_TRUE(fields.SetField(20, "b"));
    EXPECT_EQ("2=a 20=b", TextOf(fields));
    EXPECT_TRUE(fields.IsEmpty()) << "nothing is current yet";
    // The archive sees current values only: with two changes pending, the list it records has 0
    // entries.
    EXPECT_EQ("List 0", Tape::Of(fields).Text());

    const Ref<BitSetFields> first = fields.Flush();
    EXPECT_EQ("2=a 20=b", TextOf(*first));
    EXPECT_EQ("2=a 20=b", TextOf(fields));
    // The value is now compared with the flushed one, so an equal value makes no new change.
    EXPECT_FALSE(fields.SetField(2, "a"));
    EXPECT_EQ("nothing", Flushed(fields));

    EXPECT_TRUE(fields.SetField(2, "c"));
    EXPECT_EQ("2=c", Flushed(fields));
    EXPECT_EQ("2=a 20=b", TextOf(*first)) << "a flushed set belongs to its receiver";
}

TEST(DiffTrackingBitSetFieldsTest, AllDirtyHandsOutEveryFieldThatIsNotNull) {
    DiffTrackingBitSetFields fields;
    fields.SetAllDirty();
    EXPECT_EQ("nothing", Flushed(fields));

    fields.SetField(0, 1);
    fields.SetField(1, nullptr);
    // Makes 0=1 and the null of field 1 current, so only 5=2 is pending when everything is marked
    // dirty.
    fields.Flush();
    fields.SetField(5, 2);
    fields.SetAllDirty();
    EXPECT_TRUE(fields.ExistsField(1));
    EXPECT_FALSE(fields.SetField(0, 1));
    // Field 0 is handed out again although it did not change. Field 1 exists, but its null keeps
    // it out.
    EXPECT_EQ("0=1 5=2", Flushed(fields));
}

TEST(DiffTrackingBitSetFieldsTest, MergesReceivedFields) {
    BitSetFields received;
    received.SetField(1, 10);
    received.SetField(4, 40);
    received.SetField(6, 60);
    const auto acceptsOneAndFour = [](int index, const Value& value) {
        // The bound on the index turns field 6 away, whose value 60 would pass the comparison.
        return index < 6 && value == Value(index * 10);
    };

    struct Case {
        bool flushNow;
        DiffTrackingBitSetFields::CheckMergerHandler predicate;
        std::string changed;
        std::string flushed;
    };
    for (const Case& expected : {
             Case{true, nullptr, "1 4 6 ", "nothing"},
             Case{true, acceptsOneAndFour, "1 4 ", "nothing"},
             Case{false, nullptr, "1 4 6 ", "4=40 6=60"},
             Case{false, acceptsOneAndFour, "1 4 ", "4=40"},
         }) {
        DiffTrackingBitSetFields fields;
        fields.SetField(1, 10);
        fields.Flush();
        std::string changed;
        // Field 1 already holds the received 10. The handler is still told of it, but a later
        // flush leaves it out: "1 4 6 " is reported and "4=40 6=60" flushed.
        fields.Merger(received, expected.flushNow, expected.predicate, [&](int index) {
            changed += std::to_string(index) + " ";
            EXPECT_EQ(index * 10, fields.GetField<int>(index));
        });
        EXPECT_EQ(expected.changed, changed);
        EXPECT_EQ(expected.flushed, Flushed(fields));
        EXPECT_EQ(40, fields.GetField<int>(4));
    }
}

TEST(DiffTrackingBitSetFieldsTest, PendingChangeOutlivesAReceivedValue) {
    DiffTrackingBitSetFields fields;
    fields.SetField(1, "mine");
    BitSetFields received;
    received.SetField(1, "theirs");
    // Even with an immediate flush the received value does not replace the pending one, which is
    // still handed out afterwards.
    fields.Merger(received, true, nullptr, [](int) {});
    EXPECT_EQ("mine", fields.GetField<Text>(1));
    EXPECT_EQ("1=mine", Flushed(fields));
    EXPECT_EQ("1=mine", TextOf(fields));
}
