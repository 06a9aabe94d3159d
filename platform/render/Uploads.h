#pragma once

#include <functional>
#include <future>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/engine/assets/Mesh.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/view/Overlay.h"
#include "platform/graphics/IDevice.h"

namespace Render {

using BoneList = std::span<const Engine::Handle<Engine::GameObject>>;

// A mesh on the device.
struct DeviceMesh {
    std::uint64_t Owner = 0;
    std::uint32_t Number = 0;  // by which equal ones are found
    std::unique_ptr<Graphics::Geometry> Geometry;

    // A merged mesh names the same bone once for each of its parts. The device gets each of them once, and
    // none that no vertex follows.
    struct Bone {
        std::uint8_t Index = 0;  // in the renderer's list and the mesh's bind poses
        bool IsFace = false;     // its place tells how the face looks
    };
    std::vector<Bone> Bones;
    std::vector<std::uint8_t> Twins;  // for each bone of the renderer, the first one that is the same
    int Attempt = 0;                  // at finding them

    std::vector<std::uint32_t> PartLooks;  // for each part, a bit for each Engine::Look in it

    // How much is there.
    std::size_t Vertices = 0;
    std::size_t Indices = 0;
};

// A picture or a target on the device.
struct DeviceTexture {
    std::uint64_t Owner = 0;
    std::unique_ptr<Graphics::Texture> Texture;  // null before the first row
    std::unique_ptr<Graphics::Target> Target;
    int Rows = 0;  // how many are there
    bool IsPlaceholder = false;
    // Of a packed one, until all rows are there.
    std::future<std::vector<std::byte>> Unpacking;
    std::vector<std::byte> Pixels;
    double LastUse = 0;  // in seconds

    const Graphics::Texture& Picture() const { return Target ? Target->Picture() : *Texture; }
};

// Brings meshes and pictures to the device, where they stay as long as the asset. Only packed pictures leave
// it when nothing has shown them for a while: they can come again.
class Uploads {
public:
    using Warn = std::function<void(const std::string& warning)>;

    Uploads(Graphics::IDevice& device, Warn warn);

    // Before each drawing. What it gets below stays until the next one.
    void Begin() { retired_.clear(); }

    // Behind all drawings of a frame, at this time.
    void EndFrame(double seconds);

    // With `bones`, as that renderer has them.
    const DeviceMesh& Get(const Engine::Mesh& mesh, BoneList bones = {});
    const Graphics::Texture& Get(const Engine::Texture& texture);
    const Graphics::Texture& White() const noexcept { return *white_; }
    const Graphics::Texture& Nothing() const noexcept { return *nothing_; }
    // Of a texture that is a target.
    const Graphics::Target& TargetOf(const Engine::Texture& texture, int samples);

    // A part of it, of about a megabyte. False when all is there.
    bool Continue(const Engine::Mesh& mesh);
    // As much of these pictures as a frame has time for. True when all of them are there.
    bool Prepare(const Engine::Overlay& overlay);

private:
    DeviceMesh& Begin(const Engine::Mesh& mesh, BoneList bones);
    DeviceTexture& Begin(const Engine::Texture& texture);
    bool Continue(const Engine::Mesh& mesh, DeviceMesh& to, std::size_t bytes);
    bool Continue(const Engine::Texture& texture, DeviceTexture& to, std::size_t bytes);
    void TakeUnpacked(const Engine::Texture& texture, DeviceTexture& to);
    void WriteRows(const Engine::Texture& texture, DeviceTexture& to, int first, int rows);

    Graphics::IDevice& device_;
    const Warn warn_;
    const std::uint64_t number_;
    std::uint32_t meshes_ = 0;
    std::unique_ptr<Graphics::Texture> white_;
    std::unique_ptr<Graphics::Texture> nothing_;
    std::uint32_t refused_ = 0;  // formats that were warned of, a bit each
    std::vector<Engine::Vertex> vertices_;
    std::vector<std::shared_ptr<void>> retired_;
    std::vector<std::weak_ptr<DeviceTexture>> unpacked_;
    double seconds_ = 0;
};

// How Engine::Vertex lies in memory.
std::span<const Graphics::Attribute> VertexAttributes();

}  // namespace Render
