#pragma once

#include <string_view>
#include <utility>

#include "framework/archive/MPQFileSystem.h"
#include "framework/io/DefaultResourceLoader.h"

namespace Varnis::MPQ {

// Reads resources from the archives. A path that does not say where it begins is looked for below `root`:
//
//     IO::Resource::SetLoader(MakeRef<MPQResourceLoader>("mpq:///data/", files));
//
// All default loaders share the archives and the root, so this changes them, too.
class MPQResourceLoader : public IO::DefaultResourceLoader {
public:
    MPQResourceLoader(std::string_view root, Ref<MPQFileSystem> fs) : DefaultResourceLoader(root) {
        SetMPQ(std::move(fs));
    }
};

}  // namespace Varnis::MPQ
