#include "framework/core/util/Utf16.h"
#include "gate/server/ChatHub.h"
#include "gate/server/Flags.h"
#include "gate/server/Services.h"
#include "gate/server/Words.h"
#include "protocol/messages/ChatChannels.h"
#include "protocol/messages/friend/Friends.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

constexpr std::size_t kLongest = 200;

// The player gets his own message as the answer, also when others do not get it. Testers type commands
// elsewhere; this server has none, so that nobody can do more than others.
void Say(Player& player, const CLChatNoticeReq& request, LCChatNoticeNtf& answer) {
    answer.roleSnap = ForOthers(*player.Role);
    answer.notice = request.notice;
    const std::string_view text = request.notice;
    if (!Words::CanBeSeen(text) || LengthUtf16(text) > kLongest || Kavra::Data::ChatChannels::IsCommand(text))
        return;
    const auto notice = MakeRef<LCChatNoticeNtf>(answer);
    for (const Player* const one : player.Lobby().Players.All()) one->Push(notice);
    player.Lobby().On<ChatWritten>()(player, ChatWritten{});
}

}  // namespace

void AddChats(Services& services) {
    services.Handle(Say);
    services.Lobby.On<ChatWritten>().Add(
        [](Player& player, const ChatWritten&) { Flags::Add(player, "fCount_chatLines", 1); });
}

}  // namespace Gate::Server
