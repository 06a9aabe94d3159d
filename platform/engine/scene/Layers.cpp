/*
 * Translates layer numbers to names and back by searching one small constant table from its start,
 * so both directions agree.
 */
#include "platform/engine/scene/Layers.h"

#include <algorithm>
#include <array>

namespace Engine::Layers {

namespace {

struct Layer {
    int Number;
    std::string_view Name;
};

// Numbers missing here, such as 1, are still valid layers, only without a name.
constexpr std::array Named = {Layer{Default, "Default"}, Layer{2, "Ignore Raycast"},
                              Layer{8, "player"},        Layer{9, "ground"},
                              Layer{10, "3D"},           Layer{11, "RT"},
                              Layer{Interface, "UI"}};

}  // namespace

int Find(std::string_view name) noexcept {
    const auto found = std::ranges::find(Named, name, &Layer::Name);
    // MaskOf turns -1 into 0, while "player" gives 8 and so the mask 0x100.
    return found != Named.end() ? found->Number : -1;
}

std::string_view NameOf(int layer) noexcept {
    const auto found = std::ranges::find(Named, layer, &Layer::Number);
    return found != Named.end() ? found->Name : std::string_view();
}

}  // namespace Engine::Layers
