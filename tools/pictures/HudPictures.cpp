#include <functional>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightController.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Upstairs.h"
#include "app/ui/UIManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/MatchModule.h"
#include "framework/rooms/server/LocalRooms.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "simulation/headless/CoursePlayer.h"
#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Quen::GameGlobal;
using Quen::MatchManager;
using Simulation::EGameplayState;

namespace {

// What people in the lobby have written.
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

// Somebody who plays battles, in rooms inside this process.
class Races : public Varnis::ListenerOwner {
public:
    explicit Races(ClientScreen& client) : client_(client) {
        MatchManager::Instance().Network = &rooms_;
        events_.Register<&Races::OnRoom>(EventConstants::OnGameMatchRoomUpdate, this);
        events_.Register<&Races::OnRoom>(EventConstants::OnGameMatchRoomCreateDetsimRoom, this);
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add<&Races::Play>(this);
    }
    ~Races() { MatchManager::Instance().Network = nullptr; }

    void BeginMatch(int map) {
        map_ = map;
        const auto modules = GameGlobal::Client();
        modules->GameDataModule->GameMode = GameMode::RANK;
        const auto asked = modules->GameMatchModule->StartSingleMatch(1);
        client_.Until([&] { return asked.IsCompleted(); });
        client_.Server().Advance(Varnis::TimeSpan::FromSeconds(10));
    }
    void BeginAlone(int map, GameMode mode, Quen::MatchState state) {
        GameGlobal::Client()->GameDataModule->GameMode = mode;
        MatchManager::Instance().StartSingleGame(map, nullptr, state);
    }
    void PlayUntil(EGameplayState state, float clock) {
        const auto isNear = [&](float before) {
            return Fight::FightBase::FightState() == state &&
                   Fight::FightBase::FightStateTime().ToFloat() >= clock - before;
        };
        client_.Until([] { return Fight::FightBase::Game() != nullptr; });
        while (!isNear(0.3F)) Pass(std::chrono::milliseconds(100));
        while (!isNear(0)) Pass(std::chrono::milliseconds(16));
    }
    void Pass(std::chrono::milliseconds time) {
        rooms_.Advance(time);
        Engine::Application::Current().Loop().Step(time);
    }
    void Leave() {
        GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
        client_.Settle(0.5);
        Quen::UIManager::Instance().CloseAll(true);
    }

private:
    // Rooms of this kind play the course that the picture wants.
    void OnRoom() {
        const auto& room = GameGlobal::Client()->GameDataModule->GameMatchRoom;
        if (room && room->FixedMap && room->FixedMap->Count() > 0) (*room->FixedMap)[0] = map_;
    }
    void Play(Lockstep::InputPoll& poll) {
        const auto& frame = static_cast<const Simulation::Frame&>(*Fight::FightBase::Game()->VerifiedFrame());
        poll.Set(player_.Play(frame, poll.Player));
    }

    ClientScreen& client_;
    Varnis::Rooms::LocalRooms rooms_;
    Simulation::CoursePlayer player_;
    Quen::ClientFollower events_;
    int map_ = 0;
};

// As the server tells everybody.
void Call(int type, int index) {
    const auto modules = GameGlobal::Client();
    modules->MatchModule->RaceChatType = type;
    modules->MatchModule->RaceChatIndex = index;
    modules->MatchModule->RaceChatRoleId = modules->CharacterModule->GetDigitId();
    GameGlobal::Fire(EventConstants::OnRoomChat);
}

}  // namespace

void DrawHud(const std::filesystem::path& file, bool isEnglish, const Window::Screen& screen) {
    const std::filesystem::path folder = std::filesystem::path(file).replace_extension();
    std::filesystem::create_directories(folder);
    ClientScreen client(screen, isEnglish);
    const Talk talk(isEnglish);
    client.LogIn(isEnglish ? "Chestnut" : "栗子糖");
    client.Server().WithPlayers([](Gate::Server::Players& players) {
        for (Gate::Server::Player* const player : players.All()) {
            Gate::Server::Bags::Give(*player, {2, 12480}, Kavra::Data::ItemSourceEnum::GM);
            Gate::Server::Bags::Give(*player, {3, 360}, Kavra::Data::ItemSourceEnum::GM);
            Gate::Server::Flags::Set(*player, Kavra::Data::GameDataManager::GetSkillFlagKey(13), 1);
        }
    });
    const auto save = [&](const char* name) { client.Save(folder / (std::string(name) + ".png")); };
    client.Settle(2);
    Quen::UIManager::Instance().CloseAll(true);
    client.Settle(2);
    save("hub");

    Races races(client);
    struct Course {
        const char* Name;
        int Map;
        float Clock;
    };
    for (const Course& course : {Course{"race", 1001, 8}, Course{"team", 2002, 12},
                                 Course{"last-ones", 3001, 12}, Course{"points", 4001, 15}}) {
        races.BeginMatch(course.Map);
        races.PlayUntil(EGameplayState::InProgress, course.Clock);
        Call(0, 2);
        if (course.Map == 1001) client.Player().Tap("chatBtn");
        for (int i = 0; i < 20; ++i) races.Pass(std::chrono::milliseconds(16));
        save(course.Name);
        races.Leave();
    }
    MatchManager::Instance().StoryPointId = 103;
    races.BeginAlone(1002, GameMode::STORY, Quen::MatchState::StorySingle);
    races.PlayUntil(EGameplayState::InProgress, 6);
    save("story");
    races.Leave();
    races.BeginAlone(1031, GameMode::GUIDE, Quen::MatchState::TimeSingle);
    races.PlayUntil(EGameplayState::InProgress, 4);
    save("tutorial-talk");
    for (int lesson = 1; lesson < 6; ++lesson) {
        Fight::FightBase::Inst()->Teach().SendCommand_NextStep();
        for (int i = 0; i < 30; ++i) races.Pass(std::chrono::milliseconds(33));
        save(("tutorial-" + std::to_string(lesson)).c_str());
    }
}

}  // namespace Pictures
