#pragma once

#include "tools/above/Picture.h"

namespace Varnis {

struct Scene {
    const char* Caption;
    void (*Draw)(Picture& picture);
};
extern const Scene Scenes[4];

}  // namespace Varnis
