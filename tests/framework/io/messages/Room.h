/*
 * Fills a message factory with the codecs from RoomCodecs and adds Move as an externalizable type
 * with id 0x121.
 */
#pragma once

#include "framework/io/codec/MessageFactoryGenerator.h"
#include "tests/framework/io/messages/Room.schema.h"

namespace Samples {

class RoomCodec : public Varnis::IO::MessageFactoryGenerator {
public:
    RoomCodec() {
        RegistCodeGenFields({Varnis::RoomCodecs()});
        RegistExternalizable(0x121, Varnis::TypeOf<Move>());
    }
};

}  // namespace Samples
