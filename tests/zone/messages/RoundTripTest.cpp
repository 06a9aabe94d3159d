/*
 * Sends a filled message of each registered type through the codec and checks that no field gets
 * lost. Each type travels twice, once with its flags cleared and once with them set, because flags
 * decide which fields are written. The paths of differing fields are collected for both runs, and
 * a field fails only if it is missing in both. What was read is also written again and must give
 * the same bytes.
 */
#include <gtest/gtest.h>
#include <set>

#include "framework/reflect/ObjectWalks.h"
#include "framework/reflect/graphs/Differences.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/zone/data/Filled.h"
#include "tests/zone/messages/TestCodec.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/messages/WireTypes.h"
#include "zone/messages/ZoneMessagesAssembly.h"
#include "zone/messages/ZoneNotifies.schema.h"

using namespace Varnis;
using namespace Orbel::Data;
using namespace Orbel::Data::Message;

namespace {

// Sets or clears all flags of a message and of the objects in it.
void SetFlags(const Value& object, bool flags) {
    // Changes only the fields of the object itself. Null values and values that are not classes
    // are left alone, so the walk below may pass anything to it.
    const auto set = [&](const Value& owner) {
        if (owner.IsNull() || owner.Type().Kind() != TypeKind::Class) return;
        for (const FieldInfo* field : owner.Type().Fields()) {
            if (field->Type() == TypeOf<BitSet8>())
                field->Set(owner.Address(), BitSet8(flags ? 0xFF : 0));
            else if (field->Name == "mask")
                field->Set(owner.Address(), flags ? 0xFFFFFFFFu : 0u);
            else if (field->Type() == TypeOf<ChatMessageType>())
                field->Set(owner.Address(),
                           flags ? ChatMessageType::PlayerToForce : ChatMessageType::PlayerToPlayer);
        }
    };
    set(object);
    // The flags of these records are a plain number, which matches none of the rules above, so
    // they are set by hand.
    if (const auto moves = object.As<Ref<Object>>().As<SyncPosEvent>())
        for (UnitSyncPos& one : *moves->readed_units_pos) one.modifer = flags ? 0xFF : 0;
    // The walk goes into each value it meets, so nested messages get the same flags as the outer
    // one.
    PropertyUtil::WalkObjects(object, [&](const Value&, const MemberKey&, const Value& value) {
        set(value);
        return PropertyUtil::WalkStep::Into;
    });
}

}  // namespace

TEST(ZoneMessages, EachFieldOfEachTypeComesBack) {
    TestCodec codec;
    int count = 0;
    for (const TypeInfo* type : ZoneMessagesAssembly().Types()) {
        // Types without an id are left out and not counted.
        if (type->Id() == 0) continue;
        ++count;
        SCOPED_TRACE(type->FullName());
        // Some fields are only written if a flag is set or cleared, so each field has to be kept in one of
        // both cases.
        std::set<std::string> lost[2];
        // The flag is also the index: lost[0] belongs to cleared flags and lost[1] to set ones. A
        // field that is only written with its flag set lands in lost[0] alone, which is allowed.
        for (const bool flags : {false, true}) {
            const Value message = Filled::Make(*type);
            SetFlags(message, flags);
            std::vector<std::uint8_t> bytes, again;
            Ref<Object> read;
            const auto travel = [&] {
                codec.doEncode(message.As<Ref<Object>>(), bytes);
                codec.doDecode(bytes, read);
            };
            // An error ends the test here, as there would be no message to compare.
            ASSERT_EQ(ErrorOf(travel), "no error");
            for (const Difference& one : CompareGraphs(message, Value::OfObject(read)).Differences)
                lost[flags].insert(one.Path);
            // Fields that were left out the first time must not change the bytes the second time.
            codec.doEncode(read, again);
            EXPECT_EQ(again, bytes);
        }
        for (const std::string& field : lost[0]) EXPECT_FALSE(lost[1].contains(field)) << field;
    }
    // Without this, an empty or shortened list of types would pass unnoticed.
    EXPECT_GT(count, 90);
}
