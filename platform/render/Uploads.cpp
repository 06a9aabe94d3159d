/*
 * Copies meshes and pictures to the device in portions and keeps the result in the asset itself,
 * marked with the number of the Uploads that made it, so that another Uploads does not take it for
 * its own. Begin finds or makes this record, and Continue copies the next portion and counts how
 * far it has come. Get does all of it at once, while Prepare and the public Continue stop early to
 * spread the work over frames. Packed pictures are unpacked on another thread between Begin and
 * Continue.
 */
#include "platform/render/Uploads.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstddef>
#include <utility>

#include "platform/engine/view/Looks.h"

namespace Render {

namespace {

using Engine::Mesh;
using Engine::Vertex;
using Graphics::Attribute;

constexpr std::size_t PartBytes = 1 << 20;
// The largest std::size_t, so that a limit computed from it lies above what is left to copy.
constexpr std::size_t All = static_cast<std::size_t>(-1);

using Clock = std::chrono::steady_clock;
// How long a frame may copy pictures that will show soon: this long, and a longer frame this share of its
// length. Otherwise a slow machine, which also copies slowly, would need very many frames.
constexpr double SecondsPerFrame = 0.003;
// A frame of 50 ms allows 5 ms. One of 16 ms would allow only 1.6 ms, so there the 3 ms above
// apply.
constexpr double ShareOfFrame = 0.1;
// How long a packed picture stays without being shown, so that a player who goes back soon does not wait for
// it.
constexpr double SecondsKept = 10;

// Finds for each bone the first one that is the same. Attempt 0, before a renderer is known: bones with an
// equal bind pose. Attempt 1: those that also have the same object in the renderer. From 2 on, when two
// renderers did not agree: none but itself.
void FindTwins(const Mesh& mesh, BoneList bones, int attempt, std::vector<std::uint8_t>& twins) {
    // Twins are stored as bytes, which can number 256 bones.
    const std::size_t count = std::min<std::size_t>(mesh.BindPoses.size(), 256);
    const auto isTwin = [&](std::size_t a, std::size_t b) {
        // Attempt 1 reads the renderer's bones up to count; Begin gets there only with a list that
        // is long enough.
        return mesh.BindPoses[a] == mesh.BindPoses[b] && (attempt == 0 || bones[a] == bones[b]);
    };
    twins.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        // Bind poses A, B, A give the twins 0, 1, 0. As the search starts from 0, a twin is itself
        // the first of its kind and never leads on to another bone.
        std::size_t first = attempt < 2 ? 0 : i;
        while (first < i && !isTwin(first, i)) ++first;
        twins[i] = static_cast<std::uint8_t>(first);
    }
}

// Tells whether bones that were merged are also the same object in this renderer: the twins 0, 1,
// 0 need bones[2] to equal bones[0]. A list that is too short cannot be checked and passes. A mesh
// of attempt 2 has no twins and fits every list, which ends the attempts.
bool Fits(const DeviceMesh& mesh, BoneList bones) {
    if (bones.size() < mesh.Twins.size()) return true;
    for (std::size_t i = 0; i < mesh.Twins.size(); ++i)
        if (mesh.Twins[i] != i && !(bones[i] == bones[mesh.Twins[i]])) return false;
    return true;
}

bool IsFace(const Vertex& vertex) {
    return vertex.Accent.A == static_cast<std::uint8_t>(Engine::Look::Face);
}

// The bones that vertices follow, without twins, and those whose position tells the look of a face.
std::vector<DeviceMesh::Bone> FindBones(const Mesh& mesh, const std::vector<std::uint8_t>& twins) {
    std::array<bool, 256> isUsed{}, isFace{};
    for (const Vertex& vertex : mesh.Vertices)
        for (std::size_t i = 0; i < 4; ++i) {
            // Vertices may name a bone that the mesh does not have. It is left out here, and
            // Continue writes place 0 for it.
            if (vertex.Bones[i] >= twins.size()) continue;
            const std::uint8_t bone = twins[vertex.Bones[i]];
            if (vertex.Weights[i] > 0) isUsed[bone] = true;
            // In a face, a fourth bone without weight does not move the vertex; it names the bone
            // whose position is data.
            if (vertex.Weights[i] == 0 && i == 3 && IsFace(vertex)) isFace[bone] = true;
        }
    std::vector<DeviceMesh::Bone> bones;
    // Goes up by index, and the place in this list is the number that Continue writes into the
    // vertices. A bone that also moves vertices counts as an ordinary one.
    for (std::size_t i = 0; i < 256; ++i)
        if (isUsed[i] || isFace[i]) bones.push_back({static_cast<std::uint8_t>(i), !isUsed[i]});
    return bones;
}

std::vector<std::uint32_t> FindLooks(const Mesh& mesh) {
    std::vector<std::uint32_t> looks;
    for (const Mesh::Part& part : mesh.Parts) {
        std::uint32_t& all = looks.emplace_back(0);
        // Parts are ranges of the index list, so vertices are reached through it. An Accent.A of 3
        // sets the bit with the value 8; the mask keeps the shift below 32, beyond which it would
        // be undefined.
        for (std::uint32_t i = part.Start; i < part.Start + part.Count; ++i)
            all |= 1u << (mesh.Vertices[mesh.Triangles[i]].Accent.A & 31);
    }
    return looks;
}

std::size_t SizeOf(const Engine::Texture& texture) {
    return Graphics::BytesOf(texture.Format(), texture.Width(), texture.Height());
}

bool IsUnpacking(const DeviceTexture& texture) {
    // The future is invalid for pictures that are not packed and after its result was taken, and
    // waiting on it would then be undefined. A wait of 0 seconds only asks for the state.
    return texture.Unpacking.valid() &&
           texture.Unpacking.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

}  // namespace

std::span<const Attribute> VertexAttributes() {
    using Kind = Graphics::AttributeKind;
    // Static, because the returned span points into it.
    static constexpr Attribute attributes[] = {
        {Kind::Floats3, offsetof(Vertex, Place)},   {Kind::Floats3, offsetof(Vertex, Normal)},
        {Kind::Floats2, offsetof(Vertex, Texture)}, {Kind::Floats2, offsetof(Vertex, Texture2)},
        {Kind::Parts4, offsetof(Vertex, Colour)},   {Kind::Parts4, offsetof(Vertex, Accent)},
        {Kind::Numbers4, offsetof(Vertex, Bones)},  {Kind::Parts4, offsetof(Vertex, Weights)},
    };
    return attributes;
}

Uploads::Uploads(Graphics::IDevice& device, Warn warn)
    : device_(device), warn_(std::move(warn)), number_([] {
          // Counts from 1, so the Owner 0 of an emptied record matches no Uploads.
          static std::atomic<std::uint64_t> last = 0;
          return ++last;
      }()) {
    const auto makePixel = [&](std::uint32_t colour) {
        auto pixel = device_.CreateTexture({.Width = 1, .Height = 1});
        device_.WriteRows(*pixel, 0, 1, std::as_bytes(std::span(&colour, 1)));
        return pixel;
    };
    white_ = makePixel(0xffffffff);
    nothing_ = makePixel(0);
}

// ---- Meshes

DeviceMesh& Uploads::Begin(const Mesh& mesh, BoneList bones) {
    auto* known = static_cast<DeviceMesh*>(mesh.Device.Kept.get());
    const bool isKnown = known && known->Owner == number_;
    if (isKnown && Fits(*known, bones)) return *known;

    const auto made = std::make_shared<DeviceMesh>();
    made->Owner = number_;
    // Without a full list of bones, twins are guessed from the bind poses alone. The first
    // renderer that contradicts this leads to attempt 1, which uses its bones, and the next one
    // that does not fit leads to attempt 2, without twins.
    made->Attempt = isKnown                                                 ? known->Attempt + 1
                    : bones.empty() || bones.size() < mesh.BindPoses.size() ? 0
                                                                            : 1;
    made->Number = ++meshes_;
    FindTwins(mesh, bones, made->Attempt, made->Twins);
    made->Bones = FindBones(mesh, made->Twins);
    made->PartLooks = FindLooks(mesh);
    made->Geometry = device_.CreateGeometry({.Attributes = VertexAttributes(),
                                             .BytesPerVertex = sizeof(Vertex),
                                             .Vertices = mesh.Vertices.size(),
                                             .Indices = mesh.Triangles.size()});
    // Calls of the current drawing may still point to the old geometry, so it lives on until the
    // next Begin().
    if (isKnown) retired_.push_back(std::move(mesh.Device.Kept));
    mesh.Device.Kept = made;
    return *made;
}

bool Uploads::Continue(const Mesh& mesh, DeviceMesh& to, std::size_t bytes) {
    if (to.Vertices < mesh.Vertices.size()) {
        // Only whole vertices are copied, so a portion has to be at least as large as one vertex
        // to get on.
        const std::size_t count = std::min(mesh.Vertices.size() - to.Vertices, bytes / sizeof(Vertex));
        std::span<const Vertex> part(&mesh.Vertices[to.Vertices], count);
        if (!to.Bones.empty()) {
            // Leads from a bone's index to its place in to.Bones. If that list holds the bones 0,
            // 4 and 7, bone 7 becomes 2, and a bone 6 with the twin 4 becomes 1.
            std::array<std::uint8_t, 256> places{};
            for (std::size_t i = 0; i < to.Bones.size(); ++i)
                places[to.Bones[i].Index] = static_cast<std::uint8_t>(i);
            // Renumbers a copy, since the mesh has to keep its own bone numbers for later uploads.
            // The member keeps its memory from one portion to the next.
            vertices_.assign(part.begin(), part.end());
            for (Vertex& vertex : vertices_)
                for (std::uint8_t& bone : vertex.Bones)
                    bone = bone < to.Twins.size() ? places[to.Twins[bone]] : std::uint8_t{0};
            part = vertices_;
        }
        // This offset is in bytes, while WriteIndices takes its own in indices.
        device_.WriteVertices(*to.Geometry, to.Vertices * sizeof(Vertex), std::as_bytes(part));
        to.Vertices += count;
        bytes -= std::min(bytes, part.size_bytes());
    }
    // Both counters are independent, so the few bytes that are too short for another vertex may
    // already go to indices.
    if (to.Indices < mesh.Triangles.size() && bytes >= sizeof(std::uint32_t)) {
        const std::size_t count = std::min(mesh.Triangles.size() - to.Indices, bytes / sizeof(std::uint32_t));
        device_.WriteIndices(*to.Geometry, to.Indices, {&mesh.Triangles[to.Indices], count});
        to.Indices += count;
    }
    return to.Vertices < mesh.Vertices.size() || to.Indices < mesh.Triangles.size();
}

const DeviceMesh& Uploads::Get(const Mesh& mesh, BoneList bones) {
    DeviceMesh& to = Begin(mesh, bones);
    while (Continue(mesh, to, All)) {
    }
    return to;
}

bool Uploads::Continue(const Mesh& mesh) {
    // An empty list fits a mesh that is already known and otherwise starts with attempt 0. A later
    // Get with bones that do not fit uploads the mesh again.
    return Continue(mesh, Begin(mesh, {}), PartBytes);
}

// ---- Pictures

DeviceTexture& Uploads::Begin(const Engine::Texture& texture) {
    auto* known = static_cast<DeviceTexture*>(texture.Device.Kept.get());
    // Taken even if there is no record yet, since a new one copies all rows from the first on
    // anyway.
    const auto [first, end] = texture.TakeChanges();
    if (known && known->Owner == number_) {
        known->LastUse = seconds_;
        // Only rows that are on the device already need writing again. If rows 10 to 50 changed
        // and 30 are there, this writes 20 rows, and Continue brings the others in their new
        // state.
        const int rows = std::min(end, known->Rows) - first;
        if (rows > 0 && !known->IsPlaceholder) WriteRows(texture, *known, first, rows);
        return *known;
    }

    const auto made = std::make_shared<DeviceTexture>();
    made->Owner = number_;
    made->LastUse = seconds_;
    if (device_.CanShow(texture.Format())) {
        if (const auto packed = texture.Packed()) {
            // The size is computed here, so that the thread does not touch the texture. A future
            // from std::async waits in its destructor, so dropping the record during the work
            // blocks until it ends.
            made->Unpacking = std::async(std::launch::async,
                                         [packed, size = SizeOf(texture)] { return packed->Unpack(size); });
            // A weak pointer, so that this list does not keep the picture alive after its asset.
            unpacked_.push_back(made);
        }
    } else {
        // Black and pink squares, which cannot be taken for the picture.
        made->Texture = device_.CreateTexture({.Width = 2, .Height = 2, .IsSmooth = false, .Repeats = true});
        constexpr std::array<std::uint32_t, 4> squares = {0xffff00ff, 0xff000000, 0xff000000, 0xffff00ff};
        device_.WriteRows(*made->Texture, 0, 2, std::as_bytes(std::span(squares)));
        // Counts as complete, so that Continue copies nothing over the squares and Prepare does
        // not wait for them.
        made->Rows = texture.Height();
        made->IsPlaceholder = true;
        const std::uint32_t format = 1u << static_cast<int>(texture.Format());
        // One bit for each format, so that many pictures of the same format cause one warning.
        if ((refused_ & format) == 0)
            warn_("This machine cannot draw pictures of the format " +
                  std::to_string(static_cast<int>(texture.Format())) + ", as " + texture.Name() +
                  " has it. They show as squares.");
        refused_ |= format;
    }
    texture.Device.Kept = made;
    return *made;
}

void Uploads::WriteRows(const Engine::Texture& texture, DeviceTexture& to, int first, int rows) {
    const std::span<const std::byte> pixels = texture.IsReadable() ? texture.Bytes() : to.Pixels;
    const std::size_t row = pixels.size() / static_cast<std::size_t>(texture.Height());
    const auto start = static_cast<std::size_t>(first) * row;
    // When all rows are written, the whole span goes over, so it does not matter whether the bytes
    // divide evenly by the height.
    device_.WriteRows(
        *to.Texture, first, rows,
        rows == texture.Height() ? pixels : pixels.subspan(start, static_cast<std::size_t>(rows) * row));
}

// Waits if the thread is still at work. Taking the result makes the future invalid, so this
// happens once for each record.
void Uploads::TakeUnpacked(const Engine::Texture& texture, DeviceTexture& to) {
    try {
        to.Pixels = to.Unpacking.get();
    } catch (const std::exception& error) {
        warn_("The picture " + texture.Name() + " stays empty: " + error.what());
        // The assignment did not take place, so this fills an empty list with zeros, in the size
        // that WriteRows expects.
        to.Pixels.resize(SizeOf(texture));
    }
}

void Uploads::Continue(const Engine::Texture& texture, DeviceTexture& to, std::size_t bytes) {
    const int left = texture.Height() - to.Rows;
    if (left == 0) return;
    if (to.Unpacking.valid()) TakeUnpacked(texture, to);
    // Made as late as this, since some drivers fill new textures, which takes longer than all the rest.
    if (!to.Texture)
        to.Texture = device_.CreateTexture({.Width = texture.Width(),
                                            .Height = texture.Height(),
                                            .Format = texture.Format(),
                                            .IsSmooth = texture.IsSmooth,
                                            .Repeats = texture.Repeats});
    const std::size_t row = SizeOf(texture) / static_cast<std::size_t>(texture.Height());
    // Packed formats have to be written as a whole.
    const bool isLast = Graphics::IsPacked(texture.Format()) || bytes / row >= static_cast<std::size_t>(left);
    // With rows of 4096 bytes, a portion of 1048576 bytes holds 256 rows. At least one row is
    // copied, so that a picture with longer rows also gets done.
    const int rows = isLast ? left : std::max(1, static_cast<int>(bytes / row));
    WriteRows(texture, to, to.Rows, rows);
    to.Rows += rows;
    // Frees the memory, which "= {}" would keep.
    if (isLast) to.Pixels = std::vector<std::byte>();
}

// Blocks until the picture is complete, also while it is still being unpacked. Targets have no
// pixels to copy.
const Graphics::Texture& Uploads::Get(const Engine::Texture& texture) {
    if (texture.IsTarget()) return TargetOf(texture).Picture();
    DeviceTexture& to = Begin(texture);
    Continue(texture, to, All);
    return to.Picture();
}

bool Uploads::Prepare(const Engine::Overlay& overlay) {
    const auto end =
        Clock::now() + std::chrono::duration<double>(std::max(SecondsPerFrame, ShareOfFrame * frameSeconds_));
    bool isComplete = true;
    bool hasCopied = false;
    for (const Engine::Overlay::Layer& layer : overlay.Layers) {
        if (!layer.Picture || layer.Picture->IsTarget()) continue;
        // Begin starts unpacking for all pictures, also after the time of this frame is over.
        DeviceTexture& to = Begin(*layer.Picture);
        const int rows = layer.Picture->Height();
        // The first portion of a call is copied whatever the time, so that loading gets on in
        // every frame that has something ready; after it the clock decides, for all layers
        // together. Pictures that are still being unpacked are passed over, since Continue would
        // wait for them.
        while (to.Rows < rows && !IsUnpacking(to) && (!hasCopied || Clock::now() < end)) {
            Continue(*layer.Picture, to, PartBytes);
            hasCopied = true;
        }
        isComplete &= to.Rows == rows;
    }
    return isComplete;
}

void Uploads::EndFrame(double seconds) {
    // The exchange stores the new time and returns the old one: 12.48 followed by 12.50 gives
    // 0.02.
    frameSeconds_ = seconds - std::exchange(seconds_, seconds);
    std::erase_if(unpacked_, [&](const std::weak_ptr<DeviceTexture>& weak) {
        const auto texture = weak.lock();
        if (texture && seconds - texture->LastUse < SecondsKept) return false;
        // Empties the record that the asset still holds. Its Owner becomes 0, so the next Begin
        // starts afresh. References to the picture end here, which is why all drawings have to be
        // over.
        if (texture) *texture = {};
        return true;
    });
}

const Graphics::Target& Uploads::TargetOf(const Engine::Texture& texture) {
    const auto* const known = static_cast<DeviceTexture*>(texture.Device.Kept.get());
    // Takes an existing target with whatever number of samples it has, so that reading a picture
    // does not replace it.
    return known && known->Owner == number_ ? *known->Target : TargetOf(texture, 0);
}

const Graphics::Target& Uploads::TargetOf(const Engine::Texture& texture, int samples) {
    const auto* const known = static_cast<DeviceTexture*>(texture.Device.Kept.get());
    // A picture that is still needed outweighs a new number of samples; the change then waits
    // until the texture is discarded.
    if (known && known->Owner == number_ && (known->Samples == samples || !texture.IsDiscarded()))
        return *known->Target;
    const auto made = std::make_shared<DeviceTexture>();
    made->Owner = number_;
    made->Samples = samples;
    made->Target = device_.CreateTarget({.Width = texture.Width(),
                                         .Height = texture.Height(),
                                         .Samples = samples,
                                         .IsSmooth = texture.IsSmooth});
    texture.Device.Kept = made;
    return *made->Target;
}

}  // namespace Render
