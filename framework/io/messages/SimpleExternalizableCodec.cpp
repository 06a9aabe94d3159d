#include "framework/io/messages/SimpleExternalizableCodec.h"

#include <cstdint>

#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Format.h"
#include "framework/io/messages/Messages.schema.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"

namespace Varnis::Protocol {

namespace {

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("SimpleExternalizableCodec");
    return log;
}

}  // namespace

bool SimpleExternalizableCodec::doDecode(IO::Stream& input, Ref<Object>& message) {
    message = nullptr;
    IO::InputStream stream(IO::Borrow(input), factory_);
    const std::int32_t id = stream.GetS32();
    const TypeInfo* const type = factory_->GetType(id);
    if (type == nullptr) {
        Log().Error(Format("Unknow Protocol : >>>0x{0:X}<<<", id));
        return false;
    }
    if (!TypeOf<IMessage>().IsAssignableFrom(*type)) throw InvalidCastException();
    const auto decoded = type->Create().As<Ref<IMessage>>();
    stream.DecodeExternalizable(*decoded);
    message = decoded.Cast<Object>();
    return true;
}

bool SimpleExternalizableCodec::doEncode(IO::Stream& output, const Ref<Object>& message) {
    IMessage& body = *message.Cast<IMessage>();
    const std::int32_t id = factory_->GetTypeID(message->GetType());
    if (id == IO::IOStream::INVALID_MESSAGE_CODE) {
        Log().Error("Unknow Protocol : >>>0x0<<< - " + message->GetType().FullName());
        return false;
    }
    IO::OutputStream stream(IO::Borrow(output), factory_);
    stream.PutS32(id);
    stream.EncodeExternalizable(body);
    return true;
}

}  // namespace Varnis::Protocol
