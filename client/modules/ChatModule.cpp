/*
 * Queues pushed chat notices before raising OnRefreshChat, and sends texts with one reused
 * request.
 */
#include "client/modules/ChatModule.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

ChatModule::ChatModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<LCChatNoticeNtf>([this](const Notice& notice) {
        ChatQueue.Add(notice);
        // One notice comes in per call, so dropping one keeps the limit: 1001 becomes 1000.
        if (ChatQueue.Count() > MostNotices) ChatQueue.RemoveAt(0);
        OnRefreshChat(notice);
    });
}

Task<> ChatModule::SendChat(Text notice) {
    last_CLChatNoticeReq->notice = std::move(notice);
    co_await Ask<LCChatNoticeNtf>(last_CLChatNoticeReq);
}

}  // namespace Kavra::Client::Modules
