#include "framework/engine/driver/WWWHelper.h"

namespace Varnis::Engine3D::Impl {

namespace {

WWWHelper* last = nullptr;

}  // namespace

WWWHelper::WWWHelper() {
    last = this;
}

WWWHelper::~WWWHelper() {
    if (last == this) last = nullptr;
}

WWWHelper& WWWHelper::Instance() {
    if (last != nullptr) return *last;
    static auto& usual = *new WWWHelper();
    return usual;
}

}  // namespace Varnis::Engine3D::Impl
