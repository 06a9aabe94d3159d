#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "platform/sound/WavFile.h"
#include "tools/Help.h"
#include "tools/art/SourceFile.h"
#include "tools/art/sound/Notes.h"
#include "tools/art/sound/Studio.h"

namespace {

using Path = std::filesystem::path;

void WriteSounds(const Art::Score& score, const Path& folder) {
    const std::vector<Art::Take> takes = Art::TakesOf(score);
    const std::vector<Art::Recording> recordings = Art::Record(score, takes);
    std::ofstream levels(folder / "levels.txt");
    for (std::size_t i = 0; i < takes.size(); ++i) {
        const Sound::Clip& clip = *recordings[i].clip;
        Sound::WavFile(folder / (takes[i].name + ".wav"), clip.Channels(), clip.Rate()).Write(clip.Samples());
        levels << takes[i].name << '\t' << takes[i].piece->group << '\t' << clip.Seconds() << " s\t"
               << recordings[i].loudness << " dB\tpeak " << recordings[i].peak << " dB\n";
    }
    std::cout << takes.size() << " sounds are in " << folder.string() << '\n';
}

// Each note with what it sounds against.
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
    R"(sounds SOURCES FOLDER    makes WAV files that one can listen to: sounds art/sound build/sounds
)";

int main(int count, char** arguments) try {
    if (Tools::ShowsHelp(count, arguments, Usage)) return 0;
    if (count != 3) {
        std::cerr << Usage;
        return 2;
    }
    const Art::Score score = Art::ReadScore(Art::SourcesIn(arguments[1]));
    const Path folder = arguments[2];
    std::filesystem::create_directories(folder);
    WriteSounds(score, folder);
    WriteNotes(score, folder / "notes.txt");
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
