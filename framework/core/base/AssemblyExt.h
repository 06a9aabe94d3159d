#pragma once

#include <filesystem>

#include "framework/core/base/Symbols.h"
#include "framework/core/types/TypeInfo.h"

// Where the program and its libraries were loaded from.
namespace Varnis::AssemblyExt {

// The folder of the file that holds this function or static object.
inline std::filesystem::path LocationDirectory(const void* code) {
    return std::filesystem::path(PlaceOfCode(code).File).parent_path();
}

// The folder of the file that defines a described type.
template <class T>
std::filesystem::path AssemblyDirectory() {
    return LocationDirectory(reinterpret_cast<const void*>(&TypeEntry<T>::Get));
}

}  // namespace Varnis::AssemblyExt
