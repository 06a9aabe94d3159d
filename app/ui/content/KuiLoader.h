#pragma once

#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// Shows pictures that belong to no package, as "notice/winter": a PNG file in the folder of the windows.
class KuiLoader : public Kui::Loader {
protected:
    Varnis::Task<External> LoadExternal(std::string address) override;
};

}  // namespace Quen
