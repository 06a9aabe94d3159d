#pragma once

#include "framework/archive/updater/MPQDriver.h"
#include "framework/archive/zip/Unzip.h"

namespace Varnis::Zarcle {

// A driver that calls Unzip directly, without the registered types. Errors in it reach the updater.
class ZarcleMPQDriver : public MPQ::MPQDriver {
public:
    bool RunUnzipSingle(MPQUpdater& updater, const RemoteFileInfo& zip_file, const RemoteFileInfo& mpq_file,
                        AtomicLong& process) override {
        return Unzip::Zarcle_RunUnzipMPQ(updater, zip_file, mpq_file, process);
    }
};

}  // namespace Varnis::Zarcle
