/*
 * Builds the list of this library's types on the first call and never destroys it.
 */
#include "framework/archive/ArchiveAssembly.h"

#include "framework/archive/Updater.schema.h"
#include "framework/archive/zip/Unzip.h"

namespace Varnis::MPQ {

const Assembly& ArchiveAssembly() {
    static const auto& assembly = *new Assembly("framework/archive", {Types<Zarcle::Unzip>, UpdaterTypes()});
    return assembly;
}

}  // namespace Varnis::MPQ
