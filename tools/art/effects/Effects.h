#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/util/TextNode.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/scene/Scenes.h"
#include "tools/art/Palette.h"

namespace Art {

// All effects of art/effects. README.md there tells how they are written.
class Effects {
public:
    // Reads the whole folder. This and Make raise FormatException with file and line for a mistake in it.
    Effects(const std::filesystem::path& folder, const Palette& palette);

    // The names of all effects, in the order of the sources.
    const std::vector<std::string>& All() const noexcept { return names_; }
    // The folder below "effect/" where the game looks for an effect. The effect names it, or it is called
    // like the source file, without its ending.
    const std::string& FolderOf(const std::string& name) const { return sources_.at(name).Folder; }
    // Makes a template: an object that has a child for each particle system. Raises std::out_of_range for an
    // unknown name.
    Engine::Handle<Engine::GameObject> Make(Engine::Scenes& scenes, const std::string& name) const;

private:
    struct Source {
        std::string File;
        std::string Folder;
        float Scale = 1;
        Varnis::TextNode Node;  // its particle systems
    };

    Source ReadSource(const std::filesystem::path& file, Varnis::TextNode node) const;
    void ReadSolids(const std::filesystem::path& file);

    const Palette& palette_;
    const std::shared_ptr<Engine::Material> material_ = std::make_shared<Engine::Material>();
    std::map<std::string, std::shared_ptr<Engine::Mesh>, std::less<>> solids_;
    std::map<std::string, Source, std::less<>> sources_;
    std::vector<std::string> names_;
};

}  // namespace Art
