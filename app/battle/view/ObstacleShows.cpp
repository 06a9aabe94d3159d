#include "app/battle/view/ObstacleShows.h"

#include <sstream>

#include "framework/core/util/TextNode.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/Resource.h"

namespace Fight {

namespace {

SkillEffectSet EffectOf(const std::string& name) {
    return {.Path = "obstacles", .Name = name == "none" ? "" : name};
}

FightAudioPrototype SoundOf(const std::string& value) {
    FightAudioPrototype sound;
    std::istringstream words(value);
    words >> sound.audioName;
    float volume = 1;
    if (words >> volume) sound.volume = volume;
    return sound;
}

ObstacleShow ReadShow(const Varnis::TextNode& kind) {
    ObstacleShow show;
    for (const Varnis::TextNode& line : kind.Parts) {
        if (line.Name == "effect") show.Effect = EffectOf(line.Value);
        if (line.Name == "ends") show.Ends = EffectOf(line.Value);
        if (line.Name == "sound") show.Sound = SoundOf(line.Value);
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
    shows_.clear();
    for (const Varnis::TextNode& kind : Varnis::ReadNodes(file, text))
        shows_.emplace(kind.Name, ReadShow(kind));
}

const ObstacleShow& ObstacleShows::Of(std::string_view component) const {
    static const ObstacleShow nothing;
    const auto found = shows_.find(component);
    return found != shows_.end() ? found->second : nothing;
}

}  // namespace Fight
