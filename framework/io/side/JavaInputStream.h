#pragma once

#include <cstdint>
#include <span>

#include "framework/io/stream/InputStream.h"

namespace Varnis::IO {

// Reads what a JavaOutputStream has written.
class JavaInputStream : public InputStream {
public:
    explicit JavaInputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory = nullptr);

    void SetStream(Ref<Stream> stream);

    Decimal GetDEC() override;
    // Never null.
    Text GetUTF() override;

protected:
    std::int32_t ReadVS32() override;
    std::uint32_t ReadVU32() override;
    std::int64_t ReadVS64() override;
    std::uint64_t ReadVU64() override;
    void ReadStruct(std::span<std::uint8_t> block) override;
};

}  // namespace Varnis::IO
