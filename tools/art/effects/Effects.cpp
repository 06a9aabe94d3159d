/*
 * Reads particle effects and the solids they use from text files, and builds templates from them.
 * The constructor makes a mesh of each solid and stores each effect as a source, with its "like"
 * line already resolved. Make then turns a stored source into an object with one child for each
 * particle system. The fields of the systems are read only there, so that is also where their
 * names of solids and colours are looked up.
 */
#include "tools/art/effects/Effects.h"

#include <algorithm>

#include "framework/engine/TextFields.h"
#include "tools/art/SourceFile.h"
#include "tools/art/solids/Mesher.h"
#include "tools/art/solids/SolidText.h"

namespace Art {

using Varnis::Engine3D::TextFields;
using Varnis::Engine3D::TextNames;

namespace {

constexpr const char* SolidsFile = "solids.txt";
// Particles are small and many, so they have few triangles. The first two are in metres, the third is a share
// of the solid's thickness.
constexpr float LargestCell = 0.08f;
constexpr float LargestSlack = 0.02f;
constexpr float SlackOfThickness = 0.05f;

}  // namespace

Effects::Effects(const std::filesystem::path& folder, const Palette& palette) : palette_(palette) {
    ReadSolids(folder / SolidsFile);
    for (const std::filesystem::path& file : SourcesIn(folder)) {
        if (file.filename() == SolidsFile) continue;
        for (Varnis::TextNode& node : Art::ReadSource(file)) {
            // The place and the name are saved before the node is moved away, since the message
            // below still needs them.
            const Place place{file.string(), node.Line};
            names_.push_back(node.Name);
            // All files share one set of names, so two effects may not have the same name even in
            // different folders.
            if (!sources_.emplace(names_.back(), ReadSource(file, std::move(node))).second)
                Refuse(place, "there is already an effect \"" + names_.back() + "\"");
        }
    }
}

// The lines "folder", "scale" and "like" tell of the effect as a whole, all others are particle systems.
Effects::Source Effects::ReadSource(const std::filesystem::path& file, Varnis::TextNode node) const {
    // Without a "folder" line, the effects of character.txt go to the folder "character".
    Source source{.File = file.string(), .Folder = file.stem().string(), .Node = {}};
    std::vector<Varnis::TextNode> systems;
    for (Varnis::TextNode& line : node.Parts) {
        const Place place{source.File, line.Line};
        if (line.Name == "folder") {
            source.Folder = line.Value;
        } else if (line.Name == "scale") {
            source.Scale = Words(line.Value, place).NextNumber("its scale");
        } else if (line.Name == "like") {
            // Only effects read earlier can be found, so the order within a file and among files
            // matters.
            const auto other = sources_.find(line.Value);
            if (other == sources_.end())
                Refuse(place, "there is no effect \"" + line.Value + "\" before this");
            source.Scale = other->second.Scale;
            // This replaces all systems gathered so far, so lines that add systems belong after
            // "like". The scale is taken over too, but a later "scale" line wins. The folder is
            // not taken over.
            systems = other->second.Node.Parts;
        } else {
            systems.push_back(std::move(line));
        }
    }
    if (systems.empty()) Refuse({source.File, node.Line}, "nothing flies in \"" + node.Name + "\"");
    node.Parts = std::move(systems);
    source.Node = std::move(node);
    return source;
}

void Effects::ReadSolids(const std::filesystem::path& file) {
    for (const Varnis::TextNode& node : Art::ReadSource(file)) {
        Shape shape(LargestCell);
        shape.In({Engine::Colour()}, 0.1f);
        for (const Varnis::TextNode& line : node.Parts) {
            Words words(line.Value, {file.string(), line.Line});
            ReadSolid(line.Name, words, shape);
        }
        Skin& skin = shape.Skins.back();
        if (skin.Solids.empty()) Refuse({file.string(), node.Line}, "\"" + node.Name + "\" has no solids");
        float slack = LargestSlack;
        for (const Solid& solid : skin.Solids) {
            // At least three cells fit across the thinnest solid. One that is 0.12 m thick brings
            // the cell down to 0.04 m or less, and the slack to 0.12 * 0.05 = 0.006 m. From a
            // thickness of 0.4 m on, the slack stays at its largest.
            skin.Cell = std::min(skin.Cell, solid.Thickness() / 3);
            slack = std::min(slack, solid.Thickness() * SlackOfThickness);
        }
        const std::shared_ptr<Engine::Mesh> mesh = MakeMesh(shape, slack);
        mesh->SetName(node.Name);
        solids_.emplace(node.Name, mesh);
    }
}

// The name must be one of those read, or `at` throws. The stored source stays unchanged, so the
// same effect can be made again.
Engine::Handle<Engine::GameObject> Effects::Make(Engine::Scenes& scenes, const std::string& name) const {
    const Source& source = sources_.at(name);
    // An unknown solid gives null here rather than an exception.
    const TextNames names{.Asset = [&](const std::string& solid) -> std::shared_ptr<Engine::Asset> {
                              const auto found = solids_.find(solid);
                              return found != solids_.end() ? found->second : nullptr;
                          },
                          .Object = {},
                          .Colour = [&](const std::string& colour) { return palette_.Find(colour); }};
    const auto effect = scenes.CreateTemplate(name);
    effect->Transform().SetLocalScale(Engine::Vector3(source.Scale));
    for (const Varnis::TextNode& node : source.Node.Parts) {
        const auto system = scenes.Create(node.Name, *effect)->AddComponent<Engine::ParticleSystem>();
        system->SetMaterials({material_});
        system->CastsShadow = false;
        TextFields fields(source.File, names);
        // A copy, because the "like" line is taken out of it below.
        Varnis::TextNode own = node;
        const auto like = std::ranges::find(own.Parts, "like", &Varnis::TextNode::Name);
        if (like != own.Parts.end()) {
            // This "like" names another system of the same effect, before or after this one,
            // unlike the line of the same name for whole effects.
            const auto other = std::ranges::find(source.Node.Parts, like->Value, &Varnis::TextNode::Name);
            if (other == source.Node.Parts.end())
                Refuse({source.File, like->Line}, "there is no \"" + like->Value + "\" in this effect");
            // The other system's fields are read first and its own after them, so its own lines
            // win where both set the same field.
            fields.Read(*other, *system);
            // Removed so that it is not read as a field of the particle system.
            own.Parts.erase(like);
        }
        fields.Read(own, *system);
    }
    return effect;
}

}  // namespace Art
