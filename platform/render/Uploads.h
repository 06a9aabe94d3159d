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
    std::uint32_t Number = 0;  // unique; sorts equal meshes side by side
    std::unique_ptr<Graphics::Geometry> Geometry;

    // A merged mesh lists the same bone once for each of its parts. The device gets each bone once, and only
    // those that vertices follow.
    struct Bone {
        std::uint8_t Index = 0;  // in the renderer's bones and the mesh's bind poses
        bool IsFace = false;     // its position is data: it tells how the face looks
    };
    std::vector<Bone> Bones;
    std::vector<std::uint8_t> Twins;  // for each bone, the first one that is the same
    int Attempt = 0;                  // see FindTwins

    std::vector<std::uint32_t> PartLooks;  // for each part, a bit for each Engine::Look in it

    // How many vertices and indices are on the device already.
    std::size_t Vertices = 0;
    std::size_t Indices = 0;
};

// A picture or a target on the device.
struct DeviceTexture {
    std::uint64_t Owner = 0;
    std::unique_ptr<Graphics::Texture> Texture;  // null before the first row
    std::unique_ptr<Graphics::Target> Target;
    int Samples = 0;  // of the target, as it was asked for
    int Rows = 0;     // how many rows are on the device already
    bool IsPlaceholder = false;
    // For packed pictures: the work on another thread, and its result until all rows are on the device.
    std::future<std::vector<std::byte>> Unpacking;
    std::vector<std::byte> Pixels;
    double LastUse = 0;  // in seconds

    const Graphics::Texture& Picture() const { return Target ? Target->Picture() : *Texture; }
};

// Copies meshes and pictures to the device, where they stay as long as the asset. Only packed pictures are
// removed when they have not been shown for a while, since they can be unpacked again.
class Uploads {
public:
    using Warn = std::function<void(const std::string& warning)>;

    Uploads(Graphics::IDevice& device, Warn warn);

    // Call it before each drawing. References that Get returns hold until the next call.
    void Begin() { retired_.clear(); }

    // Call it after all drawings of a frame. `seconds` is the current time.
    void EndFrame(double seconds);

    // `bones` are those of the renderer that shows the mesh.
    const DeviceMesh& Get(const Engine::Mesh& mesh, BoneList bones = {});
    const Graphics::Texture& Get(const Engine::Texture& texture);
    const Graphics::Texture& White() const noexcept { return *white_; }
    const Graphics::Texture& Nothing() const noexcept { return *nothing_; }
    // The target of a texture for which IsTarget() is true, as it is.
    const Graphics::Target& TargetOf(const Engine::Texture& texture);
    // The same to draw into. It is made anew when the number of samples has changed, unless its picture is
    // still needed.
    const Graphics::Target& TargetOf(const Engine::Texture& texture, int samples);

    // Copies about a megabyte of the mesh. Returns false when all of it is on the device.
    bool Continue(const Engine::Mesh& mesh);
    // Copies pictures of the overlay for a short part of the frame, and about a megabyte in any case. Returns
    // true when all of them are on the device.
    bool Prepare(const Engine::Overlay& overlay);

private:
    DeviceMesh& Begin(const Engine::Mesh& mesh, BoneList bones);
    DeviceTexture& Begin(const Engine::Texture& texture);
    bool Continue(const Engine::Mesh& mesh, DeviceMesh& to, std::size_t bytes);
    void Continue(const Engine::Texture& texture, DeviceTexture& to, std::size_t bytes);
    void TakeUnpacked(const Engine::Texture& texture, DeviceTexture& to);
    void WriteRows(const Engine::Texture& texture, DeviceTexture& to, int first, int rows);

    Graphics::IDevice& device_;
    const Warn warn_;
    const std::uint64_t number_;
    std::uint32_t meshes_ = 0;
    std::unique_ptr<Graphics::Texture> white_;
    std::unique_ptr<Graphics::Texture> nothing_;
    std::uint32_t refused_ = 0;  // a bit for each format of which a warning was logged
    std::vector<Engine::Vertex> vertices_;
    std::vector<std::shared_ptr<void>> retired_;
    std::vector<std::weak_ptr<DeviceTexture>> unpacked_;
    double seconds_ = 0;
    double frameSeconds_ = 0;  // how long the last frame was
};

// How Engine::Vertex lies in memory.
std::span<const Graphics::Attribute> VertexAttributes();

}  // namespace Render
