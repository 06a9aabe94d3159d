#pragma once

#include <cstdint>
#include <filesystem>
#include <iosfwd>
#include <span>
#include <string_view>
#include <vector>

#include "framework/gui/data/Layouts.schema.h"
#include "framework/reflect/xml/XmlDocument.h"

// Screens of the UI editor, from its XML (".gui.xml") and from a compact form without names (".gui.bin").
namespace Varnis::GUI::Data::UIEditorMeta {

// How the names of all elements that are components begin.
inline constexpr std::string_view Prefix = "com.Zemo.studio.ui.edit.gui.";
bool IsComponent(std::string_view tag);
// An empty one for the name of an element. A canvas for an unknown one.
Ref<UIComponentMeta> CreateComponent(std::string_view tag);
// One as the editor begins with it. An unknown name is a canvas here, too.
Ref<UIComponentMeta> CreateDefaultComponent(std::string_view tag);

// A missing or malformed attribute is a FormatException.
Ref<UIComponentMeta> CreateFromXml(const pugi::xml_node& node);
Ref<UIComponentMeta> CreateFromXml(const XmlDocument& xml);

std::vector<std::uint8_t> SaveToBin(const Ref<UIComponentMeta>& meta);
// Null for what is no component. Broken bytes are an error.
Ref<UIComponentMeta> CreateFromBin(std::span<const std::uint8_t> data);

// Writes the compact form beside an XML whose root is a root component; other files are left alone. A file
// that cannot be read, or that would not read back the same, keeps what was there. One line of `report` tells
// about each. A folder does so with all that is in it. True when nothing failed.
bool ConvertXML(const std::filesystem::path& path, std::ostream& report);
// Loads the XML and the binary form of cell projects, where their ".cpj" lies in the folder above, and
// reports in the same way.
bool TestCPJ(const std::filesystem::path& path, std::ostream& report);

}  // namespace Varnis::GUI::Data::UIEditorMeta
