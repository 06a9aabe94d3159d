#include "app/core/TrafficLog.h"

#include <memory>

#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Clock.h"
#include "framework/io/messages/Messages.schema.h"

namespace Quen {

using namespace Varnis;
using Wire::PackageType;

namespace {

// The transport calls these functions on its own threads.
class Traffic {
public:
    void OnSent(const Wire::SendMessage& message) { log_.InfoFormat("SENT:>{0}", message.ToString()); }

    void OnReceived(const Wire::RecvMessage& message) {
        if (const auto heartbeat = message.SystemBody().As<Wire::SystemHeartbeat>())
            log_.InfoFormat("HeartBeat:> HeartBeat {0:F0}ms", CUtils::TickTimeMS() - heartbeat->time);
        else if (message.PkgType != PackageType::PKG_MESSAGE && message.PkgType != PackageType::PKG_KICK)
            log_.InfoFormat("RECV:> {0}", message.ToString());
    }

    void OnRead(const Ref<Object>& body) {
        if (const auto response = body.As<Protocol::Response>())
            log_.InfoFormat("RECV:> response:{0} s2c_code: {1} s2c_message: {2}",
                            response->GetType().FullName(), response->s2c_code, response->s2c_msg);
    }

private:
    Log::LazyLogger log_{"Traffic"};
};

}  // namespace

void LogTraffic(WireClient::WireClient& session) {
    const auto traffic = std::make_shared<Traffic>();
    session.Adapter()->OnSentMessage.Add(
        [traffic](const Wire::SendMessage& message) { traffic->OnSent(message); });
    session.Adapter()->OnReceivedMessage.Add(
        [traffic](const Wire::RecvMessage& message) { traffic->OnReceived(message); });
    // This event comes only for messages that somebody reads: none is decoded for the log alone.
    session.NetHandleBodyImmediately.Add([traffic](const Ref<Object>& body) { traffic->OnRead(body); });
}

}  // namespace Quen
