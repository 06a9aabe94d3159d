#include "app/startup/MPQVersion.h"
#include "framework/net/http/server/HttpServer.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/text/TextField.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Varnis::Http::HttpServer;

// A player at the login, and the server that has news for her.
class NoticeTest : public Evening {
protected:
    NoticeTest() {
        MPQVersion::GlobalConfig = Varnis::MakeRef<MPQVersion::JsonObject>();
        MPQVersion::GlobalConfig->Put("notice_url", Varnis::Value(Varnis::Text(server.AddressOf(""))));
    }
    ~NoticeTest() override { MPQVersion::GlobalConfig = nullptr; }

    void Reply(const std::string& body, const std::string& status = "200 OK") {
        server.SetAnswer("/api/client/test_notices",
                         {.Raw = "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
                                 "\r\n\r\n" + body});
    }
    // Opens the window, and waits until it knows whether there is news.
    std::string Read() {
        TapTo("btn_gg", UITag::Notice);
        const auto view = UIManager::Instance().GetUI(UITag::Notice)->View();
        Until([&] { return view->Controller("state")->SelectedPage() != "waiting"; });
        return view->Child("notice_title")->Text() + "|" + view->Child("noticeContent")->Text();
    }
    void Leave() {
        Tap("closeDialogBtn");
        Until([] { return IsOnTop(UITag::Login); });
    }

    const TempFolder files;
    HttpServer server{{.Folder = files.Path()}};
};

TEST_F(NoticeTest, ShowsWhatIsNewAtEachOpening) {
    Reply(
        "<Announcement><content>Cups [url=x]&amp; cake[/url]</content><more/><title>Race</title>"
        "<is_top>1</is_top></Announcement>");
    EXPECT_EQ(Read(), "Race|Cups [url=x]& cake[/url]");
    Leave();
    Reply("<Announcement><title>Rain</title></Announcement>");
    EXPECT_EQ(Read(), "Rain|");
    Leave();
    Reply("<Announcement><title>雨</title><content>伞</content><title_en>Rain</title_en></Announcement>");
    EXPECT_EQ(Read(), "Rain|伞");
}

TEST_F(NoticeTest, StaysUsableWhateverTheServerSays) {
    const std::string news = "<Announcement><title>Race</title></Announcement>";
    std::string nested;
    for (int i = 0; i < 10'000; ++i) nested += "<a>";
    const std::pair<std::string, std::string> replies[] = {
        {news, "404 Not Found"},
        {"", "200 OK"},
        {"busy", "200 OK"},
        {"<html>busy</html>", "200 OK"},
        {"<Announcement><title>\xFF\xC0", "200 OK"},
        {nested, "200 OK"},
        {"<Announcement>" + nested, "200 OK"},
    };
    for (const auto& [body, status] : replies) {
        Reply(body, status);
        EXPECT_EQ(Read(), "|") << status << " " << body.substr(0, 80);
        Leave();
    }

    files.Write("api/client/test_notices", "");
    std::filesystem::resize_file(files / "api/client/test_notices", 100 << 20);
    server.SetAnswer("/api/client/test_notices", {});
    EXPECT_EQ(Read(), "|");
    Leave();

    // The server sends a letter a second. A player who does not wait for the end is back at once, and what
    // comes later is dropped.
    files.Write("api/client/test_notices", news);
    server.SetAnswer("/api/client/test_notices", {.BytesPerSecond = 1});
    EXPECT_EQ(Read(), "|");
    Leave();
    TapTo("btn_gg", UITag::Notice);
    for (int i = 0; i < 3; ++i) Frame();
    Leave();
    Reply(news);
    EXPECT_EQ(Read(), "Race|");
}

TEST_F(NoticeTest, LongNewsCanBeReadToTheirEnd) {
    std::string lines;
    while (lines.size() < 60'000) lines += "Up you get, and on you run. ";
    for (const std::string& text :
         {lines, std::string(5000, 'w'), std::string("[b][url=x][color=") + lines}) {
        Reply("<Announcement><title>Race</title><content>" + text + "</content></Announcement>");
        EXPECT_EQ(Read(), "Race|" + text);
        const auto content = player->Find("noticeContent").As<Kui::Component>();
        const auto shown = content->Child<Kui::TextField>("title");
        EXPECT_LE(shown->TextSize().X, content->Size().X);
        content->Scrolling()->ScrollToShare({0, 1});
        // The notice ends where its text does.
        EXPECT_NEAR(content->Scrolling()->Place().Y + content->Size().Y, shown->TextSize().Y, 1);
        Leave();
    }
}

}  // namespace
}  // namespace Quen
