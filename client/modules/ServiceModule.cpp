#include "client/modules/ServiceModule.h"

namespace Kavra::Client::Modules {

Varnis::Task<Answer> ServiceModule::AskAny(Varnis::Ref<Varnis::Object> request,
                                           Varnis::WireClient::WireClient::ResponseCheck isExpected) {
    const std::shared_ptr<KavraClient> client = Client.shared_from_this();
    Varnis::Ref<Varnis::Object> answer = co_await GameSession.RequestAnyAsync(request, isExpected);
    co_return Answer{std::move(answer), client};
}

}  // namespace Kavra::Client::Modules
