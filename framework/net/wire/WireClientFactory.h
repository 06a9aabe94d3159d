#pragma once

#include <cstdint>
#include <string>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/net/wire/IWireClientAdapter.h"

namespace Varnis::WireClient {

class WireConnector;

struct WireClientConfig {
    // The PkgLength of what is sent stays below this.
    std::int32_t MaxPackageSize = 0x400000;
    // How much the socket buffers in each direction, at least. The machine's own choice is mostly larger: a
    // small buffer makes a distant server wait after every few packages.
    std::int32_t BufferSize = 4096;
    // Small packages leave at once.
    bool NoDelay = true;
};

// Makes the transports of all connectors. Tests and other platforms install one of their own. For the main
// thread.
class WireClientFactory {
public:
    virtual ~WireClientFactory() = default;

    // At first an IOCPClientFactory.
    static const Ref<WireClientFactory>& Instance();
    static void SetInstance(Ref<WireClientFactory> factory);

    // For connections that begin later.
    WireClientConfig Config;

    // Called by each connector once, from its constructor: the connector is not ready yet.
    virtual Ref<IWireClientAdapter> CreateAdapter(WireConnector& connector) = 0;

    // Other addresses in place of some: "host" → "other host", or "host:port" → "other host:other port".
    void SetAddressMapping(const HashMap<Text, Text>& map) { addressMapping_ = map; }
    // False, and no change, when there is none for this address.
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
