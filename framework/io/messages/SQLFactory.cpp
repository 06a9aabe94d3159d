#include "framework/io/messages/SQLFactory.h"

namespace Varnis::SQL {

namespace {

Ref<const SQLFactory>& Installed() {
    static auto& factory = *new Ref<const SQLFactory>();
    return factory;
}

}  // namespace

const Ref<const SQLFactory>& SQLFactory::Instance() {
    return Installed();
}

void SQLFactory::SetInstance(Ref<const SQLFactory> factory) {
    Installed() = std::move(factory);
}

}  // namespace Varnis::SQL
