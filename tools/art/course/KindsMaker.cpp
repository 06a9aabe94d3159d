/*
 * Checks the text that gives obstacles their effects and sounds, and writes it out for the game.
 * The allowed names are gathered first, from the simulation's list of kinds, the sound score and
 * the effects file. Make then compares each line with them, and writes the output after the last
 * check.
 */
#include "tools/art/course/KindsMaker.h"

#include <algorithm>
#include <array>
#include <set>

#include "platform/lockstep/frame/Log.h"
#include "simulation/obstacles/ObstacleKinds.h"
#include "tools/art/SourceFile.h"
#include "tools/art/sound/SoundBundles.h"

namespace Art {

namespace {

constexpr const char* File = "art/obstacles/kinds.txt";

std::set<std::string> NamesOfKinds() {
    std::set<std::string> names{"Anything", "Water"};
    // The names come from the component types themselves, so a kind added to ObstacleKinds is
    // accepted here without a change.
    Simulation::ObstacleKinds::Visit(
        [&]<class TKind>(TKind) { names.emplace(Lockstep::NameOf(typeid(typename TKind::Component))); });
    return names;
}

std::set<std::string> NamesOfSounds() {
    const Score score = ReadScore(SourcesIn("art/sound"));
    std::set<std::string> names;
    // Pieces that are not for courses are left out, so naming one is refused like a name that does
    // not exist.
    for (const Piece& piece : score.pieces)
        if (IsOfCourse(piece)) names.insert(piece.name);
    return names;
}

std::set<std::string> NamesOfEffects() {
    // "none" lets a line have a sound without an effect.
    std::set<std::string> names{"none"};
    for (const Varnis::TextNode& node : ReadSource("art/effects/obstacles.txt")) names.insert(node.Name);
    return names;
}

void Check(const std::set<std::string>& names, std::string_view name, int line) {
    if (!names.contains(std::string(name))) Refuse({File, line}, "there is no \"" + std::string(name) + "\"");
}

void Make(IOutput& output) {
    const std::set<std::string> kinds = NamesOfKinds(), effects = NamesOfEffects(), sounds = NamesOfSounds();
    const std::vector<Varnis::TextNode> nodes = ReadSource(File);
    for (const Varnis::TextNode& kind : nodes) {
        Check(kinds, kind.Name, kind.Line);
        for (const Varnis::TextNode& line : kind.Parts) {
            Check({"effect", "ends", "touched", "gone", "hum"}, line.Name, line.Line);
            Words words(line.Value, {File, line.Line});
            // A line is an effect, then perhaps a sound, then perhaps a volume, as in "touched
            // none thud 0.5". A "hum" has no effect and needs its sound.
            if (line.Name != "hum") Check(effects, words.Next("an effect"), line.Line);
            if (line.Name == "hum" || !words.IsAtEnd()) Check(sounds, words.Next("a sound"), line.Line);
            if (!words.IsAtEnd()) words.NextNumber("its volume");
            words.End();
        }
    }
    // Writes the parsed nodes back as text, not the bytes of the source.
    const std::string text = Varnis::ToText(nodes);
    output.Write("battle/obstacles.txt", {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

}  // namespace

Maker ObstacleKindsMaker() {
    return {"obstacles",
            {"art/obstacles", "art/effects", "art/sound", "simulation/obstacles/ObstacleKinds.h",
             "tools/art/course/KindsMaker.cpp"},
            Make};
}

}  // namespace Art
