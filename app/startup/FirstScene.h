#pragma once

#include <string>

#include "app/startup/MPQVersion.h"
#include "platform/engine/scene/Scenes.h"

namespace Quen {

// The settings of a build for its first scene; see MPQVersion.
struct FirstScene {
    bool UseMPQ = true;
    bool IsFullPackage = false;
    std::string mpqName;
    MPQVersion::StateTexts States = MPQVersion::Chinese;

    // Creates the update screen with all its widgets. An UpdateView shows them in a window.
    Engine::Handle<MPQVersion> Build(Engine::Scenes& scenes) const;
};

}  // namespace Quen
