#include "app/core/YiDunManager.h"

#include <algorithm>
#include <optional>

#include "app/core/AskInTime.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/startup/MPQVersion.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/Random.h"
#include "framework/core/util/TextJoin.h"
#include "framework/net/http/WebClient.h"
#include "framework/reflect/json/PlainJson.h"

namespace Quen {

using Varnis::Format;
using Varnis::Text;
using Varnis::Value;
using Varnis::Http::HttpRequest;
using Varnis::Http::Url;
using Varnis::Http::WebClient;
using Varnis::JsonUtil::ContainerOfJson;

namespace {

using Json = Varnis::HashMap<Text, Value>;

constexpr std::size_t kMostKeywords = 200;

std::string MillisecondsSince1970(Varnis::DateTime time) {
    return std::to_string((time - Varnis::DateTime(1970, 1, 1)).Ticks() /
                          Varnis::TimeSpan::TicksPerMillisecond);
}

std::string Escape(std::string_view text) {
    constexpr std::string_view kPlain = "-_.!*()";
    std::string escaped;
    for (const char c : text) {
        const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
        if (isLetter || kPlain.find(c) != std::string_view::npos)
            escaped += c;
        else if (c == ' ')
            escaped += '+';
        else
            escaped += Format("%{0:X2}", static_cast<int>(static_cast<unsigned char>(c)));
    }
    return escaped;
}

// Empty for a member that is no whole number, or is missing.
std::optional<std::int64_t> NumberOf(const Varnis::Ref<Json>& json, std::string_view name) {
    const Value* const value = json ? json->Find(name) : nullptr;
    return value && value->Is<std::int64_t>() ? std::optional(value->As<std::int64_t>()) : std::nullopt;
}
Varnis::Ref<Json> ObjectOf(const Varnis::Ref<Json>& json, std::string_view name) {
    const Value* const value = json ? json->Find(name) : nullptr;
    return value ? ContainerOfJson<Json>(*value) : nullptr;
}

// The service's reply. Null, with an error in the log, when it does not report success.
Varnis::Ref<Json> ReadReply(const Text& reply) {
    const auto json = ContainerOfJson<Json>(Varnis::JsonUtil::FromPlainJson(reply));
    const auto code = NumberOf(json, "code");
    if (code == 200) return json;
    const Value* const message = json ? json->Find("msg") : nullptr;
    Log().Error(Format("ERROR: code={0}, msg={1}", code.value_or(0),
                       message && !message->IsNull() ? Varnis::JsonUtil::TextOfJson(*message) : ""));
    return nullptr;
}

}  // namespace

void YiDunManager::FindSettings() {
    if (!Service.textCheckApiUrl.empty()) return;
    Service = {.textCheckApiUrl = MPQVersion::Setting("textCheckApiUrl"),
               .keywordSubmitUrl = MPQVersion::Setting("keywordSubmitUrl"),
               .keywordDeleteUrl = MPQVersion::Setting("keywordDeleteUrl"),
               .textSecretId = MPQVersion::Setting("textSecretId"),
               .textBusinessId = MPQVersion::Setting("textBusinessId"),
               .textSecretKey = MPQVersion::Setting("textSecretKey")};
}

// ---- What is asked

YiDunManager::Answer YiDunManager::CheckCreateName(std::string content, std::string accountId) {
    if (accountId.empty()) co_return false;
    Fields fields = TextParameters(accountId, content);
    fields.insert(fields.end(),
                  {{"dataType", "1"}, {"account", accountId}, {"title", "起名"}, {"extStr1", "createName"}});
    co_return co_await CheckText(std::move(fields));
}

YiDunManager::Answer YiDunManager::CheckChangeName(std::string content,
                                                   Ref<Kavra::Data::Info::QuenRoleInfo> roleInfo) {
    if (!roleInfo) co_return false;
    Fields fields = TextParameters(roleInfo->uuid, content);
    fields.insert(fields.end(), {{"extStr1", "changeName"},
                                 {"account", roleInfo->account_uuid},
                                 {"title", "改名"},
                                 {"gender", roleInfo->sex == 0 ? "2" : "1"},
                                 {"nickname", roleInfo->name},
                                 {"registerTime", MillisecondsSince1970(roleInfo->create_time)}});
    co_return co_await CheckText(std::move(fields));
}

YiDunManager::Answer YiDunManager::CheckCreateClubName(std::string content) {
    const Text account = GameGlobal::CharacterModule()->GetAccountUuid();
    Fields fields = TextParameters(account, content);
    fields.insert(fields.end(),
                  {{"account", account}, {"title", "俱乐部起名"}, {"extStr1", "createClubName"}});
    co_return co_await CheckText(std::move(fields));
}

YiDunManager::Answer YiDunManager::CheckChangeClubNotice(std::string content,
                                                         Ref<Kavra::Data::Info::ClubSnap> clubSnap) {
    if (!clubSnap) co_return false;
    Fields fields = TextParameters(clubSnap->uuid, content);
    fields.insert(fields.end(), {{"extStr1", "changeClubNotice"},
                                 {"extStr2", "队长id ：" + clubSnap->CaptainID.Str()},
                                 {"account", std::to_string(clubSnap->digitid)},
                                 {"title", "修改俱乐部公告"},
                                 {"nickname", clubSnap->name}});
    co_return co_await CheckText(std::move(fields));
}

Varnis::Task<> YiDunManager::KeyWordSubmit(std::vector<std::string> words, std::string type) {
    FindSettings();
    co_await ChangeKeywords(Service.keywordSubmitUrl, std::move(words), {{"category", std::move(type)}},
                            "keywords");
}

Varnis::Task<> YiDunManager::KeyWordDelete(std::vector<std::string> wordsId) {
    FindSettings();
    co_await ChangeKeywords(Service.keywordDeleteUrl, std::move(wordsId), {}, "ids");
}

Varnis::Task<> YiDunManager::ChangeKeywords(std::string url, std::vector<std::string> words, Fields further,
                                            std::string_view list) {
    if (words.size() > kMostKeywords) co_return;
    Fields fields = InitPrama("v1");
    fields.insert(fields.end(), further.begin(), further.end());
    fields.emplace_back(list, Varnis::CUtils::ListToString(words, ","));
    const Text reply = co_await Post(std::move(url), std::move(fields));
    if (reply.IsNull())
        Log().Error("Request failed!");
    else
        ReadReply(reply);
}

// ---- How it is asked

YiDunManager::Fields YiDunManager::InitPrama(std::string_view version) const {
    return {{"secretId", Service.textSecretId},
            {"businessId", Service.textBusinessId},
            {"version", std::string(version)},
            {"timestamp", MillisecondsSince1970(Varnis::DateTime::UtcNow())},
            {"nonce", std::to_string(Varnis::Random().Next(std::numeric_limits<std::int32_t>::max()))}};
}

// The parameters that all checks of texts share.
YiDunManager::Fields YiDunManager::TextParameters(const Text& dataId, const std::string& content) {
    FindSettings();
    Fields fields = InitPrama("v5.3");
    fields.emplace_back("dataId", dataId);
    fields.emplace_back("content", content);
    return fields;
}

YiDunManager::Answer YiDunManager::CheckText(Fields parameters) {
    try {
        const Text reply = co_await Post(Service.textCheckApiUrl, std::move(parameters));
        if (reply.IsNull()) co_return false;
        const auto antispam = ObjectOf(ObjectOf(ReadReply(reply), "result"), "antispam");
        co_return NumberOf(antispam, "suggestion") == 0;
    } catch (const std::exception& error) {
        Log().Error(std::string("A text cannot be checked: ") + error.what());
        co_return false;
    }
}

Varnis::Task<Text> YiDunManager::Post(std::string url, Fields parameters) const {
    parameters.emplace_back("signature", genSignature(Service.textSecretKey, parameters));
    // The first request wakes the connection up.
    const auto greeting = Varnis::MakeRef<WebClient>(Url(url).Follow("/"));
    greeting->Request.Method = HttpRequest::METHOD_HEAD;
    co_await AskInTime(greeting, LongestRequest);

    const auto client = Varnis::MakeRef<WebClient>(Url(url));
    client->Request.Method = HttpRequest::METHOD_POST;
    client->Request.ContentType = HttpRequest::CONTENT_TYPE_WWW_FORM_URLENCODED;
    const std::string form = FormOf(parameters);
    client->Request.Content.emplace(form.begin(), form.end());
    const Text reply = co_await AskInTime(client, LongestRequest);
    if (reply.IsNull()) Log().Error("The moderation service answers " + client->Response->Status);
    co_return reply;
}

std::string YiDunManager::genSignature(std::string_view secretKey, Fields parameters) {
    std::ranges::sort(parameters, {}, &Fields::value_type::first);
    std::string text;
    for (const auto& [key, value] : parameters) text += key + value.Str();
    return Varnis::CMD5::CalculateMD5(text.append(secretKey));
}

std::string YiDunManager::FormOf(const Fields& parameters) {
    std::string form;
    for (const auto& [key, value] : parameters)
        form += (form.empty() ? "" : "&") + Escape(key) + "=" + Escape(value.Str());
    return form;
}

}  // namespace Quen
