#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <typeinfo>

#include "framework/io/stream/OutputStream.h"

namespace Varnis::IO {

// Writes the form that cell projects are stored in. It differs from that of OutputStream in this:
//
//   UTF    U16 count of UTF-8 bytes; the bytes, at most 65534. Null comes back as an empty text.
//   DEC, VS32 … VU64, structures, and what is made of them: NotSupportedException, and nothing is written.
class JavaOutputStream : public OutputStream {
public:
    explicit JavaOutputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory = nullptr);

    void SetStream(Ref<Stream> stream);

    void PutDEC(const Decimal& value) override;
    void PutUTF(const Text& text) override { PutUTFView(text); }
    void PutUTFView(std::string_view text) override;

protected:
    void WriteVS32(std::int32_t value) override;
    void WriteVU32(std::uint32_t value) override;
    void WriteVS64(std::int64_t value) override;
    void WriteVU64(std::uint64_t value) override;
    void WriteStruct(std::span<const std::uint8_t> layout, const std::type_info& type) override;
};

}  // namespace Varnis::IO
