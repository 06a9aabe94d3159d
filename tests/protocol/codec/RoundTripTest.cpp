/*
 * Checks that the codec loses nothing: objects made by Filler are written, read back and written
 * again, and both their JSON text and their bytes must agree. CheckRoundTrips does this for two
 * ways of writing, objects whose class is found from the bytes and raw records whose type is
 * handed to the reader. Further tests build messages at the size limits and one past them, nest
 * values far too deeply, and send a record without an id inside another object.
 */
#include <gtest/gtest.h>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/reflect/json/JsonUtil.h"
#include "protocol/messages/analytics/Analytics.schema.h"
#include "protocol/messages/channel/Channels.schema.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/role/Players.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/protocol/codec/Codec.h"
#include "tests/protocol/codec/Filler.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace {

using Bytes = std::vector<std::uint8_t>;

std::vector<const TypeInfo*> RegisteredTypes() {
    std::vector<const TypeInfo*> types;
    for (const auto& codec : Codec()->AllTypes()) types.push_back(&codec->MessageType);
    return types;
}

// Records without an id, whose fields are written with their names.
std::vector<const TypeInfo*> RawRecords() {
    std::vector<const TypeInfo*> types;
    // The test for an empty field list has to come before Fields()[0], which needs at least one
    // field.
    for (const Assembly* assembly : {&Kavra::DataAssembly(), &Kavra::MessagesAssembly()})
        for (const TypeInfo* type : assembly->Types())
            if (type->Kind() == TypeKind::Class && type->Id() == 0 && !type->Fields().empty() &&
                !type->Fields()[0]->Has(FieldFlags::Local))
                types.push_back(type);
    return types;
}

Bytes RawBytesOf(const Ref<Object>& record) {
    IO::MemoryOutputStream output(Codec());
    output.PutRawData(Value::OfObject(record));
    return output.Buffer()->ToArray();
}
Ref<Object> ReadRaw(const Bytes& bytes, const TypeInfo& type) {
    Input input(bytes);
    IO::DataType kind;
    const Value value = input.GetRawData(&type, kind);
    // Bytes left over mean that writer and reader disagree about the length of the record, even if
    // its fields look right.
    EXPECT_TRUE(input.IsAtEnd());
    return value.As<Ref<Object>>();
}
Ref<Object> ReadObject(const Bytes& bytes) {
    Input input(bytes);
    // GetObjAny is given no type, so the bytes alone decide which class is made.
    const Ref<Object> object = input.GetObjAny();
    EXPECT_TRUE(input.IsAtEnd());
    return object;
}

// The same data in a form that has nothing in common with the codec.
std::string TextOf(const Ref<Object>& object) {
    return JsonUtil::EncodeObject(Value::OfObject(object));
}

// The part of `read` around its first difference from `expected`.
std::string DifferenceOf(const std::string& read, const std::string& expected) {
    if (read == expected) return "";
    // If one text is the start of the other, the mismatch lies at the end of the shorter one, so
    // place never exceeds read.size() and substr does not throw.
    const auto place = static_cast<std::size_t>(std::ranges::mismatch(read, expected).in1 - read.begin());
    // Up to 80 characters before the difference are kept as context: a difference at 200 gives the
    // characters 120 to 239, one at 30 starts at 0.
    return read.substr(place - std::min<std::size_t>(place, 80), 120);
}

// Each type is tried with null, with empty and five times with random content. The ASSERT macros
// return from this function, so the first failure also skips the remaining types, and the return
// type has to stay void.
template <class Write, class Read>
void CheckRoundTrips(const std::vector<const TypeInfo*>& types, Write write, Read read) {
    // Some fields name an interface that only this type implements.
    std::vector<const TypeInfo*> parts = RegisteredTypes();
    parts.push_back(&TypeOf<Gate::Data::ObjectSyncState>());
    // One filler serves all types, so its random state runs on from type to type, and a type added
    // in the middle can change the values of those after it.
    Filler filler(std::move(parts));
    for (const TypeInfo* type : types) {
        SCOPED_TRACE(type->FullName());
        using enum Filler::Content;
        for (const Filler::Content content : {Null, Empty, Random, Random, Random, Random, Random}) {
            const Ref<Object> sent = filler.Make(*type, content);
            const Bytes bytes = write(sent);
            const Ref<Object> received = read(bytes, *type);
            // Comparing the difference with an empty text keeps a failure message down to the part
            // that differs.
            ASSERT_EQ(DifferenceOf(TextOf(received), TextOf(sent)), "");
            // The second writing catches a loss that the JSON text does not show.
            ASSERT_TRUE(write(received) == bytes);
            // Without its last byte a message must be refused, not read as a shorter object. The
            // subtraction needs at least one byte.
            const Bytes cut(bytes.begin(), bytes.end() - 1);
            ASSERT_THROW(read(cut, *type), Exception);
        }
    }
}

}  // namespace

TEST(RoundTrip, EveryMessageAndRecord) {
    CheckRoundTrips(RegisteredTypes(), BytesOf,
                    [](const Bytes& bytes, const TypeInfo&) { return ReadObject(bytes); });
}

TEST(RoundTrip, EveryRawRecord) {
    // Without this bound, a filter that matches nothing would let the test pass without checking a
    // single record.
    EXPECT_GE(RawRecords().size(), 7u);
    CheckRoundTrips(RawRecords(), RawBytesOf, ReadRaw);
}

TEST(RoundTrip, LimitsOfEachKindOfField) {
    // Each case pairs the largest count that can be written with a function that makes a message
    // of a given count.
    const std::pair<int, std::function<Ref<Object>(int)>> cases[] = {
        {32'766,
         [](int count) {
             auto request = MakeRef<ClientUpdateNameRequest>();
             request->name = std::string(static_cast<std::size_t>(count), 'x');
             return request;
         }},
        {10'485'760,
         [](int count) {
             auto ping = MakeRef<Gate::Data::Protocol::ClientPing>();
             ping->rawdata = MakeRef<Array<std::uint8_t>>(count);
             return ping;
         }},
        {65'535,
         [](int count) {
             auto request = MakeRef<ClientGetMultiplayerSnapRequest>();
             request->c2s_uuids = MakeRef<Array<Text>>(count);
             return request;
         }},
        {65'535,
         [](int count) {
             auto request = MakeRef<ClientUpdateTagRequest>();
             request->tags = MakeRef<ArrayList<std::uint32_t>>();
             for (int i = 0; i < count; ++i) request->tags->Add(0);
             return request;
         }},
        {65'535,
         [](int count) {
             auto response = MakeRef<ClientMatchDetailInfoRsp>();
             response->MatchDetailInfo = MakeRef<HashMap<Kavra::Data::SeasonInfoEnum, std::int32_t>>();
             // The keys are the numbers from 0 to count - 1, so they are distinct and the map
             // really gets count entries.
             for (int i = 0; i < count; ++i)
                 response->MatchDetailInfo->Add(static_cast<Kavra::Data::SeasonInfoEnum>(i), i);
             return response;
         }},
    };
    for (const auto& [most, make] : cases) {
        const Bytes bytes = BytesOf(make(most));
        EXPECT_EQ(BytesOf(ReadObject(bytes)), bytes);
        // One more than the limit must fail. The first letter is left out of the search, so
        // "Overflow" and "overflow" both match.
        EXPECT_NE(ErrorOf([&] { BytesOf(make(most + 1)); }).find("verflow : "), std::string::npos) << most;
    }
}

// Every way to put values inside each other, and a mixture of two.
TEST(RoundTrip, RefusesDeepNesting) {
    const auto wrap = [](auto fill) {
        return [fill](const Ref<Object>& inner) -> Ref<Object> { return fill(inner); };
    };
    const std::function<Ref<Object>(const Ref<Object>&)> roads[] = {
        wrap([](const Ref<Object>& inner) {
            auto response = MakeRef<ClientUpdateNameResponse>();
            response->InnerResponse = inner.As<Protocol::Response>();
            return response;
        }),
        wrap([](const Ref<Object>& inner) {
            auto mail = MakeRef<MessageDataEx>();
            mail->annex = inner.As<IO::ISerializable>();
            return mail;
        }),
        // An object, in raw data, in an object.
        wrap([](const Ref<Object>& inner) {
            auto info = MakeRef<Kavra::Data::BI::BIInfo>();
            // Two of these records must give the same bytes up to their inner value. An id or a
            // time that differs between calls would end the common part too early.
            info->MsgID = nullptr;
            info->Time = DateTime();
            info->Extra = MakeRef<HashMap<Text, Value>>();
            info->Extra->Add("x",
                             Value::OfObject(inner != nullptr ? inner : MakeRef<ClientReadSkinRequest>()));
            return info;
        }),
    };
    for (const auto& road : roads) {
        // If a layer writes H before its inner value and N stands for the end, one is H N and two
        // is H H N. They first differ after H, so step is the bytes of a single layer.
        const Bytes one = BytesOf(road(nullptr));
        const Bytes two = BytesOf(road(road(nullptr)));
        const Bytes step(one.begin(), std::ranges::mismatch(one, two).in1);
        Bytes deep;
        // Repeating the bytes gives 100,000 layers without ever building or writing such an
        // object.
        for (int i = 0; i < 100'000; ++i) deep.insert(deep.end(), step.begin(), step.end());
        // The input also ends in the middle of a value, so the exact message proves that the depth
        // limit stopped the reader first.
        EXPECT_EQ(ErrorOf([&] { ReadObject(deep); }), NestingOverflow());
    }
}

// The state of an object in a channel has no id of its own.
TEST(RoundTrip, RecordsWithoutAnIdTravelByTheirName) {
    auto sent = MakeRef<Varnis::Meta::Channel::Data::ObjectEnterS2C>();
    auto state = MakeRef<Gate::Data::ObjectSyncState>();
    state->objectID = 3;
    sent->sync = state;
    const auto read = ReadObject(BytesOf(sent)).Cast<Varnis::Meta::Channel::Data::ObjectEnterS2C>();
    // The field is typed by an interface, so the id is read through its method.
    EXPECT_EQ(read->sync->ObjectID(), 3u);
}
