#include "tools/art/puppets/Puppets.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "framework/engine/TextFields.h"
#include "platform/engine/puppets/Puppet.h"
#include "tools/art/SourceFile.h"
#include "tools/art/drawings/Drawing.h"

namespace Art {

using Varnis::Engine3D::TextFields;
using Varnis::Engine3D::TextNames;

namespace {

// With all that another puppet has, where it is like that one and says nothing of its own.
std::vector<Varnis::TextNode> ReadPlan(const std::filesystem::path& file) {
    std::vector<Varnis::TextNode> own = ReadSource(file);
    const auto like = std::ranges::find(own, "like", &Varnis::TextNode::Name);
    if (like == own.end()) return own;
    std::vector<Varnis::TextNode> all = ReadPlan(file.parent_path() / (like->Value + ".txt"));
    own.erase(like);
    std::erase_if(all, [&](const Varnis::TextNode& line) {
        return std::ranges::find(own, line.Name, &Varnis::TextNode::Name) != own.end();
    });
    std::ranges::move(own, std::back_inserter(all));
    return all;
}

}  // namespace

Engine::Handle<Engine::GameObject> MakePuppet(Engine::Scenes& scenes, const std::filesystem::path& file,
                                              const Palette& palette) {
    // Windows show a unit of a puppet 100 pixels large.
    constexpr float unit = 100;
    const Drawing drawing(std::filesystem::path(file).replace_extension(".svg"), palette);
    const auto plan = std::make_shared<Engine::PuppetPlan>();
    plan->SetName(file.stem().string());
    for (const Drawing::Part& part : drawing.Parts)
        plan->Attachments.push_back({part.Name, part.Place, part.Size / unit});
    const TextNames names;
    try {
        TextFields(file.string(), names).Read({"", "", 0, ReadPlan(file)}, *plan);
    } catch (const std::invalid_argument& error) {
        Refuse({file.string(), 1}, error.what());
    }

    const auto material = std::make_shared<Engine::Material>("Picture");
    material->SetTexture(Engine::Material::MainTexture, drawing.Picture);
    const auto object = scenes.CreateTemplate(plan->Name());
    const auto puppet = object->AddComponent<Engine::Puppet>();
    puppet->SetMaterials({material});
    puppet->SetPlan(plan);
    return object;
}

}  // namespace Art
