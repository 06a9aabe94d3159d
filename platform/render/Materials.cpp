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
    packed_.clear();
}

PackedValues& Materials::Get(const Material& material) {
    if (const auto* kept = static_cast<const Kept*>(material.Device.Kept.get());
        kept && kept->Version == material.Version() && kept->Era == era_)
        return *kept->Values;
    const auto kept = std::make_shared<Kept>(Kept{material.Version(), era_, Find(material)});
    material.Device.Kept = kept;
    return *kept->Values;
}

std::shared_ptr<PackedValues> Materials::Find(const Material& material) {
    std::erase_if(packed_, [](const auto& packed) { return packed.expired(); });
    for (const auto& known : packed_)
        if (auto packed = known.lock(); packed && packed->What.SaysTheSameAs(material)) return packed;
    auto packed = std::make_shared<PackedValues>(PackedValues{.What = material, .Number = ++numbers_});
    Pack(*packed);
    packed_.push_back(packed);
    return packed;
}

void Materials::Pack(PackedValues& packed) {
    const std::string& shader = packed.What.Shader();
    packed.Kind = FindShader(shader);
    if (!packed.Kind) {
        if (std::ranges::find(unknown_, shader) == unknown_.end())
            warn_("There is no shader " + unknown_.emplace_back(shader) + "; it shows as a plain picture");
        packed.Kind = FindShader("Picture");
    }
    const auto texture = packed.What.GetTexture(Material::MainTexture);
    float alpha = 1;
    for (const ShaderValue& value : packed.Kind->Values) {
        const std::vector<Vector4>* vectors = FindVectors(packed.What, value.Name);
        if (!vectors) vectors = FindVectors(*values_, value.Name);
        if (value.Room == 0) {
            Vector4 one = vectors && !vectors->empty() ? vectors->front() : value.Default;
            if (value.Name == Material::MainColour) alpha = one.W;
            // The colours of a target are multiplied by their alpha already.
            if (value.Name == IsPremultiplied) one.X = texture && texture->IsTarget() ? 1 : 0;
            packed.Constants.push_back(value.IsLinear ? ToLinear(one) : one);
            continue;
        }
        const std::size_t count =
            vectors ? std::min(vectors->size(), static_cast<std::size_t>(value.Room)) : 0;
        packed.Constants.push_back({static_cast<float>(count), 0, 0, 0});
        if (count > 0)
            packed.Constants.insert(packed.Constants.end(), vectors->begin(),
                                    vectors->begin() + static_cast<std::ptrdiff_t>(count));
        packed.Constants.resize(packed.Constants.size() + static_cast<std::size_t>(value.Room) - count);
    }
    const bool isPicture = packed.Kind->Fragment == "Picture.frag";
    packed.IsBlended = isPicture || (packed.Kind->IsSolid && alpha < 1);
}

void Materials::Apply(PackedValues& packed, Uploads& uploads, Constants& constants,
                      Graphics::DrawCall& call) const {
    if (std::exchange(packed.Drawing, drawing_) != drawing_)
        packed.Block = constants.AddBlock(packed.Constants);
    call.Blocks[MaterialPlace] = packed.Block;
    call.Blend = packed.IsBlended ? Graphics::Blend::Over : Graphics::Blend::None;
    call.Depth = packed.IsBlended ? Graphics::Depth::Tested : Graphics::Depth::Written;
    std::size_t place = PicturePlace;
    for (const ShaderPicture& picture : packed.Kind->Pictures) {
        const auto texture = packed.What.GetTexture(picture.Name);
        call.Textures[place++] = texture                ? &uploads.Get(*texture)
                                 : picture.MayBeMissing ? &uploads.Nothing()
                                                        : &uploads.White();
    }
}

}  // namespace Render
