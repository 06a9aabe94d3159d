#include "client/modules/SceneModule.h"
#include "tests/client/modules/ClientFixture.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

struct ChatArgs : Modules::EventArgs {};

// Notes what it hears.
struct Screen : ListenerOwner {
    explicit Screen(std::string name) : Name(std::move(name)) {}
    void OnEvent() { Heard += Name; }
    void OnArgs(const Modules::EventModule::Args&) { Heard += Name + "*"; }
    Task<> OnChat(Ref<ChatArgs> args) {
        Heard += Name + (args ? "+" : "-");
        return Gate.GetTask();
    }
    void LeaveOnEvent() {
        Heard += Name + "!";
        Client->UnRegister<&Screen::LeaveOnEvent>(7, this);
    }
    void Fail() { throw InvalidOperationException("broken"); }

    std::string Name;
    TaskCompletionSource<> Gate;
    KavraClient* Client = nullptr;
    static inline std::string Heard;
};

class EventModuleTest : public ClientFixture {
protected:
    ~EventModuleTest() override { client_->Dispose(); }

    std::string Heard(auto&&... args) {
        client_->Fire(std::forward<decltype(args)>(args)...);
        return std::exchange(Screen::Heard, "");
    }

    const KavraClientManager manager_{"en"};
    const Ref<KavraClient> client_ = manager_.CreateClient();
    Screen a_{"a"}, b_{"b"};
};

TEST_F(EventModuleTest, ReachesWhoListens) {
    const Modules::EventModule::Args scene = MakeRef<Modules::SceneEventArgs>(3);
    const Modules::EventModule::Args chat = MakeRef<ChatArgs>();
    client_->Register<&Screen::OnEvent>(7, &a_);
    client_->Register<&Screen::OnEvent>(7, &b_);
    client_->Register<&Screen::OnEvent>(7, &a_);
    client_->Register<&Screen::OnArgs>(7, &a_);
    client_->Register<&Screen::OnChat>(7, &b_);
    EXPECT_EQ(Heard(7), "ba") << "registered again is once, and last";
    EXPECT_EQ(Heard(7, scene), "a*") << "no chat";
    EXPECT_EQ(Heard(7, chat), "a*b+");
    EXPECT_EQ(Heard(8), "");

    const Task<> all = client_->Fire(7, MakeRef<ChatArgs>());
    EXPECT_FALSE(all.IsCompleted());
    b_.Gate.SetResult();
    EXPECT_TRUE(all.IsCompletedSuccessfully());
    Screen::Heard.clear();

    client_->UnRegister<&Screen::OnEvent>(7, &b_);
    client_->UnRegister<&Screen::OnEvent>(7, &b_);
    client_->UnRegister<&Screen::OnEvent>(8, &b_);
    EXPECT_EQ(Heard(7), "a");
    client_->EventModule->UnRegisterAll(7);
    EXPECT_EQ(Heard(7), "");
}

TEST_F(EventModuleTest, ListenersMayGoOrFailDuringACall) {
    a_.Client = client_.Get();
    client_->Register<&Screen::LeaveOnEvent>(7, &a_);
    EXPECT_EQ(Heard(7), "a!") << "its list ends with it";
    EXPECT_EQ(Heard(7), "");

    RecordedLog::Take();
    client_->Register<&Screen::OnEvent>(7, &a_);
    client_->Register<&Screen::Fail>(7, &a_);
    client_->Register<&Screen::OnEvent>(7, &b_);
    EXPECT_EQ(Heard(7), "a");
    EXPECT_EQ(RecordedLog::Take().size(), 1u);
    EXPECT_EQ(Heard(7), "a");
    client_->Dispose();
    EXPECT_EQ(Heard(7), "");
}

TEST_F(EventModuleTest, ASceneModuleFollowsTheScenes) {
    const auto scenes = client_->AddModule(MakeRef<Modules::SceneModule>(*client_));
    std::string changes;
    scenes->OnSceneChange.Add([&](int from, int to) { changes += Format("{0}-{1} ", from, to); });
    client_->Fire(EventConstants::OnExitBattle);
    client_->Fire(EventConstants::OnExitBattle, nullptr);
    for (const int id : {4, 5}) {
        const Modules::EventModule::Args next = MakeRef<Modules::SceneEventArgs>(id);
        client_->Fire(EventConstants::OnExitBattle, next);
    }
    EXPECT_EQ(changes, "0-4 4-5 ");
    EXPECT_EQ(scenes->CurrentSceneID(), 5);
}

}  // namespace
}  // namespace Kavra::Client
