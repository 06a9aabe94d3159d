#include <algorithm>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "platform/sound/WavFile.h"
#include "tools/art/sound/Notes.h"
#include "tools/art/sound/Studio.h"

namespace {

using Path = std::filesystem::path;

std::vector<Path> SourcesIn(const Path& folder) {
    std::vector<Path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    return files;
}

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

int main(int count, char** arguments) try {
    if (count != 3) {
        std::cerr << "sounds SOURCES FOLDER, such as: tools/run sounds art/sound build/sounds\n";
        return 2;
    }
    const Art::Score score = Art::ReadScore(SourcesIn(arguments[1]));
    const Path folder = arguments[2];
    std::filesystem::create_directories(folder);
    WriteSounds(score, folder);
    WriteNotes(score, folder / "notes.txt");
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
