#pragma once

#include <cstddef>
#include <vector>

#include "platform/engine/assets/Asset.h"

namespace Engine {

// The unchanged bytes of a file of any format.
class PlainBytes final : public Asset {
public:
    PlainBytes() = default;
    explicit PlainBytes(std::vector<std::byte> bytes) : Bytes(std::move(bytes)) {}

    std::vector<std::byte> Bytes;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
