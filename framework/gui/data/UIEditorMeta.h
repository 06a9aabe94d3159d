#pragma once

#include <cstdint>
#include <filesystem>
#include <iosfwd>
#include <span>
#include <string_view>
#include <vector>

#include "framework/gui/data/Layouts.schema.h"
#include "framework/reflect/xml/XmlDocument.h"

// Screens of the UI editor, in XML (".gui.xml") and in a compact binary form (".gui.bin").
namespace Varnis::GUI::Data::UIEditorMeta {

// The names of all elements that are components begin with this.
inline constexpr std::string_view Prefix = "com.Zemo.studio.ui.edit.gui.";
bool IsComponent(std::string_view tag);
// An empty component for the name of an element. An unknown name gives a canvas.
Ref<UIComponentMeta> CreateComponent(std::string_view tag);
// A component as the editor makes a new one. An unknown name gives a canvas here, too.
Ref<UIComponentMeta> CreateDefaultComponent(std::string_view tag);

// Raises an Exception for a malformed attribute, and if one is missing that every such component has.
Ref<UIComponentMeta> CreateFromXml(const pugi::xml_node& node);
Ref<UIComponentMeta> CreateFromXml(const XmlDocument& xml);

std::vector<std::uint8_t> SaveToBin(const Ref<UIComponentMeta>& meta);
// Null if the data holds no component. Broken data is an error.
Ref<UIComponentMeta> CreateFromBin(std::span<const std::uint8_t> data);

// Writes the binary form beside an XML file whose root is a root component, and ignores other files. If the
// XML cannot be read, or the binary form would not read back the same, an existing binary file stays as it
// is. For a folder, does this with everything inside. Writes a line to `report` for each XML file. True if
// nothing failed.
bool ConvertXML(const std::filesystem::path& path, std::ostream& report);
// Tests whether the XML and the binary form of cell projects can be loaded, if there is a ".cpj" file of the
// same name in the folder above. Reports in the same way.
bool TestCPJ(const std::filesystem::path& path, std::ostream& report);

}  // namespace Varnis::GUI::Data::UIEditorMeta
