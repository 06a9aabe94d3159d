#include "app/battle/runtime/ViewSettings.h"

#include "framework/engine/PathIndexer.h"
#include "framework/engine/TextFields.h"
#include "framework/io/Resource.h"

namespace Fight {

using Engine::Fields;

void SoundSet::Describe(Fields& fields) {
    fields("audioName", audioName);
    fields("volume", volume);
}

void SkillEffectSet::Describe(Engine::Fields& fields) {
    fields("Path", Path);
    fields("Name", Name);
    fields("delty", delty);
    fields("Offset", Offset);
    fields("Rotate", Rotate);
    fields("Sound", Sound);
}

void FightConfigAsset::Describe(Fields& fields) {
    fields("roleConfigPath", roleConfigPath);
    fields("skillConfigPath", skillConfigPath);
    fields("audio3DMaxDistance", audio3DMaxDistance);
}

void SkillConfigAsset::Skill::Describe(Fields& fields) {
    fields("effect", effect);
}

void SkillConfigAsset::HitSkill::Describe(Fields& fields) {
    Skill::Describe(fields);
    fields("onEffect", onEffect);
}

void SkillConfigAsset::Describe(Fields& fields) {
    fields("push", push);
    fields("pull", pull);
    fields("hit", hit);
}

void RoleViewConfig::Steps::Describe(Fields& fields) {
    fields("volume", volume);
    fields("normalAudio", normalAudio);
    fields("mudAudio", mudAudio);
    fields("grassAudio", grassAudio);
    fields("iceAudio", iceAudio);
}

void RoleViewConfig::Describe(Fields& fields) {
    fields("moveAudio", moveAudio);
    fields("jumpAudio", jumpAudio);
    fields("rushAudio", rushAudio);
    fields("landAudio", landAudio);
    fields("fallAudio", fallAudio);
    fields("hitAudio", hitAudio);
    fields("riseAudio", riseAudio);
    fields("pipeInAudio", pipeInAudio);
    fields("pipeOutAudio", pipeOutAudio);
    fields("othersVolume", othersVolume);
    fields("vipLightEffect", vipLightEffect);
    fields("footSmokeEffect", footSmokeEffect);
    fields("rebirthEffect", rebirthEffect);
    fields("landEffect", landEffect);
    fields("hitFlyPow", hitFlyPow);
}

template <class T>
std::shared_ptr<const T> LoadSettings(const std::string& path) {
    const std::string file = Kavra::Client::Engine::PathIndexer::DataRootDir + "/view/" + path + ".txt";
    const Varnis::Text text = Varnis::IO::Resource::LoadAllText(file);
    if (text.IsNull()) return nullptr;
    auto settings = std::make_shared<T>();
    const Varnis::Engine3D::TextNames names;
    Varnis::Engine3D::TextFields(file, names).Read({"", "", 0, Varnis::ReadNodes(file, text)}, *settings);
    return settings;
}

template std::shared_ptr<const FightConfigAsset> LoadSettings(const std::string&);
template std::shared_ptr<const SkillConfigAsset> LoadSettings(const std::string&);
template std::shared_ptr<const RoleViewConfig> LoadSettings(const std::string&);

}  // namespace Fight
