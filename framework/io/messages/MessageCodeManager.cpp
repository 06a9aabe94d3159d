#include "framework/io/messages/MessageCodeManager.h"

#include <utility>

#include "framework/core/types/ReflectionExt.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/io/files/CFiles.h"
#include "framework/reflect/PropertyUtil.h"

namespace Varnis::Protocol {

namespace {

Ref<const MessageCodeManager>& Installed() {
    static auto& manager = *new Ref<const MessageCodeManager>();
    return manager;
}

}  // namespace

// ---- One code

MessageCodeManager::ErrorCode::ErrorCode(const TypeInfo& owner_type, const ConstantInfo& constant)
    : code_(static_cast<std::int32_t>(constant.Number)), message_(constant.Caption) {
    for (const std::string_view name : constant.Fields) {
        const FieldInfo* const field =
            PropertyUtil::GetField(owner_type, name, PropertyUtil::BindingFlags::Public, false);
        if (field == nullptr)
            throw Exception(Format("错误代码文字字段不存在: Type={0} Code={1} FieldName={2}",
                                   owner_type.FullName(), code_, name));
        args_.push_back(field);
    }
}

Text MessageCodeManager::ErrorCode::GetCodeMessage(const Response& rsp) const {
    if (args_.empty()) return message_;
    try {
        const Object* const object = &rsp;
        std::vector<Value> values;
        for (const FieldInfo* field : args_) values.push_back(field->Get(object));
        return Format(message_, std::span<const Value>(values));
    } catch (const std::exception& error) {
        throw Exception(Format("错误代码文字错误：Type={0} Code={1} Error={2}", rsp.GetType().FullName(),
                               rsp.s2c_code, error.what()),
                        std::current_exception());
    }
}

// ---- The codes of one class

MessageCodeManager::ResponseErrorCodes::ResponseErrorCodes(const TypeInfo& type)
    : fullName_(ReflectionExt::ToTypeDefineFullName(type)) {
    for (const ConstantInfo& constant : type.Constants()) {
        if (constant.Caption.empty()) continue;
        ErrorCode code(type, constant);
        error_codes_.TryAdd(code.Code(), std::move(code));
    }
}

Text MessageCodeManager::ResponseErrorCodes::GetCodeMessage(std::int32_t code) const {
    const ErrorCode* const found = error_codes_.Find(code);
    return found != nullptr ? found->GetCodeMessage() : nullptr;
}

Text MessageCodeManager::ResponseErrorCodes::GetCodeMessage(const Response& rsp) const {
    const ErrorCode* const found = error_codes_.Find(rsp.s2c_code);
    return found != nullptr ? found->GetCodeMessage(rsp) : nullptr;
}

void MessageCodeManager::ResponseErrorCodes::Load(const Properties& text) {
    for (const auto& [key, message] : text) {
        std::int32_t code = 0;
        if (!TryParseNumber(key, code)) continue;
        if (ErrorCode* const found = error_codes_.Find(code)) found->SetCodeMessage(message);
    }
}

Properties MessageCodeManager::ResponseErrorCodes::Save() const {
    Properties text;
    for (const auto& [code, found] : error_codes_) text.Put(ToText(code), found.GetCodeMessage());
    return text;
}

// ---- The codes of all classes

MessageCodeManager::MessageCodeManager(Ref<const IO::ISerializerFactory> factory)
    : factory_(std::move(factory)) {
    for (const Ref<const IO::TypeCodec>& codec : factory_->AllTypes()) {
        ResponseErrorCodes codes(codec->MessageType);
        if (!codes.IsEmpty()) type_codes_.Add(codes.FullName(), std::move(codes));
    }
}

const Ref<const MessageCodeManager>& MessageCodeManager::Instance() {
    return Installed();
}

void MessageCodeManager::SetInstance(Ref<const MessageCodeManager> manager) {
    Installed() = std::move(manager);
}

void MessageCodeManager::Load(std::string_view path) {
    text_codes_ = Properties::LoadFromResource(path);
    if (!text_codes_) return;
    for (ResponseErrorCodes& codes : type_codes_.Values())
        codes.Load(text_codes_->SubProperties(codes.FullName() + ":"));
}

void MessageCodeManager::Save(std::string_view path) const {
    Properties text;
    for (const ResponseErrorCodes& codes : type_codes_.Values())
        text.PutAll(codes.Save(), codes.FullName() + ":");
    IO::CFiles::WriteAllText(path, text.ToString(), CUtils::UTF8_BOM);
}

Text MessageCodeManager::GetCodeMessage(const Response& rsp) const {
    return GetCodeMessage(rsp.GetType(), rsp.s2c_code);
}

Text MessageCodeManager::GetCodeMessage(const TypeInfo& type, std::int32_t s2c_code) const {
    const ResponseErrorCodes* const codes = type_codes_.Find(ReflectionExt::ToTypeDefineFullName(type));
    return codes != nullptr ? codes->GetCodeMessage(s2c_code) : "";
}

Text MessageCodeManager::GetCodeMessage(std::string_view typeName, std::int32_t s2c_code) const {
    if (const ResponseErrorCodes* const codes = type_codes_.Find(typeName))
        return codes->GetCodeMessage(s2c_code);
    const Text* const loaded =
        text_codes_ ? text_codes_->Find(Format("{0}:{1}", typeName, s2c_code)) : nullptr;
    return loaded != nullptr ? *loaded : "";
}

}  // namespace Varnis::Protocol
