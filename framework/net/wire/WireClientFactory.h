#pragma once

#include <cstdint>
#include <string>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/net/wire/IWireClientAdapter.h"

namespace Varnis::WireClient {

class WireConnector;

struct WireClientConfig {
    // In bytes. The PkgLength of packages that are sent stays below this.
    std::int32_t MaxPackageSize = 0x400000;
    // The least size of the socket's buffers in each direction, in bytes. The operating system mostly chooses
    // a larger one, since a small buffer makes a distant server wait after every few packages.
    std::int32_t BufferSize = 4096;
    // True sends small packages at once.
    bool NoDelay = true;
};

// Makes the transports of all connectors. Tests and other platforms install a factory of their own. Only for
// the main thread.
class WireClientFactory {
public:
    virtual ~WireClientFactory() = default;

    // An IOCPClientFactory, unless another one was set.
    static const Ref<WireClientFactory>& Instance();
    static void SetInstance(Ref<WireClientFactory> factory);

    // Used for connections that begin later.
    WireClientConfig Config;

    // Called by each connector once, from its constructor, so the connector is not ready yet.
    virtual Ref<IWireClientAdapter> CreateAdapter(WireConnector& connector) = 0;

    // Replaces some addresses by others: "host" → "other host", or "host:port" → "other host:other port".
    void SetAddressMapping(const HashMap<Text, Text>& map) { addressMapping_ = map; }
    // False if the map has nothing for this address, which then stays.
    bool TryAddressMapping(std::string& host, std::int32_t& port) const;

private:
    HashMap<Text, Text> addressMapping_;
};

// Transports over TCP, see WireTCP.
class IOCPClientFactory : public WireClientFactory {
public:
    Ref<IWireClientAdapter> CreateAdapter(WireConnector& connector) override;
};

}  // namespace Varnis::WireClient
