/*
 * Checks that what a BundleWriter writes comes back through Bundles as equal objects, and that
 * broken input is refused on both sides. Most tests build a template in the scenes, wrap it in an
 * asset, write it, load the bytes from memory and look at the result or at a copy of it. Others
 * cover name lookup, unloading, references between bundles and loads in the background. Those
 * loads run beside the main loop, and their completion is told only while the loop steps. The log
 * is shared by the whole fixture, and some tests compare it exactly.
 */
#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "platform/engine/Application.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/assets/Manifest.h"
#include "platform/engine/assets/PlainBytes.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/engine/bundles/Bundles.h"
#include "platform/engine/sound/AudioSource.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// Refers to two other objects. A test has to register it first.
class Signal final : public Component {
public:
    using Component::Component;

    // Both handles must point into the same template when it is written, otherwise the writer
    // refuses it.
    Handle<GameObject> next;
    Handle<AudioSource> horn;
    std::vector<std::string> words;

    // Signal has nothing else that tells a bundle of its fields, so a field missing here would not
    // be written or read.
    void Describe(Fields& fields) override {
        fields("next", next);
        fields("horn", horn);
        fields("words", words);
    }
};

// The bounds are calculated from the vertices, so this has to happen after they are placed. They
// reach up to (1, 2, 0).
std::shared_ptr<Mesh> Triangle() {
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetName("triangle");
    mesh->Vertices.resize(3);
    mesh->Vertices[1].Place = {1, 0, 0};
    mesh->Vertices[2].Place = {0, 2, 0};
    mesh->Triangles = {0, 1, 2};
    mesh->Parts = {{0, 3}};
    mesh->CalculateBounds();
    return mesh;
}

// The single byte tells which asset a lookup has found.
std::shared_ptr<PlainBytes> Named(const std::string& name, int first) {
    const auto bytes = std::make_shared<PlainBytes>(std::vector{static_cast<std::byte>(first)});
    bytes->SetName(name);
    return bytes;
}

// Holds one application, whose scenes know Signal, and short ways to write assets and load them
// again.
class BundlesTest : public testing::Test {
protected:
    BundlesTest() {
        const ComponentKind kinds[] = {ComponentKind::Of<Signal>("Signal")};
        scenes.Kinds().Add(kinds);
    }

    // The writer needs the same kinds as the loading side, because they name the components in the
    // bundle.
    BundleWriter Writer(std::string name = "test.ab") { return {std::move(name), bundles.Kinds()}; }
    std::shared_ptr<Bundle> Load(const BundleWriter& writer) {
        return bundles.Load(ByteSource(writer.Finish()));
    }

    // Writes a bundle with this one asset and loads it. The writer ends here, so the result rests
    // on the written bytes alone.
    std::shared_ptr<Bundle> LoadWith(const std::shared_ptr<Asset>& asset) {
        BundleWriter writer = Writer();
        writer.Add(asset);
        return Load(writer);
    }

    // T is Template for objects to copy, or SceneTemplate for a whole scene that is added by its
    // name.
    template <class T = Template>
    std::shared_ptr<T> TemplateOf(const Handle<GameObject>& root, const std::string& name) {
        const auto made = std::make_shared<T>(root);
        made->SetName(name);
        return made;
    }

    // Declared before the application, which writes into it. Members end in reverse order, so the
    // log is still there while the application shuts down, even with a load running.
    std::vector<std::string> log;
    Application application{{.log = [this](LogLevel, const std::string& text) { log.push_back(text); }}};
    Scenes& scenes = application.Scenes();
    Bundles& bundles = application.Bundles();
};

TEST_F(BundlesTest, ATemplateComesWithAllThatItUses) {
    const auto root = scenes.CreateTemplate("lamp");
    const auto child = scenes.Create("head", *root);
    child->SetActive(false);
    child->SetLayer(4);
    child->Transform().SetLocal({1, 2, 3}, Space::Euler({0, 90, 0}), {2, 2, 2});
    const auto renderer = root->AddComponent<MeshRenderer>();
    const auto material = std::make_shared<Material>("Glass");
    material->SetNumber("thickness", 0.5f);
    // The same material twice and an empty place: sharing must survive as sharing, and the gap
    // must keep its position.
    renderer->SetMaterials({material, material, nullptr});
    renderer->Mesh = Triangle();
    const auto signal = root->AddComponent<Signal>();
    signal->next = child;
    signal->horn = child->AddComponent<AudioSource>();
    signal->horn->Clip = std::make_shared<AudioClip>(std::vector<std::int16_t>{1, -2, 3, -4}, 2, 8000);
    signal->horn->Group = Sound::Group::Effects;
    signal->horn->SetEnabled(false);
    signal->words = {"on", "", "off"};

    // The template asset is a temporary and ends with this statement, and its objects end with it.
    // What is checked below can therefore only come from the bundle.
    const auto bundle = LoadWith(TemplateOf(root, "Lamp"));
    EXPECT_FALSE(root) << "a template ends with its asset";

    const auto copy = scenes.Copy(*bundle->Find<Template>("Lamp")->Root());
    const auto head = copy->Transform().Children().at(0);
    EXPECT_EQ(head->Name(), "head");
    EXPECT_FALSE(head->IsActive());
    EXPECT_EQ(head->Layer(), 4);
    EXPECT_EQ(head->Transform().LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(head->Transform().LocalScale(), Vector3(2, 2, 2));
    EXPECT_NEAR(head->Transform().LocalAngles().Y, 90, 0.01);

    const auto& materials = copy->GetComponent<MeshRenderer>()->SharedMaterials();
    EXPECT_EQ(materials.size(), 3u);
    // The material is a new object after loading, so its contents are compared and not its
    // address.
    EXPECT_TRUE(materials.at(0)->SaysTheSameAs(*material));
    EXPECT_EQ(materials[0], materials.at(1)) << "what was shared still is";
    EXPECT_EQ(materials.at(2), nullptr);
    EXPECT_EQ(copy->GetComponent<MeshRenderer>()->Mesh->Vertices, Triangle()->Vertices);
    EXPECT_EQ(copy->GetComponent<MeshRenderer>()->Mesh->Bounds.Max, Vector3(1, 2, 0));

    const auto read = copy->GetComponent<Signal>();
    // Copying redirects the handle as well: it points to the child of the copy and not to the
    // child of the template.
    EXPECT_EQ(read->next.Get(), head);
    EXPECT_EQ(read->words, (std::vector<std::string>{"on", "", "off"}));
    ASSERT_EQ(read->horn, head->GetComponent<AudioSource>());
    EXPECT_FALSE(read->horn->IsEnabled());
    EXPECT_EQ(read->horn->Group, Sound::Group::Effects);
    EXPECT_EQ(read->horn->Clip->Samples(), (std::vector<std::int16_t>{1, -2, 3, -4}));
    EXPECT_EQ(read->horn->Clip->Channels(), 2);
}

TEST_F(BundlesTest, NamesAreMatchedExactlyFirst) {
    BundleWriter writer = Writer();
    writer.Add(Named("Hat.png", 1));
    writer.Add(Named("hat.txt", 2));
    writer.Add(Named("Boot", 3));
    const auto clip = std::make_shared<AudioClip>();
    clip->SetName("hat");
    writer.Add(clip);
    const auto bundle = Load(writer);

    // Returns the number of the asset that was found, or 0 for none. The numbers given to Named
    // therefore begin at 1.
    const auto find = [&](std::string_view name) {
        const auto found = bundle->Find<PlainBytes>(name);
        return found ? std::to_integer<int>(found->Bytes.at(0)) : 0;
    };
    EXPECT_EQ(find("hat.txt"), 2);
    // Similar means equal without regard to case and file ending. Nothing is called exactly
    // HAT.TXT, so Hat.png wins because it was added before hat.txt.
    EXPECT_EQ(find("HAT.TXT"), 1) << "the first one that is similar";
    EXPECT_EQ(find("hat"), 1) << "the clip of that name is of another kind";
    // The ending of the wanted name is ignored too, so this finds Boot. A mere beginning such as
    // "boo" is not enough.
    EXPECT_EQ(find("boot.bytes"), 3);
    EXPECT_EQ(find("boo"), 0);
    EXPECT_NE(bundle->Find<AudioClip>("HAT"), nullptr);
}

TEST_F(BundlesTest, WhatIsUsedOutlivesItsBundle) {
    const auto root = scenes.CreateTemplate("box");
    root->AddComponent<MeshRenderer>()->Mesh = Triangle();
    const auto bundle = LoadWith(TemplateOf(root, "box"));
    const auto kept = bundle->Find<Template>("box");
    const Handle<GameObject> original = kept->Root();
    const auto copy = scenes.Copy(*original);
    // A weak pointer, so that the test itself does not keep the mesh alive.
    const std::weak_ptr<const Mesh> mesh = copy->GetComponent<MeshRenderer>()->Mesh;

    // Unloading ends the assets in the sense of Exists(), and nothing can be found any more. The
    // memory stays as long as something refers to it, so the vertices can still be read.
    bundle->Unload();
    EXPECT_FALSE(bundle->Exists());
    EXPECT_FALSE(kept->Exists());
    EXPECT_EQ(bundle->Find<Template>("box"), nullptr);
    EXPECT_TRUE(original) << "somebody holds it";
    EXPECT_FALSE(mesh.lock()->Exists());
    EXPECT_EQ(mesh.lock()->Vertices.size(), 3u);

    // After the copy is gone, the object of the kept template is what still holds the mesh.
    copy->Destroy();
    application.Loop().Step(10ms);
    EXPECT_FALSE(mesh.expired()) << "the template still has it";
}

TEST_F(BundlesTest, AScenesObjectsAreThereWhenItIsAdded) {
    const auto root = scenes.CreateTemplate("");
    const auto mill = scenes.Create("mill", *root);
    const auto race = scenes.Create("race", *root);
    mill->AddComponent<Signal>()->next = race;
    // A scene can only be added by name while a loaded bundle contains it.
    EXPECT_THROW(scenes.Add("MillRace"), std::out_of_range);
    const auto bundle = LoadWith(TemplateOf<SceneTemplate>(root, "MillRace"));

    // One bundle serves for several additions. The second one must not put its objects into the
    // scene of the first, so the scene found below has two roots and not four.
    for (int time = 0; time < 2; ++time) {
        const auto adding = scenes.Add("MillRace");
        application.Loop().Step(10ms);
        EXPECT_TRUE(adding->IsDone());
    }
    const auto scene = scenes.FindScene("MillRace");
    ASSERT_TRUE(scene);
    ASSERT_EQ(scene->Roots().size(), 2u);
    // The children of the template's root become the roots of the scene. The root itself does not
    // appear in it.
    EXPECT_EQ(scene->Roots()[0]->Name(), "mill");
    EXPECT_EQ(scene->Roots()[0]->GetComponent<Signal>()->next.Get(), scene->Roots()[1]);
    EXPECT_TRUE(scene->Roots()[0]->GetComponent<Signal>()->IsOn());

    // Unloading takes away the name for further additions, while objects that are already in the
    // scene stay.
    bundle->Unload();
    EXPECT_THROW(scenes.Add("MillRace"), std::out_of_range);
    EXPECT_EQ(scene->Roots().size(), 2u);
}

TEST_F(BundlesTest, AssetsOfOtherBundlesAreThereInAnyOrder) {
    const auto mesh = Triangle();
    BundleWriter shapes = Writer("object/shapes.ab");
    shapes.Add(mesh);
    const auto root = scenes.CreateTemplate("box");
    root->AddComponent<MeshRenderer>()->Mesh = mesh;
    BundleWriter boxes = Writer("object/boxes.ab");
    // Makes the bundle refer to the mesh in the other bundle instead of containing it. This also
    // creates the dependency that is checked below.
    boxes.LeaveIn("object/shapes.ab", mesh);
    boxes.Add(TemplateOf(root, "box"));
    EXPECT_EQ(boxes.Dependencies(), std::vector<std::string>{"object/shapes.ab"});

    // Looks at the template's own object and not at a copy, so it shows what loading another
    // bundle changes afterwards.
    const auto meshOf = [](const Bundle& bundle) {
        return bundle.Find<Template>("box")->Root()->GetComponent<MeshRenderer>()->Mesh;
    };
    // Without the other bundle the load succeeds all the same, and the mesh is merely empty.
    // Loading the shapes then fills the gap in the template that is already there.
    const auto early = Load(boxes);
    EXPECT_EQ(meshOf(*early), nullptr);
    const auto loaded = Load(shapes);
    const auto late = Load(boxes);
    EXPECT_NE(meshOf(*early), nullptr);
    EXPECT_EQ(meshOf(*early), loaded->Find<Mesh>("triangle"));
    EXPECT_EQ(meshOf(*late), loaded->Find<Mesh>("triangle"));
}

TEST_F(BundlesTest, AnUnknownComponentCostsNothingElse) {
    const auto root = scenes.CreateTemplate("box");
    root->AddComponent<Signal>()->words = {"lost"};
    root->AddComponent<AudioSource>()->Volume = 0.25f;
    BundleWriter writer = Writer();
    writer.Add(TemplateOf(root, "box"));
    const std::vector<std::byte> bytes = writer.Finish();

    // These scenes never had Signal registered, unlike those of the fixture. The component is in
    // the bytes but unknown to the reader.
    Scenes others(application.Loop(), application.Log());
    const auto bundle = Bundles(others, application.Log()).Load(ByteSource(bytes));
    const auto read = bundle->Find<Template>("box")->Root();
    EXPECT_EQ(read->Components().size(), 1u);
    // Signal was added first, so a right volume here shows that the reader skips exactly the data
    // of the unknown component.
    EXPECT_EQ(read->GetComponent<AudioSource>()->Volume, 0.25f);
    EXPECT_EQ(log, std::vector<std::string>{"The bundle test.ab goes without its components Signal"});
}

TEST_F(BundlesTest, BrokenBundlesAreRefused) {
    const auto root = scenes.CreateTemplate("box");
    root->AddComponent<MeshRenderer>()->Mesh = Triangle();
    BundleWriter writer = Writer();
    writer.Add(TemplateOf(root, "box"));
    const std::vector<std::byte> bytes = writer.Finish();

    // Cuts the bundle off after 0, 7, 14 and more bytes. Wherever it ends, the load has to throw
    // and not return a part.
    for (std::size_t size = 0; size < bytes.size(); size += 7)
        EXPECT_THROW(bundles.Load(ByteSource(std::span(bytes).first(size))), std::invalid_argument) << size;
    for (std::size_t place = 0; place < bytes.size(); place += 5) {
        std::vector<std::byte> damaged = bytes;
        // Turning over all bits always changes the byte, so each of these copies really is
        // damaged. Even damage within the contents of an asset must be noticed.
        damaged[place] ^= std::byte{0xFF};
        EXPECT_THROW(bundles.Load(ByteSource(damaged)), std::invalid_argument) << place;
    }
}

// Returns its bytes one by one, and none while `isHeld` is true.
class SlowSource final : public IByteSource {
public:
    // The flag is shared with the test, so it outlives whichever of the two ends first.
    SlowSource(std::vector<std::byte> bytes, std::shared_ptr<std::atomic<bool>> isHeld)
        : source_(std::move(bytes)), isHeld_(std::move(isHeld)) {}
    // Sets the flag again, by which a test can see that the loader has let go of its source.
    ~SlowSource() override { *isHeld_ = true; }

    // Blocks the calling thread while the flag is set, so it must not be called on the thread that
    // is to clear it. The room must not be empty, because its first byte is taken.
    std::size_t Read(std::span<std::byte> room) override {
        while (*isHeld_) std::this_thread::sleep_for(1ms);
        return source_.Read(room.first(1));
    }

private:
    ByteSource source_;
    const std::shared_ptr<std::atomic<bool>> isHeld_;
};

// Because of their name, these tests also run under the thread sanitizer.
using BundleThreads = BundlesTest;

TEST_F(BundleThreads, ALoadInTheBackgroundIsToldInALaterFrame) {
    const auto root = scenes.CreateTemplate("");
    for (int i = 0; i < 1000; ++i) scenes.Create("tree", *root)->AddComponent<AudioSource>();
    BundleWriter writer = Writer();
    writer.Add(TemplateOf<SceneTemplate>(root, "Forest"));
    const auto isHeld = std::make_shared<std::atomic<bool>>(true);

    // The source is held from the start, so this load cannot end before the flag is cleared.
    const auto good = bundles.LoadLater(std::make_unique<SlowSource>(writer.Finish(), isHeld));
    const auto bad = bundles.LoadLater(std::make_unique<ByteSource>(std::vector<std::byte>(100)));
    int ends = 0;
    const Varnis::Subscription first = good->OnCompleted([&] { ++ends; });
    const Varnis::Subscription second = bad->OnCompleted([&] { ++ends; });
    while (!bad->IsDone()) application.Loop().Step(10ms);
    // The bad load ends although the good one began earlier and is still held, so one load does
    // not wait for another.
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(bad->Bundle(), nullptr);
    EXPECT_EQ(log, std::vector<std::string>{"A bundle cannot be loaded: This is no bundle of this version"});

    EXPECT_FALSE(good->IsDone());
    *isHeld = false;
    while (!good->IsDone()) application.Loop().Step(10ms);
    EXPECT_EQ(ends, 2);
    // The test has cleared the flag, so only the destructor of the source can have set it again.
    // It also holds back the last load of this test.
    EXPECT_TRUE(*isHeld) << "the source is let go";
    EXPECT_EQ(good->Bundle()->Find<Template>("forest")->Root()->Transform().Children().size(), 1000u);
    scenes.Add("Forest");

    // This load is still running when the application ends.
    bundles.LoadLater(std::make_unique<SlowSource>(writer.Finish(), isHeld));
}

TEST_F(BundleThreads, ALoadInTheBackgroundCanBeHurried) {
    BundleWriter writer = Writer();
    writer.Add(Named("a", 1));
    const auto good = bundles.LoadLater(std::make_unique<ByteSource>(writer.Finish()));
    const auto bad = bundles.LoadLater(std::make_unique<ByteSource>(std::vector<std::byte>(100)));
    int ends = 0;
    const Varnis::Subscription first = good->OnCompleted([&] { ++ends; });
    const Varnis::Subscription second = bad->OnCompleted([&] { ++ends; });
    // Hurry finishes a load within the call, without a frame. The second round shows that hurrying
    // a finished load does nothing, not even log its error again.
    for (int i = 0; i < 2; ++i) {
        bundles.Hurry(*good);
        bundles.Hurry(*bad);
    }
    ASSERT_TRUE(good->Bundle());
    EXPECT_TRUE(good->Bundle()->Exists());
    EXPECT_EQ(bad->Bundle(), nullptr);
    EXPECT_EQ(log.size(), 1u);
    // The results are there, but subscribers are still told in a frame and never from within
    // Hurry.
    EXPECT_EQ(ends, 0);
    while (bundles.IsLoading() || ends < 2) application.Loop().Step(10ms);
    EXPECT_EQ(ends, 2);
}

TEST_F(BundlesTest, WhatCannotBeReadIsNotWritten) {
    // Uses a new writer each time, so that a refused asset cannot affect the next check.
    const auto add = [&](const std::shared_ptr<Asset>& asset) { Writer().Add(asset); };
    const auto broken = Triangle();
    // Three vertices allow the indices 0 to 2, so 3 is the first that points past the end.
    broken->Triangles[1] = 3;
    EXPECT_THROW(add(broken), std::invalid_argument);
    EXPECT_THROW(add(std::make_shared<PlainBytes>()), std::invalid_argument) << "without a name";

    BundleWriter writer = Writer();
    writer.Add(Named("a", 1));
    // Two assets of the same kind may not share a name. Assets of different kinds may.
    EXPECT_THROW(writer.Add(Named("a", 2)), std::invalid_argument);

    const auto outside = scenes.Create("outside");
    const auto root = scenes.CreateTemplate("box");
    // The reference leads out of the template, to an object that the bundle would not contain.
    root->AddComponent<Signal>()->next = outside;
    EXPECT_THROW(add(TemplateOf(root, "box")), std::invalid_argument);
}

}  // namespace
}  // namespace Engine
