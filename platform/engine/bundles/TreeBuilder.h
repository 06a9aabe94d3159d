#pragma once

#include <optional>
#include <vector>

#include "platform/engine/bundles/ByteReader.h"
#include "platform/engine/bundles/Contents.h"
#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

// Makes the objects of a template from the bytes of a bundle, in small steps. Throws std::invalid_argument
// when the bytes are wrong.
class TreeBuilder {
public:
    // `kinds` has the class of component for each name in contents.Components, or none for an unknown name.
    // Such components are left out.
    TreeBuilder(BundleContents& contents, std::size_t tree,
                std::span<const std::optional<ComponentKind>> kinds, Scenes& scenes);

    // Makes the next object, or fills the next component once all objects are there. False when all is done.
    bool Step();

private:
    struct Part {
        Handle<Engine::Component> Component;
        std::span<const std::byte> Fields;
    };

    void MakeObject();
    void MakeComponent(GameObject& object);
    void Fill(const Part& part);

    BundleContents& contents_;
    Template& template_;
    const std::span<const std::optional<ComponentKind>> kinds_;
    Scenes& scenes_;
    ByteReader reader_;
    std::uint32_t count_;
    std::vector<GameObject*> objects_;
    std::vector<int> depths_;
    std::vector<Part> parts_;
    std::size_t filled_ = 0;
};

}  // namespace Engine
