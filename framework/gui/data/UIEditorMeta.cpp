/*
 * Moves trees of components between XML and a binary form, and converts or checks whole folders of
 * files. One table ties an element name, a type number and a type together: reading XML looks up
 * the name, and the factory for the binary form registers the number. The converters share one
 * recursive walk, which hands each file to a callback and turns its exceptions into text in the
 * report, so that one bad file does not stop the rest.
 */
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

struct Kind {
    std::string_view ClassName;
    std::int32_t TypeID;
    // The address of a function, so that the table can be constexpr and the type is only looked up
    // when a row is used.
    const TypeInfo& (*Type)();
};
// A component without a row here becomes a canvas when XML is read, and ExternalizableFactory does
// not register its type. Names need not match: UEButton stands for UETextButtonMeta.
constexpr Kind Kinds[] = {
    {UERoot_ClassName, UERoot_TypeID, &TypeOf<UERootMeta>},
    {UEButton_ClassName, UEButton_TypeID, &TypeOf<UETextButtonMeta>},
    {UEToggleButton_ClassName, UEToggleButton_TypeID, &TypeOf<UEToggleButtonMeta>},
    {UEImageBox_ClassName, UEImageBox_TypeID, &TypeOf<UEImageBoxMeta>},
    {UELabel_ClassName, UELabel_TypeID, &TypeOf<UELabelMeta>},
    {UECanvas_ClassName, UECanvas_TypeID, &TypeOf<UECanvasMeta>},
    {UETextInput_ClassName, UETextInput_TypeID, &TypeOf<UETextInputMeta>},
    {UETextBox_ClassName, UETextBox_TypeID, &TypeOf<UETextBoxMeta>},
    {UETextBoxHtml_ClassName, UETextBoxHtml_TypeID, &TypeOf<UETextBoxHtmlMeta>},
    {UEFileNode_ClassName, UEFileNode_TypeID, &TypeOf<UEFileNodeMeta>},
    {UEScrollPan_ClassName, UEScrollPan_TypeID, &TypeOf<UEScrollPanMeta>},
    {UEGauge_ClassName, UEGauge_TypeID, &TypeOf<UEGaugeMeta>},
    {UECheckBox_ClassName, UECheckBox_TypeID, &TypeOf<UECheckBoxMeta>},
    {UETextInputMultiline_ClassName, UETextInputMultiline_TypeID, &TypeOf<UETextInputMultilineMeta>}};

// Null for an element that is no component.
const Kind* KindOf(std::string_view tag) {
    const auto* const found = std::ranges::find(Kinds, tag, &Kind::ClassName);
    return found != std::end(Kinds) ? found : nullptr;
}

// Links each child to the component above it, down through the whole tree. The Parent of the
// component passed in is left as it was.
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
        // The right side of `&=` is evaluated even after a failure, so the walk goes on. A binary
        // file that a callback adds to this folder may or may not be visited; its ending makes the
        // converters pass over it.
        for (const auto& entry : std::filesystem::directory_iterator(path))
            isGood &= ForEachFile(entry.path(), report, convert);
        return isGood;
    }
    try {
        convert(path);
        return true;
    } catch (const std::exception& error) {
        // Starts with a line break because the callback may have thrown after writing half a line,
        // such as "ConvertXML: a.gui.xml -> a.gui.bin".
        report << '\n' << error.what() << '\n';
        return false;
    }
}

// The same for cell projects in XML: calls `convert` with the file and its binary form.
bool ForEachProject(
    const std::filesystem::path& path, std::ostream& report,
    const std::function<void(const std::filesystem::path&, const std::filesystem::path&)>& convert) {
    return ForEachFile(path, report, [&convert](const std::filesystem::path& file) {
        // A bare file name has no parent path, so it is made absolute first. "/game/out/hero.xml"
        // then needs "/game/hero.cpj" to exist, and its binary form is "/game/out/hero.bin".
        const std::filesystem::path folder = std::filesystem::absolute(file).parent_path();
        const std::filesystem::path project = folder.parent_path() / file.stem().concat(".cpj");
        if (file.extension() == ".xml" && std::filesystem::exists(project))
            convert(file, folder / file.stem().concat(".bin"));
    });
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
    return CreateFromXml(xml->document_element());
}

const Ref<const IO::IExternalizableFactory>& ExternalizableFactory() {
    // Built on the first call and never deleted, so that it can still be used while other static
    // objects are being destroyed.
    static const auto& factory = *new Ref<const IO::IExternalizableFactory>([] {
        const auto types = MakeRef<IO::MessageFactoryGenerator>();
        // Layouts have a number but no element name, so they have no row in Kinds and are
        // registered separately.
        types->RegistExternalizable(TypeOf<UILayoutMeta>(), UILayoutMeta_TypeID);
        for (const Kind& kind : Kinds) types->RegistExternalizable(kind.Type(), kind.TypeID);
        return types;
    }());
    return factory;
}

void SaveToBin(const Ref<UIComponentMeta>& meta, const Ref<IO::Stream>& stream) {
    IO::OutputStream(stream, ExternalizableFactory()).PutExt(meta);
    stream->Flush();
}

std::vector<std::uint8_t> SaveToBin(const Ref<UIComponentMeta>& meta) {
    const auto stream = MakeRef<IO::MemoryStream>();
    SaveToBin(meta, stream);
    return stream->ToArray();
}

Ref<UIComponentMeta> CreateFromStream(const Ref<IO::Stream>& stream) {
    IO::InputStream input(stream, ExternalizableFactory());
    const auto meta = input.GetExtAny().As<UIComponentMeta>();
    // The links upwards are set in one pass, once the tree has been read.
    if (meta) SetParents(*meta);
    return meta;
}

Ref<UIComponentMeta> CreateFromBin(std::span<const std::uint8_t> data) {
    return CreateFromStream(MakeRef<IO::MemoryStream>(data));
}

bool ConvertXML(const std::filesystem::path& path, std::ostream& report) {
    return ForEachFile(path, report, [&report](const std::filesystem::path& file) {
        constexpr std::string_view ending = ".gui.xml";
        std::string name = file.string();
        if (!name.ends_with(ending)) return;
        name.replace(name.size() - ending.size(), ending.size(), ".gui.bin");
        const std::filesystem::path binary = name;
        // An empty std::function tests as false, so it is not called unless a tool has set it. An
        // exception from the tool counts as a failure of this file.
        if (TryConvertGUI && TryConvertGUI(file, binary)) return;
        report << "ConvertXML: " << file.string() << " -> " << binary.filename().string();
        const XmlDocument document = XmlUtil::LoadXMLFile(file);
        if (!document) throw IOException("It cannot be opened.");
        if (document->document_element().name() == UERoot_ClassName) {
            const auto bytes = SaveToBin(CreateFromXml(document));
            // Reads the bytes back, writes them again and compares the two binary forms, not the
            // XML. It must come before ReplaceFile, so that a difference leaves the old file
            // alone.
            if (SaveToBin(CreateFromBin(bytes)) != bytes) throw Exception("Bad IO");
            IO::ReplaceFile(binary, bytes);
        }
        // A file with another root gets here too: it is reported as OK, but nothing is written.
        report << " OK!\n";
    });
}

bool ConvertCPJ(const std::filesystem::path& path, std::ostream& report) {
    return ForEachProject(path, report, [&report](const auto& file, const auto& binary) {
        if (TryConvertCPJ && TryConvertCPJ(file, binary)) return;
        report << "ConvertCPJ: " << file.string() << " -> " << binary.filename().string();
        // The result of Load is not looked at; the file passes if no exception comes out.
        Cell::CPJLoaderXML().Load(file.string());
        report << " OK!\n";
    });
}

bool TestCPJ(const std::filesystem::path& path, std::ostream& report) {
    return ForEachProject(path, report, [&report](const auto&, const auto& binary) {
        // A project without a binary form counts as good and leaves no line in the report.
        if (!std::filesystem::exists(binary)) return;
        report << "TestCPJ: " << binary.string();
        Cell::CPJLoaderBIN().Load(binary.string());
        report << " OK!\n";
    });
}

}  // namespace Varnis::GUI::Data::UIEditorMeta
