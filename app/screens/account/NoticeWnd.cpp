#include "app/core/AskInTime.h"
#include "app/core/Log.h"
#include "app/screens/account/Announcement.schema.h"
#include "app/startup/MPQVersion.h"
#include "app/ui/UIManager.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/json/PlainJson.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;
using Varnis::Http::HttpRequest;
using Varnis::Http::Url;
using Varnis::Http::WebClient;

namespace {

constexpr std::chrono::seconds kLongestRequest{10};

// Of the notice server, "http://host:port". Empty when configuration.json names none.
std::string ServerAddress() {
    const Varnis::Value* const address =
        MPQVersion::GlobalConfig ? MPQVersion::GlobalConfig->Find("notice_url") : nullptr;
    return address && !address->IsNull() ? Varnis::JsonUtil::TextOfJson(*address) : "";
}

// Null when there is none. The log says why.
Task<Ref<Announcement>> FetchAnnouncement() {
    const std::string server = ServerAddress();
    if (server.empty()) co_return nullptr;
    try {
        const auto client = Varnis::MakeRef<WebClient>(Url(server).Follow("/api/client/test_notices"));
        client->Request.Method = HttpRequest::METHOD_POST;
        client->Request.ContentType = HttpRequest::CONTENT_TYPE_WWW_FORM_URLENCODED;
        client->Request.Content.emplace();
        const Varnis::Text reply = co_await AskInTime(client, kLongestRequest);
        if (reply.IsNull()) throw Varnis::IOException(client->Response->Status);
        co_return UIManager::DeserializeXmlString<Announcement>(Varnis::ReplaceInvalidUtf8(reply.View()));
    } catch (const std::exception& error) {
        Log().Error(std::string("POST request error: ") + error.what());
    }
    co_return nullptr;
}

// What is new in the game, before one logs in.
class NoticeWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    Task<> Refresh() override {
        Write("", "");
        SetPage("state", "waiting");
        const Ref<Announcement> announcement = co_await Here(FetchAnnouncement());
        if (announcement) Write(announcement->Title.Str(), announcement->Content.Str());
        SetPage("state", announcement ? "news" : "nothing");
    }

private:
    void Write(const std::string& title, const std::string& content) const {
        Part("notice_title")->SetText(title);
        Part("noticeContent")->SetText(content);
    }
};

}  // namespace

Ref<UIBaseWnd> MakeNoticeWnd() {
    return Varnis::MakeRef<NoticeWnd>();
}

}  // namespace Quen
