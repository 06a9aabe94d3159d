#include "app/battle/runtime/ViewSettings.h"

#include <algorithm>

#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextNode.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/Resource.h"

namespace Fight {

using Varnis::FormatException;
using Varnis::TextNode;

namespace {

std::vector<std::string> WordsOf(std::string_view text) {
    std::vector<std::string> words;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(' '), text.size());
        if (end > 0) words.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return words;
}

void Read(const TextNode& node, std::string& value) {
    value = node.Value;
}
void Read(const TextNode& node, std::vector<std::string>& value) {
    value = WordsOf(node.Value);
}
void Read(const TextNode& node, float& value) {
    if (Varnis::ReadNumber(node.Value, Varnis::NumberStyle::Float, value) != Varnis::ParseResult::Ok)
        throw FormatException("line " + std::to_string(node.Line) + ": " + node.Name + " is no number");
}
void Read(const TextNode& node, Engine::Vector3& value) {
    const std::vector<std::string> parts = WordsOf(node.Value);
    float* const numbers[] = {&value.X, &value.Y, &value.Z};
    if (parts.size() != 3)
        throw FormatException("line " + std::to_string(node.Line) + ": " + node.Name + " has three numbers");
    for (std::size_t i = 0; i < 3; ++i) Read({node.Name, parts[i], node.Line, {}}, *numbers[i]);
}

// Calls `field` with each name and value.
template <class Field>
void Visit(SkillEffectSet& effect, const Field& field) {
    field("Path", effect.Path);
    field("Name", effect.Name);
    field("delty", effect.delty);
    field("Offset", effect.Offset);
    field("Rotate", effect.Rotate);
}
template <class Field>
void Visit(FightConfigAsset& config, const Field& field) {
    field("roleConfigPath", config.roleConfigPath);
    field("skillConfigPath", config.skillConfigPath);
    field("audio3DMaxDistance", config.audio3DMaxDistance);
}
template <class Field>
void Visit(SkillConfigAsset::Skill& skill, const Field& field) {
    field("effect", skill.effect);
}
template <class Field>
void Visit(SkillConfigAsset::HitSkill& skill, const Field& field) {
    field("effect", skill.effect);
    field("onEffect", skill.onEffect);
}
template <class Field>
void Visit(SkillConfigAsset& config, const Field& field) {
    field("push", config.push);
    field("pull", config.pull);
    field("hit", config.hit);
}
template <class Field>
void Visit(RoleViewConfig::Sound& sound, const Field& field) {
    field("audioName", sound.audioName);
    field("volume", sound.volume);
}
template <class Field>
void Visit(RoleViewConfig::Steps& steps, const Field& field) {
    field("volume", steps.volume);
    field("normalAudios", steps.normalAudios);
    field("mudAudios", steps.mudAudios);
}
template <class Field>
void Visit(RoleViewConfig& config, const Field& field) {
    field("moveAudio", config.moveAudio);
    field("jumpAudio", config.jumpAudio);
    field("rushAudio", config.rushAudio);
    field("vipLightEffect", config.vipLightEffect);
    field("footSmokeEffect", config.footSmokeEffect);
    field("rebirthEffect", config.rebirthEffect);
    field("hitFlyPow", config.hitFlyPow);
}

template <class T>
void ReadFields(const std::vector<TextNode>& nodes, T& object) {
    for (const TextNode& node : nodes) {
        bool isKnown = false;
        Visit(object, [&]<class Value>(std::string_view name, Value& value) {
            if (name != node.Name) return;
            isKnown = true;
            if constexpr (requires { Read(node, value); })
                Read(node, value);
            else
                ReadFields(node.Parts, value);
        });
        if (!isKnown)
            throw FormatException("line " + std::to_string(node.Line) + ": there is no field " + node.Name);
    }
}

}  // namespace

template <class T>
std::shared_ptr<const T> LoadSettings(const std::string& path) {
    const std::string file = Kavra::Client::Engine::PathIndexer::DataRootDir + "/view/" + path + ".txt";
    const Varnis::Text text = Varnis::IO::Resource::LoadAllText(file);
    if (text.IsNull()) return nullptr;
    auto settings = std::make_shared<T>();
    try {
        ReadFields(Varnis::ReadNodes(file, text), *settings);
    } catch (const FormatException& error) {
        throw FormatException(file + ": " + error.Message());
    }
    return settings;
}

template std::shared_ptr<const FightConfigAsset> LoadSettings(const std::string&);
template std::shared_ptr<const SkillConfigAsset> LoadSettings(const std::string&);
template std::shared_ptr<const RoleViewConfig> LoadSettings(const std::string&);

}  // namespace Fight
