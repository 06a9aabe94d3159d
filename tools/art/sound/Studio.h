#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/engine/assets/AudioClip.h"
#include "tools/art/sound/Score.h"

namespace Art {

// One sound that the score asks for: a piece, one of its variants, or a call in one of the voices. It refers
// to the score, which has to outlive it.
struct Take {
    std::string name;
    const Piece* piece;
    const Instrument* voice;  // null when nobody speaks
    int variant;              // from 1; 0 for calls
};

std::vector<Take> TakesOf(const Score& score);

struct Recording {
    std::shared_ptr<Engine::AudioClip> clip;  // with the name of the take
    double loudness;                          // dB, after all that was done to it
    double peak;                              // dB
};

// Plays the takes, on all cores. Each gets the loudness of its group. Raises FormatException with file and
// line when a take cannot be played or made that loud.
std::vector<Recording> Record(const Score& score, const std::vector<Take>& takes);

}  // namespace Art
