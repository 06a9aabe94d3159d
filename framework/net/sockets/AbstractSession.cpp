#include "framework/net/sockets/AbstractSession.h"

#include <utility>

namespace Varnis::Net {

Value AbstractSession::GetAttribute(std::string_view key) const {
    const std::scoped_lock lock(attributesLock_);
    return mAttributes[key];
}

void AbstractSession::SetAttribute(std::string_view key, Value value) {
    const std::scoped_lock lock(attributesLock_);
    mAttributes.Put(std::string(key), std::move(value));
}

void AbstractSession::RemoveAttribute(std::string_view key) {
    // Declared first, so that the value is destroyed after the lock is released.
    Value removed;
    const std::scoped_lock lock(attributesLock_);
    mAttributes.TryRemove(key, removed);
}

bool AbstractSession::ContainsAttribute(std::string_view key) const {
    const std::scoped_lock lock(attributesLock_);
    return mAttributes.ContainsKey(key);
}

std::vector<std::string> AbstractSession::GetAttributeKeys() const {
    const std::scoped_lock lock(attributesLock_);
    const auto keys = mAttributes.Keys();
    return {keys.begin(), keys.end()};
}

void AbstractSession::ClearAttributes() {
    HashMap<std::string, Value> removed;
    const std::scoped_lock lock(attributesLock_);
    std::swap(removed, mAttributes);
}

}  // namespace Varnis::Net
