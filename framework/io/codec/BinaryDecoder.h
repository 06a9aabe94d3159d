/*
 * Loads encoded bytes into one buffer and reads objects from it in order. Begin must come first;
 * each DecodeNext call then goes on where the last one stopped, and a new Begin drops what was not
 * read yet.
 */
#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/io/stream/MemoryInputStream.h"

namespace Varnis::IO {

// Reads the objects that a BinaryEncoder has written. Each Begin copies the data into the same buffer.
class BinaryDecoder : public Disposable {
public:
    explicit BinaryDecoder(Ref<const IExternalizableFactory> codec) : input_(std::move(codec)) {}

    const Ref<const IExternalizableFactory>& Codec() const noexcept { return input_.Factory(); }

    BinaryDecoder& Begin(std::span<const std::uint8_t> data) {
        const Ref<MemoryStream> buffer = input_.Buffer();
        // Without this, the tail of a longer message would stay behind a shorter one, and
        // DecodeNextAll would read on into it.
        buffer->SetLength(0);
        buffer->Write(data);
        // Writing leaves the position behind the data, so it has to go back to the start.
        input_.Reset();
        return *this;
    }
    template <class T>
    Ref<T> DecodeNextOne() {
        return input_.GetObj<T>();
    }
    template <class T>
    std::vector<Ref<T>> DecodeNextAll() {
        std::vector<Ref<T>> objects;
        while (input_.Position() < input_.Length()) objects.push_back(DecodeNextOne<T>());
        return objects;
    }

    template <class T>
    Ref<T> DecodeOne(std::span<const std::uint8_t> data) {
        return Begin(data).template DecodeNextOne<T>();
    }
    template <class T>
    std::vector<Ref<T>> DecodeAll(std::span<const std::uint8_t> data) {
        return Begin(data).template DecodeNextAll<T>();
    }

protected:
    void Disposing() override { input_.Dispose(); }

private:
    MemoryInputStream input_;
};

}  // namespace Varnis::IO
