#include "platform/engine/debug/Mark.h"

#include <vector>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/IPainter.h"

namespace Engine {

void DrawMarks(const Camera& camera) {
    IPainter* const painter = Application::Current().Painter();
    if (painter == nullptr) return;
    for (Component* const component : camera.Object().Home().FindComponents<Mark>()) {
        const auto& mark = static_cast<const Mark&>(*component);
        if (!mark.IsOn()) continue;
        const auto box = mark.Box();
        // The number of a corner has a bit for each axis on which it lies at the far end. An edge joins two
        // corners that differ in one bit.
        std::vector<Vertex> lines;
        const auto add = [&](int corner) {
            lines.push_back({.Place = {(corner & 1) != 0 ? box.Max.X : box.Min.X,
                                       (corner & 2) != 0 ? box.Max.Y : box.Min.Y,
                                       (corner & 4) != 0 ? box.Max.Z : box.Min.Z},
                             .Colour = Colour::Of(0xFFFFFF)});
        };
        for (int corner = 0; corner < 8; ++corner) {
            for (const int axis : {1, 2, 4}) {
                if ((corner & axis) != 0) continue;
                add(corner);
                add(corner | axis);
            }
        }
        Material material("Picture");
        material.SetVector(Material::MainColour, mark.Tint());
        painter->Draw(Strokes::Lines, lines, material, camera.View() * camera.Projection(),
                      camera.Target.get());
    }
}

}  // namespace Engine
