/*
 * Reads a text file into a table of effects and sounds by kind of obstacle. A line gives the name
 * of an effect, then a sound and its volume; a hum begins with the sound. Init fills the table,
 * Read replaces it, and Of looks a kind up.
 */
#include "app/battle/view/ObstacleShows.h"

#include <sstream>

#include "framework/core/util/TextNode.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/Resource.h"

namespace Fight {

namespace {

SoundSet ReadSound(std::istream& words) {
    SoundSet sound;
    words >> sound.audioName;
    float volume = 1;
    // A failed read would set the number to 0, so the default volume is replaced only after a good
    // one.
    if (words >> volume) sound.volume = volume;
    return sound;
}

SkillEffectSet EffectOf(const std::string& value) {
    std::istringstream words(value);
    SkillEffectSet effect{.Path = "obstacles"};
    words >> effect.Name;
    // The word holds the first place: "none splash 0.5" is a sound without an effect.
    if (effect.Name == "none") effect.Name.clear();
    effect.Sound = ReadSound(words);
    return effect;
}

ObstacleShow ReadShow(const Varnis::TextNode& kind) {
    ObstacleShow show;
    for (const Varnis::TextNode& line : kind.Parts) {
        if (line.Name == "effect") show.Effect = EffectOf(line.Value);
        if (line.Name == "ends") show.Ends = EffectOf(line.Value);
        if (line.Name == "touched") show.Touched = EffectOf(line.Value);
        if (std::istringstream words(line.Value); line.Name == "hum") show.Hum = ReadSound(words);
        if (line.Name == "gone") show.Gone = EffectOf(line.Value), show.HasGone = true;
    }
    return show;
}

}  // namespace

void ObstacleShows::Init() {
    Read(Kavra::Client::Engine::PathIndexer::Res + "battle/obstacles.txt");
}

void ObstacleShows::Read(const std::string& file) {
    const Varnis::Text text = Varnis::IO::Resource::LoadAllText(file);
    // References that Of gave to the old entries end here.
    shows_.clear();
    for (const Varnis::TextNode& kind : Varnis::ReadNodes(file, text))
        shows_.emplace(kind.Name, ReadShow(kind));
}

const ObstacleShow& ObstacleShows::Of(std::string_view component) const {
    // Static, because Of returns a reference to it.
    static const ObstacleShow nothing;
    const auto found = shows_.find(component);
    return found != shows_.end() ? found->second : nothing;
}

}  // namespace Fight
