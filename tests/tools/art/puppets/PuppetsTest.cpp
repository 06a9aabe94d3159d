/*
 * Makes puppets from drawings and text files and checks that they move and look as described. Each
 * puppet of the game goes through a bundle first, so what is played is the loaded copy, and all
 * its animations must move something and end. A second test uses a small drawing whose numbers can
 * be followed by hand, then puts one puppet inside another and breaks the files.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/engine/puppets/Puppet.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tools/art/SourceFile.h"
#include "tools/art/puppets/Puppets.h"

namespace {

using Engine::Puppet;

class PuppetsTest : public testing::Test {
protected:
    Engine::Application application{{.show = [](const std::string&) {}}};
    Engine::Scenes& scenes = application.Scenes();
    const Art::Palette palette{"art/palette.txt"};

    // Writes the puppet into a bundle and loads it, as the game does.
    std::shared_ptr<Engine::Bundle> Reload(const std::shared_ptr<Engine::Template>& made) {
        // The name under which the test finds the template in the loaded bundle.
        made->SetName("puppet");
        Engine::BundleWriter writer("puppet.ab", application.Bundles().Kinds());
        writer.Add(made);
        const std::vector<std::byte> bytes = writer.Finish();
        return application.Bundles().Load(Engine::ByteSource(bytes));
    }
};

// Plays all animations. Each has to move something, and to end.
void PlayAll(Puppet& puppet) {
    int ends = 0;
    const Varnis::Subscription subscription = puppet.Ended.Subscribe([&](Puppet::Playing&) { ++ends; });
    // Brings the puppet into its first pose without letting time pass, so that there is something
    // to compare with.
    puppet.Advance(0);
    const auto drawn = [&] {
        Engine::Sheet sheet;
        puppet.Draw({0, 0, -10}, sheet);
        return sheet.Vertices;
    };
    for (const auto& animation : puppet.Plan()->Animations) {
        // Taken anew for each animation, so movement is measured from wherever the one before has
        // left the puppet.
        const auto rest = drawn();
        puppet.Play(0, animation.Name, false);
        float most = 0;
        for (int i = 0; i < 20; ++i) {
            // Twenty steps of a nineteenth go a little past the end: a length of 1.9 is advanced
            // by 2.0. So the end does not depend on rounding.
            puppet.Advance(animation.Length / 19);
            const auto now = drawn();
            // An animation may change how many vertices are drawn, so only those that both
            // drawings have are compared.
            for (std::size_t v = 0; v < std::min(now.size(), rest.size()); ++v)
                most = std::max(most, (now[v].Place - rest[v].Place).Length());
        }
        EXPECT_GT(most, 0.02f) << animation.Name;
    }
    EXPECT_EQ(ends, puppet.Plan()->Animations.size());
}

TEST_F(PuppetsTest, AllOfThemPlayAllTheirAnimations) {
    for (const auto& file : Art::SourcesIn("art/puppets")) {
        SCOPED_TRACE(file.string());
        const auto made = std::make_shared<Engine::Template>(Art::MakePuppet(scenes, file, palette));
        const auto bundle = Reload(made);
        const auto object = scenes.Copy(*bundle->Find<Engine::Template>("puppet")->Root());
        // A puppet can carry others, and each of them is played by itself.
        for (const auto& puppet : object->FindComponents<Puppet>(Engine::Search::Everything)) {
            SCOPED_TRACE(puppet->Object().Name());
            PlayAll(*puppet);
        }
    }
}

TEST_F(PuppetsTest, PartsOfTheDrawingAreCutOutInTheColoursOfThePalette) {
    const TempFolder folder;
    std::ofstream(folder / "box.svg")
        << R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100">)"
           R"(<g id="left"><rect class="Sky" x="50" y="10" width="40" height="80"/></g>)"
           R"(<g id="right"><rect class="Coral" x="100" y="0" width="100" height="50"/></g></svg>)";
    // The stream is a temporary that closes at the end of the statement, so the file is complete
    // before it is read.
    std::ofstream(folder / "box.txt") << "joints:\n  - name: all\nslots:\n  - name: it\n    joint: all\n"
                                         "    shows: right\n";
    const auto object = Art::MakePuppet(scenes, folder / "box.txt", palette);
    const auto puppet = object->GetComponent<Puppet>();
    const Engine::Attachment& right = puppet->FindSlot("it")->Shows;
    // The drawing is 200 by 100, and the right part covers x from 100 to 200 and y from 0 to 50.
    // As shares of the picture, counted from the bottom, it begins at 0.5, 0.5 and is 0.5 wide and
    // high. A hundred units of the drawing are one unit of size.
    EXPECT_EQ(right.Part, Engine::Vector4(0.5f, 0.5f, 0.5f, 0.5f));
    EXPECT_EQ(right.Size, Engine::Vector2(1, 0.5f));
    const auto picture = puppet->SharedMaterials().at(0)->GetTexture(Engine::Material::MainTexture);
    // Pixels count from the bottom, so 75 here is 25 in the drawing.
    EXPECT_EQ(picture->Pixel(150, 75), palette["Coral"]);
    // The left part is on the picture although no slot shows it.
    EXPECT_EQ(picture->Pixel(70, 15), palette["Sky"]);
    EXPECT_EQ(picture->Pixel(150, 25).A, 0);

    std::ofstream(folder / "box.txt") << "joints:\n  - name: all\ncarries:\n  - name: Lid\n    behind: true\n"
                                         "    joints:\n      - name: hinge\n    slots:\n      - name: it\n"
                                         "        joint: hinge\n        shows: left\n";
    const auto carrier = Art::MakePuppet(scenes, folder / "box.txt", palette);
    const auto lid = carrier->Transform().Find("Lid")->GetComponent<Puppet>();
    EXPECT_EQ(lid->FindSlot("it")->Shows.Name, "left");
    // Carrier and lid share one picture, so they also share the material.
    EXPECT_EQ(lid->SharedMaterials(), carrier->GetComponent<Puppet>()->SharedMaterials());
    EXPECT_LT(lid->SortingOrder, 0);

    // There are no joints in this file, so "none" is just a name that cannot be found.
    std::ofstream(folder / "box.txt") << "slots:\n  - name: it\n    joint: none\n";
    EXPECT_THROW(Art::MakePuppet(scenes, folder / "box.txt", palette), Varnis::FormatException);
    std::ofstream(folder / "box.svg") << "<svg";
    EXPECT_THROW(Art::MakePuppet(scenes, folder / "box.txt", palette), Varnis::FormatException);
}

}  // namespace
