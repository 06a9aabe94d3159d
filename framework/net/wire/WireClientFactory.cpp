#include "framework/net/wire/WireClientFactory.h"

#include <tuple>
#include <utility>

#include "framework/net/IPUtil.h"
#include "framework/net/wire/WireTCP.h"

namespace Varnis::WireClient {

namespace {

Ref<WireClientFactory>& Current() {
    static auto& current = *new Ref<WireClientFactory>(MakeRef<IOCPClientFactory>());
    return current;
}

}  // namespace

const Ref<WireClientFactory>& WireClientFactory::Instance() {
    return Current();
}
void WireClientFactory::SetInstance(Ref<WireClientFactory> factory) {
    Current() = std::move(factory);
}

bool WireClientFactory::TryAddressMapping(std::string& host, std::int32_t& port) const {
    Text other;
    if (addressMapping_.TryGetValue(host, other)) {
        host = other.Str();
        return true;
    }
    if (!addressMapping_.TryGetValue(host + ":" + std::to_string(port), other)) return false;
    std::tie(host, port) = Net::IPUtil::ParseHostPort(other);
    return true;
}

Ref<IWireClientAdapter> IOCPClientFactory::CreateAdapter(WireConnector& connector) {
    return MakeRef<WireTCP>(connector);
}

}  // namespace Varnis::WireClient
