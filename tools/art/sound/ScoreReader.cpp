/*
 * Turns the text files of a score into one Score, and refuses it when something in it does not
 * fit. ReadScore gives all files to one Reader, which goes through them line by line: the first
 * word, or a "|", decides which method takes the line, and pointers to the latest piece, section,
 * instrument and bars say where its content goes. Check looks names up after the last file,
 * because an instrument or a group may stand in a later file than the piece that uses it.
 */
#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>

#include "tools/art/sound/Mouth.h"
#include "tools/art/sound/Notes.h"
#include "tools/art/sound/Score.h"

namespace Art {

namespace {

// ReadLine casts the position in this list to Wave, so the order has to be that of the enum: "saw"
// stands at 2 and becomes Wave 2.
constexpr std::string_view kWaves[] = {"sine", "triangle", "saw", "pulse", "noise", "pluck", "mouth"};

// A word that begins with # ends the line, so "clip a b # loud" gives three words. A # inside a
// word stays part of it.
std::vector<std::string> WordsOf(const std::string& line) {
    std::vector<std::string> words;
    std::istringstream stream(line);
    for (std::string word; stream >> word && word[0] != '#';) words.push_back(word);
    return words;
}

// Reads line by line. Each one belongs to what began above it.
class Reader {
public:
    explicit Reader(Score& score) : score_(score) {}

    void Read(const std::filesystem::path& file) {
        std::ifstream stream(file);
        // Forgets what the file before began, so that the first bars or layers of this one cannot
        // go to a piece or an instrument of another file.
        place_ = {file.string(), 0};
        piece_ = nullptr;
        instrument_ = nullptr;
        section_ = nullptr;
        bars_ = nullptr;
        for (std::string line; std::getline(stream, line);) {
            ++place_.line;
            words_ = WordsOf(line);
            if (!words_.empty()) ReadLine();
        }
        if (!stream.eof()) Refuse(place_, "the file cannot be read");
    }

private:
    void ReadLine() {
        const std::string& first = words_[0];
        const auto wave = std::find(std::begin(kWaves), std::end(kWaves), first);
        // This test comes first, so a track may have any name in front of its bars, even "clip" or
        // "saw".
        if (std::find(words_.begin(), words_.end(), "|") != words_.end()) {
            ReadBars();
        } else if (wave != std::end(kWaves)) {
            ReadLayer(static_cast<Wave>(wave - kWaves));
        } else if (first == "group") {
            ReadGroup();
        } else if (first == "instrument" || first == "voice") {
            auto& home = first == "voice" ? score_.voices : score_.instruments;
            if (!home.try_emplace(Word(1)).second)
                Refuse(place_, "there is another " + first + " " + Word(1));
            instrument_ = &home[Word(1)];
            instrument_->options.Read(WordsFrom(2), place_, {"key", "pace", "$swap"});
            // Swapped in Studio.cpp takes the letters in pairs, so an odd count would leave the
            // last one without a partner. When the option is absent, "aa" is checked, a pair that
            // changes nothing.
            const std::string swap = instrument_->options.Text("swap", "aa");
            if (swap.size() % 2 != 0 || !Mouth::CanSay(swap))
                Refuse(place_, "nobody can say \"" + swap + "\"");
        } else if (first == "clip" || first == "loop" || first == "music" || first == "call") {
            BeginPiece();
        } else if (first == "section" && piece_ != nullptr) {
            // Naming a section again goes on with it, as [] finds the one that is there. Without
            // bars_ = nullptr, a line that begins with "|" would add to a track of the section
            // before.
            section_ = &piece_->sections[Word(1)];
            bars_ = nullptr;
        } else if (first == "play" && piece_ != nullptr) {
            piece_->order.assign(words_.begin() + 1, words_.end());
        } else {
            Refuse(place_, "nothing is known here that begins with \"" + first + "\"");
        }
    }

    const std::string& Word(std::size_t index) const {
        if (index >= words_.size()) Refuse(place_, "something is missing at the end of the line");
        return words_[index];
    }
    std::span<const std::string> WordsFrom(std::size_t index) const {
        return std::span(words_).subspan(std::min(index, words_.size()));
    }

    void ReadGroup() {
        // The level is read as a curve, but a group keeps one number of it: the dB that Master
        // aims at.
        const auto level = Curve::Read(Word(2));
        if (!level) Refuse(place_, "\"" + Word(2) + "\" is no loudness");
        if (!score_.groups.emplace(Word(1), level->At(0, 1)).second)
            Refuse(place_, "there is another " + Word(1));
    }

    void BeginPiece() {
        const std::string& kind = words_[0];
        Piece& piece = (kind == "call" ? score_.calls : score_.pieces).emplace_back();
        piece.name = Word(1);
        piece.group = Word(2);
        // Music has two sides and loops, "loop" has one side and loops, "clip" and "call" have one
        // side and end.
        piece.isStereo = kind == "music";
        piece.isLoop = piece.isStereo || kind == "loop";
        piece.order = {""};
        piece.place = place_;
        piece.options.Read(WordsFrom(3), place_,
                           {"bar", "tempo", "beats", "swing", "room", "size", "gain", "variants"});
        // A piece with nothing but layers still sounds: it plays the unnamed section, whose first
        // track has the single bar "x" and no instrument name, which InstrumentOf takes as the
        // instrument of the piece itself. A "play" line replaces the order and so leaves the
        // unnamed section out.
        piece.sections[""].tracks.push_back({"", {}, {{{"x"}, place_}}, place_});
        piece_ = &piece;
        section_ = &piece.sections[""];
        instrument_ = &piece.own;
        bars_ = nullptr;
    }

    void ReadLayer(Wave wave) {
        if (instrument_ == nullptr) Refuse(place_, "this belongs to no instrument");
        Layer& layer = instrument_->layers.emplace_back(Layer{wave, {}, place_});
        layer.options.Read(
            WordsFrom(1), place_,
            {"hz", "tune", "level", "attack", "decay",   "sustain", "release", "low",    "high", "band",
             "q",  "fm",   "ratio", "width",  "vibrato", "speed",   "size",    "breath", "at",   "for"});
    }

    void ReadBars() {
        if (section_ == nullptr) Refuse(place_, "these bars belong to nothing");
        // "chords | ..." adds to the chords of the section, "bass | ..." begins a track for the
        // instrument bass, with options before the first "|", and a line that begins with "|" goes
        // on with the bars of the last such line.
        const auto begin = std::find(words_.begin(), words_.end(), "|");
        if (words_[0] == "chords") {
            bars_ = &section_->chords;
        } else if (begin != words_.begin()) {
            Track& track = section_->tracks.emplace_back(Track{words_[0], {}, {}, place_});
            track.options.Read(std::span(words_.begin() + 1, begin), place_,
                               {"level", "pan", "$from", "strum", "short"});
            bars_ = &track.bars;
        }
        if (bars_ == nullptr) Refuse(place_, "these bars go on with nothing");
        // From "bass | c e | g |" this takes the bar "c e", then "g", and stops as no word follows
        // the last "|". That one may also be left out, but "| |" is refused.
        for (auto word = begin; word != words_.end();) {
            const auto end = std::find(++word, words_.end(), "|");
            if (word == words_.end()) break;
            if (word == end) Refuse(place_, "this bar is empty");
            bars_->push_back({{word, end}, place_});
            word = end;
        }
    }

    Score& score_;
    Place place_;
    std::vector<std::string> words_;
    // What the next line belongs to.
    Piece* piece_ = nullptr;
    Instrument* instrument_ = nullptr;
    Section* section_ = nullptr;
    std::vector<Bar>* bars_ = nullptr;
};

// Finds the mistakes that show only when all has been read.
void Check(const Score& score, const Piece& piece, const Instrument* voice) {
    if (!score.groups.contains(piece.group)) Refuse(piece.place, "there is no group " + piece.group);
    const double variants = piece.options.Number("variants", 1);
    // Turned around with "!" so that a value that is not a number is refused, too.
    if (!(variants >= 1 && variants <= 99)) Refuse(piece.place, "there are 1 to 99 variants");
    for (const std::string& part : piece.order) {
        const auto section = piece.sections.find(part);
        if (section == piece.sections.end()) Refuse(piece.place, "there is no section " + part);
        for (const Track& track : section->second.tracks) {
            if (InstrumentOf(score, piece, track, voice) == nullptr) {
                Refuse(track.place, "there is no instrument " + track.instrument);
            }
            // A track without bars has to be caught first, as it would divide by zero. In a
            // section of 8 bars a track may have 2 or 4, but not 3.
            if (track.bars.empty() || section->second.BarCount() % track.bars.size() != 0) {
                Refuse(track.place, "the bars do not fit the " + std::to_string(section->second.BarCount()) +
                                        " of the section");
            }
        }
    }
    // The notes are dropped here. What counts is that NotesOf gets through the piece without
    // refusing it.
    NotesOf(piece, 1);
}

}  // namespace

const Instrument* InstrumentOf(const Score& score, const Piece& piece, const Track& track,
                               const Instrument* voice) {
    if (track.instrument.empty()) return &piece.own;
    // Only calls are given a voice. In other pieces this is null, and Check refuses the track.
    if (track.instrument == "says") return voice;
    const auto found = score.instruments.find(track.instrument);
    return found != score.instruments.end() ? &found->second : nullptr;
}

Score ReadScore(std::span<const std::filesystem::path> files) {
    Score score;
    Reader reader(score);
    for (const std::filesystem::path& file : files) reader.Read(file);

    // Check only compares the instrument with null, so an empty voice is enough to allow "says" in
    // calls.
    static const Instrument anyVoice;
    for (const auto* pieces : {&score.pieces, &score.calls}) {
        // Pieces and calls have separate names, so a call may share its name with a clip. Its
        // takes begin with the name of the voice.
        std::set<std::string> names;
        for (const Piece& piece : *pieces) {
            if (!names.insert(piece.name).second) Refuse(piece.place, "there is another " + piece.name);
            Check(score, piece, pieces == &score.calls ? &anyVoice : nullptr);
        }
    }
    return score;
}

}  // namespace Art
