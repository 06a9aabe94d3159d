#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "zone/data/root/EditorTemplatesData.h"

// Whole data roots in the file system, for tools. EditorTemplates.h tells what lies in one.
namespace Orbel::Data::ZoneEditor {

// Everything in a data root, also templates and scenes that are in no list yet, from the XML files alone.
// What cannot be read is left out, and has a line in `faults`: whoever writes the root then would lose it.
EditorTemplatesData ReadDataRoot(const std::filesystem::path& data_root, std::vector<std::string>& faults);

// Writes all of it: records that have no serial number, or that of another one, get their own, lists name
// every file, and with `twins` each file that can have a twin gets a new one; a former twin goes. The
// listeners of the factory hear of it as in the editor.
void SaveDataRoot(EditorTemplatesData& datas, const std::filesystem::path& data_root, bool twins);

// What is wrong in itself: serial numbers that are there twice, references to templates, objects and files
// that are not there, ways that only one point knows of, and the like. A line for each, without an end. What
// scenes stand on lies below `editor_root`.
std::vector<std::string> FindFaults(EditorTemplatesData& datas, const std::filesystem::path& data_root,
                                    const std::filesystem::path& editor_root);

}  // namespace Orbel::Data::ZoneEditor
