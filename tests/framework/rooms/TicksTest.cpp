#include <gtest/gtest.h>

#include "framework/rooms/wire/Ticks.h"
#include "simulation/headless/Hands.h"

namespace Varnis::Rooms::Testing {
namespace {

using Lockstep::BitStream;
using Lockstep::PlayerInput;

TEST(Ticks, InputsReadBackAsTheyWereWritten) {
    std::mt19937 random(7);
    std::array<PlayerInput, Lockstep::MaxPlayers> players;
    std::vector<Inputs> ticks(1000);
    for (Inputs& tick : ticks)
        for (std::size_t i = 0; i < players.size(); ++i) {
            PlayerInput& input = players[i];
            input.Player = static_cast<std::uint8_t>(i);
            if (random() % 4 == 0) input.Flags = static_cast<Lockstep::InputFlags>(random() % 256);
            if (random() % 4 == 0)
                input.Size = static_cast<std::uint8_t>(random() % (Lockstep::MaxInputSize + 1));
            // Among them are many of the bytes that the format expects.
            for (std::uint8_t& byte : std::span(input.Data).first(input.Size))
                if (random() % 4 == 0)
                    byte = static_cast<std::uint8_t>(random() % 2 == 0 ? random() : random() % 2 * 0xFF);
            if (random() % 4 != 0) tick.push_back(input);
        }
    BitStream stream;
    for (std::size_t i = 0; i < ticks.size(); ++i)
        WriteInputs(stream, ticks[i], i == 0 ? Inputs() : ticks[i - 1]);

    BitStream written(stream.Written());
    Inputs read, before;
    for (const Inputs& tick : ticks) {
        ReadInputs(written, read, before);
        ASSERT_EQ(read.size(), tick.size());
        for (std::size_t i = 0; i < tick.size(); ++i) {
            EXPECT_EQ(read[i].Player, tick[i].Player);
            EXPECT_EQ(read[i].Flags, tick[i].Flags);
            ASSERT_TRUE(std::ranges::equal(read[i].Bytes(), tick[i].Bytes()));
        }
        before = read;
    }
    EXPECT_LT(written.BitsLeft(), 8u);
}

TEST(Ticks, AreShortInARaceOfMany) {
    std::vector<Simulation::Hands> people;
    for (int i = 0; i < 24; ++i) people.emplace_back(i);
    std::vector<std::size_t> sizes;
    for (int tick = 0; tick < 300; ++tick) {
        Inputs inputs;
        for (Simulation::Hands& hands : people) {
            inputs.push_back(hands.Next());
            inputs.back().Player = static_cast<std::uint8_t>(inputs.size() - 1);
        }
        BitStream stream;
        WriteInputs(stream, inputs, {});
        sizes.push_back(stream.Written().size());
    }
    std::ranges::sort(sizes);
    EXPECT_LE(sizes[sizes.size() / 2], 400u) << "bytes";
}

}  // namespace
}  // namespace Varnis::Rooms::Testing
