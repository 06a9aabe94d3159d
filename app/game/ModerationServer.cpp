#include "app/game/ModerationServer.h"

#include "app/game/Languages.h"
#include "framework/core/util/Guid.h"
#include "framework/core/util/TextUtils.h"
#include "platform/engine/Escapes.h"
#include "tables/sheets/UnkindWordList.h"

namespace Quen {

using Varnis::Http::HttpServer;

namespace {

YiDunManager::Fields ReadForm(std::string_view form) {
    YiDunManager::Fields fields;
    for (const std::string_view field : Varnis::CUtils::Split(form, '&')) {
        const std::string plain = Varnis::CUtils::ReplaceAll(field, "+", " ");
        const std::size_t end = std::min(plain.find('='), plain.size());
        fields.emplace_back(plain.substr(0, end),
                            Engine::DecodeEscapes(plain.substr(std::min(end + 1, plain.size()))));
    }
    return fields;
}

std::string Take(YiDunManager::Fields& fields, std::string_view name) {
    const auto found = std::ranges::find(fields, name, &YiDunManager::Fields::value_type::first);
    if (found == fields.end()) return "";
    const std::string value = found->second.Str();
    fields.erase(found);
    return value;
}

}  // namespace

ModerationServer::ModerationServer()
    : words_(Kavra::Data::LoadUnkindWords(Languages::Folder)),
      key_(Varnis::CUtils::NewGuid()),
      server_({.Respond = [this](const HttpServer::Request& request) { return Answer(request); }}) {}

YiDunManager::Settings ModerationServer::Service() const {
    return {.textCheckApiUrl = server_.AddressOf("/v5/text/check"), .textSecretKey = key_};
}

std::string ModerationServer::Answer(const HttpServer::Request& request) const {
    YiDunManager::Fields fields = ReadForm(request.Body);
    const std::string signature = Take(fields, "signature");
    if (signature != YiDunManager::genSignature(key_, fields))
        return R"({"code":410,"msg":"the signature is wrong"})";
    const bool isFine = !words_.Contains(Take(fields, "content"));
    return R"({"code":200,"result":{"antispam":{"suggestion":)" + std::string(isFine ? "0" : "2") + "}}}";
}

}  // namespace Quen
