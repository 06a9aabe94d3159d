/*
 * Shapes a sound into a syllable with three moving resonances. The constructor lays the five table
 * values of each letter out in time as curves. Move reads the curves at one moment, tunes the
 * filters and stores voice and breath; Next then runs a sample through the filters. Until the
 * first Move the filters let nothing through, so Next gives 0.
 */
#include "tools/art/sound/Mouth.h"

#include <algorithm>

namespace Art {

namespace {

struct Letter {
    char name;
    std::array<double, 5> values;  // three resonances in Hz, voice, breath
};

constexpr Letter kLetters[] = {
    {'a', {820, 1250, 2700, 1, 0}},    {'e', {500, 1900, 2600, 1, 0}},    {'i', {310, 2350, 3100, 1, 0}},
    {'o', {500, 880, 2500, 1, 0}},     {'u', {340, 760, 2300, 1, 0}},     {'m', {260, 1000, 2200, 0.4, 0}},
    {'n', {270, 1500, 2500, 0.4, 0}},  {'w', {300, 640, 2200, 0.6, 0}},   {'y', {270, 2300, 3100, 0.6, 0}},
    {'l', {360, 1300, 2800, 0.6, 0}},  {'b', {250, 800, 2200, 0.1, 0}},   {'p', {400, 900, 2300, 0, 0.3}},
    {'t', {2800, 4200, 5600, 0, 0.8}}, {'k', {1100, 1900, 2700, 0, 0.7}}, {'h', {700, 1500, 2600, 0, 0.5}}};

const Letter* Find(char name) {
    const auto found = std::find_if(std::begin(kLetters), std::end(kLetters),
                                    [&](const Letter& letter) { return letter.name == name; });
    return found != std::end(kLetters) ? found : nullptr;
}

bool IsVowel(char letter) {
    return std::string_view("aeiou").find(letter) != std::string_view::npos;
}

}  // namespace

bool Mouth::CanSay(std::string_view syllable) {
    return !syllable.empty() &&
           std::all_of(syllable.begin(), syllable.end(), [](char letter) { return Find(letter) != nullptr; });
}

Mouth::Mouth(std::string_view syllable, double length, double size) {
    const double vowels = static_cast<double>(std::count_if(syllable.begin(), syllable.end(), IsVowel));
    // A consonant is brief; vowels share the rest.
    const double brief = std::min(0.05, length / 4);
    // "ma" in 0.3 s: the m takes 0.05 and the a the other 0.25. Without vowels nothing is divided
    // by their count, as consonants take `brief`.
    const double rest = length - brief * (static_cast<double>(syllable.size()) - vowels);
    std::array<std::vector<Curve::Point>, 5> points;
    double time = 0;
    for (const char letter : syllable) {
        const double wide = IsVowel(letter) ? rest / vowels : brief;
        for (std::size_t i = 0; i < points.size(); ++i) {
            // Only the resonances depend on the size: at 1.25 the 820 Hz of an "a" become 656.
            // Find gives null for an unknown letter, which is why CanSay has to hold.
            const double value = Find(letter)->values[i] / (i < throats_.size() ? size : 1);
            for (const double place : {0.25, 0.75}) points[i].push_back({value, time + wide * place});
        }
        time += wide;
    }
    for (auto& curve : points) curves_.emplace_back(std::move(curve));
}

void Mouth::Move(double time) {
    for (std::size_t i = 0; i < throats_.size(); ++i) {
        // Higher resonances are narrower: q is 5, 7.5 and 10.
        throats_[i].Tune(curves_[i].At(time, 1), 5 + 2.5 * static_cast<double>(i));
    }
    voice_ = curves_[3].At(time, 1);
    breath_ = curves_[4].At(time, 1);
}

double Mouth::Next(double in) {
    double sum = 0;
    double loud = 1;
    // The filters work side by side on the same input, weighted 1, 0.7 and 0.4.
    for (Filter& throat : throats_) {
        throat.Feed(in);
        sum += throat.EvenBand() * loud;
        loud -= 0.3;
    }
    return sum;
}

}  // namespace Art
