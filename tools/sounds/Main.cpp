#include <algorithm>
#include <cmath>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "framework/core/util/Help.h"
#include "platform/sound/WavFile.h"
#include "tools/art/SourceFile.h"
#include "tools/art/sound/Notes.h"
#include "tools/art/sound/Studio.h"

namespace {

using Path = std::filesystem::path;

// The time until a sound is nearly as loud as it gets. Sounds that answer to the player may take 20 ms.
double MillisecondsToPeak(const Sound::Clip& clip) {
    constexpr double nearly = 0.7;
    const auto width = static_cast<std::size_t>(clip.Rate() * clip.Channels() / 200);
    std::vector<double> loudness;
    for (std::size_t i = 0; i < clip.Samples().size(); ++i) {
        if (i % width == 0) loudness.push_back(0);
        loudness.back() = std::max(loudness.back(), std::abs(static_cast<double>(clip.Samples()[i])));
    }
    const double peak = nearly * *std::ranges::max_element(loudness);
    const auto found = std::ranges::find_if(loudness, [&](double one) { return one >= peak; });
    return 5.0 * static_cast<double>(found - loudness.begin());
}

// Writes all sounds or, if there are `names`, only those.
void WriteSounds(const Art::Score& score, const Path& folder, const std::vector<std::string>& names) {
    std::vector<Art::Take> takes = Art::TakesOf(score);
    std::erase_if(takes, [&](const Art::Take& take) {
        return !names.empty() && std::ranges::find(names, take.name) == names.end() &&
               std::ranges::find(names, take.piece->name) == names.end();
    });
    const std::vector<Art::Recording> recordings = Art::Record(score, takes);
    std::ofstream levels(folder / "levels.txt");
    for (std::size_t i = 0; i < takes.size(); ++i) {
        const Sound::Clip& clip = *recordings[i].clip;
        Sound::WavFile(folder / (takes[i].name + ".wav"), clip.Channels(), clip.Rate()).Write(clip.Samples());
        levels << takes[i].name << '\t' << takes[i].piece->group << '\t' << clip.Seconds() << " s\t"
               << recordings[i].loudness << " dB\tpeak " << recordings[i].peak << " dB after "
               << MillisecondsToPeak(clip) << " ms\n";
    }
    std::cout << takes.size() << " sounds are in " << folder.string() << '\n';
}

// Writes each note with the others that sound at the same time.
void WriteNotes(const Art::Score& score, const Path& file) {
    std::ofstream notes(file);
    for (const Art::Piece& piece : score.pieces) {
        for (const Art::Part& part : Art::NotesOf(piece, 1).parts) {
            for (const Art::Note& note : part.notes) {
                if (note.chord.empty()) continue;
                notes << piece.name << ' ' << part.track->instrument << " at " << note.start << " s, bar "
                      << note.bar << ", beat " << note.beat << ": " << note.pitch << " over " << note.chord
                      << '\n';
            }
        }
    }
}

}  // namespace

constexpr std::string_view Usage =
    R"(sounds SOURCES FOLDER [NAME...]    makes WAV files that one can listen to, all or some of them:
                                   sounds art/sound build/sounds jump
)";

int main(int count, char** arguments) try {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    if (count < 3) {
        std::cerr << Usage;
        return 2;
    }
    const Art::Score score = Art::ReadScore(Art::SourcesIn(arguments[1]));
    const Path folder = arguments[2];
    std::filesystem::create_directories(folder);
    WriteSounds(score, folder, {arguments + 3, arguments + count});
    WriteNotes(score, folder / "notes.txt");
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
