#include "app/startup/GlobalInit.h"

#include <sys/resource.h>

#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/EnginePlatformAndroid.h"

namespace Quen {

using Varnis::Engine3D::Impl::EngineDriver;
using Varnis::Engine3D_Android::EnginePlatformAndroid;

namespace {

// Each archive keeps its file open, and there may be more of them than a process gets at first.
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
