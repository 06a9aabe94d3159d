#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/gui/cell/CPJLoader.h"

namespace Art {

// A cell project that code puts together, instead of loading it from a file.
class CellProject final : public Varnis::GUI::Cell::CPJLoader {
protected:
    void Read(std::span<const std::uint8_t>) override {}
};

// The two file formats of a cell project. The XML leaves out ImageInfo, for which it has no place.
std::string WriteCellXml(const CellProject& project);
std::vector<std::uint8_t> WriteCellBytes(const CellProject& project);

}  // namespace Art
