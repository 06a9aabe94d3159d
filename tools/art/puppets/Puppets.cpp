/*
 * Builds a puppet object from a text plan and the drawing of the same name. ReadPlan gathers the
 * lines, following "like" to other files; each set of lines then fills a Source, whose plan starts
 * with the parts of the drawing; and Dress hands that plan to a new Puppet component. Puppets that
 * are carried become children and share the drawing and the material.
 */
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

// The lines of a puppet. One that is "like" another also has the other's lines, where it has none of its own.
std::vector<Varnis::TextNode> ReadPlan(const std::filesystem::path& file) {
    std::vector<Varnis::TextNode> own = ReadSource(file);
    const auto like = std::ranges::find(own, "like", &Varnis::TextNode::Name);
    if (like == own.end()) return own;
    // The other file may be "like" a third, so this calls itself. The name has to be read before
    // the erase below, which invalidates the iterator.
    std::vector<Varnis::TextNode> all = ReadPlan(file.parent_path() / (like->Value + ".txt"));
    own.erase(like);
    // One own line replaces all the other's lines of that name: with a, b, b there and one b here,
    // a and the own b are left.
    std::erase_if(all, [&](const Varnis::TextNode& line) {
        return std::ranges::find(own, line.Name, &Varnis::TextNode::Name) != own.end();
    });
    std::ranges::move(own, std::back_inserter(all));
    return all;
}

// What the text says of one puppet. The plan has all parts of the drawing.
struct Source {
    explicit Source(const Drawing& drawing) {
        // Windows show a unit of a puppet 100 pixels large.
        constexpr float unit = 100;
        for (const Drawing::Part& part : drawing.Parts)
            Plan->Attachments.push_back({part.Name, part.Place, part.Size / unit});
    }

    std::string Name;  // only for puppets that another one carries
    bool IsBehind = false;
    // Copies of a Source share this plan, so every puppet needs a Source of its own.
    const std::shared_ptr<Engine::PuppetPlan> Plan = std::make_shared<Engine::PuppetPlan>();

    void Describe(Engine::Fields& fields) {
        fields("name", Name);
        fields("behind", IsBehind);
        Plan->Describe(fields);
    }
};

void Dress(Engine::GameObject& object, const Source& source,
           const std::shared_ptr<Engine::Material>& material) {
    source.Plan->SetName(object.Name());
    const auto puppet = object.AddComponent<Engine::Puppet>();
    puppet->SetMaterials({material});
    puppet->SetPlan(source.Plan);
}

}  // namespace

Engine::Handle<Engine::GameObject> MakePuppet(Engine::Scenes& scenes, const std::filesystem::path& file,
                                              const Palette& palette) {
    const Drawing drawing(std::filesystem::path(file).replace_extension(".svg"), palette);
    const auto material = std::make_shared<Engine::Material>("Picture");
    material->SetTexture(Engine::Material::MainTexture, drawing.Picture);
    const TextNames names;
    const auto read = [&](const Varnis::TextNode& lines) {
        Source source(drawing);
        try {
            TextFields(file.string(), names).Read(lines, source);
        } catch (const std::invalid_argument& error) {
            Refuse({file.string(), std::max(lines.Line, 1)}, error.what());
        }
        return source;
    };

    std::vector<Varnis::TextNode> own = ReadPlan(file), carried;
    if (const auto carries = std::ranges::find(own, "carries", &Varnis::TextNode::Name);
        carries != own.end()) {
        // Taken out before the main puppet is read, as these lines describe other puppets.
        carried = std::move(carries->Parts);
        own.erase(carries);
    }
    const auto object = scenes.CreateTemplate(file.stem().string());
    Dress(*object, read({"", "", 0, std::move(own)}), material);
    int before = 0, behind = 0;
    for (const Varnis::TextNode& lines : carried) {
        const Source source = read(lines);
        Engine::GameObject& child = *scenes.Create(source.Name, *object);
        Dress(child, source, material);
        // Carried puppets count outwards from 0: front, behind, front get 1, -1, 2.
        child.GetComponent<Engine::Puppet>()->SortingOrder = source.IsBehind ? --behind : ++before;
    }
    return object;
}

}  // namespace Art
