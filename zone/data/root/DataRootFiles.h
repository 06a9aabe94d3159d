#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "zone/data/root/EditorTemplatesData.h"

// Reads, writes and checks whole data roots in the file system, for tools. EditorTemplates.h describes their
// files.
namespace Orbel::Data::ZoneEditor {

// Reads a data root from its XML files alone, including templates and scenes that no dir.list names yet.
// Files and fields that cannot be read are left out and have a line in `faults`: they are lost if the result
// is saved.
EditorTemplatesData ReadDataRoot(const std::filesystem::path& data_root, std::vector<std::string>& faults);

// Writes a data root. Records without a serial number of their own get one, and each dir.list names all
// files. With `twins`, binary twins of templates and scenes are written as well; any other twin is deleted.
// The editor's events of ZoneDataFactory are raised.
void SaveDataRoot(EditorTemplatesData& datas, const std::filesystem::path& data_root, bool twins);

// Returns a line, without a line break, for each contradiction in the data: serial numbers that are used
// twice, references to templates, objects and files that do not exist, ways that lead in one direction only,
// and the like. `editor_root` is the folder with the files of landscapes.
std::vector<std::string> FindFaults(EditorTemplatesData& datas, const std::filesystem::path& data_root,
                                    const std::filesystem::path& editor_root);

}  // namespace Orbel::Data::ZoneEditor
