#include "app/startup/GlobalInit.h"

#include <sys/resource.h>

#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/EnginePlatformAndroid.h"

namespace Quen {

using Varnis::Engine3D::Impl::EngineDriver;
using Varnis::Engine3D_Android::EnginePlatformAndroid;

namespace {

// Raises the limit of open files: each archive keeps one open, and there may be more archives than the usual
// limit.
void AllowManyFiles() {
    rlimit files;
    if (::getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    files.rlim_cur = files.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace

void GlobalInit::Init() {
    if (initDriver) return;
    initDriver = true;
    AllowManyFiles();
    EngineDriver::SetDirver(Varnis::MakeRef<EnginePlatformAndroid>());
}

}  // namespace Quen
