#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <iosfwd>
#include <span>
#include <string_view>
#include <vector>

#include "framework/core/stream/Stream.h"
#include "framework/gui/data/Layouts.schema.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "framework/reflect/xml/XmlDocument.h"

// Screens of the UI editor, in XML (".gui.xml") and in a compact binary form (".gui.bin").
namespace Varnis::GUI::Data::UIEditorMeta {

// The names of the elements that are components.
inline constexpr std::string_view UERoot_ClassName = "com.Zemo.studio.ui.edit.gui.UERoot";
inline constexpr std::string_view UEButton_ClassName = "com.Zemo.studio.ui.edit.gui.UEButton";
inline constexpr std::string_view UEToggleButton_ClassName = "com.Zemo.studio.ui.edit.gui.UEToggleButton";
inline constexpr std::string_view UEImageBox_ClassName = "com.Zemo.studio.ui.edit.gui.UEImageBox";
inline constexpr std::string_view UELabel_ClassName = "com.Zemo.studio.ui.edit.gui.UELabel";
inline constexpr std::string_view UECanvas_ClassName = "com.Zemo.studio.ui.edit.gui.UECanvas";
inline constexpr std::string_view UETextInput_ClassName = "com.Zemo.studio.ui.edit.gui.UETextInput";
inline constexpr std::string_view UETextBox_ClassName = "com.Zemo.studio.ui.edit.gui.UETextBox";
inline constexpr std::string_view UETextBoxHtml_ClassName = "com.Zemo.studio.ui.edit.gui.UETextBoxHtml";
inline constexpr std::string_view UEFileNode_ClassName = "com.Zemo.studio.ui.edit.gui.UEFileNode";
inline constexpr std::string_view UEScrollPan_ClassName = "com.Zemo.studio.ui.edit.gui.UEScrollPan";
inline constexpr std::string_view UEGauge_ClassName = "com.Zemo.studio.ui.edit.gui.UEGauge";
inline constexpr std::string_view UECheckBox_ClassName = "com.Zemo.studio.ui.edit.gui.UECheckBox";
inline constexpr std::string_view UETextInputMultiline_ClassName =
    "com.Zemo.studio.ui.edit.gui.UETextInputMultiline";

// What the binary form has in place of these names, and for a layout.
inline constexpr std::int32_t UILayoutMeta_TypeID = 1;
inline constexpr std::int32_t UERoot_TypeID = 2;
inline constexpr std::int32_t UEButton_TypeID = 3;
inline constexpr std::int32_t UEToggleButton_TypeID = 4;
inline constexpr std::int32_t UEImageBox_TypeID = 5;
inline constexpr std::int32_t UELabel_TypeID = 6;
inline constexpr std::int32_t UECanvas_TypeID = 7;
inline constexpr std::int32_t UETextInput_TypeID = 8;
inline constexpr std::int32_t UETextBox_TypeID = 9;
inline constexpr std::int32_t UETextBoxHtml_TypeID = 10;
inline constexpr std::int32_t UEFileNode_TypeID = 11;
inline constexpr std::int32_t UEScrollPan_TypeID = 12;
inline constexpr std::int32_t UEGauge_TypeID = 13;
inline constexpr std::int32_t UECheckBox_TypeID = 14;
inline constexpr std::int32_t UETextInputMultiline_TypeID = 15;

bool IsComponent(std::string_view tag);
// An empty component for the name of an element. An unknown name gives a canvas.
Ref<UIComponentMeta> CreateComponent(std::string_view tag);
// A component as the editor makes a new one. An unknown name gives a canvas here, too.
Ref<UIComponentMeta> CreateDefaultComponent(std::string_view tag);

// Raise an Exception for a malformed attribute, and if one is missing that every such component has.
Ref<UIComponentMeta> CreateFromXml(const pugi::xml_node& node);
Ref<UIComponentMeta> CreateFromXml(const XmlDocument& xml);

// The types of the binary form. UIComponentMeta::UIEditorRunTime changes what it holds.
const Ref<const IO::IExternalizableFactory>& ExternalizableFactory();
void SaveToBin(const Ref<UIComponentMeta>& meta, const Ref<IO::Stream>& stream);
std::vector<std::uint8_t> SaveToBin(const Ref<UIComponentMeta>& meta);
// Null if the data holds no component. Broken data is an error.
Ref<UIComponentMeta> CreateFromStream(const Ref<IO::Stream>& stream);
Ref<UIComponentMeta> CreateFromBin(std::span<const std::uint8_t> data);

// A tool may convert files in its own way: if its function is set here and returns true, that is all that
// ConvertXML or ConvertCPJ does with this file.
using TryConvertToBin =
    std::function<bool(const std::filesystem::path& xml, const std::filesystem::path& bin)>;
inline TryConvertToBin TryConvertGUI, TryConvertCPJ;

// Writes the binary form beside an XML file whose root is a root component, and ignores other files. If the
// XML cannot be read, or the binary form would not read back the same, an existing binary file stays as it
// is. For a folder, does this with everything inside. Writes a line to `report` for each XML file. True if
// nothing failed.
bool ConvertXML(const std::filesystem::path& path, std::ostream& report);
// Test whether the XML and the binary form of cell projects can be loaded, if there is a ".cpj" file of the
// same name in the folder above. Report in the same way.
bool ConvertCPJ(const std::filesystem::path& path, std::ostream& report);
bool TestCPJ(const std::filesystem::path& path, std::ostream& report);

}  // namespace Varnis::GUI::Data::UIEditorMeta
