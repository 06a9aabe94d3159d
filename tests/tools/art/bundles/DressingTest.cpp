/*
 * Joins hair, face and top into one mesh on the bones of a skeleton and checks that the result
 * does not depend on the pose in which this happens. Dress puts the skeleton at rest, records its
 * bones by name, and lets BoneFor find or add the bone for each one that a garment uses. The test
 * dresses one figure at once and another in the middle of a motion, sets both to the same moment
 * of a walk and compares their vertices, which PlaceOf computes from the bones.
 */
#include <gtest/gtest.h>
#include <map>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/view/Renderers.h"

namespace Art {
namespace {

using namespace Engine;
using namespace std::chrono_literals;

// Joins clothes with a skeleton while the game runs, as wardrobes do.
class DressingTest : public testing::Test {
protected:
    std::shared_ptr<Bundle> LoadBundle(const std::string& name) {
        // File names are in lower case, while the template inside keeps its capitals, so Load
        // passes the name on unchanged to Find.
        const auto bytes = Varnis::IO::ReadAllBytes("build/art/res/" + Varnis::ToLower(name) + ".ab");
        const auto all = std::as_bytes(std::span(bytes));
        return application.Bundles().Load(ByteSource(std::vector<std::byte>(all.begin(), all.end())));
    }
    // The copy is still valid after its bundle was released.
    Handle<GameObject> Load(const std::string& name) {
        return application.Scenes().Copy(*LoadBundle("avatar/" + name)->Find<Template>(name)->Root());
    }

    // The bone of the skeleton with the same name. If there is none, the bone is added with all below it.
    GameObject& BoneFor(GameObject& bone) {
        if (const auto known = bones.find(bone.Name()); known != bones.end()) return *known->second;
        // Climbs to the highest bone that the skeleton lacks, so that a whole chain is copied at
        // once. For "ribbon" below the known "head", that is "ribbon" itself. Some bone above must
        // be known, as nothing else ends the climb.
        GameObject* top = &bone;
        while (!bones.contains(top->Transform().Parent()->Name())) top = top->Transform().Parent();
        GameObject& anchor = *bones.at(top->Transform().Parent()->Name());
        const auto copy = application.Scenes().Copy(*top, &anchor, Stays::PlaceBelowParent);
        // The bones are found by name, so the copy must bear the name of its model before it is
        // recorded below.
        copy->SetName(top->Name());
        // Records the whole copied branch, so further bones of the same garment are found in the
        // map and not copied again. A name that is already there would make the lookup ambiguous
        // and fails the test.
        copy->Visit(Search::Active, [&](GameObject& one) {
            EXPECT_TRUE(bones.emplace(one.Name(), &one).second) << one.Name();
        });
        return *bones.at(bone.Name());
    }

    Handle<FigureRenderer> Dress(GameObject& skeleton, const std::vector<Handle<GameObject>>& parts) {
        const auto figure = application.Scenes().Create("figure");
        skeleton.Transform().SetParent(figure.Get(), Stays::PlaceBelowParent);
        const auto animator = skeleton.GetComponent<Animator>();
        // The bind poses below are taken from where the bones are now. Without this step, a
        // skeleton in motion would have its current pose built into the mesh as the pose of rest.
        animator->PutAtRest();
        // The map may still point to the bones of the figure that was dressed before.
        bones.clear();
        skeleton.Visit(Search::Active, [&](GameObject& one) {
            EXPECT_TRUE(bones.emplace(one.Name(), &one).second) << one.Name();
        });
        const auto renderer =
            application.Scenes().Create("combinedMesh", *figure)->AddComponent<FigureRenderer>();
        std::vector<Mesh::Piece> pieces;
        std::vector<std::shared_ptr<Material>> materials;
        for (const auto& part : parts) {
            const auto worn = part->FindComponent<FigureRenderer>(Search::Everything);
            // The number of bones collected so far is where the bones of this garment begin in the
            // joined list. If the hair has 3 bones, those of the next part start at 3. It must be
            // read before its bones are appended, and it has to fit into a byte.
            const auto first = static_cast<std::uint8_t>(renderer->Bones.size());
            for (std::uint32_t i = 0; i < worn->Mesh->Parts.size(); ++i)
                pieces.push_back({worn->Mesh, i, Matrix::Identity, first});
            // Materials are collected in the same order as the pieces, and the mesh is joined part
            // by part, so each part finds its own material.
            for (const auto& material : worn->Materials()) materials.push_back(material);
            for (const auto& bone : worn->Bones) renderer->Bones.push_back(BoneFor(*bone));
            part->SetActive(false);
        }
        const auto mesh = Mesh::Join(pieces, Mesh::Joined::PartByPart, Mesh::Places::Ignored);
        // Leads from the space of the figure through the world into the space of the bone at rest.
        // There is one bind pose for each entry in Bones, in the same order, even if two garments
        // share a bone.
        for (const auto& bone : renderer->Bones)
            mesh->BindPoses.push_back(figure->Transform().ToWorld() * bone->Transform().ToLocal());
        mesh->Check();
        renderer->Mesh = mesh;
        renderer->SetMaterials(materials);
        animator->Rebind();
        return renderer;
    }

    static Vector3 PlaceOf(const FigureRenderer& figure, const Vertex& vertex) {
        Vector3 place;
        for (std::size_t i = 0; i < 4; ++i) {
            // An unused slot has the weight 0, and its bone number is not looked up.
            if (vertex.Weights[i] == 0) continue;
            const std::size_t bone = vertex.Bones[i];
            // Brings the vertex into the space of the bone and from there to where the bone is
            // now. Weights are bytes of which 255 is the whole, so 204 and 51 count as 0.8 and
            // 0.2.
            place = place + Vector3::Transform(vertex.Place, figure.Mesh->BindPoses[bone] *
                                                                 figure.Bones[bone]->Transform().ToWorld()) *
                                (static_cast<float>(vertex.Weights[i]) / 255);
        }
        return place;
    }

    // Belongs to the skeleton that was dressed last; Dress fills it anew, and BoneFor adds to it.
    std::map<std::string, GameObject*> bones;
    Application application;
    // Must stand after the application, which LoadBundle uses while the members are being made.
    const std::shared_ptr<Bundle> motions = LoadBundle("anim/common_animator_boy");
};

TEST_F(DressingTest, WhoIsDressedWhileWalkingLooksLikeWhoWasDressedBefore) {
    Handle<FigureRenderer> figures[2];
    for (const bool isLate : {false, true}) {
        const auto skeleton = Load("h_skeleton");
        const auto animator = skeleton->GetComponent<Animator>();
        if (isLate) {
            animator->Play("MatchSuccessful");
            // Twenty steps of 30 ms bring the skeleton 600 ms into the motion, well away from
            // rest.
            for (int i = 0; i < 20; ++i) application.Loop().Step(30ms);
        }
        const std::vector parts = {Load("h_PonyTail"), Load("h_BrightEyes"), Load("h_MintTee")};
        // The hair gets a bone that no skeleton has.
        parts[0]->Transform().Find("body/hips/chest/head/lockL")->SetName("ribbon");
        figures[isLate] = Dress(*skeleton, parts);
    }
    for (const auto& figure : figures) {
        // The renderer sits on "combinedMesh", whose parent is the figure. The skeleton with its
        // animator hangs below that same parent.
        const auto animator = figure->Object().Transform().Parent()->FindComponent<Animator>();
        animator->Play("Match_Walk", 0, 0.3f);
    }
    // Both start at 0.3 of the walk. A step of no length applies this pose without moving the time
    // on.
    application.Loop().Step(0ms);
    const std::vector<Vertex>&early = figures[0]->Mesh->Vertices, &late = figures[1]->Mesh->Vertices;
    ASSERT_EQ(early.size(), late.size());
    // `apart` is the largest distance between the two figures, and `moved` the largest between the
    // walk and the place at rest. The lower limit for `moved` shows that the walk really bends the
    // mesh, without which equal figures would prove little; the upper one catches vertices that
    // fly off.
    float apart = 0, moved = 0;
    for (std::size_t i = 0; i < early.size(); ++i) {
        const Vector3 place = PlaceOf(*figures[0], early[i]);
        apart = std::max(apart, Vector3::Distance(place, PlaceOf(*figures[1], late[i])));
        moved = std::max(moved, Vector3::Distance(place, early[i].Place));
    }
    EXPECT_LT(apart, 1e-4f);
    EXPECT_GT(moved, 0.05f);
    EXPECT_LT(moved, 1);
}

}  // namespace
}  // namespace Art
