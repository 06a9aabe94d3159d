#include "tests/app/core/figures/FiguresTest.h"

namespace Quen {
namespace {

class AvatarTest : public FiguresTest {
protected:
    ModelManager& models = ModelManager::Instance();
};

TEST_F(AvatarTest, AFigureIsASkeletonWithASingleMesh) {
    const ObjectHandle figure = Result(models.LoadAvatar("ann", tables.GetRandomAvatar(), AvatarModeType::h_));
    ASSERT_TRUE(figure);
    figure->Visit(Engine::Search::Everything, [](Engine::GameObject& o) { std::cout << o.Name() << " "; });
    const auto renderers = figure->FindComponents<Engine::FigureRenderer>();
    ASSERT_EQ(renderers.size(), 1);
    std::cout << renderers[0]->Mesh->Vertices.size() << " " << renderers[0]->Mesh->Parts.size() << " " << renderers[0]->Bones.size() << " " << renderers[0]->Mesh->Bounds.Max.Y << "\n";
}

}  // namespace
}  // namespace Quen
