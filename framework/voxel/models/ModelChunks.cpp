#include "framework/voxel/models/ModelChunks.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "framework/core/util/Colors.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/files/Section.h"
#include "framework/voxel/models/SceneGraph.h"

namespace Varnis::Voxel::Models {

using Geometry::Location3D;
using Geometry::Vector3;

namespace {

constexpr std::size_t kIdLength = 4;

template <class C>
std::unique_ptr<Chunk> Make() {
    return std::make_unique<C>();
}
constexpr std::pair<std::string_view, std::unique_ptr<Chunk> (*)()> kKinds[] = {
    {"MAIN", Make<ChunkMain>},          {"PACK", Make<ChunkPack>},      {"SIZE", Make<ChunkSize>},
    {"XYZI", Make<ChunkXYZI>},          {"RGBA", Make<ChunkRGBA>},      {"MATT", Make<ChunkMATT>},
    {"nTRN", Make<ChunkTransformNode>}, {"nGRP", Make<ChunkGroupNode>}, {"nSHP", Make<ChunkShapeNode>},
    {"MATL", Make<ChunkMaterial>},      {"LAYR", Make<ChunkLayer>},
};

std::int32_t ReadCount(IO::IInputStream& input) {
    const std::int32_t count = input.GetS32();
    if (count < 0) throw FormatException("A count below 0 : " + ToText(count));
    return count;
}

Text ReadString(IO::IInputStream& input) {
    return ReplaceInvalidUtf8(AsText(input.GetRawBytes(ReadCount(input))));
}

// Raises DuplicateKeyException if a key comes twice.
Properties ReadDict(IO::IInputStream& input) {
    Properties dict;
    const std::int32_t count = ReadCount(input);
    for (std::int32_t i = 0; i < count; ++i) {
        Text key = ReadString(input);
        dict.Add(std::move(key), ReadString(input));
    }
    return dict;
}

// The value of a key as a number. 0 if there is none.
template <class T>
T NumberIn(const Properties& dict, std::string_view key) {
    T value{};
    if (const Text* const text = dict.Find(key)) ReadTableNumber(*text, value);
    return value;
}

Location3D ReadTranslation(const Properties& attributes) {
    const Text* const text = attributes.Find("_t");
    if (text == nullptr) return {};
    const std::vector<std::string_view> parts = CUtils::Split(*text, ' ');
    if (parts.size() < 3) throw FormatException("No translation : " + std::string(*text));
    return {ParseNumber<std::int32_t>(parts[0]), ParseNumber<std::int32_t>(parts[1]),
            ParseNumber<std::int32_t>(parts[2])};
}

Rotation ReadRotation(const Properties& attributes) {
    const Text* const text = attributes.Find("_r");
    std::uint8_t bits = 0;
    return text != nullptr && TryParseNumber(*text, bits) ? Rotation::FromByte(bits) : Rotation();
}

MaterialType MaterialTypeOf(const Properties& attributes) {
    constexpr std::string_view names[] = {"_diffuse", "_metal", "_glass", "_emit"};
    const Text* const text = attributes.Find("_type");
    const auto* const name = std::ranges::find(names, text != nullptr ? std::string_view(*text) : names[0]);
    return name != std::end(names) ? static_cast<MaterialType>(name - names) : MaterialType::Diffuse;
}

}  // namespace

// ---- Reading

std::unique_ptr<Chunk> Chunk::TryPickChunk(IO::IInputStream& input) {
    if (input.Length() - input.Position() < static_cast<std::int64_t>(kIdLength)) return nullptr;
    std::array<std::uint8_t, kIdLength> id;
    input.GetRawBytes(id);
    const auto* const kind =
        std::ranges::find(kKinds, AsText(id), [](const auto& known) { return known.first; });
    std::unique_ptr<Chunk> chunk = kind != std::end(kKinds) ? kind->second() : std::make_unique<DummyChunk>();
    chunk->ChunkID = AsText(id);
    return chunk;
}

void Chunk::Read(IO::IInputStream& input) {
    const IO::IOStream::Nesting<IOException> nesting(input);
    const std::int32_t contentBytes = input.GetS32();
    const std::int32_t childrenBytes = input.GetS32();
    const auto readPart = [&](const char* error, std::int32_t size, const auto& read) {
        if (size <= 0) return;
        try {
            const IO::BeginValidateBodySize body(input, size);
            read();
            body.Close();
        } catch (const std::exception& inner) {
            throw Exception(error + ChunkID + " Inner:" + inner.what(), std::current_exception());
        }
    };
    readPart("LoadChunkContentError:", contentBytes, [&] { ReadContent(input, contentBytes); });
    readPart("LoadChunkChildrenError:", childrenBytes, [&] {
        // The children of the outermost chunk end with the file, so nothing may follow them.
        while (std::unique_ptr<Chunk> child = TryPickChunk(input)) {
            child->Read(input);
            Children.push_back(std::move(child));
        }
        InitChildren();
    });
}

void DummyChunk::ReadContent(IO::IInputStream& input, std::int32_t size) {
    if (size > input.Length() - input.Position()) throw EOFException();
    input.SetPosition(input.Position() + size);
}

// ---- Models

std::string Cube::ToString() const {
    return Format("[X:{0} Y:{1} Z:{2} C:{3}]", X, Y, Z, ColorIndex);
}

std::uint32_t Color::RGBA() const noexcept {
    return Colors::EncodeRGBA(int{R}, int{G}, int{B}, int{A});
}

std::uint32_t Color::ARGB() const noexcept {
    return Colors::EncodeARGB(int{R}, int{G}, int{B}, int{A});
}

std::string Color::ToString() const {
    return Format("[R:{0} G:{1} B:{2} A:{3}]", R, G, B, A);
}

void ChunkPack::ReadContent(IO::IInputStream& input, std::int32_t) {
    NumModels = input.GetS32();
}

std::string ChunkSize::ToString() const {
    return Format("{0}:{1} {2} {3}", ChunkID, SizeX, SizeY, SizeZ);
}

void ChunkSize::ReadContent(IO::IInputStream& input, std::int32_t) {
    SizeX = input.GetS32();
    SizeY = input.GetS32();
    SizeZ = input.GetS32();
}

void ChunkXYZI::ReadContent(IO::IInputStream& input, std::int32_t) {
    const std::int32_t count = ReadCount(input);
    for (std::int32_t i = 0; i < count; ++i) {
        Cube& cube = Voxels.emplace_back();
        cube.X = input.GetU8();
        cube.Y = input.GetU8();
        cube.Z = input.GetU8();
        cube.ColorIndex = input.GetU8();
    }
}

void ChunkRGBA::ReadContent(IO::IInputStream& input, std::int32_t) {
    for (std::size_t i = 0; i < Palette.size(); ++i) {
        // The last colour in the file belongs to index 0.
        Color& color = Palette[(i + 1) % Palette.size()];
        color.R = input.GetU8();
        color.G = input.GetU8();
        color.B = input.GetU8();
        color.A = input.GetU8();
    }
}

std::unique_ptr<ChunkRGBA> ChunkRGBA::Default() {
    auto chunk = std::make_unique<ChunkRGBA>();
    chunk->ChunkID = "RGBA";
    Color* next = &chunk->Palette[1];
    const auto add = [&](int r, int g, int b) {
        *next++ = {static_cast<std::uint8_t>(r), static_cast<std::uint8_t>(g), static_cast<std::uint8_t>(b),
                   0xFF};
    };
    // All mixtures of six levels but black, then four ramps without those levels.
    for (int r = 0xFF; r >= 0; r -= 0x33)
        for (int g = 0xFF; g >= 0; g -= 0x33)
            for (int b = 0xFF; b >= 0; b -= 0x33)
                if (r + g + b > 0) add(r, g, b);
    for (const auto& [r, g, b] :
         {std::array{1, 0, 0}, std::array{0, 1, 0}, std::array{0, 0, 1}, std::array{1, 1, 1}})
        for (int level = 0xEE; level > 0; level -= 0x11)
            if (level % 0x33 != 0) add(r * level, g * level, b * level);
    return chunk;
}

// ---- Materials and layers

std::string ChunkMATT::ToString() const {
    return Format("{0}:{1}", ChunkID, ID);
}

void ChunkMATT::ReadContent(IO::IInputStream& input, std::int32_t size) {
    ID = input.GetS32();
    MattType = static_cast<MaterialType>(input.GetS32());
    MaterialWeight = input.GetF32();
    const std::int32_t bits = input.GetS32();
    bool* const flags[] = {&IsPlastic,     &IsRoughness, &IsSpecular, &IsIOR,
                           &IsAttenuation, &IsPower,     &IsGlow,     &IsTotalPower};
    for (std::size_t i = 0; i < std::size(flags); ++i) *flags[i] = (bits >> i & 1) != 0;
    for (std::int32_t i = 0; i < (size - 16) / 4; ++i) NormalizedPropertyValue.push_back(input.GetF32());
}

std::string ChunkMaterial::ToString() const {
    return Format("{0}:{1}", ChunkID, MaterialID);
}

void ChunkMaterial::ReadContent(IO::IInputStream& input, std::int32_t) {
    MaterialID = input.GetS32();
    MaterialAttributes = ReadDict(input);
    Type = MaterialTypeOf(MaterialAttributes);
    const std::pair<const char*, float*> fields[] = {
        {"_weight", &Weight}, {"_rough", &Rough}, {"_spec", &Spec},      {"_ior", &Ior},
        {"_att", &Att},       {"_flux", &Flux},   {"_plastic", &Plastic}};
    for (const auto& [name, field] : fields) *field = NumberIn<float>(MaterialAttributes, name);
}

std::string ChunkLayer::ToString() const {
    return Format("{0}:{1}", ChunkID, LayerID);
}

void ChunkLayer::ReadContent(IO::IInputStream& input, std::int32_t) {
    LayerID = input.GetS32();
    LayerAttributes = ReadDict(input);
    ReservedID = input.GetS32();
    Name = LayerAttributes.Get("_name");
    IsHidden = NumberIn<std::int32_t>(LayerAttributes, "_hidden") == 1;
}

// ---- Nodes

std::string SceneNode::ToString() const {
    return Format("{0}:{1}", ChunkID, NodeID);
}

void SceneNode::ReadContent(IO::IInputStream& input, std::int32_t) {
    NodeID = input.GetS32();
    NodeAttributes = ReadDict(input);
}

Rotation Rotation::FromByte(std::uint8_t bits) {
    const int columns[] = {bits & 3, bits >> 2 & 3};
    int last = 0;
    while (last == columns[0] || last == columns[1]) ++last;
    const auto row = [bits](int column, int sign) {
        const float value = (bits >> sign & 1) != 0 ? -1.0F : 1.0F;
        return Vector3(column == 0 ? value : 0, column == 1 ? value : 0, column == 2 ? value : 0);
    };
    Rotation rotation;
    rotation.Rows = {row(columns[0], 4), row(columns[1], 5), row(last, 6)};
    return rotation;
}

Vector3 Rotation::Turn(const Vector3& vector) const {
    return {Vector3::Dot(Rows[0], vector), Vector3::Dot(Rows[1], vector), Vector3::Dot(Rows[2], vector)};
}

std::string Rotation::ToString() const {
    std::string text;
    for (const Vector3& row : Rows) text += Format("\n[{0} {1} {2}]", row.X, row.Y, row.Z);
    return text;
}

void ChunkTransformNode::ReadContent(IO::IInputStream& input, std::int32_t size) {
    SceneNode::ReadContent(input, size);
    ChildNodeID = input.GetS32();
    ReservedID = input.GetS32();
    LayerID = input.GetS32();
    const std::int32_t count = ReadCount(input);
    for (std::int32_t i = 0; i < count; ++i) {
        Frame& frame = Frames.emplace_back();
        frame.FrameAttributes = ReadDict(input);
        frame.Rotation = ReadRotation(frame.FrameAttributes);
        frame.Translation = ReadTranslation(frame.FrameAttributes);
    }
}

void ChunkGroupNode::ReadContent(IO::IInputStream& input, std::int32_t size) {
    SceneNode::ReadContent(input, size);
    const std::int32_t count = ReadCount(input);
    for (std::int32_t i = 0; i < count; ++i) ChildrenID.push_back(input.GetS32());
}

std::string ChunkShapeNode::ShapeModel::ToString() const {
    return Format("[ModelID:{0}]", ModelID);
}

void ChunkShapeNode::ReadContent(IO::IInputStream& input, std::int32_t size) {
    SceneNode::ReadContent(input, size);
    const std::int32_t count = ReadCount(input);
    for (std::int32_t i = 0; i < count; ++i) {
        ShapeModel& model = Models.emplace_back();
        model.ModelID = input.GetS32();
        model.NodeAttributes = ReadDict(input);
    }
}

// ---- All of it

ChunkMain::ChunkMain() = default;
ChunkMain::~ChunkMain() = default;

void ChunkMain::InitChildren() {
    const std::vector<ChunkSize*> sizes = GetChildren<ChunkSize>();
    const std::vector<ChunkXYZI*> voxels = GetChildren<ChunkXYZI>();
    const auto* const pack = GetChild<ChunkPack>();
    const std::int64_t count = pack != nullptr ? pack->NumModels : voxels.empty() ? 0 : std::ssize(sizes);
    if (count < 0 || count > std::ssize(sizes) || count > std::ssize(voxels))
        throw FormatException(Format("There are not so many models : {0}", count));
    for (std::size_t i = 0; i < static_cast<std::size_t>(count); ++i) {
        Models.push_back({sizes[i], voxels[i]});
        TotalVoxelCount += std::ssize(voxels[i]->Voxels);
    }

    Palette = GetChild<ChunkRGBA>();
    if (Palette == nullptr) {
        defaultPalette_ = ChunkRGBA::Default();
        Palette = defaultPalette_.get();
    }
    Materials = GetChildren<ChunkMATT>();
    Scene = SceneGraph::InitSceneGraph(*this);
}

}  // namespace Varnis::Voxel::Models
