#pragma once

#include <string>

#include "app/startup/MPQVersion.h"
#include "platform/engine/scene/Scenes.h"

namespace Quen {

// What a build of the game decides about its first scene; see MPQVersion.
struct FirstScene {
    bool UseMPQ = true;
    bool IsFullPackage = false;
    std::string mpqName;
    MPQVersion::StateTexts States = MPQVersion::Chinese;

    // Makes the update screen with all its widgets. In a window, an UpdateView shows them.
    Engine::Handle<MPQVersion> Build(Engine::Scenes& scenes) const;
};

}  // namespace Quen
