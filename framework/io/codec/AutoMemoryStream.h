#pragma once

#include <utility>

#include "framework/core/base/Disposable.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"

namespace Varnis::IO {

// A buffer with a reader and a writer, which share its position. Code that copies objects often keeps one of
// these.
class AutoMemoryStream : public Disposable {
public:
    explicit AutoMemoryStream(const Ref<const IExternalizableFactory>& factory = nullptr)
        : buffer_(MakeRef<MemoryStream>()), input_(buffer_, factory), output_(buffer_, factory) {}

    void SetFactory(const Ref<const IExternalizableFactory>& factory) {
        input_.SetFactory(factory);
        output_.SetFactory(factory);
    }

    const Ref<MemoryStream>& Buffer() const noexcept { return buffer_; }
    MemoryInputStream& Input() noexcept { return input_; }
    MemoryOutputStream& Output() noexcept { return output_; }

    // Back to the start; the bytes stay.
    void Flip() { buffer_->SetPosition(0); }

    // A copy made by writing the object and reading it back.
    template <class T>
    Ref<T> Clone(const Ref<T>& source) {
        Flip();
        output_.PutObj(source);
        Flip();
        return input_.GetObj<T>();
    }

protected:
    void Disposing() override {
        output_.Dispose();
        input_.Dispose();
        buffer_->Dispose();
    }

private:
    Ref<MemoryStream> buffer_;
    MemoryInputStream input_;
    MemoryOutputStream output_;
};

}  // namespace Varnis::IO
