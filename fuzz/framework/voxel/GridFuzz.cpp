#include <string_view>

#include "framework/core/stream/StringWriter.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"
#include "framework/voxel/terrain/VoxelTerrainText.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace Varnis::Voxel::Data;

namespace {

// Any grid must either become a terrain or be refused.
void Build(VoxelTerrainData& data) {
    try {
        const VoxelTerrain3D terrain(data, MakeRef<VoxelBuildConfig>());
    } catch (const Exception&) {
    }
}

}  // namespace

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view text) {
        IO::TextReader reader(text);
        const Ref<VoxelTerrainData> data = VoxelTerrainText::LoadFromText(reader);
        IO::StringWriter writer;
        VoxelTerrainText::SaveToText(*data, writer);
        Build(*data);
        return writer.ToString();
    });
    CheckRewriting(input, [](std::string_view xml) {
        const Ref<VoxelTerrainData> data = VoxelTerrainText::LoadFromXML(XmlUtil::FromString(xml));
        const std::string text = XmlUtil::ObjectToXmlString(data);
        Build(*data);
        return text;
    });
}
