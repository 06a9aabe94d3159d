/*
 * Compares the sounds that the score offers with those that are asked for, and writes the sounds
 * of courses with their variants. Make first gathers the names in views, obstacles and tables,
 * then goes through the takes once, refusing unused ones and building the list. The search for
 * missing names comes last, as it needs the finished list and all known names.
 */
#include "tools/art/sound/SoundList.h"

#include <map>
#include <set>

#include "tools/art/SourceFile.h"
#include "tools/art/sound/SoundBundles.h"
#include "tools/art/sound/Studio.h"
#include "tools/art/wanted/WantedArt.h"

namespace Art {

namespace {

using Uses = std::map<std::string, Place>;  // names of sounds, and where each stands

// Fields named "audioName", and those that end with "Audio", hold names of sounds.
void AddUsesOfView(const std::filesystem::path& file, const std::vector<Varnis::TextNode>& nodes,
                   Uses& uses) {
    for (const Varnis::TextNode& node : nodes) {
        const bool isName = node.Name == "audioName" || node.Name.ends_with("Audio");
        // When a name comes again, emplace keeps the first place, and a refusal points there.
        if (isName && !node.Value.empty()) uses.emplace(node.Value, Place{file.string(), node.Line});
        AddUsesOfView(file, node.Parts, uses);
    }
}

void AddUsesOfObstacles(Uses& uses) {
    const std::filesystem::path file = "art/obstacles/kinds.txt";
    for (const Varnis::TextNode& kind : ReadSource(file))
        for (const Varnis::TextNode& line : kind.Parts) {
            const std::vector<std::string_view> words = WordsOf(line.Value);
            // The sound is the first word of a "hum" line and the second word of other lines. A
            // line with too few words names none and is passed over.
            const std::size_t sound = line.Name == "hum" ? 0 : 1;
            if (sound < words.size())
                uses.emplace(std::string(words[sound]), Place{file.string(), line.Line});
        }
}

void Make(IOutput& output) {
    const Score score = ReadScore(SourcesIn("art/sound"));
    Uses inBattles;
    for (const std::filesystem::path& file : SourcesIn("data/view"))
        AddUsesOfView(file, ReadSource(file), inBattles);
    AddUsesOfObstacles(inBattles);
    const std::set<std::string> inTables = WantedArt().Names["audio"];

    std::set<std::string> known;
    std::vector<Varnis::TextNode> list;
    for (const Take& take : TakesOf(score)) {
        known.insert(take.name);
        const bool isOfCourse = IsOfCourse(*take.piece);
        // Tables name a single take, such as eat_2, while views and obstacles name the piece, eat.
        // One use there counts for all its variants.
        if (!inTables.contains(take.name) && !(isOfCourse && inBattles.contains(take.piece->name)))
            Refuse(take.piece->place, "nothing plays " + take.name);
        if (!isOfCourse) continue;
        // TakesOf puts the variants of a piece side by side, so comparing with the last entry is
        // enough to keep them together.
        if (list.empty() || list.back().Name != take.piece->name) list.push_back({.Name = take.piece->name});
        std::string& variants = list.back().Value;
        variants += (variants.empty() ? "" : " ") + take.name;
    }
    for (const auto& [name, place] : inBattles)
        if (std::ranges::find(list, name, &Varnis::TextNode::Name) == list.end())
            Refuse(place, "there is no sound \"" + name + "\" in art/sound/course.txt");
    for (const std::string& name : inTables)
        if (!known.contains(name))
            Refuse({"data/templates", 0}, "a table names the sound \"" + name + "\", which art/sound lacks");
    const std::string text = Varnis::ToText(list);
    output.Write("battle/sounds.txt", {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

}  // namespace

Maker SoundList() {
    return {"soundlist",
            {"art/sound", "art/obstacles", "data/view", "data/templates", "schema/tables/sheets",
             "tools/art/sound"},
            Make};
}

}  // namespace Art
