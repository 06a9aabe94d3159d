/*
 * Makes the particle effects from their text files and runs them as a scene would. One test goes
 * through all effects of the game, first collecting the length and the colours of a whole effect,
 * then advancing its systems past that length. The other writes faulty files into a temporary
 * folder and compares the errors with the expected file, line and reason.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tools/art/effects/Effects.h"

namespace {

using Engine::ParticleSystem;

class EffectsTest : public testing::Test {
protected:
    Engine::Application application{{.show = [](const std::string&) {}}};
    Engine::Scenes& scenes = application.Scenes();
    const Art::Palette palette{"art/palette.txt"};
};

// The length that players of effects assume for a system, in seconds.
float LengthOf(const ParticleSystem& system) {
    // A system with a steady rate counts for its duration or its longest lifetime, whichever is
    // more; any other counts for the lifetime alone. With a delay of 0.2, a duration of 1 and a
    // lifetime of 0.5, the length is 1.2 with a rate and 0.7 without.
    const float last =
        system.Rate.Least > 0 ? std::max(system.Duration, system.Lifetime.Most) : system.Lifetime.Most;
    return system.Delay.Most + last;
}

TEST_F(EffectsTest, AllOfThemShowSomethingAndNoneIsCutOff) {
    const Art::Effects effects("art/effects", palette);
    for (const char* const name :
         {"FootSmoke", "Rebirth", "BestPlayerLight", "SkillHit", "SkillHitOn", "SkillPush", "Landing"})
        EXPECT_NE(std::ranges::find(effects.All(), name), effects.All().end()) << name;
    for (const std::string& name : effects.All()) {
        const auto effect = scenes.Copy(*effects.Make(scenes, name));
        float length = 0;
        std::set<std::uint32_t> colours;
        const auto systems = effect->FindComponents<ParticleSystem>();
        ASSERT_FALSE(systems.empty()) << name;
        // The length must be known for all systems before any is advanced, since the second loop
        // uses the longest one.
        for (const auto& system : systems) {
            ASSERT_TRUE(system->Mesh) << name;
            system->Mesh->Check();
            length = std::max(length, LengthOf(*system));
            // The bits of a colour serve as a number that a set can sort, so colours that differ
            // only in alpha count twice.
            for (const auto& colour : system->Colours) colours.insert(std::bit_cast<std::uint32_t>(colour));
        }
        EXPECT_LE(colours.size(), 3) << name;
        for (const auto& system : systems) {
            const std::string where = name + "/" + system->Object().Name();
            // Even after the longest delay, the first particles are then only half as old as the
            // shortest lifetime, so some must be alive.
            system->Advance(system->Delay.Most + system->Lifetime.Least / 2);
            EXPECT_FALSE(system->Particles().empty()) << where;
            // This goes past the end of the longest system, so only those that loop may still be
            // playing.
            system->Advance(length);
            EXPECT_EQ(system->IsPlaying(), system->Loops) << where;
        }
    }
}

// The content of all.txt, and a piece of the error that it must cause.
struct Mistake {
    const char* Text;
    const char* Message;
};

TEST_F(EffectsTest, MistakesHaveFileAndLine) {
    const TempFolder folder;
    folder.Write("solids.txt", "Ball:\n  ball: 0 0 0  1 1 1\n");
    const Mistake mistakes[] = {
        {"A:\n", "all.txt:1: nothing flies in \"A\""},
        {"A:\n  folder: x\n", "all.txt:1: nothing flies in \"A\""},
        {"A:\n  like: B\n", "all.txt:2: there is no effect \"B\" before this"},
        {"A:\n  B:\n    mesh: Star\n", "all.txt:3: there is no asset \"Star\""},
        {"A:\n  B:\n    colours: Red\n", "all.txt:3: there is no colour \"Red\""},
        {"A:\n  B:\n    like: C\n", "all.txt:3: there is no \"C\" in this effect"},
        {"A:\n  B:\n    mesh: Ball\nA:\n  B:\n    mesh: Ball\n",
         "all.txt:4: there is already an effect \"A\""},
    };
    for (const Mistake& mistake : mistakes) {
        folder.Write("all.txt", mistake.Text);
        try {
            // The error may come from reading the file or from making the effect; both are
            // accepted.
            Art::Effects(folder.Path(), palette).Make(scenes, "A");
            ADD_FAILURE() << mistake.Text;
        } catch (const Varnis::FormatException& error) {
            EXPECT_NE(std::string(error.what()).find(mistake.Message), std::string::npos) << error.what();
        }
    }
}

}  // namespace
