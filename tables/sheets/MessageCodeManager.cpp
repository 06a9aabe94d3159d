/*
 * Turns result codes into messages in the player's language. The constructor picks the texts of
 * one language, and the lookups read from them or, without texts, leave the answer to the base
 * class.
 */
#include "tables/sheets/MessageCodeManager.h"

#include "framework/core/log/LazyLogger.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"

using namespace Varnis;

namespace Kavra::Data {

MessageCodeManager::MessageCodeManager(Ref<const IO::ISerializerFactory> factory, std::string_view root,
                                       std::string_view localCode)
    : Protocol::MessageCodeManager(std::move(factory)) {
    Log::LazyLogger(std::string("MessageCodeManager")).Error(Format("||||||||| {0} -- {1}", root, localCode));
    // The code is put in lower case first, so "EN" and "en" name the same language.
    texts_ = LanguageManager::LoadLanguages(root, "msg_code.properties").Get(ToLower(localCode));
}

Text MessageCodeManager::GetCodeMessage(const TypeInfo& type, std::int32_t s2c_code) const {
    return GetCodeMessage(ReflectionExt::ToTypeDefineFullName(type), s2c_code);
}

Text MessageCodeManager::GetCodeMessage(std::string_view typeName, std::int32_t s2c_code) const {
    if (texts_ == nullptr) return Protocol::MessageCodeManager::GetCodeMessage(typeName, s2c_code);
    const std::string own = Format("{0}:{1}", typeName, s2c_code);
    // A text for "type:code" goes before the one under the bare code, which serves all types.
    return texts_->GetString(texts_->ContainsKey(own) ? own : ToText(s2c_code));
}

}  // namespace Kavra::Data
