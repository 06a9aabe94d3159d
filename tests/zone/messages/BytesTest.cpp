#include <gtest/gtest.h>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/zone/messages/SpacedHex.h"
#include "tests/zone/messages/TestCodec.h"
#include "zone/messages/ClientNotifies.schema.h"
#include "zone/messages/InputActions.schema.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/messages/UnitActions.schema.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"

using namespace Varnis;
using namespace Orbel::Data;
using namespace Orbel::Data::Message;

namespace {

struct BytesOfMessage {
    Ref<Object> Message;
    std::string Bytes;  // after the id of the type
};

template <class T>
BytesOfMessage Case(std::string bytes, auto fill) {
    const auto message = MakeRef<T>();
    fill(*message);
    return {message, std::move(bytes)};
}

}  // namespace

// Other programs read these bytes, so the order of fields, the fields that flags leave out and the size of
// numbers must not change.
TEST(ZoneMessages, HaveTheseBytes) {
    const BytesOfMessage cases[] = {
        Case<PackAction>("00", [](auto&) {}),
        Case<PackNotify>("ac0200", [](auto& m) { m.sequenceNo = 300; }),
        Case<UnitRebirthEvent>("ac02", [](auto& m) { m.object_id = 300; }),
        // SP comes before the speed. Bits that stand for no field add nothing.
        Case<UnitFieldChangedEvent>("01b0808007 05000000 0000803f",
                                    [](auto& m) {
                                        m.object_id = 1;
                                        m.mask = UnitFieldChangedEvent::MASK_SPEED |
                                                 UnitFieldChangedEvent::MASK_SP | 0xE00000;
                                        m.currentSpeed = 1;
                                        m.currentSP = 5;
                                    }),
        Case<SyncItemInfo>("02 05 06000000 00000000000000000000000000000000 07 04 02 01004100 06",
                           [](auto& m) {
                               m.ObjectID = 5;
                               m.TemplateID = 6;
                               m.Force = 7;
                               m.ItemTotalTimeMS = 1;
                               m.ItemExpireTimeMS = 2;
                               m.Name = "A";
                               m.Alias = "";
                               m.PickTimes = 3;
                           }),
        // Without ExtData the speed is not written, whatever the flag was.
        Case<SyncSpellInfo>("00 05 00000000 00000000000000000000000000000000 00",
                            [](auto& m) {
                                m.ObjectID = 5;
                                m.CurSpeed = 9;
                                m.mask.Set(4, true);
                            }),
        Case<AddSpellEvent>("01 05 00 07 0000803f 00",
                            [](auto& m) {
                                m.SetIsLauncherSender(true);
                                m.spell_id = 5;
                                m.sender_unit_id = m.launcher_unit_id = 7;
                                m.direction = 1;
                            }),
        Case<SyncPosEvent>("00 08 02 05 06 0000803f 09",
                           [](auto& m) {
                               m.Init(1, 4);
                               UnitSyncPos record;
                               record.Begin(5);
                               record.SetDirection(1);
                               record.SetUnitMainState(9);
                               m.readed_units_pos->Add(record);
                           }),
        Case<PlayerCDEvent>("01 07 0000803f 04",
                            [](auto& m) {
                                m.object_id = 1;
                                m.set_is_all(true);
                                m.set_is_decrease_time(true);
                                m.set_is_decrease_pct(true);
                                m.decrease_pct = 1;
                                m.decrease_timeMS = 2;
                            }),
        Case<UnitAxisAction>("00000000 0000803f",
                             [](auto& m) {
                                 m.angle = 3;
                                 m.faceto = 1;
                             }),
        // An empty text is written, a null one is not.
        Case<UnitLaunchSkillRequest>("0e 11 05000000 0000",
                                     [](auto& m) {
                                         m.SetMessageID(7);
                                         m.SetIsAutoFocusNearTarget(true);
                                         m.SkillID = 5;
                                         m.LaunchArgs = "";
                                     }),
        Case<UnitLaunchSkillResponse>("01 0e 01",
                                      [](auto& m) {
                                          m.object_id = 1;
                                          m.SetMessageID(7);
                                      }),
        Case<CameraFocusUnitEvent>("05000000", [](auto& m) { m.ObjectID = 5; }),
        Case<ChatNotify>("00 01004100",
                         [](auto& m) {
                             m.Message = "A";
                             m.FromPlayerUUID = "somebody";
                         }),
        Case<Pong>("0a 00", [](auto& m) { m.ClientTimeDayOfMS = 5; }),
        Case<UI::MouseDownAction>("05000000 ffff 00001000 0800 0000803f 00000040 01000000 00000000",
                                  [](auto& m) {
                                      m.SenderObjectID = 5;
                                      m.Button = UI::MouseButton::Left;
                                      m.ScreenPoint = {1, 2};
                                      m.Clicks = 1;
                                  }),
    };
    TestCodec codec;
    for (const auto& [message, expected] : cases) {
        std::vector<std::uint8_t> bytes;
        codec.doEncode(message, bytes);
        EXPECT_EQ(std::vector(bytes.begin() + 4, bytes.end()), BytesOf(expected))
            << message->GetType().FullName();
    }
}

TEST(BattleCodec, FramesAndBatches) {
    TestCodec codec;
    std::vector<std::uint8_t> frame;
    EXPECT_TRUE(codec.doEncodeTo(MakeRef<PackAction>(), frame));
    EXPECT_EQ(frame, BytesOf("05000000 06860000 00"));
    IO::MemoryStream buffer;
    buffer.Write(std::vector<std::uint8_t>(10));
    EXPECT_TRUE(codec.doEncodeTo(MakeRef<PackAction>(), buffer));
    EXPECT_EQ(buffer.Position(), 10);
    EXPECT_TRUE(std::ranges::equal(buffer.Data().subspan(10), frame));

    std::vector<std::uint8_t> bytes = {1};
    EXPECT_FALSE(codec.doEncode(Ref<Object>(), bytes));
    EXPECT_TRUE(bytes.empty());

    const auto dead = MakeRef<UnitDeadEvent>();
    dead->object_id = 5;
    IO::MemoryStream batch;
    EXPECT_EQ(codec.EncodeTo(batch, std::vector<Ref<Object>>{dead, nullptr, MakeRef<UnitRebirthEvent>()}), 2);
    batch.SetPosition(0);
    ArrayList<Ref<ObjectNotify>> read;
    EXPECT_EQ(codec.DecodeAll(batch, read), 2);
    EXPECT_EQ(read[0]->object_id, 5u);
    EXPECT_EQ(codec.DecodeOne<ObjectNotify>(batch), nullptr);
    EXPECT_EQ(codec.Clone(dead)->object_id, 5u);
    batch.SetPosition(0);
    EXPECT_NE(ErrorOf([&] { codec.DecodeOne<ChatNotify>(batch); }), "no error");
}

TEST(PackNotify, TakesWhatWasEncodedBefore) {
    TestCodec codec;
    const auto dead = MakeRef<UnitDeadEvent>();
    dead->object_id = 5;
    std::vector<std::uint8_t> bytes;
    codec.doEncode(dead, bytes);
    const auto encoded = MakeRef<EncodedMessage>();
    encoded->bytes = MakeRef<IO::ByteArray>(static_cast<std::int32_t>(bytes.size()));
    std::ranges::copy(bytes, encoded->bytes->begin());

    const auto pack = MakeRef<PackNotify>();
    pack->events->Add(encoded);
    pack->events->Add(nullptr);
    const auto read = codec.Clone(pack);
    ASSERT_EQ(read->events->Count(), 2);
    EXPECT_EQ((*read->events)[0].Cast<UnitDeadEvent>()->object_id, 5u);
    EXPECT_EQ((*read->events)[1], nullptr);
}
