/*
 * Checks the byte format of packages in both directions, then the decoder that cuts packages out
 * of a stream, and the queue that feeds it with buffers. A package has a head of four bytes, with
 * type and flags in the first and the length in the other three, followed by a body of that
 * length. Most tests encode with a send message and read the bytes back with a receive message,
 * others write the bytes out by hand to fix the format or to break it. Some tests change global
 * settings and set them back at their end.
 */
#include <gtest/gtest.h>

#include "framework/net/wire/MessagePool.h"
#include "framework/net/wire/ProtocolDecoding.h"
#include "framework/net/wire/WireFactory.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/net/wire/Game.h"

namespace Varnis::Wire {

using Samples::Game::GameCodec;
using ByteList = std::vector<std::uint8_t>;

namespace {

// Package gives only a view into the message, so the bytes are copied before the message is gone.
ByteList ToBytes(const SendMessage& message) {
    const std::span<const std::uint8_t> package = message.Package();
    return {package.begin(), package.end()};
}

template <class Body>
ByteList Package(MessageType type, std::uint32_t sendID, const Body& body) {
    SendMessage message(GameCodec::Shared());
    message.InitWithMessage(type, sendID, body);
    return ToBytes(message);
}

// Reads a package that has arrived in one piece.
Ref<RecvMessage> Receive(std::span<const std::uint8_t> bytes) {
    auto message = MakeRef<RecvMessage>(GameCodec::Shared());
    // Fill moves the span past the bytes it has used. Nothing may remain, or the bytes were not
    // exactly one package.
    EXPECT_TRUE(message->Fill(bytes));
    EXPECT_TRUE(bytes.empty());
    message->BeginBody();
    return message;
}

}  // namespace

TEST(Framing, PackagesHaveTheirBytes) {
    const auto body = IO::BinaryMessage::CopyFrom(0x00010002, ByteList{7, 8, 9});
    // The length 12 is 1 byte for the message type, 4 for the send ID, 4 for the route and 3 for
    // the data. Numbers are little-endian, so the route 0x00010002 becomes 2, 0, 1, 0.
    EXPECT_EQ(Package(MessageType::MSG_REQUEST_C2S, 1, body),
              (ByteList{0x04, 0x0C, 0, 0, 2, 1, 0, 0, 0, 2, 0, 1, 0, 7, 8, 9}));
    // A notification has no send ID. The 1 given here is not written, and the length is only 8.
    EXPECT_EQ(Package(MessageType::MSG_NOTIFY, 1, body),
              (ByteList{0x04, 0x08, 0, 0, 1, 2, 0, 1, 0, 7, 8, 9}));
    EXPECT_EQ(Package(MessageType::MSG_NOTIFY, 0, IO::BinaryMessage::FromRoute(5)),
              (ByteList{0x04, 0x05, 0, 0, 1, 5, 0, 0, 0}));

    SendMessage kick(GameCodec::Shared());
    SystemKick reason;
    reason.reason = "x";
    kick.InitWithSystemMessage(reason);
    // System messages have neither message type nor route: the body is just the text, with its
    // length in two bytes and two bytes for the character.
    EXPECT_EQ(ToBytes(kick), (ByteList{0x05, 4, 0, 0, 1, 0, 'x', 0}));
}

TEST(Framing, HeadsAreRead) {
    IProtocol heads;
    // 0x45 holds the type 5, the same as in the kick package above, and the flag 0x40.
    heads.DoDecodeHead(ByteList{0x45, 3, 0, 0});
    EXPECT_EQ(heads.PkgType, PackageType::PKG_KICK);
    EXPECT_EQ(heads.PkgMask, PackageMask::Dummy2);
    EXPECT_EQ(heads.PkgLength, 3);
    heads.DoDecodeHead(ByteList{0x04, 1, 2, 3});
    // The length has three bytes, the lowest first: 1 + 2 * 256 + 3 * 65536 = 197121.
    EXPECT_EQ(heads.PkgLength, 197121);
}

TEST(Framing, MessagesComeBack) {
    const ByteList bytes = Package(MessageType::MSG_RESPONSE_S2C, 77, Ref<Object>(Samples::Game::Joined(12)));
    const Ref<RecvMessage> message = Receive(bytes);
    EXPECT_EQ(message->MsgType, MessageType::MSG_RESPONSE_S2C);
    EXPECT_EQ(message->MsgSendID, 77u);
    // Before the data come 13 bytes: 4 of the head, 1 of the message type, 4 of the send ID and 4
    // of the route.
    EXPECT_EQ(message->ReadBodyBinary().DataSegment().size(), bytes.size() - 13);
    const Ref<Object> body = message->ReadBody();
    EXPECT_EQ(body.Cast<Samples::Game::JoinResponse>()->room, 12);
    // Reading the body twice must give the same object, and an ordinary message has no system
    // message in it.
    EXPECT_EQ(message->ReadBody(), body);
    EXPECT_EQ(message->ReadBodySystemMessage(), nullptr);
}

TEST(Framing, SystemMessagesComeBack) {
    SystemHandshakeAck ack;
    ack.token = Samples::Game::Joined(3);
    ack.remote_info = "server";
    ack.heartbeat_interval_ms = 3000;
    SendMessage message(GameCodec::Shared());
    message.InitWithSystemMessage(ack);
    const Ref<RecvMessage> received = Receive(ToBytes(message));
    EXPECT_EQ(received->MsgType, MessageType::NA);
    const auto again = received->ReadBodySystemMessage().Cast<SystemHandshakeAck>();
    EXPECT_EQ(again->token.Cast<Samples::Game::JoinResponse>()->room, 3);
    EXPECT_EQ(again->remote_info, "server");
    EXPECT_EQ(again->heartbeat_interval_ms, 3000);
}

// Errors must not show the content of messages, because requests contain tokens.
TEST(Framing, ErrorsNameTypesNotFields) {
    const auto unknown = MakeRef<Samples::Game::Unknown>();
    EXPECT_EQ(ErrorOf([&] { Package(MessageType::MSG_NOTIFY, 0, Ref<Object>(unknown)); }),
              "Can not find object codec : Type=Samples.Game.Unknown");
    EXPECT_EQ(ErrorOf([] { Package(MessageType::MSG_NOTIFY, 0, IO::BinaryMessage()); }),
              "Sending Body Is Empty");
    EXPECT_EQ(ErrorOf([] {
                  Receive(Package(MessageType::MSG_NOTIFY, 0, IO::BinaryMessage::FromRoute(99)))->ReadBody();
              }),
              "Can not find object codec : ID=99");

    SendMessage message(GameCodec::Shared());
    message.InitWithMessage(MessageType::MSG_REQUEST_C2S, 1, Samples::Game::Join());
    // Of the 23 bytes, 9 are message type, send ID and route, which leaves 14 for the request. The
    // text names only its type.
    EXPECT_EQ(message.ToString(),
              "PkgType=PKG_MESSAGE PkgLength=23 MsgRoute=513 Body=Samples.Game.JoinRequest");
}

// A reused buffer has old bytes after the package. They must not be read.
TEST(Framing, ShortPackagesEndWhereTheyEnd) {
    // With the pool switched on, a message released at the end of one round can be handed out
    // again in the next, with the bytes of the full package still in its buffer.
    ObjectPools::SetEnableObjectPool(true);
    WireClient::MessagePool pool(GameCodec::Shared());
    const ByteList full = Package(MessageType::MSG_RESPONSE_S2C, 1, Ref<Object>(Samples::Game::Joined(5)));
    // The first ends inside the send ID, the second has no body at all, and the third ends right
    // after the route, where the data of the response should begin.
    const ByteList shorter[] = {
        {0x04, 3, 0, 0, 3, 1, 0}, {0x04, 0, 0, 0}, {0x04, 9, 0, 0, 3, 1, 0, 0, 0, 2, 2, 0, 0}};
    for (const ByteList& bytes : shorter) {
        for (const ByteList& each : {full, bytes}) {
            const AllocWrap<RecvMessage> message = pool.AllocRecv();
            std::span<const std::uint8_t> rest(each);
            ASSERT_TRUE(message->Fill(rest));
            // Both calls are in one function, because a short package may fail at its first fields
            // or only at its data.
            const auto read = [&] {
                message->BeginBody();
                message->ReadBody();
            };
            if (each == full) {
                EXPECT_NO_THROW(read());
            } else {
                EXPECT_THROW(read(), EOFException);
            }
        }
    }
    ObjectPools::SetEnableObjectPool(false);
}

TEST(Framing, DecoderCutsPackagesOutOfPieces) {
    const ByteList one = Package(MessageType::MSG_NOTIFY, 0, Ref<Object>(Samples::Game::Say("one")));
    ByteList stream;
    for (int i = 0; i < 3; ++i) {
        stream.insert(stream.end(), one.begin(), one.end());
        // A package without a body, whose type is unknown.
        stream.insert(stream.end(), {0x07, 0, 0, 0});
    }

    WireClient::MessagePool pool(GameCodec::Shared());
    // Pieces of 1 and 3 bytes cut even the heads apart. The third size holds a whole message, the
    // empty package and the first byte of the next message, and the last one holds everything.
    for (const std::size_t size : {std::size_t{1}, std::size_t{3}, one.size() + 5, stream.size()}) {
        std::vector<int> lengths;
        ProtocolDecoding decoding(
            1000, [&] { return pool.AllocRecv(); },
            [&](RecvMessage& message, const std::exception_ptr& error) {
                EXPECT_EQ(error, nullptr);
                lengths.push_back(message.PkgLength);
            });
        for (std::size_t at = 0; at < stream.size(); at += size)
            decoding.OnReceived(
                std::span<const std::uint8_t>(stream).subspan(at, std::min(size, stream.size() - at)));
        // The length in the head does not count the four bytes of the head itself.
        const int length = static_cast<int>(one.size()) - 4;
        EXPECT_EQ(lengths, (std::vector{length, 0, length, 0, length, 0})) << size;
    }
}

TEST(Framing, DecoderReportsWhatItCannotTake) {
    struct Case {
        ByteList bytes;
        std::string error;
    };
    // The limit itself is already too long, and the head alone is enough to tell. In the second
    // case the body ends after the message type, and the send ID must not be taken from the
    // package behind it.
    const Case cases[] = {{{0x04, 100, 0, 0}, "PkgLength:100 out of limit:100 "},
                          {{0x04, 1, 0, 0, 2, 0x05, 0, 0, 0}, "EOF of stream"}};
    WireClient::MessagePool pool(GameCodec::Shared());
    for (const Case& expected : cases) {
        std::vector<std::string> errors;
        ProtocolDecoding decoding(
            100, [&] { return pool.AllocRecv(); },
            [&](RecvMessage&, const std::exception_ptr& error) {
                errors.push_back(ErrorOf([&] { std::rethrow_exception(error); }));
            });
        decoding.OnReceived(expected.bytes);
        // Exactly one report is expected, so the decoder does not go on to the package behind the
        // broken one.
        EXPECT_EQ(errors, std::vector{expected.error});
    }
}

TEST(Framing, QueueGoesOnBehindABrokenBuffer) {
    WireClient::MessagePool pool(GameCodec::Shared());
    int packages = 0;
    ProtocolDecodingQueue queue(
        100, [&] { return pool.AllocRecv(); },
        [&](RecvMessage&, const std::exception_ptr& error) {
            // The exception leaves DecodeQueue through this handler, which ends the decoding of
            // the current buffer.
            if (error) std::rethrow_exception(error);
            ++packages;
        });
    const auto enqueue = [&](const ByteList& bytes) {
        auto buffer = MakeRef<IO::MemoryStream>();
        buffer->Write(bytes);
        queue.Enqueue(buffer);
    };
    enqueue({0x07, 0});
    // The first two bytes complete the package begun in the buffer before. Then follows a head
    // with the length 200, which is over the limit of 100.
    enqueue({0, 0, 0x04, 200, 0, 0});
    enqueue({0x07, 0, 0, 0});
    EXPECT_THROW(queue.DecodeQueue(), IOException);
    EXPECT_EQ(packages, 1);
    // The third buffer is still in the queue and is read from a fresh head, without remains of the
    // broken one.
    queue.DecodeQueue();
    EXPECT_EQ(packages, 2);
}

// The first byte of a package tells whether its body is compressed.
TEST(Framing, FactoryCompressesBodies) {
    struct Flipping : WireFactory {
        static void Flip(IO::MemoryStream& buffer) {
            ByteList bytes = buffer.ToArray();
            // Leaves the 13 bytes before the data of a response as they are. Flipping twice
            // restores the bytes, so the same function serves both directions.
            for (std::size_t i = 13; i < bytes.size(); ++i) bytes[i] ^= 0xFF;
            buffer.SetPosition(0);
            buffer.Write(bytes);
        }
        bool CompressStream(IO::MemoryStream& buffer, const IProtocolMessage&) override {
            Flip(buffer);
            return true;
        }
        bool DecompressStream(IO::MemoryStream& buffer, const IProtocolMessage&) override {
            Flip(buffer);
            return true;
        }
    };
    const Ref<WireFactory> usual = WireFactory::Instance();
    const ByteList plain = Package(MessageType::MSG_RESPONSE_S2C, 1, Ref<Object>(Samples::Game::Joined(5)));
    WireFactory::SetInstance(MakeRef<Flipping>());
    const ByteList flipped = Package(MessageType::MSG_RESPONSE_S2C, 1, Ref<Object>(Samples::Game::Joined(5)));
    // 0x14 is the type 4 with the flag 0x10, which is set because CompressStream returned true.
    EXPECT_EQ(flipped[0], 0x14);
    EXPECT_NE(flipped.back(), plain.back());
    const Ref<RecvMessage> message = Receive(flipped);
    EXPECT_EQ(message->ReadBodyBinary().DataSegment().back(), plain.back());
    EXPECT_EQ(message->ReadBody().Cast<Samples::Game::JoinResponse>()->room, 5);
    // The factory is global, so later tests would flip their bodies, too, if the usual one did not
    // come back.
    WireFactory::SetInstance(usual);
}

}  // namespace Varnis::Wire
