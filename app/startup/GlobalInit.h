#pragma once

namespace Quen {

// What every scene needs that can be the first one.
class GlobalInit {
public:
    // Gives the engine driver its platform, and the process the files that it needs. Later calls do nothing.
    static void Init();

private:
    inline static bool initDriver = false;
};

}  // namespace Quen
