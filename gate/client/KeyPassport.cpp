#include "gate/client/KeyPassport.h"

#include "framework/net/IPUtil.h"
#include "protocol/messages/gate/Passport.h"

using namespace Varnis;

namespace Gate::Client {

Ref<ClientEnterGateRequest> KeyPassport::SignPassportData(const Ref<ClientEnterGateRequest>& request) {
    const auto login = ClientPassportManager::SignPassportData(request);
    const Text digest = login->c2s_token;
    login->c2s_token = Data::Passport::Show(login->c2s_account, digest).ToText();
    digests_.Put(login->c2s_token, digest);
    return login;
}

Text KeyPassport::AnswerGate(const Ref<ClientEnterGateRequest>& login, const Text& token, std::string& host,
                             std::int32_t port) {
    if (token.IsNullOrEmpty()) return token;
    try {
        // A host name can lead to several addresses, and whoever has chosen it could use this answer at
        // another one. So the answer is only valid for one address, and the client connects to that.
        const Net::IPEndPoint server = Net::IPUtil::ToIPEndPoint(host, port);
        host = server.address().to_string();
        return Data::Passport::Answer(login->c2s_account, digests_.Get(login->c2s_token),
                                      Data::Passport::Question::Read(token), Net::IPUtil::ToText(server))
            .ToText();
    } catch (const std::exception&) {  // connecting will fail, too, and tell the reason
        return nullptr;
    }
}

}  // namespace Gate::Client
