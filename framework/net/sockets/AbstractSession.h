#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/net/IAbstractNetSession.h"

namespace Varnis::Net {

// The attributes and counters of all sessions over sockets. Attributes are values that the owner of a session
// stores in it. Both are kept from one connection to the next. Any thread may use them.
class AbstractSession : public IAbstractNetSession {
public:
    // Raises KeyNotFoundException if there is no such key.
    Value GetAttribute(std::string_view key) const;
    void SetAttribute(std::string_view key, Value value);
    void RemoveAttribute(std::string_view key);
    bool ContainsAttribute(std::string_view key) const;
    std::vector<std::string> GetAttributeKeys() const;

    std::int64_t TotalSentBytes() const override { return mSendBytes; }
    std::int64_t TotalRecvBytes() const override { return mRecvBytes; }
    std::int64_t TotalSentPackages() const { return mSendPacks; }
    std::int64_t TotalRecvPackages() const { return mRecvPacks; }

protected:
    void ClearAttributes();

    std::atomic<std::int64_t> mSendBytes{0};
    std::atomic<std::int64_t> mRecvBytes{0};
    std::atomic<std::int64_t> mSendPacks{0};
    std::atomic<std::int64_t> mRecvPacks{0};

private:
    mutable std::mutex attributesLock_;
    HashMap<std::string, Value> mAttributes;
};

}  // namespace Varnis::Net
