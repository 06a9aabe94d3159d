/*
 * Turns the words of a piece into timed notes. NotesOf walks the sections in order and gives each
 * track a TrackReader that starts at the seconds summed so far, so the tracks of a section begin
 * together. The reader takes times from Meter and pitches from PitchesOf, which asks Chord about
 * degrees. From word to word it carries the octave last written and the number of notes that a "-"
 * lengthens. The parts point to tracks of the piece, which must outlive the notation.
 */
#include "tools/art/sound/Notes.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "tools/art/sound/Mouth.h"

namespace Art {

namespace {

constexpr double kLongest = 600;

bool IsDigit(char sign) {
    return std::isdigit(static_cast<unsigned char>(sign)) != 0;
}

// Reads "c", "f#" or "bb" as semitones above c.
int TakeLetter(const std::string& text, std::size_t& at, const Place& place) {
    // The index is the semitone: c 0, d 2, e 4, f 5, g 7, a 9, b 11. The spaces fill the steps
    // between, so a space in the text is found too and has to be refused below.
    const std::size_t step =
        at < text.size() ? std::string("c d ef g a b").find(text[at]) : std::string::npos;
    if (step == std::string::npos || text[at] == ' ') Refuse(place, "\"" + text + "\" is no note");
    const char sign = ++at < text.size() ? text[at] : ' ';
    if (sign == '#' || sign == 'b') ++at;
    // "bb" gives 11 - 1 = 10. The result can leave the octave: "cb" is -1 and "b#" is 12.
    return static_cast<int>(step) + (sign == '#') - (sign == 'b');
}

// A chord: "C", "F#m7", "Bbmaj7", "C/G".
class Chord {
public:
    Chord(std::string text, const Place& place) {
        std::transform(text.begin(), text.end(), text.begin(), [](char sign) {
            return static_cast<char>(std::tolower(static_cast<unsigned char>(sign)));
        });
        std::size_t at = 0;
        root_ = bass_ = TakeLetter(text, at, place);
        std::string kind = text.substr(at);
        if (const std::size_t slash = kind.find('/'); slash != std::string::npos) {
            std::size_t bassAt = 0;
            bass_ = TakeLetter(kind.substr(slash + 1), bassAt, place);
            kind.resize(slash);
        }
        if (kind != "" && kind != "m" && kind != "7" && kind != "m7" && kind != "maj7") {
            Refuse(place, "\"" + text + "\" is no chord");
        }
        if (kind == "m" || kind == "m7") steps_[2] = 3;
        // In a chord without a seventh, degree 7 is the root once more.
        if (kind == "7" || kind == "m7") steps_[6] = 10;
        if (kind == "maj7") steps_[6] = 11;
    }

    // The pitch of a degree from 1 to 9, folded into the octave above `from`. Only low notes take the bass
    // behind the slash.
    int Pitch(int degree, int from) const {
        const int pitch = degree == 1 && from < 48 ? bass_ : root_ + steps_[(degree - 1) % 7];
        // The 120 is ten octaves: it makes up for a `from` above the pitch, since % keeps a minus
        // sign, and does not change the remainder. The fifth of C from 60 up is 60 + (7 - 60 +
        // 120) % 12 = 67.
        return from + (pitch - from + 120) % 12 + (degree > 7 ? 12 : 0);
    }

private:
    int root_;
    int bass_;
    int steps_[7] = {0, 2, 4, 5, 7, 9, 12};
};

// The pitches of one word: "c5+e5", or degrees of the chord ("135"). The octave stays for the words that
// follow.
std::vector<int> PitchesOf(const std::string& word, const Chord& chord, int from, int& octave,
                           const Place& place) {
    std::vector<int> found;
    for (std::size_t at = 0; at < word.size();) {
        if (word[at] == '+' && at > 0) {
            ++at;
        } else if (word[at] >= '1' && word[at] <= '9') {
            found.push_back(chord.Pitch(word[at++] - '0', from));
        } else {
            const int step = TakeLetter(word, at, place);
            // A digit right after a letter is its octave; elsewhere it is a degree. "c4" gives 12
            // * 5 + 0 = 60.
            if (at < word.size() && IsDigit(word[at])) octave = word[at++] - '0';
            found.push_back(12 * (octave + 1) + step);
        }
    }
    if (found.empty()) Refuse(place, "a note is missing");
    // The constructor of TrackReader takes the first pitch as the lowest, and a strum goes through
    // them upwards.
    std::sort(found.begin(), found.end());
    return found;
}

// Turns places in bars into seconds. Swing moves the second half of each beat.
class Meter {
public:
    // Four beats at tempo 120 last 4 * 60 / 120 = 2 seconds, or 1 at pace 2. A "bar" option takes
    // the place of the tempo, but the pace still divides it.
    Meter(const Piece& piece, double pace)
        : beats(piece.options.Number("beats", 4)),
          bar(piece.options.Number("bar", beats * 60 / piece.options.Number("tempo", 120)) / pace),
          swing_(piece.options.Number("swing", 0.5)) {
        // Put as a negation so that NaN is refused too.
        if (!(beats >= 1 && bar > 0 && bar <= kLongest)) Refuse(piece.place, "this has no length");
    }

    double Seconds(double place) const {
        const double beat = place * beats;
        // Without the 1e-9, a beat that rounding leaves just below a whole number would count as
        // the end of the beat before, and swing would treat it so.
        const double whole = std::floor(beat + 1e-9);
        const double part = beat - whole;
        // With swing 2/3, half a beat lands at 0.5 * 2 * 2/3 = 0.667; the last term shortens what
        // follows, so that a whole beat still ends at 1. With 0.5 nothing moves.
        return bar / beats * (whole + part * 2 * swing_ + std::max(0.0, part - 0.5) * (2 - 4 * swing_));
    }

    // Has to be declared before `bar`, whose initializer reads it.
    const double beats;
    const double bar;  // seconds

private:
    const double swing_;
};

// Goes through the words of a track.
class TrackReader {
public:
    TrackReader(const Section& section, const Track& track, const Meter& meter, double start)
        : section_(section), track_(track), meter_(meter), start_(start) {
        // PitchesOf also sets octave_, so an octave in "from" holds for the first words of the
        // track as well.
        from_ =
            PitchesOf(track.options.Text("from", "c4"), Chord("C", track.place), 0, octave_, track.place)[0];
    }

    std::vector<Note> Read() {
        for (std::size_t bar = 0; bar < section_.BarCount(); ++bar) {
            // A track with fewer bars than its section starts over; it needs at least one.
            const Bar& words = track_.bars[bar % track_.bars.size()];
            for (std::size_t i = 0; i < words.words.size(); ++i) ReadWord(bar, words, i);
        }
        return std::move(notes_);
    }

private:
    void ReadWord(std::size_t bar, const Bar& words, std::size_t index) {
        const double count = static_cast<double>(words.words.size());
        const double place = static_cast<double>(bar) + static_cast<double>(index) / count;
        const double begin = start_ + meter_.Seconds(place);
        const double end =
            start_ + meter_.Seconds(static_cast<double>(bar) + static_cast<double>(index + 1) / count);
        std::string word = words.words[index];
        if (word == "-") {
            // The held notes now end together with this word, even if a strum started them apart.
            // held_ stays as it is, so more "-" go on lengthening them, also across bars.
            for (std::size_t i = notes_.size() - held_; i < notes_.size(); ++i)
                notes_[i].length = end - notes_[i].start;
            return;
        }
        held_ = 0;
        if (word == ".") return;

        Note note{.start = begin, .length = end - begin};
        note.bar = static_cast<int>(bar) + 1;
        note.beat = 1 + meter_.beats * static_cast<double>(index) / count;
        // The syllable is cut off first, so marks for loudness stand before the colon, as in
        // "c5!:la".
        if (const std::size_t colon = word.find(':'); colon != std::string::npos) {
            note.syllable = word.substr(colon + 1);
            word.resize(colon);
            if (!Mouth::CanSay(note.syllable))
                Refuse(words.place, "nobody can say \"" + note.syllable + "\"");
        }
        // Marks multiply: "!!" gives 1.4 * 1.4 = 1.96.
        for (; word.ends_with('!') || word.ends_with('?'); word.pop_back())
            note.loud *= word.back() == '!' ? 1.4 : 0.6;
        if (word == "x") {
            notes_.push_back(note);
            held_ = 1;
            return;
        }
        note.chord = ChordAt(bar, index, words.words.size());
        const double strum = track_.options.Number("strum", 0);
        for (const int pitch : PitchesOf(word, Chord(note.chord, words.place), from_, octave_, words.place)) {
            note.pitch = pitch;
            // held_ starts at 0 here and ends as the number of notes. With a strum of 0.02 the
            // third note comes 0.04 s after the first.
            note.start = begin + strum * static_cast<double>(held_++);
            notes_.push_back(note);
        }
    }

    std::string ChordAt(std::size_t bar, std::size_t index, std::size_t count) const {
        if (section_.chords.empty()) return "C";
        const std::vector<std::string>& chords = section_.chords[bar].words;
        // Spreads the chords over the words of the track: with 8 words and 2 chords, word 3 takes
        // chord 3 * 2 / 8 = 0 and word 4 takes chord 1.
        return chords[index * chords.size() / count];
    }

    const Section& section_;
    const Track& track_;
    const Meter& meter_;
    const double start_;
    int from_;
    int octave_ = 4;
    std::size_t held_ = 0;  // how many notes a "-" makes longer
    std::vector<Note> notes_;
};

}  // namespace

Notation NotesOf(const Piece& piece, double pace) {
    const Meter meter(piece, pace);
    Notation notation{{}, 0};
    for (const std::string& name : piece.order) {
        const Section& section = piece.sections.at(name);
        for (const Track& track : section.tracks) {
            notation.parts.push_back({&track, TrackReader(section, track, meter, notation.seconds).Read()});
        }
        notation.seconds += meter.bar * static_cast<double>(section.BarCount());
        if (notation.seconds > kLongest) Refuse(piece.place, "this is too long");
    }
    return notation;
}

}  // namespace Art
