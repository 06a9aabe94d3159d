#include "gate/server/Goods.h"

#include "framework/core/base/Exceptions.h"

using namespace Varnis;

namespace Gate::Server {

Goods::Goods(const Ref<Array<Ref<Item>>>& items) {
    if (items == nullptr) return;
    for (const Ref<Item>& item : *items) Add(item->id, item->num);
}

Goods& Goods::Add(std::int32_t item, std::int64_t count) {
    if (count < 1) return *this;
    std::int64_t& sum = counts_[item];
    if (__builtin_add_overflow(sum, count, &sum)) throw OverflowException();
    return *this;
}

Goods& Goods::Add(const Goods& more) {
    for (const auto& [item, count] : more) Add(item, count);
    return *this;
}

Goods Goods::Times(std::int64_t times) const {
    if (times < 1) throw ArgumentException("Nobody takes less than one.");
    Goods all = *this;
    for (auto& [item, count] : all.counts_)
        if (__builtin_mul_overflow(count, times, &count)) throw OverflowException();
    return all;
}

}  // namespace Gate::Server
