#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/io/Properties.h"
#include "framework/io/messages/Messages.schema.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::Protocol {

// The texts of result codes. Each response class declares the texts of its own codes; codes that it inherits
// do not count. A property text may replace them, with lines such as
//
//     Lobby.Room.EnterResponse:501=The room is full.
//
// Texts are loaded before other threads ask for them.
class MessageCodeManager {
public:
    // A result code and its text. The text may have placeholders ({0}, {1} ...) for fields of the response.
    class ErrorCode {
    public:
        // A field that the class lacks, or that is private, raises an Exception.
        ErrorCode(const TypeInfo& owner_type, const ConstantInfo& constant);

        std::int32_t Code() const noexcept { return code_; }
        // As it stands, or with the values that the response has.
        const Text& GetCodeMessage() const noexcept { return message_; }
        Text GetCodeMessage(const Response& rsp) const;
        void SetCodeMessage(Text message) { message_ = std::move(message); }

    private:
        std::int32_t code_;
        Text message_;
        std::vector<const FieldInfo*> args_;
    };

    // The codes that one class declares. Of several with one number the first counts.
    class ResponseErrorCodes {
    public:
        explicit ResponseErrorCodes(const TypeInfo& type);

        // The class as source code writes it, Namespace.Outer.Inner.
        const std::string& FullName() const noexcept { return fullName_; }
        bool IsEmpty() const noexcept { return error_codes_.Count() == 0; }

        // Null for a code that the class does not declare.
        Text GetCodeMessage(std::int32_t code) const;
        Text GetCodeMessage(const Response& rsp) const;

        // By code. What is no code of this class is passed over.
        void Load(const Properties& text);
        Properties Save() const;

    private:
        std::string fullName_;
        HashMap<std::int32_t, ErrorCode> error_codes_;
    };

    // Knows the codes of all types of the factory.
    explicit MessageCodeManager(Ref<const IO::ISerializerFactory> factory);
    virtual ~MessageCodeManager() = default;
    MessageCodeManager(const MessageCodeManager&) = delete;
    MessageCodeManager& operator=(const MessageCodeManager&) = delete;

    // Where responses that came without a text ask for one. Null as long as the program sets none.
    static const Ref<const MessageCodeManager>& Instance();
    static void SetInstance(Ref<const MessageCodeManager> manager);

    const Ref<const IO::ISerializerFactory>& Factory() const noexcept { return factory_; }

    // From a resource; a missing one replaces no text.
    virtual void Load(std::string_view path);
    // All texts, to a file that Load can read. What fails raises IOException.
    virtual void Save(std::string_view path) const;

    // Null when the class declares codes but not this one, empty when it declares none.
    virtual Text GetCodeMessage(const Response& rsp) const;
    virtual Text GetCodeMessage(const TypeInfo& type, std::int32_t s2c_code) const;
    // Also knows the loaded texts of classes that declare no codes.
    virtual Text GetCodeMessage(std::string_view typeName, std::int32_t s2c_code) const;

private:
    Ref<const IO::ISerializerFactory> factory_;
    HashMap<std::string, ResponseErrorCodes> type_codes_;
    std::optional<Properties> text_codes_;
};

}  // namespace Varnis::Protocol
