#include "framework/voxel/bake/VoxelBaker.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "framework/archive/zip/ZipUtil.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/time/Stopwatch.h"
#include "framework/core/util/Colors.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/files/CFiles.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"
#include "framework/voxel/terrain/VoxelTerrainText.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/physics/MeshCollider.h"
#include "platform/engine/physics/SceneQueries.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/IPainter.h"
#include "platform/engine/view/Renderers.h"

namespace Varnis::Engine3D::Voxel {

using ::Engine::GameObject;
using ::Engine::MeshCollider;
using ::Engine::SceneQueries;
using ::Engine::Texture;
using Geometry::BoundingBox;
using Geometry::Vector2;
using Geometry::Vector3;
using Varnis::Voxel::Data::VoxelNodeData;
using Varnis::Voxel::Data::VoxelTerrainData;

namespace {

constexpr std::uint32_t kWater = 0xFF0000FF;

std::uint32_t LayersFor(const VoxelBakerConfig& config) {
    std::uint32_t ignored = 0;
    if (CUtils::Trim(config.ignoreLayers).empty()) {
        ignored = ::Engine::Layers::MaskOf(2);
    } else {
        for (const std::string_view name : CUtils::Split(config.ignoreLayers, ','))
            ignored |= ::Engine::Layers::MaskOf(name);
    }
    return ::Engine::Layers::All & ~ignored;
}

// Finds the colours of what is hit.
class Colours {
public:
    explicit Colours(const VoxelBakerConfig& config) : config_(config) {}

    // Sets the colour and the base line of `node`.
    void Paint(const SceneQueries::Hit& hit, VoxelNodeData& node) {
        const std::string_view layer = ::Engine::Layers::NameOf(hit.Object->Layer());
        node.BaseLine = layer == config_.layerBaseLine;
        const std::optional<std::uint32_t> pixel = config_.useMeshColor ? PixelAt(hit) : std::nullopt;
        if (pixel) {
            node.Color = *pixel;
        } else if (node.BaseLine || layer == config_.layerNavLayer) {
            node.Color = 0xFF00FF00;
        } else if (layer == config_.layerWater) {
            node.Color = kWater;
        } else if (layer == config_.layerDummyLayer) {
            node.Color = 0xFF000000;
        } else {
            node.Color = 0xFFFFFFFF;
        }
    }

private:
    std::optional<std::uint32_t> PixelAt(const SceneQueries::Hit& hit) {
        const auto renderer = hit.Object->GetComponent<::Engine::Renderer>();
        if (!renderer || renderer->SharedMaterials().empty() || !renderer->SharedMaterials()[0]) return {};
        const auto texture = renderer->SharedMaterials()[0]->GetTexture(::Engine::Material::MainTexture);
        const std::shared_ptr<const Texture> readable = texture ? ReadableOf(texture) : nullptr;
        if (readable == nullptr) return {};
        const auto place = [&texture](float part, int length) {
            if (texture->Repeats) part -= std::floor(part);
            return std::clamp(TruncateTo<int>(part * static_cast<float>(length)), 0, length - 1);
        };
        const ::Engine::Colour colour = readable->Pixel(place(hit.Texture.X, readable->Width()),
                                                        place(hit.Texture.Y, readable->Height()));
        return VoxelTerrainData::FromARGB(colour.A, colour.R, colour.G, colour.B);
    }

    // Null if the pixels cannot be read: packed textures need an application that draws.
    std::shared_ptr<const Texture> ReadableOf(const std::shared_ptr<Texture>& texture) {
        const bool hasPixels = texture->Format() == ::Engine::PixelFormat::Rgba8 ||
                               texture->Format() == ::Engine::PixelFormat::Alpha8;
        if (texture->IsReadable() && hasPixels) return texture;
        const auto [copy, isNew] = copies_.try_emplace(texture);
        ::Engine::IPainter* const painter = ::Engine::Application::Current().Painter();
        if (isNew && painter != nullptr) {
            copy->second = Texture::CreateTarget(texture->Width(), texture->Height());
            painter->Copy(*texture, *copy->second);
            copy->second->ReadBack();
        }
        return copy->second;
    }

    const VoxelBakerConfig& config_;
    std::map<std::shared_ptr<Texture>, std::shared_ptr<Texture>> copies_;
};

// Gives a collider to every mesh of the scene, for as long as this object lives.
class AddedColliders {
public:
    AddedColliders(::Engine::Scenes& scenes, bool isWanted) {
        if (!isWanted) return;
        for (::Engine::Component* const renderer : scenes.FindComponents<::Engine::MeshRenderer>())
            if (GameObject& object = renderer->Object(); !object.GetComponent<MeshCollider>())
                colliders_.push_back(object.AddComponent<MeshCollider>());
    }
    ~AddedColliders() {
        for (const auto& collider : colliders_)
            if (collider) collider->Remove();
    }
    AddedColliders(const AddedColliders&) = delete;
    AddedColliders& operator=(const AddedColliders&) = delete;

private:
    std::vector<::Engine::Handle<MeshCollider>> colliders_;
};

// Finds out what stands in one cell after the other.
class Sampler {
public:
    Sampler(const VoxelBakerConfig& config, ::Engine::Scenes& scenes)
        : config_(config),
          added_(scenes, config.autoBindMeshCollider),
          scene_(scenes, LayersFor(config)),
          colours_(config) {
        scene_.HitsBackFaces = true;
    }

    // `corner` is the one with the lowest X and Z.
    Ref<Array<VoxelNodeData>> Sample(const Vector2& corner) {
        const float width = config_.width;
        const Vector2 centre(corner.X + width / 2, corner.Y + width / 2);
        objects_.clear();
        for (const Vector2& place :
             {centre, corner, Vector2(corner.X, corner.Y + width),
              Vector2(corner.X + width, corner.Y + width), Vector2(corner.X + width, corner.Y)})
            Test(place, [this](const Vector3& from, SceneQueries::Way way) {
                return scene_.CastRay(
                    from, way == SceneQueries::Way::Up ? ::Engine::Space::Up : -::Engine::Space::Up);
            });
        if (config_.useBoxCast)
            Test(centre, [this, width](const Vector3& from, SceneQueries::Way way) {
                return scene_.CastBox(from, Vector3(width / 2), way);
            });

        std::vector<VoxelNodeData> nodes;
        for (const auto& [object, extent] : objects_) Split(centre, extent, nodes);
        std::ranges::stable_sort(nodes, {}, &VoxelNodeData::Upward);
        if (nodes.empty()) {
            VoxelNodeData& node = nodes.emplace_back();
            node.Upward = config_.minLevel;
            node.Downward = config_.minLevel - config_.minHeight;
        }
        auto column = MakeRef<Array<VoxelNodeData>>(static_cast<int>(nodes.size()));
        std::ranges::copy(nodes, column->begin());
        return column;
    }

private:
    // Looks from above and from below, and extends each object to where it was hit.
    template <class Cast>
    void Test(const Vector2& place, const Cast& cast) {
        const float limit = std::abs(config_.raycastLimit);
        std::vector<SceneQueries::Hit> hits = cast({place.X, limit, place.Y}, SceneQueries::Way::Down);
        const std::vector<SceneQueries::Hit> fromBelow =
            cast({place.X, -limit, place.Y}, SceneQueries::Way::Up);
        hits.insert(hits.end(), fromBelow.begin(), fromBelow.end());
        std::ranges::stable_sort(hits, std::ranges::greater(),
                                 [](const SceneQueries::Hit& hit) { return hit.Place.Y; });
        for (const SceneQueries::Hit& hit : hits) {
            auto known =
                std::ranges::find(objects_, hit.Object, &std::pair<GameObject*, VoxelNodeData>::first);
            if (known == objects_.end()) {
                known = objects_.insert(known, {hit.Object, {}});
                known->second.Upward = known->second.Downward = hit.Place.Y;
                // The highest hit gives the colour.
                colours_.Paint(hit, known->second);
            }
            known->second.Upward = std::max(known->second.Upward, hit.Place.Y);
            known->second.Downward = std::min(known->second.Downward, hit.Place.Y);
        }
    }

    // An object with a gap between its top and its bottom becomes several nodes.
    void Split(const Vector2& centre, const VoxelNodeData& extent, std::vector<VoxelNodeData>& nodes) const {
        const float step = config_.minHeight;
        const Vector3 half(config_.width / 2, step / 2, config_.width / 2);
        nodes.push_back(extent);
        bool isOpen = true;
        for (int i = 0;; ++i) {
            const float height = extent.Downward + step * static_cast<float>(i);
            if (!(height <= extent.Upward)) break;
            const Vector3 middle(centre.X, height, centre.Y);
            const bool isFilled = scene_.IsFilled({middle - half, middle + half});
            if (isFilled && !isOpen) {
                nodes.push_back(extent);
                nodes.back().BaseLine = false;
                nodes.back().Downward = std::max(height - step / 2, extent.Downward);
            }
            if (isFilled) {
                nodes.back().Upward = std::min(height + step / 2, extent.Upward);
            } else if (isOpen) {
                nodes.back().Upward = std::max(height - step / 2, extent.Downward);
            }
            isOpen = isFilled;
        }
        nodes.back().Upward = extent.Upward;
    }

    const VoxelBakerConfig& config_;
    const AddedColliders added_;
    SceneQueries scene_;
    Colours colours_;
    // What stands in the current cell, in the order in which it was found.
    std::vector<std::pair<GameObject*, VoxelNodeData>> objects_;
};

}  // namespace

std::uint32_t VoxelBaker::ColorToUint(const Geometry::Vector4& c) {
    const auto toByte = [](float part) {
        return static_cast<int>(std::nearbyint(std::clamp(part, 0.0F, 1.0F) * 255));
    };
    return VoxelTerrainData::FromARGB(toByte(c.W), toByte(c.X), toByte(c.Y), toByte(c.Z));
}

Geometry::Vector4 VoxelBaker::UintToColor(std::uint32_t d) {
    Geometry::Vector4 color;
    Colors::DecodeARGB(d, color.X, color.Y, color.Z, color.W);
    return color;
}

std::uint8_t VoxelBaker::FloatToInt(float f) {
    return static_cast<std::uint8_t>(std::clamp(std::floor(f * 256), 0.0F, 255.0F));
}

void VoxelBaker::MergeVoxels(std::vector<VoxelNodeData>& voxels, float minLevel) {
    constexpr float thinnest = 0.5F;
    constexpr float nearest = 2;
    std::ranges::stable_sort(voxels, {}, &VoxelNodeData::Upward);
    int water = -1;
    int baseLine = -1;
    for (int i = 1; i < std::ssize(voxels); ++i) {
        const VoxelNodeData& voxel = voxels[static_cast<std::size_t>(i)];
        if (voxel.Color == kWater) water = i;
        if (voxel.BaseLine) baseLine = i;
    }
    for (VoxelNodeData& voxel : voxels)
        if (voxel.Upward - voxel.Downward < thinnest) voxel.Downward = voxel.Upward - thinnest;

    for (int i = static_cast<int>(voxels.size()) - 1; i >= 0; --i) {
        const VoxelNodeData current = voxels[static_cast<std::size_t>(i)];
        if (current.Upward < minLevel || i < water || i < baseLine) {
            Adjusts(voxels, water, baseLine, i);
            continue;
        }
        if (i == 0) continue;
        VoxelNodeData& below = voxels[static_cast<std::size_t>(i - 1)];
        if (!(current.Downward - below.Upward < nearest)) continue;
        below.Upward = current.Upward;
        below.Color = current.Color;
        below.Downward = std::min(below.Downward, current.Downward);
        Adjusts(voxels, water, baseLine, i);
    }
    if (!voxels.empty()) voxels.front().Downward = minLevel;
}

void VoxelBaker::Adjusts(std::vector<VoxelNodeData>& voxels, int& water_index, int& baseline, int i) {
    for (int* const index : {&baseline, &water_index}) {
        if (*index == i)
            *index = -1;
        else if (*index > i)
            --*index;
    }
    voxels.erase(voxels.begin() + i);
}

VoxelBaker::VoxelBaker(VoxelBakerConfig config) : config_(std::move(config)) {
    for (const float length : {config_.width, config_.minHeight})
        if (!(length > 0) || !std::isfinite(length))
            throw ArgumentException("Cells and steps have a length above 0.");
}

Ref<VoxelTerrainData> VoxelBaker::Bake(const VoxelAABB& region, const Progress& progress) const {
    const BoundingBox bounds = region.GetBounds();
    auto data = MakeRef<VoxelTerrainData>();
    data->GridSize = config_.width;
    data->MinHeight = config_.minHeight;
    data->XLength = TruncateTo<int>(bounds.Size().X / config_.width);
    data->YLength = TruncateTo<int>(bounds.Size().Z / config_.width);
    Varnis::Voxel::Data::VoxelTerrain3D::CheckSize(config_.width, data->XLength, data->YLength);
    data->MinX = bounds.Min.X;
    data->MinY = bounds.Min.Z;
    data->MaxX = bounds.Max.X;
    data->MaxY = bounds.Max.Z;
    data->Grids = MakeRef<Array2D<Ref<Array<VoxelNodeData>>>>(data->XLength, data->YLength);

    Sampler sampler(config_, region.Object().Home());
    for (int i = 0; i < data->XLength; ++i) {
        for (int j = 0; j < data->YLength; ++j) {
            const float done =
                static_cast<float>(i * data->YLength + j) / static_cast<float>(data->Grids->Count());
            if (progress && progress(Format("Ray Test : {0} , {1}", i, j), done)) return nullptr;
            (*data->Grids)(i, j) = sampler.Sample({bounds.Min.X + config_.width * static_cast<float>(i),
                                                   bounds.Min.Z + config_.width * static_cast<float>(j)});
        }
    }
    return data;
}

void VoxelBaker::RunBakeToXml(const VoxelAABB* root, const std::string& outputPath,
                              const Progress& progress) const {
    const Ref<Log::Logger> log = Log::LoggerFactory::GetLogger("VoxelBaker");
    if (root == nullptr) {
        log->Error("Can not find root object : root object must has 'VoxelAABB' Component");
        return;
    }
    Stopwatch stopwatch;
    const Ref<VoxelTerrainData> data = Bake(*root, progress);
    if (!data) return;
    log->InfoFormat("ray cast time: {0}", stopwatch.Lap());

    const std::string archive = outputPath + ".zip";
    const auto logSaved = [&] { log->InfoFormat("save time: {0} : {1}", stopwatch.Lap(), archive); };
    IO::StringWriter writer;
    const auto tell = [&](std::string_view place, float done) {
        return progress && progress("Encode Voxt : " + std::string(place), done);
    };
    if (Varnis::Voxel::Data::VoxelTerrainText::SaveToText(*data, writer, tell)) return logSaved();
    IO::CFiles::WriteAllText(outputPath, writer.ToString());
    if (progress && progress("Encode Zip : " + archive, 1)) return;
    const auto zip = Zarcle::ZipUtil::CreateZipFile(archive);
    zip->AddFile(std::filesystem::path(outputPath).filename().string(), outputPath);
    zip->Close();
    logSaved();
}

}  // namespace Varnis::Engine3D::Voxel
