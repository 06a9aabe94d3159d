#pragma once

#include <cstdint>
#include <string_view>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/LanguageManager.h"
#include "framework/io/messages/MessageCodeManager.h"

namespace Kavra::Data {

// Knows the texts of result codes in one of several languages: `root` has a folder for each, with lines such
// as "404 = Nobody is here." in msg_code.properties. When a code means something else for one type of answer,
// this type has a line of its own:
//
//     Lobby.Room.EnterResponse:404 = There is no such room.
class MessageCodeManager : public Varnis::Protocol::MessageCodeManager {
public:
    // `localCode` is the code of a language, in lower or upper case. For a language without a folder, the
    // texts are those that the message classes declare.
    MessageCodeManager(Varnis::Ref<const Varnis::IO::ISerializerFactory> factory, std::string_view root,
                       std::string_view localCode);

    using Varnis::Protocol::MessageCodeManager::GetCodeMessage;
    // The number itself for a code without a line.
    Varnis::Text GetCodeMessage(const Varnis::TypeInfo& type, std::int32_t s2c_code) const override;
    Varnis::Text GetCodeMessage(std::string_view typeName, std::int32_t s2c_code) const override;

private:
    Varnis::Ref<Varnis::LanguageManager> texts_;
};

}  // namespace Kavra::Data
