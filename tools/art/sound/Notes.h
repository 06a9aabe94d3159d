#pragma once

#include <string>
#include <vector>

#include "tools/art/sound/Score.h"

namespace Art {

struct Note {
    double start = 0;  // seconds
    double length = 0;
    double pitch = 72;  // in semitones; 60 is the middle c
    double loud = 1;
    std::string syllable = "a";  // for voices

    // For tools that print the notes.
    int bar = 1;
    double beat = 1;
    std::string chord;  // empty when the note has no pitch of its own
};

struct Part {
    const Track* track;
    std::vector<Note> notes;
};

struct Notation {
    std::vector<Part> parts;
    double seconds;  // the length of all bars
};

// Turns the words of a piece into notes, `pace` times as fast as it is written. Refuses words that are no
// music.
Notation NotesOf(const Piece& piece, double pace);

}  // namespace Art
