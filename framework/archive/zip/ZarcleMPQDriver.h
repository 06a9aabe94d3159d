#pragma once

#include "framework/archive/updater/MPQDriver.h"
#include "framework/archive/zip/Unzip.h"

namespace Varnis::Zarcle {

// Unpacks without a look at the registered types, and lets the errors of it through.
class ZarcleMPQDriver : public MPQ::MPQDriver {
public:
    bool RunUnzipSingle(MPQUpdater& updater, const RemoteFileInfo& zip_file, const RemoteFileInfo& mpq_file,
                        AtomicLong& process) override {
        return Unzip::Zarcle_RunUnzipMPQ(updater, zip_file, mpq_file, process);
    }
};

}  // namespace Varnis::Zarcle
