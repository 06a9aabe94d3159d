#pragma once

#include "client/modules/ServiceModule.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Kavra::Client::Modules {

// Short texts that all players get, each with the role who has sent it.
class ChatModule : public ServiceModule {
public:
    using Notice = Varnis::Ref<Data::Info::LCChatNoticeNtf>;

    static constexpr int MostNotices = 1000;

    explicit ChatModule(KavraClient& client);

    // The newest texts, the oldest of them first.
    Varnis::ArrayList<Notice> ChatQueue;
    Varnis::Event<const Notice&> OnRefreshChat;

    // The sender gets the text like everybody else. Commands go no further (ChatChannels.h).
    Varnis::Task<> SendChat(Varnis::Text notice);

    Varnis::Ref<Data::Info::CLChatNoticeReq> last_CLChatNoticeReq =
        Varnis::MakeRef<Data::Info::CLChatNoticeReq>();
};

}  // namespace Kavra::Client::Modules
