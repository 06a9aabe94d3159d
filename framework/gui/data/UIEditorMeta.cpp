#include "framework/gui/data/UIEditorMeta.h"

#include <algorithm>
#include <functional>
#include <ostream>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/gui/cell/CPJLoader.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"
#include "framework/io/xml/XmlUtil.h"

namespace Varnis::GUI::Data::UIEditorMeta {

namespace {

constexpr std::string_view RootTag = "com.Zemo.studio.ui.edit.gui.UERoot";

// In the order of their type ids in the binary form, which begin at 2.
struct Kind {
    std::string_view Name;  // of its element, behind the prefix
    const TypeInfo& (*Type)();
};
constexpr Kind Kinds[] = {{"UERoot", &TypeOf<UERootMeta>},
                          {"UEButton", &TypeOf<UETextButtonMeta>},
                          {"UEToggleButton", &TypeOf<UEToggleButtonMeta>},
                          {"UEImageBox", &TypeOf<UEImageBoxMeta>},
                          {"UELabel", &TypeOf<UELabelMeta>},
                          {"UECanvas", &TypeOf<UECanvasMeta>},
                          {"UETextInput", &TypeOf<UETextInputMeta>},
                          {"UETextBox", &TypeOf<UETextBoxMeta>},
                          {"UETextBoxHtml", &TypeOf<UETextBoxHtmlMeta>},
                          {"UEFileNode", &TypeOf<UEFileNodeMeta>},
                          {"UEScrollPan", &TypeOf<UEScrollPanMeta>},
                          {"UEGauge", &TypeOf<UEGaugeMeta>},
                          {"UECheckBox", &TypeOf<UECheckBoxMeta>},
                          {"UETextInputMultiline", &TypeOf<UETextInputMultilineMeta>}};

Ref<const IO::IExternalizableFactory> Factory() {
    static const auto& factory = *new Ref<const IO::IExternalizableFactory>([] {
        const auto types = MakeRef<IO::MessageFactoryGenerator>();
        std::int32_t id = 1;
        types->RegistExternalizable(TypeOf<UILayoutMeta>(), id);
        for (const Kind& kind : Kinds) types->RegistExternalizable(kind.Type(), ++id);
        return types;
    }());
    return factory;
}

// Null for an element that is no component.
const Kind* KindOf(std::string_view tag) {
    if (!tag.starts_with(Prefix)) return nullptr;
    const auto* const found = std::ranges::find(Kinds, tag.substr(Prefix.size()), &Kind::Name);
    return found != std::end(Kinds) ? found : nullptr;
}

void SetParents(UIComponentMeta& meta) {
    if (!meta.Childs) return;
    for (const Ref<UIComponentMeta>& child : *meta.Childs) {
        if (!child) continue;
        child->Parent = &meta;
        SetParents(*child);
    }
}

// Calls `convert` for a file, or for every file in a folder. Errors are written to `report`.
bool ForEachFile(const std::filesystem::path& path, std::ostream& report,
                 const std::function<void(const std::filesystem::path&)>& convert) {
    if (std::filesystem::is_directory(path)) {
        bool isGood = true;
        for (const auto& entry : std::filesystem::directory_iterator(path))
            isGood &= ForEachFile(entry.path(), report, convert);
        return isGood;
    }
    try {
        convert(path);
        return true;
    } catch (const std::exception& error) {
        report << '\n' << error.what() << '\n';
        return false;
    }
}

}  // namespace

bool IsComponent(std::string_view tag) {
    return KindOf(tag) != nullptr;
}

Ref<UIComponentMeta> CreateComponent(std::string_view tag) {
    const Kind* const kind = KindOf(tag);
    if (kind == nullptr) return MakeRef<UECanvasMeta>();
    return kind->Type().Create().As<Ref<Object>>().Cast<UIComponentMeta>();
}

Ref<UIComponentMeta> CreateFromXml(const pugi::xml_node& node) {
    const Ref<UIComponentMeta> meta = CreateComponent(node.name());
    meta->DecodeFromXML(node);
    return meta;
}

Ref<UIComponentMeta> CreateFromXml(const XmlDocument& xml) {
    const Ref<UIComponentMeta> meta = CreateFromXml(xml->document_element());
    SetParents(*meta);
    return meta;
}

std::vector<std::uint8_t> SaveToBin(const Ref<UIComponentMeta>& meta) {
    const auto stream = MakeRef<IO::MemoryStream>();
    IO::OutputStream(stream, Factory()).PutExt(meta);
    return stream->ToArray();
}

Ref<UIComponentMeta> CreateFromBin(std::span<const std::uint8_t> data) {
    IO::InputStream input(MakeRef<IO::MemoryStream>(data), Factory());
    const auto meta = input.GetExtAny().As<UIComponentMeta>();
    if (meta) SetParents(*meta);
    return meta;
}

bool ConvertXML(const std::filesystem::path& path, std::ostream& report) {
    return ForEachFile(path, report, [&report](const std::filesystem::path& file) {
        constexpr std::string_view ending = ".gui.xml";
        std::string name = file.string();
        if (!name.ends_with(ending)) return;
        name.replace(name.size() - ending.size(), ending.size(), ".gui.bin");
        const std::filesystem::path binary = name;
        report << "ConvertXML: " << file.string() << " -> " << binary.filename().string();
        const XmlDocument document = XmlUtil::LoadXMLFile(file);
        if (!document) throw IOException("It cannot be opened.");
        if (document->document_element().name() == RootTag) {
            const auto bytes = SaveToBin(CreateFromXml(document));
            if (SaveToBin(CreateFromBin(bytes)) != bytes) throw Exception("Bad IO");
            IO::ReplaceFile(binary, bytes);
        }
        report << " OK!\n";
    });
}

bool TestCPJ(const std::filesystem::path& path, std::ostream& report) {
    return ForEachFile(path, report, [&report](const std::filesystem::path& file) {
        const std::filesystem::path folder = std::filesystem::absolute(file).parent_path();
        const std::filesystem::path project = folder.parent_path() / file.stem().concat(".cpj");
        if (file.extension() != ".xml" || !std::filesystem::exists(project)) return;
        report << "TestCPJ: " << file.string();
        Cell::CPJLoaderXML().Load(file.string());
        const std::filesystem::path binary = folder / file.stem().concat(".bin");
        if (std::filesystem::exists(binary)) Cell::CPJLoaderBIN().Load(binary.string());
        report << " OK!\n";
    });
}

}  // namespace Varnis::GUI::Data::UIEditorMeta
