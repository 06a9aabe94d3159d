#pragma once

#include <utility>

#include "framework/io/messages/INetPackageCodec.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::Protocol {

// Writes an IMessage as the S32 id of its type and its body. A type that the factory does not know leaves a
// line in the log; an object that is no IMessage raises an error.
class SimpleExternalizableCodec : public INetPackageCodec {
public:
    explicit SimpleExternalizableCodec(Ref<const IO::IExternalizableFactory> factory)
        : factory_(std::move(factory)) {}

    const Ref<const IO::IExternalizableFactory>& Factory() const noexcept { return factory_; }

    bool doDecode(IO::Stream& input, Ref<Object>& message) override;
    bool doEncode(IO::Stream& output, const Ref<Object>& message) override;

private:
    Ref<const IO::IExternalizableFactory> factory_;
};

}  // namespace Varnis::Protocol
