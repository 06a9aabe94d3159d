#pragma once

#include <string_view>
#include <utility>

#include "framework/archive/MPQFileSystem.h"
#include "framework/io/DefaultResourceLoader.h"

namespace Varnis::MPQ {

// Reads resources from the archives, and whatever has no full path from `root`:
//
//     IO::Resource::SetLoader(MakeRef<MPQResourceLoader>("mpq:///data/", files));
//
// Both are shared by all default loaders, so these read there, too.
class MPQResourceLoader : public IO::DefaultResourceLoader {
public:
    MPQResourceLoader(std::string_view root, Ref<MPQFileSystem> fs) : DefaultResourceLoader(root) {
        SetMPQ(std::move(fs));
    }
};

}  // namespace Varnis::MPQ
