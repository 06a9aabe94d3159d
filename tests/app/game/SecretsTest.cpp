#include <algorithm>
#include <mutex>

#include "client/modules/LoginModule.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/MD5.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

// All that the game leaves behind on a machine.
struct Traces {
    void Print(const std::string& line) {
        const std::lock_guard lock(Writing);
        Printed += line + "\n";
    }
    void Read(const TempFolder& folder) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.Path())) {
            if (!entry.is_regular_file()) continue;
            const std::string name = std::filesystem::relative(entry.path(), folder.Path()).string();
            Names += name + "\n";
            Print(folder.Read(name));
        }
    }

    const TempFolder Phone;
    std::mutex Writing;
    std::string Printed;
    std::string Names;
};

class SecretsTest : public Traces, public Evening {
protected:
    SecretsTest()
        : Evening({.isDebugBuild = true,
                   .persistentData = Phone / "data",
                   .keys = Phone / "keys",
                   .show = [this](const std::string& line) { Print(line); },
                   .log = [this](Engine::LogLevel, const std::string& line) { Print(line); }},
                  true) {}

    void ExpectNoTraceOf(const std::string& secret) {
        const auto encode = [](const std::string& text) {
            const std::string encoded =
                Varnis::Base64::Encode(std::vector<std::uint8_t>(text.begin(), text.end()));
            return encoded.substr(0, encoded.find('='));
        };
        const std::string digest = Varnis::CMD5::CalculateMD5(secret);
        const auto bytes = Varnis::CUtils::HexToBin(digest);
        const std::string raw(bytes.begin(), bytes.end());
        for (const std::string& trace :
             {secret, encode(secret), digest, Varnis::CUtils::BinToHex(bytes, 0, 16), raw, encode(raw)})
            EXPECT_EQ(Printed.find(trace), std::string::npos) << "of " << secret;
    }
};

TEST_F(SecretsTest, NothingThatIsWrittenTellsAPasswordOrAToken) {
    const std::string password = "Zuckerwatte-4711-Leuchtturm";
    home.GiveRole("ann");
    player->Find("account_input/content")->SetText("ann");
    Kui::Root::Current().SetFocus(player->Find("password_input/content"));
    player->Type(password);
    TapTo("btn_login", UITag::HUD);
    Until([&] { return application.Secrets().Get("PWD") == password; });
    GameGlobal::Instance().LogOut();
    Until([] { return IsOnTop(UITag::Login); });
    player->Find("account_input/content")->SetText("");

    TapTo("startBtn", UITag::CreateCharacter);
    const std::string token(GameGlobal::Client()->LoginModule->Token);
    ASSERT_GE(token.size(), 16u);
    Tap("btn_gril");
    Tap("character_avatar_page/btn_confirm");
    Tap("btn_random");
    Tap("nickname_page/btn_confirm");
    Until([] { return IsOnTop(UITag::HUD); });
    home.Server().Cut();
    Tap("onlyConfBtn");
    Until([] { return GameGlobal::Client()->GameSession().IsConnected(); });
    home.Server().WithPlayers([](Gate::Server::Players& players) { players.Save(); });

    Read(Phone);
    Read(folder);
    // These names have to be there. Without them, the test looks at the wrong place.
    EXPECT_NE(Printed.find(GameGlobal::CharacterModule()->GetRoleId().Str()), std::string::npos);
    EXPECT_NE(Names.find("players"), std::string::npos) << Names;
    EXPECT_NE(Names.find("data/"), std::string::npos) << Names;
    ExpectNoTraceOf(password);
    ExpectNoTraceOf(token);
}

}  // namespace
}  // namespace Quen
