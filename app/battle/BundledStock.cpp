/*
 * Takes templates and audio clips out of bundles, which it gets as bytes from the reader it was
 * given. Every lookup goes through Load, and the map of bundles it fills is the one state they
 * share. CourseOf also hands out a function that comes back here later, for objects that are asked
 * for during the round.
 */
#include "app/battle/BundledStock.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextOrder.h"
#include "platform/engine/assets/Template.h"

namespace Battle {

Engine::Bundle& BundledStock::Load(const std::string& name) {
    // When reading raises an error the entry stays null, so the next call tries again.
    std::shared_ptr<Engine::Bundle>& bundle = bundles_[name];
    if (!bundle) bundle = application_.Bundles().Load(Engine::ByteSource(read_(name)));
    return *bundle;
}

Engine::Handle<Engine::GameObject> BundledStock::Find(const std::string& folder, const std::string& name) {
    // Only the file name is put in lower case: "avatar" and "l_Pip" open "avatar/l_pip.ab", but
    // look for "l_Pip" inside it.
    const auto found = Load(folder + "/" + Varnis::ToLower(name) + ".ab").Find<Engine::Template>(name);
    if (!found) throw Varnis::IOException("there is no " + name + " in its bundle");
    return found->Root();
}

CourseStock BundledStock::CourseOf(const std::string& map, std::span<const std::string_view> outfits) {
    CourseStock stock;
    stock.Course = *Find("scene", map)->Transform().Children().at(0);
    stock.Find = [this](const std::string& name) { return Find("object", name); };
    Load("anim/battle.ab");  // by which all runners move
    for (const std::string_view outfit : outfits)
        stock.Runners.push_back(Find("avatar", "l_" + std::string(outfit)));
    return stock;
}

std::shared_ptr<const Engine::AudioClip> BundledStock::Clip(const std::string& name) {
    // "ui/click" reads "audio/ui/click.ab" and finds "click". Without a slash, rfind gives npos,
    // adding 1 wraps to 0, and the whole name is used.
    return Load("audio/" + name + ".ab").Find<Engine::AudioClip>(name.substr(name.rfind('/') + 1));
}

}  // namespace Battle
