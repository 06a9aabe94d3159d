/*
 * Checks what messages have in common: which codes mean success, how messages print in logs, how a
 * response is laid out in binary, and where a response without a text gets one. The last test
 * installs its own MessageCodeManager through SetInstance, which is state shared by the whole
 * process, and removes it at the end.
 */
#include <gtest/gtest.h>

#include "framework/core/types/PropertyExt.h"
#include "framework/core/util/Hex.h"
#include "framework/io/codec/IOStreamPool.h"
#include "framework/io/messages/MessageCodeManager.h"
#include "framework/io/messages/ProtocolRouteAttribute.h"
#include "tests/framework/io/messages/Room.h"

using namespace Varnis;
using namespace Varnis::Protocol;
using namespace Samples;

TEST(Messages, CodesFrom200To299AreSuccess) {
    const auto response = MakeRef<Room_EnterResponse>();
    EXPECT_TRUE(Response::CheckSuccess(response));
    EXPECT_FALSE(Response::CheckSuccess(nullptr));
    // 199 and 300 lie just outside the range and 200 and 299 are its ends, so a shifted comparison
    // on either side fails here.
    for (const auto& [code, isSuccess] :
         {std::pair(199, false), {200, true}, {299, true}, {300, false}, {-1, false}}) {
        response->s2c_code = code;
        EXPECT_EQ(response->IsSuccess(), isSuccess) << code;
    }
}

TEST(Messages, HaveTextsForLogs) {
    const auto response = MakeRef<Room_EnterResponse>();
    EXPECT_EQ(Value(response).ToString(), "EnterResponse: 200 : ");
    response->s2c_msg = "fine";
    EXPECT_EQ(Value(response).ToString(), "EnterResponse: 200 : fine");
    EXPECT_EQ(Value(MakeRef<Room_EnterRequest>()).ToString(), "EnterRequest");
    // A notify prints its full type name, while the request and the response above print the
    // nested class name alone.
    EXPECT_EQ(Value(MakeRef<JoinNotify>()).ToString(), "Samples.JoinNotify");

    const auto route = PropertyExt::GetAttribute<ProtocolRouteAttribute>(TypeOf<Room_EnterRequest>(), true);
    EXPECT_EQ(route->From, "*");
    EXPECT_EQ(route->To, "RoomService");
}

TEST(Messages, ResponsesTravelWithCodeTextAndInnerResponseAhead) {
    IO::IOStreamPool pool(MakeRef<RoomCodec>(), true);
    Room_ReenterResponse response;
    response.s2c_code = 500;
    response.s2c_msg = "a";
    response.InnerResponse = MakeRef<Room_EnterResponse>();
    response.seats = 7;
    const IO::BinaryMessage message = pool.ToBinary(response);
    // Numbers go low byte first: 500 is 0x1F4 and becomes f4010000. The text follows as a count of
    // 1 and two bytes for "a". The third line is the inner response with its own code, c8000000
    // for 200. The fields of the outer class come last, starting with seats as 07000000.
    EXPECT_EQ(CUtils::BinToHex(message.DataSegment()),
              "f4010000"
              "01006100"
              "01010000c8000000ffffffffffff0000000008000000ffff"
              "0700000008000000ffff");
    // The base type Response is enough to decode the message and reach the inner response.
    EXPECT_EQ(pool.DecodeBinary<Response>(message)->InnerResponse->s2c_code, 200);
}

// Each row has the texts of a response, of the response inside it and of the one inside that, the text of the
// manager, and the text that is expected.
TEST(Messages, ResponsesWithoutATextFindOne) {
    // Answers a lookup by response with one fixed text, so that each row decides what the manager
    // contributes.
    class Texts : public MessageCodeManager {
    public:
        explicit Texts(Text text) : MessageCodeManager(MakeRef<RoomCodec>()), text_(std::move(text)) {}
        Text GetCodeMessage(const Response&) const override { return text_; }

    private:
        const Text text_;
    };
    struct Case {
        int code;
        Text own, inner, innermost;
        // No value means that no manager is installed. A null Text means a manager that has no
        // text for the response.
        std::optional<Text> manager;
        Text expected;
    };
    // The response's own text wins, even an empty one. For 200 and 500 a text from inside comes
    // before the manager's. For 404 the manager is asked first, and its empty text counts as an
    // answer while null falls back to the inner response.
    for (const Case& one : std::initializer_list<Case>{
             {200, "own", "inner", "innermost", "code", "own"},
             {200, "", "inner", "innermost", "code", ""},
             {200, nullptr, "inner", "innermost", "code", "inner"},
             {500, nullptr, nullptr, "innermost", "code", "innermost"},
             {500, nullptr, nullptr, nullptr, "code", "code"},
             {404, nullptr, "inner", "innermost", "code", "code"},
             {404, nullptr, "inner", "innermost", "", ""},
             {404, nullptr, "inner", "innermost", nullptr, "inner"},
             {404, nullptr, "inner", "innermost", std::nullopt, "inner"},
             // With a code other than 200 and 500, an inner response does not look further inside for a text.
             {404, nullptr, nullptr, "innermost", std::nullopt, nullptr},
         }) {
        MessageCodeManager::SetInstance(one.manager ? MakeRef<Texts>(*one.manager) : nullptr);
        const auto response = MakeRef<Room_EnterResponse>();
        response->s2c_code = one.code;
        response->s2c_msg = one.own;
        response->InnerResponse = MakeRef<Room_EnterResponse>();
        response->InnerResponse->s2c_msg = one.inner;
        response->InnerResponse->InnerResponse = MakeRef<Room_EnterResponse>();
        response->InnerResponse->InnerResponse->s2c_msg = one.innermost;
        // Nothing is decoded here, so the step that fills in a missing text is called by hand,
        // after the whole chain is built.
        response->EndRead();
        EXPECT_EQ(response->s2c_msg, one.expected) << one.code << " " << one.expected.View();
    }
    // The instance outlives this test, so it is removed to keep the last row's setting from
    // reaching other tests.
    MessageCodeManager::SetInstance(nullptr);
}
