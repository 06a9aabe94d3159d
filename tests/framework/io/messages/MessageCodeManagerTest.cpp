/*
 * Checks how texts for response codes are looked up, filled with fields, replaced from a file and
 * saved again. A lookup goes by response, by type or by protocol name. Its two empty results
 * differ: null where the class declares codes but not this one, and an empty text where no codes
 * are known for the class or name. ResponseErrorCodes works on one class and fills placeholders,
 * while MessageCodeManager covers the classes of a codec and handles the file.
 */
#include <gtest/gtest.h>

#include "framework/io/messages/MessageCodeManager.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/io/messages/Room.h"

using namespace Varnis;
using namespace Varnis::Protocol;
using namespace Samples;

TEST(MessageCodeManager, KnowsTheCodesThatAClassDeclares) {
    const MessageCodeManager manager(MakeRef<RoomCodec>());
    Room_EnterResponse response;
    response.s2c_code = Room_EnterResponse::CODE_FULL;
    // The manager returns the text with its placeholders unfilled. ResponseErrorCodes fills them,
    // as the next test shows.
    EXPECT_EQ(manager.GetCodeMessage(response), "{0} of {1} seats in {2}");
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room.EnterResponse", 502), "closed");
    // First a code that is not declared, then a class that declares none.
    EXPECT_EQ(manager.GetCodeMessage(TypeOf<Room_EnterResponse>(), 500), nullptr);
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room.EnterResponse", 500), nullptr);
    EXPECT_EQ(manager.GetCodeMessage(TypeOf<Room_ReenterResponse>(), 501), "");
    // Protocol names join the nested class with a dot, so the type's own name with a plus finds
    // nothing.
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room+EnterResponse", 501), "");
}

TEST(MessageCodeManager, FillsTextsWithFieldsOfTheResponse) {
    const MessageCodeManager::ResponseErrorCodes codes(TypeOf<Room_EnterResponse>());
    Room_EnterResponse response;
    response.s2c_code = 501;
    response.seats = 3;
    response.room = "%s";
    // {0} takes seats, {1} an 8 that was not set here, and {2} room. The "%s" comes out unchanged,
    // so a field value is not read as a format.
    EXPECT_EQ(codes.GetCodeMessage(response), "3 of 8 seats in %s");
    response.s2c_code = 500;
    EXPECT_EQ(codes.GetCodeMessage(response), nullptr);

    // A text from a file may refer to a field that does not exist.
    MessageCodeManager::ResponseErrorCodes loaded = codes;
    // The text has fields for {0} to {2}, so {3} passes the load and fails once the text is
    // filled.
    loaded.Load(Properties::ParseText("501={3}"));
    response.s2c_code = 501;
    const std::string message = ErrorOf([&] { loaded.GetCodeMessage(response); });
    EXPECT_TRUE(message.starts_with("错误代码文字错误：Type=Samples.Room+EnterResponse Code=501 Error="))
        << message;

    static constexpr std::string_view fields[] = {"s2c_code", "seat"};
    // The constructor checks the listed names itself: "seat" is refused although the text uses {0}
    // alone.
    EXPECT_EQ(ErrorOf([] {
                  MessageCodeManager::ErrorCode(TypeOf<Room_EnterResponse>(), {"CODE", 7, "{0}", fields});
              }),
              "错误代码文字字段不存在: Type=Samples.Room+EnterResponse Code=7 FieldName=seat");
}

TEST(MessageCodeManager, LoadsTextsAndSavesThem) {
    const TempFolder folder;
    folder.Write("codes",
                 "Samples.Room.EnterResponse:501=full\n"
                 "Samples.Room.EnterResponse:500=not declared\n"
                 "Samples.Room.EnterResponse:x=no number\n"
                 "Samples.Room.ReenterResponse:501=again\n");
    MessageCodeManager manager(MakeRef<RoomCodec>());
    manager.Load((folder / "codes").string());
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room.EnterResponse", 501), "full");
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room.EnterResponse", 500), nullptr);
    // Found by name only, because the class declares no codes.
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room.ReenterResponse", 501), "again");
    EXPECT_EQ(manager.GetCodeMessage(TypeOf<Room_ReenterResponse>(), 501), "");

    // The test does not create "new", so Save has to. It writes declared codes only: 502 keeps its
    // declared text, and "again" is left out.
    manager.Save((folder / "new" / "codes").string());
    EXPECT_EQ(folder.Read("new/codes"),
              "\xEF\xBB\xBF"
              "Samples.Room.EnterResponse:501=full\n"
              "Samples.Room.EnterResponse:502=closed\n");
    // The saved file starts with a byte order mark, which must not become part of the first key,
    // the one for 501.
    MessageCodeManager other(MakeRef<RoomCodec>());
    other.Load((folder / "new" / "codes").string());
    EXPECT_EQ(other.GetCodeMessage("Samples.Room.EnterResponse", 501), "full");

    // A missing file replaces no text, but texts that were known by name only are removed.
    manager.Load((folder / "none").string());
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room.EnterResponse", 501), "full");
    EXPECT_EQ(manager.GetCodeMessage("Samples.Room.ReenterResponse", 501), "");
}
