#pragma once

#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// Also shows pictures that belong to no package, such as "notice/winter": PNG files in the folder of the
// windows.
class KuiLoader : public Kui::Loader {
protected:
    Varnis::Task<External> LoadExternal(std::string address) override;
};

}  // namespace Quen
