#include "platform/render/Materials.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace Render {

namespace {

using Engine::Material;
using Engine::Vector4;

// Unique among all painters, since materials remember the era of the one that packed them.
std::uint64_t NextEra() {
    static std::atomic<std::uint64_t> last = 0;
    return ++last;
}

const std::vector<Vector4>* FindVectors(const Material& material, std::string_view name) {
    const auto found = std::ranges::find(material.Entries(), name, &Material::Entry::Name);
    return found != material.Entries().end() ? std::get_if<std::vector<Vector4>>(&found->Value) : nullptr;
}

Vector4 ToLinear(const Vector4& colour) {
    const auto part = [](float value) { return std::pow(std::max(value, 0.0f), 2.2f); };
    return {part(colour.X), part(colour.Y), part(colour.Z), colour.W};
}

}  // namespace

void Materials::Begin(const Material& values) {
    ++drawing_;
    if (values_ == &values && valuesVersion_ == values.Version()) return;
    values_ = &values;
    valuesVersion_ = values.Version();
    era_ = NextEra();
    sayings_.clear();
}

Saying& Materials::Get(const Material& material) {
    if (const auto* kept = static_cast<const Kept*>(material.Device.Kept.get());
        kept && kept->Version == material.Version() && kept->Era == era_)
        return *kept->Said;
    const auto kept = std::make_shared<Kept>(Kept{material.Version(), era_, Find(material)});
    material.Device.Kept = kept;
    return *kept->Said;
}

std::shared_ptr<Saying> Materials::Find(const Material& material) {
    std::erase_if(sayings_, [](const auto& saying) { return saying.expired(); });
    for (const auto& known : sayings_)
        if (auto saying = known.lock(); saying && saying->What.SaysTheSameAs(material)) return saying;
    auto saying = std::make_shared<Saying>(Saying{.What = material, .Number = ++numbers_});
    Pack(*saying);
    sayings_.push_back(saying);
    return saying;
}

void Materials::Pack(Saying& saying) {
    const std::string& shader = saying.What.Shader();
    saying.Kind = FindShader(shader);
    if (!saying.Kind) {
        if (std::ranges::find(unknown_, shader) == unknown_.end())
            warn_("There is no shader " + unknown_.emplace_back(shader) + "; it shows as a plain picture");
        saying.Kind = FindShader("Picture");
    }
    for (const ShaderValue& value : saying.Kind->Values) {
        const std::vector<Vector4>* vectors = FindVectors(saying.What, value.Name);
        if (!vectors) vectors = FindVectors(*values_, value.Name);
        if (value.Room == 0) {
            const Vector4 one = vectors && !vectors->empty() ? vectors->front() : value.Default;
            saying.Constants.push_back(value.IsLinear ? ToLinear(one) : one);
            continue;
        }
        const std::size_t count =
            vectors ? std::min(vectors->size(), static_cast<std::size_t>(value.Room)) : 0;
        saying.Constants.push_back({static_cast<float>(count), 0, 0, 0});
        if (count > 0)
            saying.Constants.insert(saying.Constants.end(), vectors->begin(),
                                    vectors->begin() + static_cast<std::ptrdiff_t>(count));
        saying.Constants.resize(saying.Constants.size() + static_cast<std::size_t>(value.Room) - count);
    }
    const bool isPicture = saying.Kind->Fragment == "Picture.frag";
    // The colours of a target are multiplied by their alpha already; the shader has to know.
    if (const auto texture = saying.What.GetTexture(Material::MainTexture); isPicture && texture)
        saying.Constants.back().X = texture->IsTarget() ? 1 : 0;
    saying.IsBlended = isPicture || (saying.Kind->IsSolid && saying.Constants.front().W < 1);
}

void Materials::Apply(Saying& saying, Uploads& uploads, Constants& constants,
                      Graphics::DrawCall& call) const {
    if (std::exchange(saying.Drawing, drawing_) != drawing_)
        saying.Block = constants.AddBlock(saying.Constants);
    call.Blocks[MaterialPlace] = saying.Block;
    call.Blend = saying.IsBlended ? Graphics::Blend::Over : Graphics::Blend::None;
    call.Depth = saying.IsBlended ? Graphics::Depth::Tested : Graphics::Depth::Written;
    std::size_t place = PicturePlace;
    for (const ShaderPicture& picture : saying.Kind->Pictures) {
        const auto texture = saying.What.GetTexture(picture.Name);
        call.Textures[place++] = texture                ? &uploads.Get(*texture)
                                 : picture.MayBeMissing ? &uploads.Nothing()
                                                        : &uploads.White();
    }
}

}  // namespace Render
