#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "framework/core/stream/MemoryStream.h"
#include "framework/gui/m3z/M3ZHeaderMeta.h"
#include "framework/io/stream/FixedEdian.h"

namespace Varnis::GUI::M3Z {

// Writes a file of textures.
class Container {
public:
    using Bytes = std::vector<std::uint8_t>;

    Container(std::uint32_t version, int width, int height, int trunks, const Text& text = nullptr)
        : version_(version) {
        Put::PutU32(stream_, M3ZFields::M3Z_HEADER);
        Put::PutU32(stream_, version);
        Put::PutS32(stream_, width);
        Put::PutS32(stream_, height);
        Put::PutBool(stream_, true);
        if (version == M3Z_EXTENDED) Put::PutUTF(stream_, text);
        Put::PutS32(stream_, trunks);
    }

    Container& Add(M3ZType type, int width, int height, const Bytes& data) {
        const bool isExtended = version_ == M3Z_EXTENDED;
        Put::PutU32(stream_, static_cast<std::uint32_t>(type));
        if (!isExtended) Put::PutU32(stream_, 5);
        Put::PutBool(stream_, true);
        Put::PutS32(stream_, width);
        Put::PutS32(stream_, height);
        if (isExtended) {
            Put::PutS32(stream_, width - 1);
            Put::PutS32(stream_, height - 1);
            Put::PutUTF(stream_, "trunk");
        }
        Put::PutS32(stream_, static_cast<std::int32_t>(data.size()));
        stream_.Write(data);
        return *this;
    }

    Bytes ToBytes() const { return stream_.ToArray(); }

private:
    using Put = IO::LittleEdian;

    const std::uint32_t version_;
    IO::MemoryStream stream_;
};

}  // namespace Varnis::GUI::M3Z
