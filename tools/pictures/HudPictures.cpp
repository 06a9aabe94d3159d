#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/screens/hud/GameTransitionArgs.h"
#include "app/ui/UIManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/MatchModule.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/PlayedMatch.h"

namespace Pictures {

using Kavra::Data::Info::GameMode;
using Quen::GameGlobal;
using Quen::HUDType;

namespace {

// Messages that players in the lobby have written.
class Talk : public Quen::IMessages {
public:
    explicit Talk(bool isEnglish) {
        const auto say = [&](const char* name, const char* chinese, const char* english) {
            const auto message = Varnis::MakeRef<Quen::ImChatMessage>();
            message->Text = isEnglish ? english : chinese;
            message->Extra = std::string(R"({"uuid":"x","name":")") + name + "\"}";
            all_.push_back(message);
        };
        say(isEnglish ? "Bean" : "豆角", "等等我", "Wait for me");
        say(isEnglish ? "Dumpling" : "团子", "来一局吗？", "Up for a race?");
        say(isEnglish ? "Walnut" : "小核桃", "三缺一！", "One more and we can start!");
        Quen::Upstairs::Instance().Set(this);
    }
    ~Talk() override { Quen::Upstairs::Instance().Set(static_cast<Quen::IMessages*>(nullptr)); }

    std::vector<Varnis::Ref<Quen::ImChatMessage>> GetAllMessageList() override { return all_; }

private:
    std::vector<Varnis::Ref<Quen::ImChatMessage>> all_;
};

// Shows a call as if the server had sent it to everybody.
void Call(int type, int index) {
    const auto modules = GameGlobal::Client();
    modules->MatchModule->RaceChatType = type;
    modules->MatchModule->RaceChatIndex = index;
    modules->MatchModule->RaceChatRoleId = modules->CharacterModule->GetDigitId();
    GameGlobal::Fire(Kavra::Client::EventConstants::OnRoomChat);
}

}  // namespace

void DrawHud(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen) {
    ClientScreen client(screen, isEnglish);
    const Talk talk(isEnglish);
    client.LogIn(isEnglish ? "Chestnut" : "栗子糖");
    const auto save = [&](const std::string& name) { client.Save(folder / (name + ".png")); };
    client.Settle(2);
    Quen::UIManager::Instance().CloseAll(true);
    client.Settle(2);
    save("hub");

    PlayedMatch match(client);
    struct Course {
        const char* Name;
        int Map;
        float Seconds;
    };
    for (const Course& course : {Course{"race", UsualRace, 8}, Course{"team", 2002, 12},
                                 Course{"last-ones", 3001, 8}, Course{"points", 4001, 6}}) {
        match.BeginMatch(course.Map);
        match.PlayUntil(HUDType::Gameoperate, course.Seconds);
        Call(0, 2);
        if (course.Map == UsualRace) client.Player().Tap("chatBtn");
        match.PlayFor(0.4f);
        save(course.Name);
        match.Leave();
    }
    Quen::MatchManager::Instance().Solo.StoryPointId = 103;
    match.BeginAlone(1002, GameMode::STORY, Quen::MatchState::StorySingle);
    match.PlayUntil(HUDType::Gameoperate, 6);
    save("story");
    match.Leave();
    match.BeginAlone(UsualRace, GameMode::TIMING, Quen::MatchState::TimeSingle);
    match.PlayUntil(HUDType::Gameoperate, 8);
    client.Player().Tap("exitBtn");
    match.PlayFor(0.6f);
    save("exit-menu");
    client.Player().Tap("closeDialogBtn");
    Quen::UIManager::Instance().OpenUI(Quen::UITag::GameTransition,
                                       Varnis::MakeRef<Quen::GameTransitionArgs>(false));
    match.PlayFor(0.6f);
    save("curtain");
}

}  // namespace Pictures
