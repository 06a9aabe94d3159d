/*
 * Keeps a list of the living helpers, from which Instance gives the newest, after making a plain
 * one if the list is empty.
 */
#include "framework/engine/driver/WWWHelper.h"

#include <vector>

namespace Varnis::Engine3D::Impl {

namespace {

std::vector<WWWHelper*>& All() {
    static auto& helpers = *new std::vector<WWWHelper*>;
    return helpers;
}

}  // namespace

WWWHelper::WWWHelper() {
    All().push_back(this);
}

WWWHelper::~WWWHelper() {
    std::erase(All(), this);
}

WWWHelper& WWWHelper::Instance() {
    if (All().empty()) new WWWHelper();
    return *All().back();
}

}  // namespace Varnis::Engine3D::Impl
