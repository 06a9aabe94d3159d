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

// The texts of result codes. Each response class declares the texts of its own codes; inherited codes do not
// count. A property text may replace them, with lines such as
//
//     Lobby.Room.EnterResponse:501=The room is full.
//
// Load texts before other threads ask for them.
class MessageCodeManager {
public:
    // A result code and its text. The text may have placeholders ({0}, {1} ...) for fields of the response.
    class ErrorCode {
    public:
        // Raises an Exception if the text needs a field that the class does not have, or that is private.
        ErrorCode(const TypeInfo& owner_type, const ConstantInfo& constant);

        std::int32_t Code() const noexcept { return code_; }
        // The text with its placeholders, or with the values of `rsp` in their place.
        const Text& GetCodeMessage() const noexcept { return message_; }
        Text GetCodeMessage(const Response& rsp) const;
        void SetCodeMessage(Text message) { message_ = std::move(message); }

    private:
        std::int32_t code_;
        Text message_;
        std::vector<const FieldInfo*> args_;
    };

    // The codes that one class declares. If several have the same number, the first one counts.
    class ResponseErrorCodes {
    public:
        explicit ResponseErrorCodes(const TypeInfo& type);

        // The class as source code writes it, Namespace.Outer.Inner.
        const std::string& FullName() const noexcept { return fullName_; }
        bool IsEmpty() const noexcept { return error_codes_.Count() == 0; }

        // Null for a code that the class does not declare.
        Text GetCodeMessage(std::int32_t code) const;
        Text GetCodeMessage(const Response& rsp) const;

        // The keys are codes. A key that is no code of this class is ignored.
        void Load(const Properties& text);
        Properties Save() const;

    private:
        std::string fullName_;
        HashMap<std::int32_t, ErrorCode> error_codes_;
    };

    // Collects the codes of all types of the factory.
    explicit MessageCodeManager(Ref<const IO::ISerializerFactory> factory);
    virtual ~MessageCodeManager() = default;
    MessageCodeManager(const MessageCodeManager&) = delete;
    MessageCodeManager& operator=(const MessageCodeManager&) = delete;

    // Gives responses that came without a text their text. Null until the program sets it.
    static const Ref<const MessageCodeManager>& Instance();
    static void SetInstance(Ref<const MessageCodeManager> manager);

    const Ref<const IO::ISerializerFactory>& Factory() const noexcept { return factory_; }

    // Replaces texts by those of a resource. A missing resource changes nothing.
    virtual void Load(std::string_view path);
    // Writes all texts to a file that Load can read. Failures raise IOException.
    virtual void Save(std::string_view path) const;

    // Null if the class declares codes but not this one; empty if it declares none.
    virtual Text GetCodeMessage(const Response& rsp) const;
    virtual Text GetCodeMessage(const TypeInfo& type, std::int32_t s2c_code) const;
    // This form also finds loaded texts of classes that declare no codes.
    virtual Text GetCodeMessage(std::string_view typeName, std::int32_t s2c_code) const;

private:
    Ref<const IO::ISerializerFactory> factory_;
    HashMap<std::string, ResponseErrorCodes> type_codes_;
    std::optional<Properties> text_codes_;
};

}  // namespace Varnis::Protocol
