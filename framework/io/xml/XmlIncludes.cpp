#include <algorithm>
#include <filesystem>
#include <vector>

#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/Resource.h"
#include "framework/io/files/CFiles.h"
#include "framework/io/files/StreamReads.h"
#include "framework/io/xml/StreamCloser.h"
#include "framework/io/xml/XmlGrowth.h"
#include "framework/io/xml/XmlUtil.h"

namespace Varnis::XmlUtil {

namespace {

// The attribute that names the document from which an included element comes. It exists until everything is
// included. Its name has a space, so no loaded document can contain it. An element that was included through
// several documents has several of these attributes.
constexpr const char* Origin = "included from";

XmlDocument MarkOrigin(XmlDocument doc, const std::string& name) {
    if (doc == nullptr) return nullptr;
    for (pugi::xml_node node : doc->document_element().children())
        node.append_attribute(Origin).set_value(name.c_str());
    return doc;
}

bool ComesFrom(pugi::xml_node node, const std::string& name) {
    for (; node; node = node.parent())
        for (const pugi::xml_attribute& attribute : node.attributes())
            if (attribute.name() == std::string_view(Origin) && attribute.value() == name) return true;
    return false;
}

XmlDocument RemoveOrigins(XmlDocument doc) {
    struct Removal : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node& node) override {
            while (node.remove_attribute(Origin)) continue;
            return true;
        }
    } removal;
    doc->traverse(removal);
    return doc;
}

void Include(pugi::xml_node parent, const IncludeLoader& load, XmlGrowth& growth, int depth) {
    CheckNesting(depth);
    for (const pugi::xml_node& child : ToList(parent)) {
        if (!EqualsIgnoreCase(child.name(), "INCLUDE")) continue;
        const XmlDocument included = load(child);
        if (included == nullptr) continue;
        const pugi::xml_node content = included->document_element();
        ProcessMacroParameter(content, child, growth.Work());
        growth.AddCopy(content);
        for (const pugi::xml_node& node : content.children()) parent.append_copy(node);
        parent.remove_child(child);
    }
    // Goes through the included elements as well, because there may be more INCLUDEs inside them.
    for (const pugi::xml_node& child : ToList(parent))
        if (child.type() == pugi::node_element) Include(child, load, growth, depth + 1);
}

// `depth` is the number of elements around the place where the document is included.
void Include(const XmlDocument& doc, const IncludeLoader& load, XmlWork& work, int depth = 0) {
    XmlGrowth growth(*doc, work);
    Include(doc->document_element(), load, growth, depth + 1);
    CheckNesting(*doc);
}

int DepthAround(pugi::xml_node node) {
    int depth = 0;
    while ((node = node.parent()).type() == pugi::node_element) ++depth;
    return depth;
}

// A document that cannot be read counts as missing.
template <class Operation>
XmlDocument OrMissing(Operation load) {
    try {
        return load();
    } catch (const std::exception&) {
        return nullptr;
    }
}

// The paths at which a document may lie that the document at `path` includes as `named`.
using Places = std::vector<std::string> (*)(const std::string& path, const std::string& named);

std::vector<std::string> ResourcePlaces(const std::string& path, const std::string& named) {
    return {named, IO::Resource::ParentPath(path) + "/" + named};
}

std::vector<std::string> FilePlaces(const std::string& path, const std::string& named) {
    std::vector<std::string> files;
    const std::string folder = std::filesystem::path(path).parent_path().string();
    for (const std::string& file : {std::string(CUtils::Trim(named)), folder + "/" + named}) {
        std::error_code error;
        if (std::filesystem::is_regular_file(file, error)) files.push_back(IO::CFiles::FullName(file));
    }
    return files;
}

// What the search for a document costs, as the number of bytes that could be read instead.
constexpr std::size_t SearchCost = 65536;

// Loads a document with all that it includes. `loading` has the documents that are including it.
XmlDocument Load(const std::string& path, IO::Stream& stream, Places places, XmlWork& work,
                 std::vector<std::string> loading = {}, int depth = 0) {
    const std::vector<std::uint8_t> text = IO::IOUtil::ReadToEnd(stream);
    work.Add(text.size());
    const XmlDocument doc = LoadXML(text, path);
    ProcessMacroDefine(doc, work);
    loading.push_back(IO::Resource::FormatPath(path));
    const auto load = [&](const pugi::xml_node& include) -> XmlDocument {
        work.Add(SearchCost);
        for (const std::string& place : places(path, GetXmlNodeText(include))) {
            const std::string name = IO::Resource::FormatPath(place);
            if (std::ranges::count(loading, name) > 0 || ComesFrom(include, name)) return nullptr;
            const Ref<IO::Stream> included = IO::Resource::OpenStream(place);
            if (included == nullptr) continue;
            const StreamCloser closer(included.Get());
            const int around = depth + DepthAround(include);
            const auto loadIncluded = [&] { return Load(place, *included, places, work, loading, around); };
            return MarkOrigin(OrMissing(loadIncluded), name);
        }
        return nullptr;
    };
    Include(doc, load, work, depth);
    return doc;
}

XmlDocument LoadWhole(const std::string& path, IO::Stream& stream, Places places) {
    XmlWork work;
    const XmlDocument doc = Load(path, stream, places, work);
    // An included document that fails only counts as missing, so the limit for all of them is checked once
    // more here.
    work.Add(0);
    return RemoveOrigins(doc);
}

}  // namespace

XmlDocument LoadXML(std::string_view path, bool macro) {
    const Ref<IO::Stream> stream = IO::Resource::OpenStream(path);
    if (stream == nullptr) return nullptr;
    const StreamCloser closer(stream.Get());
    return LoadXML(path, macro, *stream);
}

XmlDocument LoadXML(std::string_view path, bool macro, IO::Stream& stream) {
    if (!macro) return LoadXML(IO::IOUtil::ReadToEnd(stream), path);
    return LoadWhole(std::string(path), stream, &ResourcePlaces);
}

XmlDocument LoadXMLFile(const std::filesystem::path& file, bool macro) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return nullptr;
    const std::string path = IO::CFiles::FullName(file);
    if (!macro) return LoadXML(path);
    const Ref<IO::Stream> stream = IO::Resource::OpenStream(path);
    if (stream == nullptr) return nullptr;
    const StreamCloser closer(stream.Get());
    return LoadWhole(path, *stream, &FilePlaces);
}

XmlDocument IncludeXML(XmlDocument templateDoc, const IncludeLoader& loadInclude) {
    if (templateDoc == nullptr) return nullptr;
    const auto load = [&](const pugi::xml_node& include) {
        const std::string name = GetXmlNodeText(include);
        return ComesFrom(include, name) ? nullptr : MarkOrigin(loadInclude(include), name);
    };
    try {
        XmlWork work;
        Include(templateDoc, load, work);
    } catch (...) {
        RemoveOrigins(templateDoc);
        throw;
    }
    return RemoveOrigins(templateDoc);
}

XmlDocument IncludeXML(XmlDocument templateDoc) {
    return IncludeXML(std::move(templateDoc), [](const pugi::xml_node& include) {
        return OrMissing([&] { return LoadXML(GetXmlNodeText(include)); });
    });
}

}  // namespace Varnis::XmlUtil
