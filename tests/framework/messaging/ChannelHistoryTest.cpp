/*
 * Writes chat messages through a ChannelHistory, opens the same file with a new one and checks
 * what TakeEarlier returns. Each inner block stands for one run of the program: its end destroys
 * the history, and what was added must then be in the file. Messages are numbered, so that a
 * joined text such as "1 2 4 " shows which were kept and in which order. The tests cover the limit
 * of 100, cut files, receivers and a disk that refuses to write.
 */
#include "framework/core/base/Exceptions.h"
#include "framework/messaging/ChannelHistory.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::Messaging {
namespace {

std::string TextOf(const std::vector<Ref<ChatMessage>>& messages) {
    std::string text;
    for (const auto& message : messages) text += message->Content.Str() + " ";
    return text;
}

void Write(ChannelHistory& history, int first, int last) {
    ChatMessage message;
    message.Sender = "ann";
    message.Extra = R"({"uuid":"ann"})";
    for (int i = first; i <= last; ++i) {
        message.Time = static_cast<std::uint32_t>(i);
        message.Content = std::to_string(i);
        // The same message object is filled again in the next round, so the history must not
        // depend on it after Add.
        history.Add(message);
        history.Save();
    }
}

TEST(ChannelHistoryTest, TheNewest100StayHoweverManyCome) {
    const TempFolder folder;
    std::string expected;
    for (int i = 1251; i <= 1350; ++i) expected += std::to_string(i) + " ";
    // Opens and closes a history before anything was written. Neither the missing folder nor the
    // empty history may disturb the later runs.
    ChannelHistory(folder / "new/lobby", "lobby_1");
    // Each part is written in another run of the program.
    for (const auto& [first, last] : {std::pair(1, 99), std::pair(100, 230), std::pair(231, 1350)}) {
        ChannelHistory history(folder / "new/lobby", "lobby_1");
        Write(history, first, last);
    }
    ChannelHistory history(folder / "new/lobby", "lobby_1");
    const auto messages = history.TakeEarlier();
    EXPECT_EQ(TextOf(messages), expected);
    EXPECT_EQ(messages[0]->Receiver, "lobby_1");
    EXPECT_EQ(messages[0]->Time, 1251U);
    EXPECT_EQ(messages[0]->Extra, R"({"uuid":"ann"})");
    // Earlier messages are handed out once. A second call finds nothing.
    EXPECT_TRUE(history.TakeEarlier().empty());
}

TEST(ChannelHistoryTest, AKillAtAnyByteCostsOneMessageAtMost) {
    const TempFolder folder;
    {
        ChannelHistory history(folder / "whole", "lobby_1");
        Write(history, 1, 3);
    }
    const std::string whole = folder.Read("whole");
    const std::size_t third = whole.rfind("3\tann");
    // Cuts the file at each place from the start of the third message to just before its last
    // byte. If the file has 90 bytes, the lengths up to 88 lose message 3, while 89 lacks only the
    // final byte and keeps it. Message 4 must survive in each case, so it may not be joined to the
    // torn rest.
    for (std::size_t length = third; length < whole.size(); ++length) {
        folder.Write("cut", whole.substr(0, length));
        {
            ChannelHistory history(folder / "cut", "lobby_1");
            Write(history, 4, 4);
        }
        const std::string kept = TextOf(ChannelHistory(folder / "cut", "lobby_1").TakeEarlier());
        EXPECT_EQ(kept, length + 1 < whole.size() ? "1 2 4 " : "1 2 3 4 ") << length;
    }
}

// A private message keeps its receiver, whichever channel it is stored in. Other messages get the channel as
// their receiver.
TEST(ChannelHistoryTest, WhatIsForOneAloneKeepsItsReceiver) {
    const TempFolder folder;
    ChatMessage message;
    message.Type = ChatType::Private;
    message.Sender = "ann";
    message.Receiver = "bea";
    message.Content = "Psst";
    {
        ChannelHistory history(folder / "friends", "ann");
        history.Add(message);
        message.Type = ChatType::Room;
        // Nothing calls Save here, so both messages reach the file when the history is destroyed.
        history.Add(message);
    }
    const auto messages = ChannelHistory(folder / "friends", "ann").TakeEarlier();
    ASSERT_EQ(TextOf(messages), "Psst Psst ");
    EXPECT_EQ(messages[0]->Type, ChatType::Private);
    EXPECT_EQ(messages[0]->Receiver, "bea");
    EXPECT_EQ(messages[1]->Type, ChatType::Room);
    EXPECT_EQ(messages[1]->Receiver, "ann");
}

TEST(ChannelHistoryTest, WhoWritesALotWithOneFriendFindsTheOthers) {
    const TempFolder folder;
    const auto add = [](ChannelHistory& history, const char* from, const char* to, const std::string& text) {
        ChatMessage message;
        message.Type = ChatType::Private;
        message.Sender = from;
        message.Receiver = to;
        message.Content = text;
        history.Add(message);
        history.Save();
    };
    std::string withBea;
    for (int day = 0; day < 15; ++day) {
        ChannelHistory history(folder / "friends", "ann");
        if (day == 0) add(history, "cat", "ann", "Hello");
        if (day == 0) add(history, "ann", "cat", "Hi");
        // Each day brings 50 questions and 50 answers, 1500 messages in all. The limit counts for
        // each friend separately: of those with bea the 100 of day 14 stay, and the two with cat
        // are not pushed out.
        for (int i = 0; i < 100; i += 2) {
            const std::string question = std::to_string(day) + "?", answer = std::to_string(i) + "!";
            add(history, "ann", "bea", question);
            add(history, "bea", "ann", answer);
            if (day == 14) withBea += question + " " + answer + " ";
        }
    }
    EXPECT_EQ(TextOf(ChannelHistory(folder / "friends", "ann").TakeEarlier()), "Hello Hi " + withBea);
    // The sample line has 17 bytes, so the file must stay below 17000 bytes although 1502 messages
    // were written.
    EXPECT_LT(std::filesystem::file_size(folder / "friends"),
              1000 * std::string("\n@ann\t0\tbea\t98!\t\t").size())
        << "old messages leave the file, too";
}

TEST(ChannelHistoryTest, WhatTheDiskRefusesIsWrittenLater) {
    const TempFolder folder;
    // Nobody can write to a folder.
    std::filesystem::create_directories(folder / "lobby");
    {
        ChannelHistory history(folder / "lobby", "lobby_1");
        Write(history, 1, 1);
        // The Save inside Write is not expected to throw, so the error may show up in a later
        // call. The loop repeats Save until it does.
        const auto untilItFails = [&] {
            while (true) history.Save();
        };
        EXPECT_THROW(untilItFails(), IOException);
        Write(history, 2, 2);
        EXPECT_THROW(untilItFails(), IOException);
        std::filesystem::remove(folder / "lobby");
        // Now the path is free, and this write must also bring the messages 1 and 2 that could not
        // be stored before.
        Write(history, 3, 3);
    }
    EXPECT_EQ(TextOf(ChannelHistory(folder / "lobby", "lobby_1").TakeEarlier()), "1 2 3 ");
}

}  // namespace
}  // namespace Varnis::Messaging
