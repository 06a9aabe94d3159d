#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/io/stream/MemoryOutputStream.h"

namespace Varnis::IO {

// Writes any number of objects into one buffer, which is used again each time. BinaryDecoder reads them.
//
//     const std::vector<std::uint8_t> bytes = encoder.Encode(notifies);
class BinaryEncoder : public Disposable {
public:
    explicit BinaryEncoder(Ref<const IExternalizableFactory> codec) : output_(std::move(codec)) {}

    const Ref<const IExternalizableFactory>& Codec() const noexcept { return output_.Factory(); }

    BinaryEncoder& Begin() {
        output_.Reset();
        return *this;
    }
    // `data` is any collection of references.
    template <class Objects>
    void EncodeNext(const Objects& data) {
        for (const auto& object : data) output_.PutObj(object);
    }
    std::vector<std::uint8_t> ToArray() const { return output_.Buffer()->ToArray(); }

    template <class Objects>
    std::vector<std::uint8_t> Encode(const Objects& data) {
        Begin().EncodeNext(data);
        return ToArray();
    }

protected:
    void Disposing() override { output_.Dispose(); }

private:
    MemoryOutputStream output_;
};

}  // namespace Varnis::IO
