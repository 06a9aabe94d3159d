/*
 * Compares the serializer with fixed expectations instead of with itself: exact bytes for a few
 * messages, the parts of a response that depend on its code, creation by class name, and the
 * number of known types. HexOf makes a message, lets the caller fill it and returns its bytes as
 * hex digits. The counts in the last test are lower bounds, so a growing protocol passes and a
 * shrinking one fails.
 */
#include <gtest/gtest.h>
#include <map>

#include "framework/core/util/Hex.h"
#include "framework/io/messages/MessageCodeManager.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"
#include "tests/protocol/codec/Codec.h"

using namespace Varnis;
using namespace Gate::Data;
using namespace Gate::Data::Protocol;

namespace {

// Fill gets the message by reference and sets only the fields that matter; the others keep the
// values of a new T.
template <class T, class Fill>
std::string HexOf(Fill fill) {
    auto message = MakeRef<T>();
    fill(*message);
    const std::vector<std::uint8_t> bytes = BytesOf(message);
    return CUtils::BinToHex(bytes, 0, static_cast<std::int32_t>(bytes.size()));
}

}  // namespace

// Numbers go out with the low byte first, so 01027300 is the type id 0x730201. A text is a
// two-byte length and two bytes for each of these characters: 0200 is 2, then 6100 is "a" and 6200
// is "b".
TEST(Serializer, WritesTheBytesOfTheProtocol) {
    EXPECT_EQ(HexOf<ClientSelectRoleRequest>([](auto& request) { request.c2s_roleUUID = "ab"; }),
              "01027300"
              "0200"
              "61006200");
    // This is the type id 0x730102. The code follows it: C8000000 is 200, the value of a new
    // response, and F4010000 is 500.
    const std::string head = "02017300";
    EXPECT_EQ(HexOf<ClientEnterServerResponse>([](auto& response) { response.s2c_session_token = "x"; }),
              head +
                  "C8000000"
                  "FFFF"
                  "FFFFFFFF"
                  "0100"
                  "7800");
    // After a failure, only the head of the response is written.
    EXPECT_EQ(HexOf<ClientEnterServerResponse>([](auto& response) {
                  response.s2c_code = 500;
                  response.s2c_session_token = "x";
              }),
              head +
                  "F4010000"
                  "FFFF"
                  "FFFFFFFF");
}

TEST(Serializer, AnswersOfTheQueueCarryBothParts) {
    const auto sent = MakeRef<ClientEnterGateResponse>();
    sent->s2c_connectHost = "gate";
    sent->s2c_queueCount = 7;
    // The same object is sent each time with both fields set; the code alone decides what arrives.
    // 200 brings the host, 201 the host and the count, 404 neither. The cast gives the third tuple
    // the same type as the others, which the list needs.
    for (const auto& [code, host, count] : {std::tuple(200, "gate", 0), std::tuple(201, "gate", 7),
                                            std::tuple(404, static_cast<const char*>(nullptr), 0)}) {
        sent->s2c_code = code;
        Input input(BytesOf(sent));
        const auto read = input.GetObj<ClientEnterGateResponse>();
        EXPECT_TRUE(input.IsAtEnd());
        EXPECT_EQ(read->s2c_connectHost, host) << code;
        EXPECT_EQ(read->s2c_queueCount, count) << code;
    }
}

// A configuration names the class.
TEST(Serializer, IsMadeByItsName) {
    // The assembly has to be registered before the lookup, which searches by name.
    ReflectionUtil::RegistAssembly(Kavra::CodecAssembly());
    const TypeInfo* const type = ReflectionUtil::GetType("Kavra.Gen.Client.Serializer");
    ASSERT_NE(type, nullptr);
    const auto codec = type->Create().As<Ref<Object>>().Cast<IO::IExternalizableFactory>();
    EXPECT_EQ(codec->GetTypeID(TypeOf<ClientPing>()), 0x730301);
    EXPECT_FALSE(codec->UseVLQ());
}

// Finds out if an edited schema loses whole groups of types. It may add new ones.
TEST(Serializer, KnowsTheWholeProtocol) {
    std::map<std::string, int> types;
    int codes = 0;
    for (const auto& codec : Codec()->AllTypes()) {
        const std::string& name = codec->MessageType.FullName();
        // The upper part of an id is its group: 0x730301 >> 16 is 0x73, which is 115.
        const int group = codec->MessageID >> 16;
        // The key is the namespace, followed by the group if that is below 0x80. ClientPing is
        // thus counted under "Gate.Data.Protocol 115".
        ++types[name.substr(0, name.rfind('.')) + (group < 0x80 ? " " + std::to_string(group) : "")];
        // Only constants with a caption count; the comparison adds 0 or 1.
        for (const ConstantInfo& constant : codec->MessageType.Constants())
            codes += !constant.Caption.empty();
    }
    for (const ConstantInfo& constant : TypeOf<Varnis::Protocol::Response>().Constants())
        codes += !constant.Caption.empty();
    const std::map<std::string, int> expected = {
        {"Varnis.Meta.Channel.Data 17", 1},
        {"Varnis.Meta.Channel.Data 21", 9},
        {"Gate.Data.Protocol 97", 6},
        {"Gate.Data 98", 1},
        {"Gate.Data 114", 14},
        {"Gate.Data.Protocol 115", 34},
        {"Gate.Data 49", 1},
        {"Gate.Data.Protocol 50", 17},
        {"Kavra.Data.Info 50", 188},
        {"Kavra.Data.Proto 50", 19},
        {"Kavra.Data.Info 51", 95},
        {"Kavra.Data.Proto 51", 70},
        {"Kavra.Data.Info 64", 7},
        {"Kavra.Data.Proto 80", 2},
        // These types have ids that are computed from their names.
        {"Gate.Data.Protocol", 1},
        {"Kavra.Data.BI", 5},
        {"Kavra.Data.Info", 39},
        {"Kavra.Data.Proto", 20},
        {"Kavra.Data", 1},
        {"Kavra.Data.Table.Data", 1},
    };
    // Indexing adds a missing family with the count 0, so a lost group fails here under its own
    // name.
    for (const auto& [family, count] : expected) EXPECT_GE(types[family], count) << family;
    EXPECT_GE(codes, 71);

    // Enumerations have no codec in the list above, so they are counted from the assemblies.
    int enumerations = 0;
    int members = 0;
    for (const Assembly* assembly : {&Kavra::DataAssembly(), &Kavra::MessagesAssembly()}) {
        for (const TypeInfo* type : assembly->Types()) {
            if (type->Kind() != TypeKind::Enum) continue;
            ++enumerations;
            members += static_cast<int>(type->Members().size());
        }
    }
    EXPECT_GE(enumerations, 33);
    EXPECT_GE(members, 239);
}
