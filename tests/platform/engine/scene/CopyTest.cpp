/*
 * Copies objects and loads scenes, then checks what the results refer to and which events their
 * components receive. The Lamp component carries a field of each kind that matters here and writes
 * its events into one global list, from which a test takes the lines heard so far. Later tests
 * cover copies placed below their originals, scenes that are added more than once, and materials
 * that a renderer shares or owns.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Fields.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {
namespace {

using Lines = std::vector<std::string>;

// Shared by all lamps and by the tests of this fixture, so the constructor of the fixture empties
// it.
Lines heard;

class Lamp : public Component {
public:
    using Component::Component;

    enum class Light { Off, Warm, Cold };

    float range = 1;
    std::string name;
    Light light = Light::Off;
    std::vector<Vector3> rays;
    Handle<GameObject> target;
    Handle<Lamp> next;
    std::shared_ptr<Mesh> shade;
    bool isSingle = false;

    // Names the fields by which a lamp is copied. A field added to the class has to be listed here
    // as well if copies are to carry it.
    void Describe(Fields& fields) override {
        fields("range", range);
        fields("name", name);
        fields("light", light);
        fields("rays", rays);
        fields("target", target);
        fields("next", next);
        fields("shade", shade);
        fields("single", isSingle);
    }

private:
    void OnCreated() override {
        // Reads the name of the next lamp, so the expected lines also prove that fields and
        // references of the whole copy are filled in before the first OnCreated.
        heard.push_back("created " + name + (next ? " before " + next->name : ""));
        if (isSingle) Object().Destroy();
    }
    void OnEnabled() override { heard.push_back("on " + name); }
    void OnDisabled() override { heard.push_back("off " + name); }
};

class CopyTest : public testing::Test {
protected:
    CopyTest() {
        // The kind is registered under its name before a test makes or copies a lamp.
        const ComponentKind kinds[] = {ComponentKind::Of<Lamp>("Lamp")};
        scenes.Kinds().Add(kinds);
        heard.clear();
    }
    Lines Heard() { return std::exchange(heard, {}); }

    Application application{{.show = [](const std::string&) {}}};
    Scenes& scenes = application.Scenes();
};

TEST_F(CopyTest, ACopyHasTheFieldsAndItsReferencesLeadIntoIt) {
    const auto outside = scenes.Create("outside");
    // A template is not part of the running scene: its components get no events, and searches by
    // name or by type do not find it.
    const auto original = scenes.CreateTemplate("tree");
    const auto child = scenes.Create("child", *original);
    const auto first = original->AddComponent<Lamp>();
    const auto second = child->AddComponent<Lamp>();
    child->SetActive(false);
    child->SetLayer(5);
    child->Transform().SetLocalPosition({1, 2, 3});
    first->name = "a";
    first->light = Lamp::Light::Cold;
    first->rays = {{1, 0, 0}, {0, 1, 0}};
    first->shade = std::make_shared<Mesh>();
    first->next = second;
    first->target = child;
    second->name = "b";
    second->next = first;
    second->target = outside;
    EXPECT_EQ(Heard(), Lines());
    EXPECT_EQ(scenes.Find("tree"), nullptr);
    EXPECT_EQ(scenes.FindComponent<Lamp>(), nullptr);

    const auto copy = scenes.Copy(*original);
    // Both lamps are created first and enabled afterwards. The child is inactive, so its lamp is
    // created but not switched on.
    EXPECT_EQ(Heard(), (Lines{"created a before b", "created b before a", "on a"}));
    EXPECT_EQ(copy->Name(), "tree(Clone)");
    GameObject& below = *copy->Transform().Find("child");
    const auto copied = copy->GetComponent<Lamp>();
    EXPECT_EQ(copied->light, Lamp::Light::Cold);
    EXPECT_EQ(copied->rays, first->rays);
    // The mesh is shared with the original and not duplicated.
    EXPECT_EQ(copied->shade, first->shade);
    // A reference to something within the copied tree now leads to its counterpart in the copy.
    // The lamp below still refers to "outside", which was not copied.
    EXPECT_EQ(copied->target.Get(), &below);
    EXPECT_EQ(copied->next, below.GetComponent<Lamp>());
    EXPECT_EQ(below.GetComponent<Lamp>()->next, copied);
    EXPECT_EQ(below.GetComponent<Lamp>()->target, outside);
    EXPECT_EQ(below.Layer(), 5);
    EXPECT_EQ(below.Transform().LocalPosition(), Vector3(1, 2, 3));
    EXPECT_FALSE(below.IsActive());

    // A lamp hears a change just when its effective state changes. Enabling "a" while its object
    // is inactive gives no line; "on a" comes when the object becomes active. Destroying the
    // object switches both lamps off once more.
    below.SetActive(true);
    copied->SetEnabled(false);
    copy->SetActive(false);
    copied->SetEnabled(true);
    copy->SetActive(true);
    copy->Destroy();
    EXPECT_EQ(Heard(), (Lines{"on b", "off a", "off b", "on a", "on b", "off a", "off b"}));
}

TEST_F(CopyTest, ACopyMayDestroyItselfWhileItBegins) {
    const auto original = scenes.CreateTemplate("tree");
    // The first lamp destroys its object in OnCreated. The second is then not even created, hence
    // the single line, and Copy returns null instead of an object about to go.
    original->AddComponent<Lamp>()->isSingle = true;
    original->AddComponent<Lamp>();
    EXPECT_EQ(scenes.Copy(*original), nullptr);
    EXPECT_EQ(Heard(), Lines{"created "});
    application.Loop().Step(std::chrono::milliseconds(10));
    EXPECT_EQ(scenes.FindComponent<Lamp>(), nullptr);
}

TEST_F(CopyTest, ACopyCanHangOnItsOriginalAndStaysMirrored) {
    const auto original = scenes.Create("tree");
    const auto branch = scenes.Create("branch", *original);
    original->Transform().SetLocal({1, 0, 0}, Space::Euler({0, 90, 0}), {-1, 2, 1});
    // The copy hangs below a part of its own original. It must hold the tree as it was before, or
    // it would contain itself without end.
    const auto copy = scenes.Copy(*original, branch.Get(), Stays::PlaceBelowParent);
    EXPECT_EQ(branch->Transform().Children().size(), 1);
    EXPECT_TRUE(copy->Transform().Find("branch")->Transform().Children().empty());
    EXPECT_EQ(scenes.Copy(*original)->Transform().LocalScale(), Vector3(-1, 2, 1));
    // With a parent, the copy's scale must still be negative in X. A mirrored transform taken
    // apart from its matrix alone could just as well come out as a flip of another axis with a
    // different turn.
    original->Transform().SetParent(scenes.Create("garden").Get());
    EXPECT_LT(scenes.Copy(*original)->Transform().LocalScale().X, 0);
}

TEST_F(CopyTest, AddedScenesComeTwiceAndGoWithTheirObjects) {
    const auto frame = [&] { application.Loop().Step(std::chrono::milliseconds(10)); };
    const auto lobby = scenes.Register("lobby", [](Scenes& all) { all.Create("sofa"); });
    scenes.Add("lobby");
    const auto second = scenes.Add("lobby");
    frame();
    EXPECT_TRUE(second->IsDone());
    const auto scene = scenes.FindScene("lobby");
    // New objects go into the active scene, so the guest belongs to the lobby and will vanish with
    // it.
    scenes.SetActive(*scene);
    const auto guest = scenes.Create("guest");
    const auto host = scenes.Create("host");
    host->KeepAcrossScenes();
    // The sofa and the guest. The host has left the scene's roots because it is kept across
    // scenes.
    EXPECT_EQ(scene->Roots().size(), 2);
    scenes.Remove("lobby");  // removes the one that was added first
    frame();
    // The scene found by name and made active is not the one that was removed.
    EXPECT_TRUE(scene && guest);
    scenes.Add("lobby");
    frame();
    scenes.Remove("lobby");
    scenes.Remove("lobby");
    // Two lobbies were there and two were removed. The third call throws before any frame has run,
    // so removals count from the call, although the objects go in the next frame.
    EXPECT_THROW(scenes.Remove("lobby"), std::out_of_range);
    frame();
    EXPECT_FALSE(scene || guest || scenes.FindScene("lobby"));
    EXPECT_TRUE(host);

    const auto kept = scenes.Add("lobby");
    scenes.Remove(scenes.Add("lobby"));  // removed before it is loaded
    frame();
    EXPECT_EQ(scenes.FindScene("lobby"), kept->Scene());
    // Removing by the result of Add picks one particular scene, where the name would leave the
    // choice to the order of adding.
    scenes.Remove(kept);
    frame();
    EXPECT_FALSE(kept->Scene() || scenes.FindScene("lobby"));

    scenes.Add("lobby");
    frame();
    scenes.Register(7, [](Scenes& all) { all.Create("hall"); });
    // Load replaces what was there, while Add puts a scene beside it: the added lobby is gone as
    // well, and the kept host stays.
    scenes.Load(7);
    frame();
    EXPECT_FALSE(scenes.Find("sofa") || scenes.FindScene("lobby"));
    EXPECT_TRUE(host && scenes.Find("hall"));
    EXPECT_EQ(scenes.Active()->Roots().size(), 2);
    const auto byName = scenes.Load("lobby");
    frame();
    EXPECT_TRUE(host && scenes.Find("sofa") && !scenes.Find("hall"));
    EXPECT_EQ(byName->Scene(), scenes.Active());
}

TEST_F(CopyTest, AskingForOnesOwnMaterialsLeavesTheSharedOnes) {
    const auto renderer = scenes.Create("a")->AddComponent<MeshRenderer>();
    const auto shared = std::make_shared<Material>("World");
    renderer->SetMaterials({shared});
    // Materials() gives the renderer copies of its own, which at first say the same as the shared
    // one.
    EXPECT_TRUE(renderer->Materials()[0]->SaysTheSameAs(*shared));
    renderer->Materials()[0]->SetNumber("wet", 1);
    EXPECT_EQ(shared->GetNumber("wet"), 0);
    // From then on, SharedMaterials() returns the renderer's own copy too. The original still
    // reads 0, the value of a number that was not set.
    EXPECT_EQ(renderer->SharedMaterials()[0]->GetNumber("wet"), 1);
    EXPECT_FALSE(renderer->Materials()[0]->SaysTheSameAs(*shared));

    const auto version = shared->Version();
    shared->SetNumber("wet", 1);
    // Setting the same value again does not raise the version, so it goes up by one and not by
    // two.
    shared->SetNumber("wet", 1);
    EXPECT_EQ(shared->Version(), version + 1);
}

}  // namespace
}  // namespace Engine
