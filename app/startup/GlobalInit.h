#pragma once

namespace Quen {

// Prepares what every scene needs that can be the first one.
class GlobalInit {
public:
    // Sets the platform of the engine driver, and raises the limit of open files. Later calls do nothing.
    static void Init();

private:
    inline static bool initDriver = false;
};

}  // namespace Quen
