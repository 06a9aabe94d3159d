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

// All effects, from the sources in art/effects, whose page tells how they are written.
class Effects {
public:
    // Reads the whole folder. This and Make raise FormatException with file and line when there is a mistake
    // in it.
    Effects(const std::filesystem::path& folder, const Palette& palette);

    // In the order in which they stand there.
    const std::vector<std::string>& All() const noexcept { return names_; }
    // Where the game looks for it: the one that it names, or its file without the ending.
    const std::string& FolderOf(const std::string& name) const { return sources_.at(name).Folder; }
    // A template: an object with one below it for each particle system. std::out_of_range when there is none
    // of that name.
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
