#include "client/modules/ChatModule.h"
#include "gate/server/Flags.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

using Modules::ChatModule;

class ChatModuleThreads : public LobbyFixture {};

TEST_F(ChatModuleThreads, EverybodyHearsWhatIsNoCommand) {
    KavraClient& ann = Join("ann");
    KavraClient& bea = Join("bea");
    std::string heard;
    const Subscription subscription =
        bea.ChatModule->OnRefreshChat.Subscribe([&](const ChatModule::Notice& notice) {
            heard += notice->roleSnap->name.Str() + ": " + notice->notice.Str() + "; ";
        });
    for (const char* text : {"Hop!", "", "  ", "gm coins 500", "GM", "Gmorning, all!"})
        Result(ann.ChatModule->SendChat(text));
    Result(ann.ChatModule->SendChat(std::string(201, 'a')));
    Result(bea.ChatModule->SendChat("Wait!"));
    EXPECT_EQ(heard, "ann: Hop!; ann: Gmorning, all!; bea: Wait!; ");
    Until([&] { return ann.ChatModule->ChatQueue.Count() == 3; });
    WithPlayer(ann, [](Gate::Server::Player& player) {
        EXPECT_EQ(Gate::Server::Flags::Get(player, "fCount_chatLines"), 2);
    });
}

TEST_F(ChatModuleThreads, TheNewestNoticesStay) {
    ChatModule& chat = *Join("ann").ChatModule;
    WithPlayer(*clients_[0], [](Gate::Server::Player& player) {
        for (int i = 0; i <= ChatModule::MostNotices; ++i) {
            const auto notice = MakeRef<Data::Info::LCChatNoticeNtf>();
            notice->notice = std::to_string(i);
            player.Push(notice);
        }
    });
    Until([&] {
        return chat.ChatQueue.Count() == ChatModule::MostNotices && chat.ChatQueue[0]->notice == "1";
    });
}

INSTANTIATE_TEST_SUITE_P(Chat, EveryCallThreads,
                         testing::Values(Calls{{"SendChat", [](KavraClient& client) {
                                                    return client.ChatModule->SendChat("a");
                                                }}}));

}  // namespace
}  // namespace Kavra::Client
