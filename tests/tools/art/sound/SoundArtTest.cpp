/*
 * Takes scores from text to sound and checks each stage on the way. ReadScore turns files into a
 * score, NotesOf spreads a piece into timed notes, and TakesOf with Record turns a score into
 * clips. LoudnessOf measures the finished clips, after it has itself been checked against sines of
 * known loudness. Text that cannot be read or played ends in a FormatException, whose message must
 * lead to the file and line.
 */
#include <cmath>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <numbers>
#include <set>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "tools/art/sound/Loudness.h"
#include "tools/art/sound/Notes.h"
#include "tools/art/sound/Studio.h"

namespace Art {
namespace {

using Path = std::filesystem::path;

// Writes the text to a file in the working folder, replacing the one before, because ReadScore
// takes paths. The unnamed stream closes at the end of its statement, so the text is complete
// before it is read. The name of the file returns in the messages that the tests expect.
Score Read(const std::string& text) {
    const Path file = "score.txt";
    std::ofstream(file) << text;
    return ReadScore(std::vector{file});
}

std::vector<Samples> ChannelsOf(const Sound::Clip& clip) {
    std::vector<Samples> channels(static_cast<std::size_t>(clip.Channels()));
    // The samples of the channels take turns in the clip, so with two channels the even ones go to
    // the first. The division brings 16 bits into the range from -1 to 1: 16384 becomes 0.5.
    for (std::size_t i = 0; i < clip.Samples().size(); ++i) {
        channels[i % channels.size()].push_back(static_cast<float>(clip.Samples()[i]) / 32768);
    }
    return channels;
}

TEST(LoudnessTest, IsThatOfTheStandard) {
    // A sine of 997 Hz at full scale has -3.01 dB if it is on one side, and 3.01 dB more if it is on both.
    Samples sine(kRate);
    for (std::size_t i = 0; i < sine.size(); ++i) {
        sine[i] = static_cast<float>(std::sin(2 * std::numbers::pi * 997 * static_cast<double>(i) / kRate));
    }
    // The other side is silent here. A single channel, as in the next check, counts as if it were
    // played on both sides, hence -3.01 + 3.01 = 0.
    EXPECT_NEAR(LoudnessOf({sine, Samples(sine.size())}, true), -3.01, 0.1);
    EXPECT_NEAR(LoudnessOf({sine}, true), 0, 0.1);

    // The loudness of a short sound is that of its loudest part.
    sine.resize(kRate / 5);
    // A fifth of a second of sound in a second of silence. With false the loudest part counts,
    // which is still 0. With true the whole second counts, and 10 * log10(0.2) is about -7.
    Samples brief(kRate);
    std::copy(sine.begin(), sine.end(), brief.begin() + kRate / 2);
    EXPECT_NEAR(LoudnessOf({brief}, false), 0, 0.1);
    EXPECT_NEAR(LoudnessOf({brief}, true), -7, 0.1);
}

// Reads all sources, and plays some short sounds of each kind. The build plays all of them, and refuses
// sounds that are not as loud as their group.
TEST(StudioThreads, MakeSoundsAsLoudAsTheirGroups) {
    std::vector<Path> files;
    // The path is relative, so the test has to run in the folder that contains art.
    for (const auto& entry : std::filesystem::directory_iterator("art/sound")) {
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    }
    const Score score = ReadScore(files);
    std::vector<Take> takes = TakesOf(score);
    const std::set<std::string> chosen = {"jump",       "hit",        "cannon", "button",
                                          "step_ice_1", "step_ice_2", "fan",    "pip_item"};
    std::erase_if(takes, [&](const Take& take) { return !chosen.contains(take.name); });
    // A chosen name that no take has would otherwise go unnoticed, since the takes are filtered
    // and not looked up.
    ASSERT_EQ(takes.size(), chosen.size());

    const std::vector<Recording> recordings = Record(score, takes);
    // Recordings come in the order of the takes, so one index serves both.
    for (std::size_t i = 0; i < takes.size(); ++i) {
        const Piece& piece = *takes[i].piece;
        const Sound::Clip& clip = *recordings[i].clip;
        // The gain of a piece shifts it from the loudness of its group: a group at -20 and a gain
        // of 3 want -17. Loops are measured as a whole, other sounds by their loudest part.
        const double wanted = score.groups.at(piece.group) + piece.options.Number("gain", 0);
        EXPECT_NEAR(LoudnessOf(ChannelsOf(clip), piece.isLoop), wanted, 0.5) << takes[i].name;
        EXPECT_LT(recordings[i].peak, -1) << takes[i].name;
        EXPECT_EQ(clip.Channels(), 1);
        if (takes[i].name == "fan") EXPECT_NEAR(clip.Seconds(), 1.2, 0.001) << "a loop has whole bars";
    }
}

TEST(ScoreTest, WordsBecomeNotes) {
    const Score score = Read(R"(
group music -20
instrument bell
  sine decay 1
music song music tempo 60 beats 2 swing 0.75   # a beat is a second; its second half comes late
section a
chords          | Am7   | C/G
  bell from e2  | 17! - | . 1?
section b
  bell          | c5+eb . . d
play a b
)");
    // The first piece is the song. Its sections are played in the order of the last line.
    const Notation notation = NotesOf(score.pieces.at(0), 1);
    std::vector<std::vector<double>> notes;
    for (const Part& part : notation.parts) {
        // Notes become rows of numbers, so that one comparison covers their times, pitches,
        // loudness, number and order.
        for (const Note& note : part.notes) notes.push_back({note.start, note.length, note.pitch, note.loud});
    }
    // Over Am7, "17" asks for the root and the seventh: from e2 upwards these are a (45) and g
    // (43). The "-" holds them for a second beat, and "!" makes them 1.4 loud. In C/G the "1" is
    // the bass g, and "?" makes it 0.6 loud. Section b begins at 4 with half beats. Swing moves
    // the second half of a beat to 0.75, so the d starts at 5.75 and lasts 0.25.
    EXPECT_EQ(notes, (std::vector<std::vector<double>>{{0, 2, 43, 1.4},
                                                       {0, 2, 45, 1.4},
                                                       {3, 1, 43, 0.6},
                                                       {4, 0.75, 72, 1},
                                                       {4, 0.75, 75, 1},
                                                       {5.75, 0.25, 74, 1}}));
    // Section a has two bars and section b has one, each of two beats of a second.
    EXPECT_EQ(notation.seconds, 6);
}

TEST(ScoreTest, MistakesNameFileAndLine) {
    const std::string instrument = "group course -20\ninstrument bell\n  sine decay 1\n";
    // The line is the one where the mistake shows. An unknown section is reported at the piece
    // that plays it and an unknown chord at the notes that need it, while a wrong note in a
    // continued row is reported in its own line. Empty lines count as well.
    const struct {
        std::string text;
        std::string message;
    } cases[] = {
        {"  sine decay fast\n", "score.txt:4: \"fast\" is no value for \"decay\""},
        {"  sine decay 1>\n", "score.txt:4: \"1>\" is no value for \"decay\""},
        {"  sine decay\n", "score.txt:4: \"decay\" has no value"},
        {"  sine colour 3\n", "score.txt:4: there is no \"colour\" here"},
        {"  violin decay 1\n", "score.txt:4: nothing is known here that begins with \"violin\""},
        {"clip a\n", "score.txt:4: something is missing at the end of the line"},
        {"\nclip a cuorse\n", "score.txt:5: there is no group cuorse"},
        {"clip a course\nclip a course\n", "score.txt:5: there is another a"},
        {"clip a course\nplay verse\n", "score.txt:4: there is no section verse"},
        {"clip a course\n  horn | c\n", "score.txt:5: there is no instrument horn"},
        {"clip a course\n  bell | c | d\n", "score.txt:5: the bars do not fit the 1 of the section"},
        {"clip a course\nchords | C | C\n  bell | c\n  | c h\n", "score.txt:7: \"h\" is no note"},
        {"clip a course\nchords | Cdim\n  bell | 135\n", "score.txt:6: \"cdim\" is no chord"},
        {"clip a course\n  bell | | c\n", "score.txt:5: this bar is empty"},
        {"clip a course variants 1e9\n", "score.txt:4: there are 1 to 99 variants"},
        {"clip a course tempo 0\n  bell | c\n", "score.txt:4: this has no length"},
        {"voice pip\n  mouth\ncall hello course\n  says | c:gr\n", "score.txt:7: nobody can say \"gr\""},
    };
    for (const auto& [text, message] : cases) {
        try {
            Read(instrument + text);
            // Reached only if reading succeeds, which is a failure here.
            ADD_FAILURE() << "no mistake was found in\n" << text;
        } catch (const Varnis::FormatException& error) {
            EXPECT_EQ(error.what(), message);
        }
    }
    // A file that is not there is reported in the same way as a wrong one.
    EXPECT_THROW(ReadScore(std::vector<Path>{"missing.txt"}), Varnis::FormatException);
}

TEST(ScoreTest, WhatCannotBePlayedNamesFileAndLine) {
    for (const std::string layer : {"sine decay 1e9", "sine at -5", "sine level 0"}) {
        // Reading must succeed, as it stands outside the try block. These values have the right
        // form, and only recording finds out that they give no usable sound.
        const Score score = Read("group course -20\nclip a course\n  " + layer + "\n");
        try {
            Record(score, TakesOf(score));
            ADD_FAILURE() << layer;
        } catch (const Varnis::FormatException& error) {
            // Only the start is compared: the mistake must still be traced to its file after the
            // text has been read.
            EXPECT_TRUE(std::string(error.what()).starts_with("score.txt:")) << error.what();
        }
    }
}

}  // namespace
}  // namespace Art
