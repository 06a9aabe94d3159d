#include "app/game/Types.h"

#include "framework/archive/ArchiveAssembly.h"
#include "framework/core/CoreAssembly.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/io/IOAssembly.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

namespace Quen {

void RegisterTypes() {
    for (const Varnis::Assembly* const assembly :
         {&Varnis::CoreAssembly(), &Varnis::IO::IOAssembly(), &Varnis::MPQ::ArchiveAssembly(),
          &Kavra::DataAssembly(), &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
        Varnis::ReflectionUtil::RegistAssembly(*assembly);
}

}  // namespace Quen
