/*
 * Checks what goes into a frame and comes out of it as bytes: player inputs, whole snapshots,
 * lists and commands. BitStream packs values bit by bit, FrameSerializer adds the contents of
 * lists from a heap, and the same Serialize function writes or reads depending on the stream it
 * gets. Inputs have to be set between BeginTick and Update to count for that tick. Fill builds the
 * rich frame that both snapshot tests use. Broken bytes are given to the readers too, which must
 * throw or yield something that can still be used.
 */
#include "tests/platform/lockstep/TestGame.h"

namespace Lockstep::Testing {
namespace {

std::vector<std::uint8_t> BytesOf(Fixed speed, bool jump) {
    BitStream stream;
    FrameSerializer serializer(stream);
    Input input{speed, jump, 0};
    Input::Serialize(&input, serializer);
    return stream.ToBytes();
}

TEST(Inputs, HoldUntilTheNextOneComes) {
    FrameFixture frame;
    const Input& slot = frame->Global->Inputs[31];
    // Runs one whole tick; an empty vector means that nothing arrived from player 31. The five
    // calls below are ticks 1 to 5, which the numbers in Pressed and Released refer to.
    const auto tick = [&](std::vector<std::uint8_t> input) {
        frame->BeginTick();
        if (!input.empty()) frame->SetInput(31, input, InputFlags::Repeatable);
        frame->Update();
        return std::make_pair(slot.Jump.WasPressed(), slot.Jump.IsDown());
    };
    EXPECT_EQ(tick({}), std::make_pair(false, false));
    EXPECT_EQ(slot.Jump, ButtonState()) << "who never sent any is left alone";
    EXPECT_EQ(tick(BytesOf(3, true)), std::make_pair(true, true));
    EXPECT_EQ(frame->PlayerInputFlags(31), InputFlags::Repeatable);
    EXPECT_EQ(tick({}), std::make_pair(false, true)) << "a lost player does not press again in every tick";
    EXPECT_EQ(frame->PlayerInputFlags(31), InputFlags::NotPresent);
    EXPECT_EQ(tick({1, 2, 3}), std::make_pair(false, true)) << "an input of another size";
    // The three bytes were reported in one line and otherwise ignored, so speed and button still
    // hold what tick 2 brought.
    EXPECT_EQ(frame.Lines.size(), 1u);
    EXPECT_EQ(slot.Speed, Fixed(3));
    EXPECT_EQ(tick(BytesOf(0, false)), std::make_pair(false, false));
    // The button went down in tick 2 and came up in tick 5; the ticks between, without a usable
    // input, moved neither number.
    EXPECT_EQ(slot.Jump.Released, 5);
    EXPECT_EQ(slot.Jump.Pressed, 2);
    // The numbers just outside 0 to 31, and one far away, get an empty answer instead of an
    // exception.
    for (const int nobody : {-1, 32, 100001}) {
        EXPECT_EQ(frame->PlayerInputFlags(nobody), InputFlags::NotPresent);
        EXPECT_EQ(frame->PlayerData(nobody), nullptr);
        EXPECT_EQ(frame->PlayerCommand(nobody), nullptr);
        EXPECT_FALSE(frame->IsPlayerLocal(nobody));
        EXPECT_FALSE(frame->IsPlayerConnected(nobody));
    }
}

TEST(Inputs, EndWithTheConnection) {
    FrameFixture frame;
    frame->BeginTick();
    for (const int player : {30, 31}) frame->SetInput(player, BytesOf(3, true), InputFlags::None);
    frame->Update();
    frame->BeginTick();
    // A reported disconnection clears the input in the same tick. Player 30 sends nothing either,
    // but without a report his last input stays.
    frame->ReportConnection(31, false);
    frame->Update();
    EXPECT_EQ(frame->Global->Inputs[31].Speed, Fixed(0));
    EXPECT_FALSE(frame->Global->Inputs[31].Jump.IsDown());
    EXPECT_EQ(frame->Global->Inputs[30].Speed, Fixed(3)) << "he is only late";
}

// Fills a frame that uses every feature.
void Fill(FrameFixture& frame) {
    auto note = std::make_shared<Note>();
    note->Number = 12;
    frame.Dynamic->Add(note, "Note");
    auto own = std::make_shared<Note>();
    // An id chosen by hand. The next note without one gets 4, so numbering goes on after the
    // highest id in use and cannot collide with it.
    own->Guid.Value = AssetGuid::DynamicBit | 3;
    own->Number = 13;
    frame.Dynamic->Add(own);
    EXPECT_EQ(frame.Dynamic->Add(std::make_shared<Note>()).Value, AssetGuid::DynamicBit | 4);
    frame.Make();
    // Entities 0 and 4 are destroyed again, so six runners remain, those with i = 1, 2, 3, 5, 6
    // and 7, and crates remain for 3 and 6. The snapshot thus also covers places that were freed
    // and used again.
    for (int i = 0; i < 8; ++i) {
        const EntityRef entity = frame->Create();
        frame->Add(entity, Runner{i, i, i, frame->Heap().AllocateList<Fixed>(i), 0});
        frame->Heap().Resolve(frame->Get<Runner>(entity).Trail).Add(i);
        if (i % 3 == 0) frame->Add(entity, Crate{entity});
        if (i % 4 == 0) frame->Destroy(entity);
    }
    frame->BeginTick();
    frame->SetPlayerData(5, std::vector<std::uint8_t>{7, 0, 0, 0});
    frame->SetInput(5, BytesOf(3, true), InputFlags::None);
    frame->Update();
    // Written after the tick, directly into the configuration of this frame, so a snapshot has to
    // carry it along.
    static_cast<Config&>(frame->Config()).Length = 3;
}

TEST(Snapshots, HoldAllThatCounts) {
    FrameFixture first, second;
    Fill(first);
    std::vector<std::uint8_t> bytes;
    first->Snapshot(bytes);
    EXPECT_NE(second->Checksum(), first->Checksum());
    second->Load(bytes);
    EXPECT_EQ(second->Checksum(), first->Checksum());
    EXPECT_EQ(second->Number(), 1);
    EXPECT_EQ(static_cast<const Player*>(second->PlayerData(5))->Skin, 7);
    EXPECT_EQ(static_cast<const Config&>(second->Config()).Length, 3);
    EXPECT_EQ(second->FindAsset<Note>("Note", DatabaseKind::Dynamic)->Number, 12);
    EXPECT_EQ(second->FindAsset<Note>(AssetGuid{AssetGuid::DynamicBit | 3})->Number, 13);

    FrameFixture copy;
    copy->CopyFrom(*first);
    EXPECT_EQ(copy->Checksum(), first->Checksum());
    // Equal checksums now are not enough: the frames must also go on alike. Another tick and a new
    // entity would bring out a difference in what the next Create or Add hands out.
    for (FrameFixture* const frame : {&first, &second, &copy}) {
        frame->Made->BeginTick();
        frame->Made->Update();
        frame->Made->Add(frame->Made->Create(), Crate{});
    }
    EXPECT_EQ(second->Checksum(), first->Checksum());
    EXPECT_EQ(copy->Checksum(), first->Checksum());
    static_cast<Config&>(second->Config()).Length = 4;
    EXPECT_NE(second->Checksum(), first->Checksum()) << "the rules write the configuration too";
}

TEST(Snapshots, FromOutsideAreRefusedOrHarmless) {
    FrameFixture frame, other;
    Fill(frame);
    std::vector<std::uint8_t> bytes;
    frame->Snapshot(bytes);
    const std::uint64_t before = other->Checksum();
    // Nothing at all, a few bytes, one half, and all but the last 20 bytes. The checksum
    // afterwards shows that Load does not change the frame before it has accepted everything.
    for (const std::size_t length : {std::size_t{0}, std::size_t{15}, bytes.size() / 2, bytes.size() - 20})
        EXPECT_ANY_THROW(other->Load({bytes.data(), length})) << length;
    EXPECT_EQ(other->Checksum(), before) << "a snapshot that is refused changes nothing";
    // The snapshot comes from a frame with the default capacity and does not fit into one with
    // room for 8 entities.
    FrameFixture smaller({}, 8);
    EXPECT_THROW(smaller->Load(bytes), std::invalid_argument);

    int refused = 0;
    // Visits the first two bytes of every eight: 0, 1, 8, 9, 16, 17 and so on. One bit is flipped
    // in each, bit 0 where i divides by 3 and bit 5 elsewhere.
    for (std::size_t i = 0; i < bytes.size(); i += i % 8 == 0 ? 1 : 7) {
        const std::uint8_t flipped = i % 3 == 0 ? 1 : 32;
        bytes[i] ^= flipped;
        // Either outcome is accepted, an exception or a tick that runs through; a crash is not. A
        // round may leave the frame in the middle of a tick, and the next Load has to replace that
        // state.
        try {
            other->Load(bytes);
            other->BeginTick();
            for (const auto [entity, runner] : other->Walk<Runner>()) {
                // A changed handle may name no list, so it is tried instead of resolved, which
                // would throw.
                if (const auto trail = other->Heap().TryResolve(runner->Trail)) trail.Add(1);
                other->Destroy(entity);
            }
            for (int k = 0; k < 3; ++k) other->Add(other->Create(), Crate{});
            other->Update();
        } catch (const std::exception&) {
            ++refused;
        }
        bytes[i] ^= flipped;
    }
    EXPECT_GT(refused, 50);
}

TEST(BitStream, PacksWithoutGaps) {
    BitStream out;
    bool flag = true;
    std::int32_t number = -2;
    std::int64_t large = INT64_MIN + 5;
    std::uint8_t byte = 0xA5;
    std::uint64_t bits = 0b101, words[2] = {~std::uint64_t{0}, 7};
    std::optional<std::string> missing, empty = "", text = "\xE5\x85\xA8";
    // One function writes, measures and reads, so the order of the values cannot differ between
    // the three.
    const auto all = [&](BitStream& stream) {
        stream.Serialize(flag);
        stream.Serialize(number);
        stream.Serialize(missing);
        stream.Serialize(large);
        stream.Serialize(empty);
        stream.SerializeBits(bits, 3);
        stream.Serialize(text);
        stream.Serialize(std::span(words));
        stream.Serialize(byte);
    };
    all(out);
    // These are 295 bits in all. A missing text costs one bit; one that is there costs that bit,
    // 16 bits of length and 8 for each byte, so the empty text takes 17.
    EXPECT_EQ(out.Position(), 1u + 32 + 1 + 64 + 17 + 3 + 17 + 24 + 128 + 8);
    BitStream measured = BitStream::ForMeasuring();
    all(measured);
    EXPECT_EQ(measured.Position(), out.Position());

    const std::vector<std::uint8_t> written = out.ToBytes();
    EXPECT_EQ(written[0], 0xFD) << "the flag, then the low bits of the number";
    // Bit 0 is the top bit of -2, bit 1 is set because the text is missing, and 5 moved up by two
    // bits is 0x14, which together give 0x17.
    EXPECT_EQ(written[4], 0x03 | 0x14) << "the end of the number, the missing text, the low bits of 5";
    BitStream in(written);
    // Each target gets a value that differs from the written one, so a read that does nothing is
    // noticed. The missing text must be emptied and the reset one made anew.
    flag = false, number = 0, large = 0, byte = 0, bits = 0, words[0] = words[1] = 0;
    missing = "x", empty = "x", text.reset();
    all(in);
    EXPECT_TRUE(flag);
    EXPECT_EQ(number, -2);
    EXPECT_EQ(large, INT64_MIN + 5);
    EXPECT_EQ(bits, 5u);
    // The first word is all ones, so the sum wraps around: adding 7 gives 6.
    EXPECT_EQ(words[0] + words[1], 6u);
    EXPECT_EQ(byte, 0xA5);
    EXPECT_FALSE(missing);
    EXPECT_EQ(empty, "");
    EXPECT_EQ(text, "\xE5\x85\xA8");
    EXPECT_THROW(all(in), std::out_of_range);

    // After Clear writing starts at bit 0 again, and no old bits mix with the new byte.
    out.Clear();
    out.Serialize(byte);
    EXPECT_EQ(out.Written().size(), 1u);
    EXPECT_EQ(out.Written()[0], 0xA5);
}

TEST(FrameSerializer, TakesListsAlong) {
    FrameHeap heap, other;
    Runner runner{1, 2, 3, heap.AllocateList<Fixed>(), 0}, read{};
    for (int i = 0; i < 5; ++i) heap.Resolve(runner.Trail).Add(i);
    BitStream out;
    FrameSerializer writer(out, heap);
    Runner::Serialize(&runner, writer);
    BitStream in(out.Written());
    // The reader works on another heap, so the handle it stores belongs there and has to be
    // resolved there. The elements travel, not the handle.
    FrameSerializer reader(in, other);
    Runner::Serialize(&read, reader);
    EXPECT_EQ(read.Position, Fixed(3));
    const auto trail = other.Resolve(read.Trail), expected = heap.Resolve(runner.Trail);
    EXPECT_TRUE(std::equal(trail.begin(), trail.end(), expected.begin(), expected.end()));

    // A length that no writer could have written.
    std::vector<std::uint8_t> broken = out.ToBytes();
    broken[19] = 0xFF;
    BitStream cut(broken);
    FrameSerializer cutReader(cut, other);
    EXPECT_THROW(Runner::Serialize(&read, cutReader), std::out_of_range);
}

TEST(Commands, TravelByTypeAndInOneAnother) {
    CommandFactory factory;
    factory.Add<TeleportCommand>();
    auto compound = std::make_unique<CompoundCommand>();
    for (int i = 1; i < 3; ++i) {
        auto teleport = std::make_unique<TeleportCommand>();
        teleport->To = i;
        compound->Commands.push_back(std::move(teleport));
    }
    BitStream out;
    factory.Write(out, *compound);
    BitStream in(out.Written());
    std::unique_ptr<CommandBase> read = factory.Read(in);
    FrameFixture frame;
    const EntityRef entity = frame->Create();
    frame->Add(entity, Runner{});
    read->Execute(*frame, entity);
    // The runner starts at 0 and the commands carry 1 and 2, so 3 shows that both were executed.
    EXPECT_EQ(frame->Get<Runner>(entity).Position, Fixed(3));

    const CommandBase* const used = read.get();
    factory.Return(std::move(read));
    BitStream again(out.Written());
    read = factory.Read(again);
    EXPECT_EQ(read.get(), used);
    // The returned object is used again for the next read. It must lose its old commands first, or
    // there would be four here.
    EXPECT_EQ(static_cast<CompoundCommand&>(*read).Commands.size(), 2u);

    const std::vector<std::uint8_t> unknown{9}, nested{0, 1, 0, 1, 0, 1, 0, 1, 0, 1, 0, 0}, cut{1, 0};
    for (const auto& bytes : {unknown, nested, cut}) {
        BitStream stream(bytes);
        EXPECT_ANY_THROW(factory.Read(stream));
    }
}

}  // namespace
}  // namespace Lockstep::Testing
