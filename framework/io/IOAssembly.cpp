#include "framework/io/IOAssembly.h"

#include "framework/io/codec/AutoExternalizable.h"
#include "framework/io/messages/INetProtocol.h"
#include "framework/io/messages/Messages.schema.h"
#include "framework/io/messages/Persistence.schema.h"
#include "framework/io/stream/IExternalizable.h"

namespace Varnis::IO {

const Assembly& IOAssembly() {
    static const auto& assembly = *new Assembly(
        "framework/io", {Types<ISerializable, IExternalizable, IBeforeExternalizable, IAfterExternalizable,
                               IRpcNoneSerializable, IDataComponent, AutoExternalizable>,
                         MessagesTypes(), Types<Protocol::INetProtocol>, PersistenceTypes()});
    return assembly;
}

}  // namespace Varnis::IO
