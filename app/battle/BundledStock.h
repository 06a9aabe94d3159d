#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/battle/CourseView.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/AudioClip.h"

namespace Battle {

// What battles show and let hear, out of the bundles of the game. Each is read once, when it is first asked
// for. Main thread only.
class BundledStock {
public:
    // Gives a bundle by its place below "/res/": "scene/millrace.ab". Raises an error when there is none.
    using Reader = std::function<std::vector<std::byte>(const std::string& name)>;

    BundledStock(Engine::Application& application, Reader read)
        : application_(application), read_(std::move(read)) {}

    // Of the map of that name, with runners who wear these outfits. Good for as long as this object.
    CourseStock CourseOf(const std::string& map, std::span<const std::string_view> outfits);
    std::shared_ptr<const Engine::AudioClip> Clip(const std::string& name);

private:
    Engine::Bundle& Load(const std::string& name);
    // An object that copies are made of.
    Engine::Handle<Engine::GameObject> Find(const std::string& folder, const std::string& name);

    Engine::Application& application_;
    const Reader read_;
    std::map<std::string, std::shared_ptr<Engine::Bundle>> bundles_;
};

}  // namespace Battle
