#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/io/codec/CloneUtils.h"
#include "framework/io/codec/IOStreamObjectPool.h"

// Single objects as bytes, behind a head that names their type.
namespace Varnis::IO::IOUtil {

template <class T>
std::vector<std::uint8_t> ObjectToBin(const Ref<const IExternalizableFactory>& factory, const Ref<T>& ext) {
    const IOStreamObjectPool::AutoStream stream = IOStreamObjectPool::AllocAutoRelease(factory);
    stream.Output().PutObj(ext);
    return stream.Buffer().ToArray();
}

// Null if `data` is empty.
inline Ref<Object> BinToObjectAny(const Ref<const IExternalizableFactory>& factory,
                                  std::span<const std::uint8_t> data) {
    if (data.empty()) return nullptr;
    return IOStreamObjectPool::AllocAutoRelease(factory, data).Input().GetObjAny();
}
template <class T>
Ref<T> BinToObject(const Ref<const IExternalizableFactory>& factory, std::span<const std::uint8_t> data) {
    if (data.empty()) return nullptr;
    return IOStreamObjectPool::AllocAutoRelease(factory, data).Input().template GetObj<T>();
}

// A copy that went through a stream.
template <class T>
Ref<T> Clone(const Ref<const IExternalizableFactory>& factory, const Ref<T>& src) {
    return CloneUtils::Clone(factory, src);
}
template <class T>
Ref<T> CloneObject(const Ref<const IExternalizableFactory>& factory, const Ref<T>& src) {
    return CloneUtils::Clone(factory, src);
}

}  // namespace Varnis::IO::IOUtil
