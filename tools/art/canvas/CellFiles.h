#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/gui/cell/CPJLoader.h"

namespace Art {

// A cell project that is put together here, and not loaded.
class CellProject final : public Varnis::GUI::Cell::CPJLoader {
protected:
    void Read(std::span<const std::uint8_t>) override {}
};

// The two forms of its file. What one cannot say is left out: ImageInfo has no place in the XML.
std::string WriteCellXml(const CellProject& project);
std::vector<std::uint8_t> WriteCellBytes(const CellProject& project);

}  // namespace Art
