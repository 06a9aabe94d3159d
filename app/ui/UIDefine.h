#pragma once

#include <map>
#include <string_view>

#include "framework/core/base/Ref.h"

namespace Quen {

class UIBaseWnd;

// By the names of the classes. Whoever starts the game hands them down.
using UIFactory = Varnis::Ref<UIBaseWnd> (*)();
using UIFactories = std::map<std::string_view, UIFactory>;

}  // namespace Quen
