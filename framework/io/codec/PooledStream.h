#pragma once

#include <utility>

#include "framework/core/pool/AllocWrap.h"
#include "framework/core/stream/Stream.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::IO {

// A reader or writer of values from a pool, each time over another byte stream. Base is InputStream or
// OutputStream. The AllocWrap that holds it gives it back to the pool, at the end of its scope at the latest.
template <class Base>
class PooledStream : public Base {
public:
    explicit PooledStream(Ref<const IExternalizableFactory> factory = nullptr)
        : Base(nullptr, std::move(factory)) {}

    // With `autoReleaseStream`, Unbind disposes the byte stream.
    void Bind(Ref<Stream> stream, bool autoReleaseStream) {
        isOwner_ = autoReleaseStream;
        Base::SetStream(std::move(stream));
    }
    void Unbind() {
        const Ref<Stream> stream = this->GetStream();
        Base::SetStream(nullptr);
        if (isOwner_ && stream != nullptr) stream->Dispose();
    }

protected:
    // Does nothing, so that the next user gets an open stream.
    void Disposing() override {}

private:
    bool isOwner_ = false;
};

}  // namespace Varnis::IO
