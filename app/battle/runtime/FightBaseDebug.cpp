/*
 * Serves a battle from the bundles below the resource folder, with nothing else of the game around
 * it. Courses, figures, effects and sounds are found by LoadBundle and the Load template on top of
 * it, which share one map of bundles. The model and audio services hold a reference to the
 * resource service and must not outlive it. MakeCourse and the figures give copies; LoadObject and
 * LoadEffect hand out the templates themselves.
 */
#include "app/battle/runtime/FightBaseDebug.h"

#include <array>
#include <cstdlib>

#include "app/core/Log.h"
#include "framework/core/util/TextOrder.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/Resource.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/sound/AudioSource.h"

namespace Fight {

using Engine::Application;

namespace {

// The order decides who wears what. The spelling counts too, since the asset is looked up by this
// name as it stands.
constexpr std::array<const char*, 8> Outfits = {"Pip",   "Mona", "Kito", "Fenja",
                                                "Bruno", "Lulu", "Otto", "Zuri"};

ObjectHandle RootOf(const std::shared_ptr<Engine::Template>& found) {
    return found ? found->Root() : nullptr;
}

}  // namespace

std::shared_ptr<Engine::Bundle> ResourceBaseDebug::LoadBundle(const std::string& folder,
                                                              const std::string& name) {
    // The key is in lower case, so names that differ only in case share one entry.
    const std::string file = Varnis::ToLower(folder + "/" + name) + ".ab";
    const auto [known, isNew] = bundles_.try_emplace(file);
    // The entry is made before the file is read. A file that is missing therefore leaves a null
    // behind, and is neither looked for nor reported a second time.
    if (!isNew) return known->second;
    const auto bytes = Varnis::IO::Resource::LoadData(Kavra::Client::Engine::PathIndexer::Res + file);
    if (bytes)
        known->second =
            Application::Current().Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(*bytes))));
    else
        Quen::Log().Error("there is no bundle " + file);
    return known->second;
}

void ResourceBaseDebug::LoadAudioClip(const std::string& path, const std::string& fileName,
                                      std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) {
    // When there is no such clip the callback is not called at all, so nobody may wait for it.
    // LoadEffect and LoadObject do the same.
    if (const auto clip = Load<Engine::AudioClip>(path.empty() ? "audio" : "audio/" + path, fileName))
        callback(clip);
}

void ResourceBaseDebug::LoadEffect(const std::string& path, const std::string& fileName,
                                   std::function<void(ObjectHandle)> callback) {
    if (const ObjectHandle effect = RootOf(Load<Engine::Template>("effect/" + path, fileName)))
        callback(effect);
}

void ResourceBaseDebug::LoadObject(const std::string& name, std::function<void(ObjectHandle)> callback) {
    if (const ObjectHandle object = RootOf(Load<Engine::Template>("object", name))) callback(object);
}

ObjectHandle ResourceBaseDebug::MakeCourse(const std::string& map) {
    const ObjectHandle scene = RootOf(Load<Engine::Template>("scene", map));
    if (!scene) return nullptr;
    // The course is the first child of the scene's root, so the root must have one.
    const ObjectHandle course = Application::Current().Scenes().Copy(*scene->Transform().Children().front());
    course->SetName(map);
    return course;
}

void ModelBaseDebug::Load(int, int playerRef, std::function<void(ObjectHandle)> callback) {
    // The result is not needed: the call keeps the bundle loaded in the map, before the figure is
    // copied.
    resource_.LoadBundle("anim", "Battle");  // the animations of all figures
    // Player 9 gets index 1, "Mona"; player -3 gets index 3, "Fenja".
    const std::string outfit = Outfits[static_cast<std::size_t>(std::abs(playerRef)) % Outfits.size()];
    const ObjectHandle figure = RootOf(resource_.Load<Engine::Template>("avatar", "l_" + outfit));
    // Called in either case, with null for a missing figure. FightController counts on an answer
    // before it asks for the next one.
    callback(figure ? Application::Current().Scenes().Copy(*figure) : nullptr);
}

void AudioBaseDebug::PlayBGM() {
    resource_.LoadAudioClip("", "race", [](const std::shared_ptr<Engine::AudioClip>& clip) {
        // Each call makes another object with a source of its own, which is set up in full before
        // it plays.
        const auto music = Application::Current().Scenes().Create("BGM")->AddComponent<Engine::AudioSource>();
        music->Group = Sound::Group::Music;
        music->Clip = clip;
        music->Loops = true;
        music->Play();
    });
}

void AudioBaseDebug::PlaySpeech(Simulation::SpeechType type) {
    // Speech is only written to the log here.
    Quen::Log().Info(GetSpeechDesc(type));
}

}  // namespace Fight
