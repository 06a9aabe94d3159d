/*
 * Plays the score and turns it into finished audio clips. TakesOf lists what is to be played, and
 * Record shares the takes out among threads. Each take passes through Mix, which plays its parts
 * into one or two sides and adds the room, then Master, which sets the loudness, and Finish, which
 * cuts the end and builds the clip. The order matters: the echo adds to the loudness, so it has to
 * be there before Master measures.
 */
#include "tools/art/sound/Studio.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <exception>
#include <numeric>
#include <thread>

#include "tools/art/sound/Loudness.h"
#include "tools/art/sound/Notes.h"
#include "tools/art/sound/Player.h"
#include "tools/art/sound/Room.h"

namespace Art {

namespace {

// 0 dB gives 1, 20 dB gives 10, and -6 dB gives about 0.5.
double GainOf(double decibels) {
    return std::pow(10, decibels / 20);
}

double PaceOf(const Take& take) {
    return take.voice != nullptr ? take.voice->options.Number("pace", 1) : 1;
}

// With "pmtn" in `swap`, a voice says m for p and n for t.
std::string Swapped(std::string syllable, const std::string& swap) {
    for (char& letter : syllable) {
        // The first pair that fits wins, and the break keeps the new letter from being swapped
        // again: with "pmmp", p becomes m and stays m.
        for (std::size_t i = 0; i + 1 < swap.size(); i += 2) {
            if (letter == swap[i]) {
                letter = swap[i + 1];
                break;
            }
        }
    }
    return syllable;
}

// Adds to what is already there, so notes may overlap, and lengthens the side when the sound
// reaches beyond its end.
void AddTo(Samples& side, const Samples& sound, std::size_t begin, double gain) {
    side.resize(std::max(side.size(), begin + sound.size()));
    for (std::size_t i = 0; i < sound.size(); ++i) side[begin + i] += static_cast<float>(sound[i] * gain);
}

// Plays a track into the sides.
void PlayPart(const Part& part, const Instrument& instrument, const Take& take, std::vector<Samples>& sides) {
    const Options& options = part.track->options;
    const double level = GainOf(options.Number("level", 0));
    // Pan goes from -1 to 1 and the angle from 0 to a quarter turn. In the middle both sides get
    // about 0.71, and the squares of the two gains add up to the same sum at every angle, so a
    // track does not get louder as it moves.
    const double angle = (options.Number("pan", 0) + 1) * std::numbers::pi / 4;
    const double gains[] = {take.piece->isStereo ? level * Varnis::Trigonometry::Cos(angle) : level,
                            level * Varnis::Trigonometry::Sin(angle)};
    // Variants differ a little in pitch.
    const double shift = std::exp2(std::vector{0.0, 0.9, -0.8, 0.4}[take.variant % 4] / 12);
    const std::string swap = instrument.options.Text("swap", "");
    // Each note is a copy, so key, shortening and swapped letters do not change the notation.
    for (Note note : part.notes) {
        note.pitch += instrument.options.Number("key", 0);
        note.length *= options.Number("short", 1);
        note.syllable = Swapped(note.syllable, swap);
        // Made from the note and the variant alone, so the same take gets the same seed in every
        // run.
        const auto seed = static_cast<std::uint32_t>(note.start * 1000 + note.pitch + take.variant);
        for (const Layer& layer : instrument.layers) {
            const Samples sound = Play(layer, note, shift, seed);
            for (std::size_t i = 0; i < sides.size(); ++i) {
                AddTo(sides[i], sound, static_cast<std::size_t>(note.start * kRate), gains[i]);
            }
        }
    }
}

// Adds the echo. What rings beyond the end of a loop goes on at its start.
Samples InRoom(const Samples& dry, const Piece& piece, double seconds, bool isFirst) {
    const double echo = piece.options.Number("room", 0);
    // A loop has to keep its exact length to fit its own start. Other pieces get one more second
    // for the echo to fade, if they have one.
    const std::size_t count = piece.isLoop ? static_cast<std::size_t>(seconds * kRate)
                                           : dry.size() + static_cast<std::size_t>(echo > 0 ? kRate : 0);
    Samples folded(count);
    // With a count of 1000, sample 1200 is added to sample 200. Pieces that do not loop are never
    // longer than count, so nothing folds.
    for (std::size_t i = 0; i < dry.size(); ++i) folded[i % count] += dry[i];

    // The second side gets a slightly larger room, so that the two echoes differ.
    Room room(piece.options.Number("size", 0.6), isFirst ? 1 : 1.07);
    Filter steady, thin;
    steady.Tune(22, 0.7);  // takes any constant offset away
    thin.Tune(300, 0.7);   // the echo has no bass
    Samples wet(count);
    // The second round of a loop starts as the first one ended.
    for (std::size_t round = 0; round < (piece.isLoop ? 2 : 1); ++round) {
        // Room and filters are not reset between the rounds, and the second round writes over all
        // samples of the first, so only sound that already holds the echo of the end remains.
        for (std::size_t i = 0; i < count; ++i) {
            thin.Feed(folded[i]);
            steady.Feed(folded[i] + (echo > 0 ? room.Next(thin.high) * echo : 0));
            wet[i] = static_cast<float>(steady.high);
        }
    }
    return wet;
}

std::vector<Samples> Mix(const Score& score, const Take& take) {
    const Notation notation = NotesOf(*take.piece, PaceOf(take));
    std::vector<Samples> sides(take.piece->isStereo ? 2 : 1);
    for (const Part& part : notation.parts) {
        // Check has refused tracks without an instrument, so there is one to refer to here.
        PlayPart(part, *InstrumentOf(score, *take.piece, *part.track, take.voice), take, sides);
    }
    for (Samples& side : sides) side = InRoom(side, *take.piece, notation.seconds, &side == &sides[0]);
    return sides;
}

// Gives the sound the loudness of its group. Peaks that would be too loud are bent, and stay below -1 dB.
void Master(const Score& score, const Piece& piece, std::vector<Samples>& sides) {
    constexpr double kCeiling = 0.88;
    const double wanted = score.groups.at(piece.group) + piece.options.Number("gain", 0);
    const double factor = GainOf(wanted - LoudnessOf(sides, piece.isLoop));
    for (Samples& side : sides) {
        for (float& sample : side) {
            // Quiet samples pass almost unchanged, 0.88 becomes about 0.81, and 2 comes out just
            // below 0.88. The eighth power is positive for negative samples, too. Bending takes
            // loudness away, which is why it is measured again below.
            const double bend = std::pow(1 + std::pow(sample * factor / kCeiling, 8), 0.125);
            sample = static_cast<float>(sample * factor / bend);
        }
    }
    // This is also true when the loudness is not a number.
    if (!(std::abs(LoudnessOf(sides, piece.isLoop) - wanted) < 0.5)) {
        Refuse(piece.place,
               piece.name + " is silent, or cannot be as loud as " + std::to_string(wanted) + " dB");
    }
}

Recording Finish(const Take& take, const std::vector<Samples>& sides) {
    const bool isLoop = take.piece->isLoop;
    // Only music has two sides, and music loops, so the first side is enough to find the end of a
    // clip. At least one sample is kept. A loop is not cut, as that would shift its seam.
    std::size_t count = sides[0].size();
    // A clip ends where it can no longer be heard.
    while (!isLoop && count > 1 && std::abs(sides[0][count - 1]) < 0.0002f) --count;
    Samples all;
    all.reserve(count * sides.size());
    float peak = 0;
    for (std::size_t i = 0; i < count; ++i) {
        for (const Samples& side : sides) {
            // The samples of the sides alternate: first left, first right, second left, and so on.
            all.push_back(side[i]);
            peak = std::max(peak, std::abs(side[i]));
        }
    }
    auto clip = std::make_shared<Engine::AudioClip>(all, static_cast<int>(sides.size()), kRate);
    clip->SetName(take.name);
    return {std::move(clip), LoudnessOf(sides, isLoop), 20 * std::log10(peak)};
}

}  // namespace

std::vector<Take> TakesOf(const Score& score) {
    std::vector<Take> takes;
    for (const Piece& piece : score.pieces) {
        const int count = static_cast<int>(piece.options.Number("variants", 1));
        for (int i = 1; i <= count; ++i) {
            // The number is added only when there are several: "eat" with 2 variants gives eat_1
            // and eat_2, with 1 it gives eat.
            takes.push_back({piece.name + (count > 1 ? "_" + std::to_string(i) : ""), &piece, nullptr, i});
        }
    }
    for (const auto& [name, voice] : score.voices) {
        // Every voice says every call, so 2 voices and 3 calls give 6 takes.
        for (const Piece& call : score.calls) takes.push_back({name + "_" + call.name, &call, &voice, 0});
    }
    return takes;
}

std::vector<Recording> Record(const Score& score, const std::vector<Take>& takes) {
    std::vector<Recording> recordings(takes.size());
    std::vector<std::exception_ptr> errors(takes.size());
    // Begins with the longest, so that no core works alone at the end.
    std::vector<std::size_t> order(takes.size());
    std::iota(order.begin(), order.end(), 0);
    // The length at pace 1 is close enough, as it decides only who goes first, not where a
    // recording is stored.
    std::stable_sort(order.begin(), order.end(), [&](std::size_t a, std::size_t b) {
        return NotesOf(*takes[a].piece, 1).seconds > NotesOf(*takes[b].piece, 1).seconds;
    });
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        // Each next++ hands out an index once, so no two threads play the same take, and each
        // writes only to the slots of its own take.
        for (std::size_t i = next++; i < order.size(); i = next++) {
            const Take& take = takes[order[i]];
            try {
                std::vector<Samples> sides = Mix(score, take);
                Master(score, *take.piece, sides);
                recordings[order[i]] = Finish(take, sides);
            } catch (...) {
                // An exception that left a thread would end the program, so it is kept until all
                // have finished.
                errors[order[i]] = std::current_exception();
            }
        }
    };
    {
        // This thread works as well, so one fewer is started. The count of cores may be reported
        // as 0, which is taken as 1. The jthreads are joined at the end of this block, before
        // errors and recordings are read.
        std::vector<std::jthread> others(std::max(std::thread::hardware_concurrency(), 1u) - 1);
        for (std::jthread& thread : others) thread = std::jthread(work);
        work();
    }
    // Goes in the order of the takes, so with several failures the same one is reported, whichever
    // thread met its own first.
    for (const std::exception_ptr& error : errors) {
        if (error != nullptr) std::rethrow_exception(error);
    }
    return recordings;
}

}  // namespace Art
