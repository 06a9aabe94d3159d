#pragma once

#include <utility>

#include "framework/core/pool/AllocWrap.h"
#include "framework/core/stream/Stream.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::IO {

// A reader or writer of values that a pool lends, each time over another byte stream; Base is an InputStream
// or an OutputStream. Its holder (AllocWrap) gives it back once, at the end of its scope at the latest.
template <class Base>
class PooledStream : public Base {
public:
    explicit PooledStream(Ref<const IExternalizableFactory> factory = nullptr)
        : Base(nullptr, std::move(factory)) {}

    // With `autoReleaseStream` the byte stream is disposed when this one goes back.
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
    // Neither is closed for its next user.
    void Disposing() override {}

private:
    bool isOwner_ = false;
};

}  // namespace Varnis::IO
