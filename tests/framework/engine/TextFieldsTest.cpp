/*
 * Tests how indented text becomes an AnimatorController, with fields found by their names, and how
 * mistakes in it are reported. ReadController parses the text into nodes and lets TextFields fill
 * the object from them. The first test looks at the values that result, the second at the
 * messages, which name file and line.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/engine/TextFields.h"
#include "platform/engine/animation/AnimatorController.h"

namespace Varnis::Engine3D {
namespace {

using Engine::AnimationClip;
using Engine::AnimatorController;

// Knows a single asset, "walk"; for other names the lookup gives null, which the reader reports as
// a mistake. The nodes of the text are hung under a root without a name, because Read expects one
// node whose children are the fields.
AnimatorController ReadController(const std::string& text) {
    const TextNames names{[](const std::string& name) -> std::shared_ptr<Engine::Asset> {
                              if (name != "walk") return nullptr;
                              const auto clip = std::make_shared<AnimationClip>();
                              clip->SetName(name);
                              return clip;
                          },
                          {}};
    const Varnis::TextNode source{"", "", 0, Varnis::ReadNodes("runner.txt", text)};
    AnimatorController controller;
    TextFields("runner.txt", names).Read(source, controller);
    return controller;
}

TEST(TextFieldsTest, ReadsFieldsByTheirNames) {
    const AnimatorController controller = ReadController(R"(parameters:
  - name: Speed
  - name: Jump
    kind: Trigger
    value: 1
layers:
  - name: Base
    bones: chest head
    states:
      - name: Walk
        speedBy: Speed
        motion:
          by: Speed
          mixed:
            - clip: walk
              at: 1.5 0
            - at: 3 0
)");
    ASSERT_EQ(controller.Parameters.size(), 2);
    EXPECT_EQ(controller.Parameters[1].Kind, AnimatorController::Kind::Trigger);
    // Fields that the text leaves out keep their defaults: 0 for the value of a parameter, 1 for
    // the weight of a layer.
    EXPECT_EQ(controller.Parameters[0].Value, 0);
    const AnimatorController::Layer& layer = controller.Layers.at(0);
    EXPECT_EQ(layer.Bones, (std::vector<std::string>{"chest", "head"}));
    EXPECT_EQ(layer.Weight, 1);
    const AnimatorController::Motion& motion = layer.States.at(0).Motion;
    EXPECT_EQ(motion.Mixed.at(0).Clip->Name(), "walk");
    EXPECT_EQ(motion.Mixed.at(0).Place, Engine::Vector2(1.5f, 0));
    // A motion without a clip is allowed and stays null, unlike one that names an unknown clip.
    EXPECT_EQ(motion.Mixed.at(1).Clip, nullptr);
}

// A faulty text and the complete message it must lead to.
struct Mistake {
    const char* Text;
    const char* Message;
};

TEST(TextFieldsTest, NamesFileAndLineOfAMistake) {
    const Mistake mistakes[] = {
        {"layers:\n  - nam: Base\n", "runner.txt:2: there is no field \"nam\" here"},
        {"layers:\n  - name: A\n    name: B\n", "runner.txt:2: \"name\" comes twice"},
        {"parameters:\n  - name: A\n    kind: Big\n",
         "runner.txt:3: \"Big\" is none of Number, Whole, Switch, Trigger"},
        {"layers:\n  - weight: much\n", "runner.txt:2: \"much\" is no number that fits here"},
        {"layers:\n  name: A\n", "runner.txt:1: a list consists of lines that begin with \"- \""},
        {"layers:\n  - states:\n      - motion:\n          clip: run\n",
         "runner.txt:4: there is no asset \"run\""},
        {"layers:\n  - states:\n      - motion:\n          at: 1\n",
         "runner.txt:4: here stand 1 numbers instead of 2"}};
    for (const Mistake& mistake : mistakes) {
        try {
            ReadController(mistake.Text);
            // Reached only if the text was read without complaint. The loop goes on, so one run
            // shows all the mistakes that slip through.
            ADD_FAILURE() << mistake.Text;
        } catch (const Varnis::FormatException& error) {
            EXPECT_STREQ(error.what(), mistake.Message);
        }
    }
}

}  // namespace
}  // namespace Varnis::Engine3D
