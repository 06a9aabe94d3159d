#include "app/core/AskInTime.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/screens/account/Announcement.schema.h"
#include "app/startup/MPQVersion.h"
#include "app/ui/UIManager.h"
#include "framework/core/util/Utf16.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;
using Varnis::Http::HttpRequest;
using Varnis::Http::Url;
using Varnis::Http::WebClient;

namespace {

constexpr std::chrono::seconds kLongestRequest{5};

// Null when there is no server, or when its address is wrong, which is logged.
Ref<WebClient> MakeRequest() {
    const std::string server = MPQVersion::Setting("notice_url");  // such as "http://host:port"
    if (server.empty()) return nullptr;
    try {
        const auto client = Varnis::MakeRef<WebClient>(Url(server).Follow("/api/client/test_notices"));
        client->Request.Method = HttpRequest::METHOD_POST;
        client->Request.ContentType = HttpRequest::CONTENT_TYPE_WWW_FORM_URLENCODED;
        client->Request.Content.emplace();
        return client;
    } catch (const std::exception& error) {
        Log().Error("There is no notice server", error);
        return nullptr;
    }
}

// Null when there is no announcement. The log tells why.
Task<Ref<Announcement>> Fetch(Ref<WebClient> www) {
    if (!www) co_return nullptr;
    try {
        const Varnis::Text reply = co_await AskInTime(www, kLongestRequest);
        if (reply.IsNull()) throw Varnis::IOException(www->Response->Status);
        co_return UIManager::DeserializeXmlString<Announcement>(Varnis::ReplaceInvalidUtf8(reply.View()));
    } catch (const std::exception& error) {
        Log().Error(std::string("POST request error: ") + error.what());
    }
    co_return nullptr;
}

// News about the game, shown before the login.
class NoticeWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    Task<> Refresh() override {
        Write("", "");
        SetPage("state", "waiting");
        StopRequest();
        const Ref<WebClient> www = www_ = MakeRequest();
        const Ref<Announcement> announcement = co_await Here(Fetch(www));
        if (www != www_) co_return;
        const bool isEnglish = GameGlobal::ClientLanguageKey() == "en";
        const auto inOwnLanguage = [&](const Varnis::Text& english, const Varnis::Text& text) {
            return (isEnglish && !english.IsNullOrEmpty() ? english : text).Str();
        };
        if (announcement)
            Write(inOwnLanguage(announcement->EnglishTitle, announcement->Title),
                  inOwnLanguage(announcement->EnglishContent, announcement->Content));
        SetPage("state", announcement ? "news" : "nothing");
    }

    void OnHide() override { StopRequest(); }

private:
    // Ends the request, since its answer is no longer needed.
    void StopRequest() {
        if (www_) www_->Stop();
    }
    void Write(const std::string& title, const std::string& content) const {
        Part("notice_title")->SetText(title);
        Part("noticeContent")->SetText(content);
    }

    Ref<WebClient> www_;
};

}  // namespace

Ref<UIBaseWnd> MakeNoticeWnd() {
    return Varnis::MakeRef<NoticeWnd>();
}

}  // namespace Quen
