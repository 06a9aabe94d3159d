#pragma once

#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "tools/art/Place.h"
#include "tools/art/sound/Options.h"

namespace Art {

// All that the sources of sounds say. art/sound/README.md tells how they are written.

enum class Wave { Sine, Triangle, Saw, Pulse, Noise, Pluck, Mouth };

struct Layer {
    Wave wave;
    Options options;
    Place place;
};

struct Instrument {
    Options options;
    std::vector<Layer> layers;
};

// The words between two "|".
struct Bar {
    std::vector<std::string> words;  // at least one
    Place place;
};

struct Track {
    std::string instrument;  // empty for the layers that stand in the piece itself
    Options options;
    std::vector<Bar> bars;
    Place place;
};

struct Section {
    std::vector<Bar> chords;  // none is one bar in C
    std::vector<Track> tracks;

    std::size_t BarCount() const noexcept { return chords.empty() ? 1 : chords.size(); }
};

// A clip, a loop, a piece of music or what voices say.
struct Piece {
    std::string name;
    std::string group;
    bool isLoop = false;
    bool isStereo = false;
    Options options;
    Instrument own;
    std::map<std::string, Section> sections;
    std::vector<std::string> order;  // of the sections
    Place place;
};

struct Score {
    std::map<std::string, double> groups;  // loudness in dB
    std::map<std::string, Instrument> instruments;
    std::map<std::string, Instrument> voices;
    std::vector<Piece> pieces;
    std::vector<Piece> calls;  // each voice says them all
};

// Reads the files together; one may use what another one has. Raises FormatException with file and line for a
// mistake in them.
Score ReadScore(std::span<const std::filesystem::path> files);

// The instrument of a track: one of the score's, the piece's own, or `voice` where the track "says"
// something. Null when there is no such instrument.
const Instrument* InstrumentOf(const Score& score, const Piece& piece, const Track& track,
                               const Instrument* voice);

}  // namespace Art
