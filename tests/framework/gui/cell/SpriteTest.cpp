/*
 * Builds a small project in code and follows it from the atlases over the sprite to the controller
 * that plays it. The fixture's project holds one set of images and one of sprites; Sprite makes a
 * fresh resource from them on each call, so tests change the set first and ask for the sprite
 * afterwards. PlainDriver notes which pictures are loaded, and WritingGraphics turns drawing into
 * text. The last test needs none of this and checks areas that touch.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/MemoryStream.h"
#include "framework/gui/cell/CPJResource.h"
#include "framework/gui/cell/game/CSpriteController.h"
#include "tests/framework/gui/PlainDriver.h"
#include "tests/framework/gui/WritingGraphics.h"

namespace Varnis::GUI::Cell::Game {
namespace {

using Display::Trans;
using Display::WritingGraphics;

// A project that is built in code.
class Project : public CPJLoader {
public:
    // Loading an empty stream gives the project its path, from which picture names get their
    // "ui/". Read does nothing, so no content is needed.
    Project() {
        IO::MemoryStream empty;
        Load("ui/toys.xml", empty);
    }
    Ref<ImagesSet> AddImages(const std::string& name, std::vector<ImagesSet::Clip> clips) {
        const auto set = MakeRef<ImagesSet>();
        set->Name = name;
        set->Extention = "png";
        set->Clips = std::move(clips);
        ImgTable.Add(name, set);
        return set;
    }
    void Read(std::span<const std::uint8_t>) override {}
};

class SpriteTest : public testing::Test {
protected:
    SpriteTest() {
        // The second clip has no width, so drawing it must do nothing.
        project->AddImages("a", {{0, 0, 10, 4, ""}, {10, 0, 0, 5, ""}});
        set->Name = "s";
        set->ImagesName = "a";
        set->Parts = {{.X = 1, .Y = 2, .Alpha = 0.5f}, {.TileTrans = Trans::TRANS_ROT90, .Alpha = 0.5f}};
        // The first part frame shows both parts, the second only the turned one, the third none.
        set->PartFrames = {{0, 1}, {1}, {}};
        set->Blocks = {{7, 1, 2, 3, 4}};
        set->BlockFrames = {{0}};
        // Two animations are called "walk", so tests can see which of them a name finds.
        set->Animations = {{"walk", Frames({0, 1, 0})}, {"jump", Frames({1})}, {"walk", Frames({0, 0})}};
        project->SprTable.Add("s", set);
    }
    // Each number picks a part frame by its index; the other fields keep their defaults. Numbers
    // are not checked here, so a test can pass -1.
    static std::vector<SpriteSet::Frame> Frames(std::initializer_list<int> partFrames) {
        std::vector<SpriteSet::Frame> frames;
        for (const int one : partFrames) frames.emplace_back().Animate = static_cast<std::int16_t>(one);
        return frames;
    }
    Ref<CSpriteMeta> Sprite() { return CPJResource(project).GetSpriteMeta("s"); }

    // Declared first, so that it exists before anything asks for a picture.
    Display::PlainDriver driver;
    Ref<Project> project = MakeRef<Project>();
    Ref<SpriteSet> set = MakeRef<SpriteSet>();
};

TEST_F(SpriteTest, AtlasesComeInThreeWays) {
    // Tiles come as one file for each clip. The second clip has no height and gets no file, so the
    // files are 0.png and 2.png.
    const auto tiles = project->AddImages("tiles", {{0, 0, 5, 5, "k"}, {0, 0, 5, 0, "k"}, {0, 0, 5, 5, ""}});
    tiles->IsTiles = true;
    const auto split = project->AddImages("split", {{300, 10, 20, 30, ""}, {5000, 0, 9, 9, ""}});
    split->SplitSize = 256;
    split->TotalW = 1000;
    split->TotalH = 300;
    CPJResource resource(project);
    // One file for "a", two tiles and eight pieces. The size 1000 × 300 is extended to powers of
    // two, 1024 × 512, which gives 4 × 2 pieces of 256.
    EXPECT_EQ(1u + 2 + 8, driver.loaded.size());
    EXPECT_EQ("ui/a.png", driver.loaded[0]);
    EXPECT_EQ("ui/tiles/2.png", driver.loaded[2]);
    EXPECT_EQ("ui/split_3_1.png", driver.loaded.back());

    WritingGraphics g;
    const auto atlas = resource.GetAtlas("split");
    atlas->render(g, 0, 1, 2, Trans::TRANS_MIRROR);
    // The clip begins at x = 300, which lies in the second piece, at 300 - 256 = 44.
    EXPECT_EQ("BeginImage\nDrawImageRegion 44 10 20 30 4 1 2\n", g.Take());
    atlas->render(g, 1, 0, 0, Trans::TRANS_NONE);
    resource.GetAtlas("tiles")->render(g, "k", 0, 0, Trans::TRANS_NONE);
    resource.GetAtlas("tiles")->render(g, "unknown", 0, 0, Trans::TRANS_NONE);
    resource.GetAtlas("a")->render(g, 1, 0, 0, Trans::TRANS_NONE);
    // Four drawings that leave no trace: a clip outside the picture, a key that leads to an empty
    // clip, an unknown key and a clip without width. An index past the end is an error instead,
    // see below.
    EXPECT_EQ("", g.Take());
    // Of two clips with one key the later counts, even though it is empty.
    EXPECT_EQ(1, resource.GetAtlas("tiles")->GetIndexByKey("k"));
    EXPECT_EQ(2u, resource.GetAtlas("tiles")->Textures().size());
    EXPECT_THROW(atlas->render(g, 2, 0, 0, Trans::TRANS_NONE), IndexOutOfRangeException);
    EXPECT_THROW(atlas->begin(g), NotSupportedException);

    split->SplitSize = 8;
    EXPECT_THROW(CPJResource{project}, InvalidDataException) << "128 times 64 files";
    EXPECT_THROW(project->LoadImage("../secret.png"), InvalidDataException);
}

TEST_F(SpriteTest, DrawsItsParts) {
    WritingGraphics g;
    auto sprite = Sprite();
    sprite->render(g, 0, 0, 100, 100);
    // Parts are drawn from the last to the first, so the first ends up on top. Opacity goes to 0.5
    // for each part and back to 1 after it.
    EXPECT_EQ(
        "SetColor [008000FF] 1\nSetColor [008000FF] 0.5\nBeginImage\nDrawImageRegion 0 0 10 4 1 100 "
        "100\nSetColor "
        "[008000FF] 1\nSetColor [008000FF] 0.5\nBeginImage\nDrawImageRegion 0 0 10 4 0 101 102\nSetColor "
        "[008000FF] 1\nSetColor [008000FF] 1\n",
        g.Take());
    // The first part covers 1 to 11 and 2 to 6. The second is turned, so its 10 × 4 become 4 × 10
    // from the origin. Together they reach from 0, 0 to 11, 10.
    EXPECT_EQ((CCD{.X1 = 0, .Y1 = 0, .X2 = 11, .Y2 = 10}), sprite->getVisibleBounds(0, 0));
    EXPECT_EQ((CCD{.X1 = 0, .Y1 = 0, .X2 = 4, .Y2 = 10}), sprite->getVisibleBounds(1));
    // Frames and animations that do not exist have no bounds, which is not an error here, unlike
    // in render.
    EXPECT_FALSE(sprite->getVisibleBounds(1, 1));
    EXPECT_FALSE(sprite->getVisibleBounds(3));
    EXPECT_EQ(7, sprite->getFrameCD(0, 0, CSpriteMeta::CDRole::CD_TYPE_ATK, 0).Mask);
    // Of two animations with one name the later is found.
    EXPECT_EQ(2, sprite->getAnimateIndex("walk"));

    // Drawn at twice its size, and moved to the middle of each part.
    set->AppendData = "Other=1\nScale=2\n";
    set->PartFrames[1] = {0};
    sprite = Sprite();
    g.Take();
    sprite->render(g, 1, 0, 100, 100);
    EXPECT_EQ(
        "SetColor [008000FF] 1\nTranslate 100 100\nPushTransform\nTranslate 16 8\nRotate 0\nScale 2 "
        "2\nSetColor "
        "[008000FF] 0.5\nBeginImage\nDrawImageRegion 0 0 10 4 0 -15 -6\nSetColor [008000FF] "
        "1\nPopTransform\nTranslate -100 -100\nSetColor [008000FF] 1\n",
        g.Take());
    // The scale counts for the size, too: the 10 × 4 of the clip become 20 × 8.
    EXPECT_EQ(20, sprite->Animates().getFrameW(1, 0));
    EXPECT_EQ(8, sprite->Animates().getFrameH(1, 0));
    // Without the line break at its end, the last line is refused.
    set->AppendData = "Scale=2";
    EXPECT_THROW(Sprite(), FormatException);
}

TEST_F(SpriteTest, NumbersThatLeadNowhereAreErrors) {
    WritingGraphics g;
    set->Animations[1].Frames = Frames({5, -1});
    set->PartFrames[1] = {9};
    const auto sprite = Sprite();
    // A sprite can be built with such numbers and fails only when it draws them: part frame 5 of
    // three, part frame -1, and part 9 of two.
    for (const auto& [anim, frame] : {std::pair(1, 0), {1, 1}, {0, 1}})
        EXPECT_THROW(sprite->render(g, anim, frame, 0, 0), IndexOutOfRangeException);
    EXPECT_THROW(sprite->getFrameCDCount(1, 7, CSpriteMeta::CDRole::CD_TYPE_MAP), IndexOutOfRangeException);
    // A wrong tile, by contrast, is found while the sprite is built: index 2 in a set of two
    // clips.
    set->Parts[0].TileID = 2;
    EXPECT_THROW(Sprite(), IndexOutOfRangeException);
    set->ImagesName = "unknown";
    // Images that nobody knows give no sprite at all instead of an exception.
    EXPECT_EQ(nullptr, Sprite());
}

TEST_F(SpriteTest, PlaysAtItsSpeed) {
    // At 10 frames per second a frame lasts 100 ms. The third update brings the time to 120 ms and
    // moves on, and the sixth does so again.
    set->FPS = 10;
    CSpriteController timed(Sprite());
    std::string frames;
    for (int i = 0; i < 7; ++i) {
        timed.Update(40);
        frames += std::to_string(timed.CurrentFrame());
    }
    EXPECT_EQ("0011122", frames);

    // Without a speed each update moves on by one frame, whatever time is given. Two updates lead
    // from frame 0 to frame 2, the last, where the play ends and calls finish.
    set->FPS = 0;
    CSpriteController played(Sprite());
    int finished = 0;
    const auto finish = [&](CSpriteController&) { ++finished; };
    played.PlayAnimate(0, 1, finish);
    EXPECT_TRUE(played.Update(0) && played.Update(0));
    EXPECT_EQ(1, finished);
    EXPECT_FALSE(played.Update(0));
    played.PlayAnimate("walk", 2, finish);
    EXPECT_EQ(2, played.CurrentAnimate());
    played.Update(0);
    EXPECT_EQ(2, finished) << "the earlier play counts, too";
    // An unknown name leaves the current animation as it is, and so does the index -1 below.
    played.PlayAnimate("fly", 1, finish);
    EXPECT_EQ(2, played.CurrentAnimate());

    played.SetCurrentAnimate(-1);
    EXPECT_EQ(2, played.CurrentAnimate());
    played.SetCurrentFrame(0, 2);
    // True tells that the end is reached, and the frame stays at the last one. PrewFrame does the
    // same at the first frame, while PrewCycFrame goes round from 0 to 2.
    EXPECT_TRUE(played.NextFrame());
    EXPECT_EQ(2, played.CurrentFrame());
    played.SetCurrentFrame(0, 0);
    EXPECT_TRUE(played.PrewFrame());
    played.PrewCycFrame();
    EXPECT_EQ(2, played.CurrentFrame());

    set->Animations.clear();
    // The controller needs at least one animation and refuses a sprite without.
    EXPECT_THROW(CSpriteController{Sprite()}, ArgumentException);
}

TEST_F(SpriteTest, GroupsMeetAtTheirEdges) {
    CGroup a({}), b({});
    a.fixArea(-3.7f, 2, 0.5f, 0.5f);
    // Fractions are cut off, so -3.7 becomes -3. The area is widened and not replaced: a top of 2
    // leaves the edge at 0.
    EXPECT_EQ((CCD{.X1 = -3, .Y1 = 0, .X2 = 1, .Y2 = 1}), a.getAllBounds());
    // Edges that just meet count as touching: the right edge of a is at 1, where b begins. A gap
    // of 0.1 is enough to part them.
    EXPECT_TRUE(CGroup::touchArea(a, 0, 0, b, 1, 1));
    EXPECT_FALSE(CGroup::touchArea(a, 0, 0, b, 1.1f, 1));
    const CCD rect = CCD::CreateCDRect(0, 10, 20, 5, 5);
    // The middle of 20 and 25 is 22.5, which is rounded up.
    EXPECT_EQ(23, rect.MedianY());
}

}  // namespace
}  // namespace Varnis::GUI::Cell::Game
