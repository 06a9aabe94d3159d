#include <algorithm>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"
#include "tests/platform/engine/TemporaryFolder.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Motion.h"

namespace {

using namespace Art;

class MotionTest : public testing::Test {
protected:
    // Puts the bones where the clip has them.
    void Show(const ClipKeys& clip, float share) {
        for (const BoneKeys& keys : clip.Bones) {
            const float time = share * clip.Seconds;
            std::size_t next = 1;
            while (next + 1 < keys.Times.size() && keys.Times[next] < time) ++next;
            const float way = (time - keys.Times[next - 1]) / (keys.Times[next] - keys.Times[next - 1]);
            GameObject* bone = nullptr;
            figure->Visit(Engine::Search::Everything, [&](GameObject& object) {
                if (object.Name() == keys.Bone) bone = &object;
            });
            const auto mix = [&](const std::vector<Vector3>& values) {
                return Vector3::Lerp(values[next - 1], values[next], way);
            };
            bone->Transform().SetLocalRotation(
                Quaternion::Slerp(keys.Rotations[next - 1], keys.Rotations[next], way));
            if (!keys.Places.empty()) bone->Transform().SetLocalPosition(mix(keys.Places));
            if (!keys.Scales.empty()) bone->Transform().SetLocalScale(mix(keys.Scales));
        }
    }
    const ClipKeys& Clip(std::string_view name) const {
        return *std::ranges::find(clips, name, &ClipKeys::Name);
    }
    // Of the lower side of the heel or the toes.
    float HeightOf(const char* foot) {
        const Matrix& place = figure->Transform().Find(foot)->Transform().ToWorld();
        return std::min(Vector3::Transform({0, -0.27f, 0.18f}, place).Y,
                        Vector3::Transform({0, -0.27f, -0.07f}, place).Y);
    }

    Engine::Application application{{}};
    const Skeleton skeleton{"art/figures/skeleton.txt"};
    const std::vector<ClipKeys> clips = Motion("art/figures", skeleton).MakeClips();
    const Handle<GameObject> figure = MakeSkeleton(application.Scenes(), skeleton, Detail::Low);
};

// The sounds of steps are played by these times.
TEST_F(MotionTest, FeetLandWhenTheyAreHeard) {
    for (const char* name :
         {"Walk", "Run", "Wade", "PushedForward", "PushedBack", "PushedLeft", "PushedRight"}) {
        const auto isDown = [&](const char* foot, float time) {
            Show(Clip(name), time);
            return HeightOf(foot) < 0.015f;
        };
        EXPECT_FALSE(isDown("body/hips/legL/footL", 0.06f)) << name;
        EXPECT_TRUE(isDown("body/hips/legL/footL", 0.19f)) << name;
        EXPECT_FALSE(isDown("body/hips/legR/footR", 0.56f)) << name;
        EXPECT_TRUE(isDown("body/hips/legR/footR", 0.69f)) << name;
    }
}

// A key and whole figures may have turned, but look the same.
TEST_F(MotionTest, LoopsEndWhereTheyBegin) {
    for (const ClipKeys& clip : clips) {
        EXPECT_TRUE(std::ranges::all_of(clip.Bones, [&](const BoneKeys& keys) {
            return keys.Times.front() == 0 && std::abs(keys.Times.back() - clip.Seconds) < 1e-4f &&
                   std::ranges::is_sorted(keys.Times) && keys.Times.size() == keys.Rotations.size();
        })) << clip.Name;
        if (!clip.IsLoop) continue;
        for (const BoneKeys& keys : clip.Bones) {
            const Quaternion turn = keys.Rotations.back() * Quaternion::Inverse(keys.Rotations.front());
            const bool isHalfTurn = keys.Bone == "key" && std::abs(turn.W) < 0.01f;
            EXPECT_TRUE(isHalfTurn || std::abs(turn.W) > 0.9995f) << clip.Name << ' ' << keys.Bone;
            if (!keys.Places.empty())
                EXPECT_LT(Vector3::Distance(keys.Places.front(), keys.Places.back()), 0.001f) << clip.Name;
        }
    }
}

TEST_F(MotionTest, HairStaysBehind) {
    // Who falls has it above, who runs behind.
    const auto tip = [&](const char* clip) {
        Show(Clip(clip), 0.5f);
        const Matrix& tail = figure->Transform().Find("body/hips/chest/head/tail")->Transform().ToWorld();
        return Vector3::Transform({0, -0.2f, -0.3f}, tail) - tail.Translation();
    };
    EXPECT_GT(tip("JumpDown").Y, tip("JumpUp").Y + 0.05f);
    EXPECT_LT(tip("Run").Z, tip("Idle").Z);
}

TEST_F(MotionTest, MistakesAreFoundWithFileAndLine) {
    const Engine::TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "poses");
    std::filesystem::create_directories(folder.path / "clips");
    const auto write = [&](const char* name, const std::string& text) {
        std::ofstream(folder.path / name) << text;
    };
    write("body.txt", "stands:\n  hips: 0 0 0 0.2\n");
    const struct {
        const char* Pose;
        const char* Clip;
        const char* Where;
    } cases[] = {
        {"  elbow: 1 2 3\n", "  0: Sit\n", "poses/a.txt:2:"},
        {"  head: 1 2\n", "  0: Sit\n", "poses/a.txt:2:"},
        {"  long: 0\n", "  0: Sit\n", "poses/a.txt:2:"},
        {"", "  0: Lie\n", "clips/a.txt:2:"},
        {"", "  0.5: Sit\n", "clips/a.txt:2:"},
        {"", "  0: Sit\n  0.5: Sit\n  0.4: Sit\n", "clips/a.txt:4:"},
        {"", "  0: Sit\n  2: Sit\n", "clips/a.txt:"},
        {"", "  seconds: 0\n  0: Sit\n", "clips/a.txt:2:"},
        {"", "  seconds: 1\n", "clips/a.txt:1:"},
    };
    for (const auto& [pose, clip, where] : cases) {
        write("poses/a.txt", std::string("Sit:\n") + pose);
        write("clips/a.txt", std::string("Rest:\n") + clip);
        try {
            const Motion motion(folder.path, skeleton);
            ADD_FAILURE() << where << pose << clip;
        } catch (const Varnis::FormatException& error) {
            EXPECT_NE(std::string(error.what()).find(where), std::string::npos) << error.what();
        }
    }
}

}  // namespace
