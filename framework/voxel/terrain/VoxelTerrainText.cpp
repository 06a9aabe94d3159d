#include "framework/voxel/terrain/VoxelTerrainText.h"

#include <algorithm>
#include <exception>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/reflect/xml/XmlSerializer.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data::VoxelTerrainText {

namespace {

using Column = Ref<Array<VoxelNodeData>>;

template <class T>
T Read(std::string_view text) {
    T value{};
    if (!ReadTableNumber(text, value)) throw FormatException("No number : " + std::string(text));
    return value;
}

// Returns what stands after the name in the next line. The names are only there for people.
std::string ReadValue(IO::TextReader& reader) {
    const Text line = reader.ReadLine();
    if (line.IsNull()) throw EOFException("The grid ends early.");
    const std::string_view text = line;
    const std::size_t sign = text.find('=');
    if (sign == std::string_view::npos) throw FormatException("No value : " + std::string(text));
    return std::string(text.substr(sign + 1));
}

VoxelNodeData ReadNode(IO::TextReader& reader) {
    const std::string line = ReadValue(reader);
    const std::vector<std::string_view> values = CUtils::Split(line, ',');
    if (values.size() != 4) throw FormatException("No layer : " + line);
    VoxelNodeData node;
    node.Color = Read<std::uint32_t>(values[0]);
    node.Upward = Read<float>(values[1]);
    node.Downward = Read<float>(values[2]);
    node.BaseLine = EqualsIgnoreCase(values[3], ToText(true));
    return node;
}

Column ReadColumn(IO::TextReader& reader) {
    const int count = Read<int>(ReadValue(reader));
    std::vector<VoxelNodeData> nodes;
    for (int i = 0; i < count; ++i) nodes.push_back(ReadNode(reader));
    auto column = MakeRef<Array<VoxelNodeData>>(static_cast<int>(nodes.size()));
    std::ranges::copy(nodes, column->begin());
    return column;
}

// Reads an element with a name of other programs into its field.
void SetField(XmlSerializer& serializer, const Value& data, const pugi::xml_node& element, bool& isHandled) {
    static constexpr std::pair<std::string_view, std::string_view> ofGrid[] = {{"size", "GridSize"},
                                                                               {"voxels", "Grids"}};
    static constexpr std::pair<std::string_view, std::string_view> ofNode[] = {
        {"color", "Color"}, {"upward", "Upward"}, {"downward", "Downward"}, {"baseline", "BaseLine"}};
    std::span<const std::pair<std::string_view, std::string_view>> names;
    if (data.Type() == TypeOf<VoxelTerrainData>()) names = ofGrid;
    if (data.Type() == TypeOf<VoxelNodeData>()) names = ofNode;
    for (const auto& [name, member] : names) {
        if (name != element.name()) continue;
        const FieldInfo& field = *data.Type().Field(member);
        field.Set(data.Address(), serializer.DecodeFromXml(element, field.Type()));
        isHandled = true;
    }
}

}  // namespace

Ref<VoxelTerrainData> LoadFromText(IO::TextReader& reader) {
    auto data = MakeRef<VoxelTerrainData>();
    data->GridSize = Read<float>(ReadValue(reader));
    data->XLength = Read<int>(ReadValue(reader));
    data->YLength = Read<int>(ReadValue(reader));
    data->MinX = Read<float>(ReadValue(reader));
    data->MinY = Read<float>(ReadValue(reader));
    data->MaxX = Read<float>(ReadValue(reader));
    data->MaxY = Read<float>(ReadValue(reader));
    data->MinHeight = Read<float>(ReadValue(reader));
    VoxelTerrain3D::CheckSize(data->GridSize, data->XLength, data->YLength);

    // The grid is only made when all of its columns have been read, whatever size the text promises.
    std::vector<Column> columns;
    for (int i = 0; i < data->XLength * data->YLength; ++i) columns.push_back(ReadColumn(reader));
    data->Grids = MakeRef<Array2D<Column>>(data->XLength, data->YLength);
    std::ranges::move(columns, data->Grids->begin());
    return data;
}

bool SaveToText(const VoxelTerrainData& data, IO::TextWriter& output,
                const BreakPredicate<std::string_view, float>& progress) {
    const int xCount = data.XCount();
    const int yCount = data.YCount();
    const auto write = [&](std::string_view name, auto value) {
        output.WriteLine(std::string(name) + "=" + ToText(value));
    };
    write("GridSize", data.GridSize);
    write("XLength", xCount);
    write("YLength", yCount);
    write("MinX", data.MinX);
    write("MinY", data.MinY);
    write("MaxX", data.MaxX);
    write("MaxY", data.MaxY);
    write("MinHeight", data.MinHeight);
    if (progress) progress("", 0);

    int done = 0;
    for (int x = 0; x < xCount; ++x) {
        for (int y = 0; y < yCount; ++y) {
            const std::string place = "[" + ToText(x) + "," + ToText(y) + "]";
            const Column& column = (*data.Grids)(x, y);
            const int count = column ? column->Count() : 0;
            write("Grids" + place, count);
            for (int i = 0; i < count; ++i) {
                const VoxelNodeData& node = (*column)[i];
                output.WriteLine("Grids" + place + "[" + ToText(i) + "]=0x" + FormatNumber(node.Color, "X8") +
                                 "," + ToText(node.Upward) + "," + ToText(node.Downward) + "," +
                                 ToText(node.BaseLine));
            }
            ++done;
            if (progress && progress(place, static_cast<float>(done) / static_cast<float>(xCount * yCount)))
                return true;
        }
    }
    return false;
}

Ref<VoxelTerrainData> LoadFromXML(const XmlDocument& doc) {
    XmlSerializer serializer;
    serializer.OnTrySetField.Add(SetField);
    // Without this, the serializer would leave out what is broken.
    std::exception_ptr failure;
    serializer.OnError.Add([&](const std::exception&) {
        if (!failure) failure = std::current_exception();
    });
    auto data = serializer.XmlToObject<Ref<VoxelTerrainData>>(doc);
    if (failure) std::rethrow_exception(failure);
    if (!data) throw FormatException("The document has no grid.");
    VoxelTerrain3D::CheckSize(data->GridSize, data->XCount(), data->YCount());
    return data;
}

}  // namespace Varnis::Voxel::Data::VoxelTerrainText
