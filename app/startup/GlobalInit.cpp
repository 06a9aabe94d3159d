#include "app/startup/GlobalInit.h"

#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/driver/EnginePlatformAndroid.h"

namespace Quen {

using Varnis::Engine3D::Impl::EngineDriver;
using Varnis::Engine3D_Android::EnginePlatformAndroid;

void GlobalInit::Init() {
    if (initDriver) return;
    initDriver = true;
    EngineDriver::SetDirver(Varnis::MakeRef<EnginePlatformAndroid>());
}

}  // namespace Quen
