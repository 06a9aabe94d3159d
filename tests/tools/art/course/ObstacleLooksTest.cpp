#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"
#include "platform/engine/scene/Scenes.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "tools/art/course/ObstacleLooks.h"

namespace Art {
namespace {

// An obstacle that also moves must still show what it is. Two kinds that both decide the look are an error.
TEST(ObstacleLooksTest, NoLookHidesAnother) {
    Engine::Application application{{.show = [](const std::string&) {}}};
    const Palette palette("art/palette.txt");
    MeshStore meshes;
    Props props(palette, meshes);
    const auto object = application.Scenes().Create("Cell");
    Components parts;
    parts.Transform3D.emplace_back();
    Lockstep::Shape3D& shape = parts.Collider3D.emplace_back().Shape;
    shape.Kind = Lockstep::ShapeKind3D::Box;
    shape.HalfExtents = {2, 1, 2};
    parts.ItemMove.emplace_back();
    parts.ItemMatchGrid.emplace_back();
    AddLook({props, nullptr, *object, parts});
    EXPECT_NE(object->Transform().Find("Fruit3"), nullptr) << "it moves, and still shows its fruits";

    parts.ItemSeesaw.emplace_back();
    EXPECT_THROW(AddLook({props, nullptr, *object, parts}), Varnis::ArgumentException);
}

}  // namespace
}  // namespace Art
