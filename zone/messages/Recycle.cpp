#include "zone/messages/Recycle.h"

#include <mutex>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Orbel::Data::Message {

using Varnis::Object;
using Varnis::Ref;
using Varnis::TypeInfo;

namespace {

// For each type: about as many messages as arrive between two frames.
constexpr std::size_t kMostWaiting = 256;

struct Shelf {
    RenewMessage Renew = nullptr;
    std::vector<Ref<Object>> Waiting;
};

struct Shelves {
    std::mutex Lock;
    std::unordered_map<const TypeInfo*, Shelf> OfType;
};

Shelves& All() {
    static auto& all = *new Shelves();
    return all;
}

}  // namespace

void Recycle(Ref<Object>&& message) {
    Ref<Object> mine = std::move(message);
    // The last other reference may have been held by another thread. Making a reference here ensures that the
    // changes of that thread are visible.
    if (Ref<Object> second = mine; second.Shared().use_count() != 2) return;
    Shelves& all = All();
    RenewMessage renew = nullptr;
    {
        const std::scoped_lock lock(all.Lock);
        const auto shelf = all.OfType.find(&mine->GetType());
        if (shelf == all.OfType.end() || shelf->second.Waiting.size() == kMostWaiting) return;
        renew = shelf->second.Renew;
    }
    if (!renew(*mine)) return;
    const std::scoped_lock lock(all.Lock);
    std::vector<Ref<Object>>& waiting = all.OfType[&mine->GetType()].Waiting;
    if (waiting.size() < kMostWaiting) waiting.push_back(std::move(mine));
}

Ref<Object> TakeRecycled(const TypeInfo& type, RenewMessage renew) {
    Shelves& all = All();
    const std::scoped_lock lock(all.Lock);
    Shelf& shelf = all.OfType[&type];
    shelf.Renew = renew;
    if (shelf.Waiting.empty()) return nullptr;
    Ref<Object> message = std::move(shelf.Waiting.back());
    shelf.Waiting.pop_back();
    return message;
}

}  // namespace Orbel::Data::Message
