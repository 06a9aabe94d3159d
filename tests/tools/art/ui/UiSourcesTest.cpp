/*
 * Writes small sources of windows and pictures into a temporary folder and checks what UiSources
 * makes of them. A folder is a package: its text files become components and its drawings become
 * pictures on a sheet. Make returns the sheets with a descriptor, which ReadPackage decodes again,
 * so the tests find components and pictures by what was really written. Colours are checked by
 * reading pixels at the places that the descriptor gives. The last tests run the same code over
 * the real sources under art.
 */
#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "tables/sheets/GameDataManager.h"
#include "tools/art/drawings/Drawing.h"
#include "tools/art/fonts/FontSource.h"
#include "tools/art/ui/PictureCheck.h"
#include "tools/art/ui/TextCheck.h"
#include "tools/art/ui/UiSources.h"

namespace Art {
namespace {

class UiSourcesTest : public testing::Test {
protected:
    UiSourcesTest()
        : folder(std::filesystem::temp_directory_path() / ("uisources" + std::to_string(getpid()))) {
        // The folder must exist before the first Write, since an output stream does not create
        // folders.
        std::filesystem::create_directories(folder / "Test");
        // Names are relative to the package Test, so this file lands beside the package, where it
        // serves all packages.
        Write("../styles.txt", "body:\n  Size: 40\n");
    }
    ~UiSourcesTest() override { std::filesystem::remove_all(folder); }
    // Replaces a file of the same name, which lets a test change a source and read it again. Tests
    // that write into other packages have to create those folders first.
    void Write(const std::string& name, const std::string& text) {
        std::ofstream(folder / "Test" / name) << text;
    }

    const std::filesystem::path folder;
    // Relative to the working folder, so the tests have to run where art is.
    const Palette palette{"art/palette.txt"};
};

TEST_F(UiSourcesTest, MistakesAreRefusedWithTheirLine) {
    const std::string start = "Size: 10 10\nControllers:\n  state: on off\nChildren:\n";
    const struct {
        std::string Children;
        std::string Error;
    } cases[] = {
        {"  a: graph\n  a: text", "6: the name \"a\" is taken by line 5"},
        {"  state: graph", "5: the name \"state\" is taken by line 3"},
        {"  - graph", "5: a child needs a name"},
        {"  a: grph",
         "5: \"grph\" is none of these: component, label, button, progress, slider, combo, list, group, "
         "image, "
         "loader, text, graph, input"},
        {"  a: button\n    Item: nobody", "6: there is no component \"nobody\""},
        {"  a: button\n    Item: panel", "6: \"panel\" is a component"},
        {"  a: component\n    Item: Other/panel", "6: there is no component \"Other/panel\""},
        {"  a: image\n    Picture: nobody", "6: there is no picture \"nobody\""},
        {"  a: text\n    Style: nobody", "6: there is no text style \"nobody\""},
        {"  a: input\n    Prompt: 名字", "6: this text needs its English in the next line"},
        {"  a: text\n    Longest: 8", "6: a child of this kind has no \"Longest\""},
        {"  a: graph\n    Colour: Mauve", "6: there is no colour \"Mauve\""},
        {"  a: graph\n    Pages: state gone", "6: the controller \"state\" has no page \"gone\""},
        {"  a: graph\n    Pages: mood on", "6: there is no controller \"mood\""},
        {"  a: graph\n    Text: 12", "6: a child of this kind has no \"Text\""},
        {"  a: text\n    Text: 你好", "6: this text needs its English in the next line"},
        {"  a: text\n    On state off:\n      Text: 你好", "7: this text needs its English in the next line"},
        {"  a: graph\n    At: 1 two", "6: At is no number: \"two\""},
        {"  a: component\n    Item: panel\n    Shows: state on", "7: the item has no controller \"state\""},
        {"  a: list\n    Size: 9 9", "5: a list needs a Size and a Row"},
        {"  a: list\n    Row: panel\n    Rows:\n      b:\n        Text: 你好",
         "9: this text needs its English in the next line"},
        {"  a: graph\nTransitions:\n  a:\n    a At:\n      0: 0 0", "7: the name \"a\" is taken by line 5"},
        {"  a: graph\nTransitions:\n  in:\n    b At:\n      0: 0 0", "8: there is no child \"b\""},
        {"  a: graph\nTransitions:\n  in:\n    a At:\n      1: 0 0\n      0: 0 0",
         "10: this time comes before the last one"},
        {"  a: graph\nTransitions:\n  in:\n    a At:\n      0: 0 0 fast",
         "9: nothing moves in the way \"fast\""},
        {"  a: component\n    Item: window", "1: this component stands in itself"},
    };
    Write("panel.txt", "Size: 10 10\n");
    std::filesystem::create_directories(folder / "Other");
    // This file exists, and yet a window in Test does not find it as "Other/panel".
    Write("../Other/panel.txt", "Size: 10 10\n");
    for (const auto& [children, error] : cases) {
        // Overwrites the window of the case before, so that no older mistake can be reported
        // first.
        Write("window.txt", start + children + "\n");
        try {
            // The mistakes have to be found while the sources are read. No package is made here.
            const UiSources sources(folder, palette);
            ADD_FAILURE() << error;
        } catch (const Varnis::FormatException& refusal) {
            // The message begins with the full path of the file, followed by the line and the
            // reason.
            EXPECT_EQ(refusal.Message(), (folder / "Test" / "window.txt").string() + ":" + error);
        }
    }
}

TEST_F(UiSourcesTest, TextsThatDoNotFitAreNamed) {
    // The default text fits in both languages. The long English one appears only while the state
    // is off, so the check has to go through the pages of the controllers as well.
    Write("button.txt",
          "Size: 90 50\nControllers:\n  state: on off\nChildren:\n  title: text\n    Size: 90 50\n    Text: "
          "好\n"
          "    English: Good\n    On state off:\n      Text: 不好\n      English: Not that good\n");
    Fonts::Font font(ReadFontSource("art/fonts/game.txt"));
    // The answer names the component, the child, the language and the text. The Chinese texts fit
    // and are not in it.
    EXPECT_EQ(TextsThatDoNotFit(UiSources(folder, palette), font),
              std::vector<std::string>{"ui://Test/button: title (en): Not that good"});
}

TEST_F(UiSourcesTest, OneSourceIsThereInSeveralColours) {
    // The square is drawn in the first colour of its list. For Sun, DarkSky has to become DarkSun,
    // although the list names only the plain colours.
    const std::string square =
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" viewBox="0 0 8 8" data-colours="Sky Sun">
        <rect width="8" height="8" class="DarkSky"/></svg>)";
    // There are two ways to name the copies: a colour at the end of the name is replaced, giving
    // box_sun, and a number counts on, giving quality1.
    Write("box_sky.svg", square);
    Write("quality0.svg", square);
    // A component can have colours too. Its copy must follow with everything that carries the
    // colour: its name, its picture and its tint.
    Write("card_sky.txt",
          "Colours: Sky Sun\nSize: 8 8\nChildren:\n  face: image\n    Picture: box_sky\n    Tint: Sky\n");
    const UiSources sources(folder, palette);
    const Kui::PackagePlan plan = Kui::ReadPackage(sources.Make("Test").Descriptor);
    // Stops the test if a copy is missing, because the next lines read the second component.
    ASSERT_EQ(plan.Components.size(), 2u);
    EXPECT_EQ(plan.Components[1].Path, "card_sun");
    EXPECT_EQ(plan.Components[1].Children[0].Icon, "ui://Test/box_sun");
    EXPECT_EQ(plan.Components[1].Children[0].Tint, palette["Sun"]);
    const auto sheet = sources.Make("Test").Sheets[0];
    for (const Kui::PicturePlan& picture : plan.Pictures) {
        const bool isSun = picture.Path == "box_sun" || picture.Path == "quality1";
        // Looks near the middle of each picture, which has 16 pixels a side, as a unit of a
        // drawing becomes two pixels. The descriptor counts rows from the top and the sheet counts
        // them from the bottom, hence the height minus Y.
        EXPECT_EQ(sheet->Pixel(picture.X + 8, sheet->Height() - picture.Y - 8),
                  palette[isSun ? "DarkSun" : "DarkSky"])
            << picture.Path;
    }
}

// A family is a drawing whose groups share shapes. Each group becomes a picture that shows none of the
// others.
TEST_F(UiSourcesTest, EachGroupOfAFamilyIsAPicture) {
    // Both groups use the same box from the defs, the right one moved by 20. So the shared shape
    // has to be found for each picture, although it lies in neither group.
    Write("family.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="40" viewBox="0 0 48 40"
        data-pictures="groups"><defs><rect id="box" width="20" height="40"/></defs>
        <g id="left"><use href="#box" toy="Sun 12"/></g><g id="right"><use href="#box" x="20" class="Sky"/></g></svg>)");
    const auto files = UiSources(folder, palette).Make("Test");
    const auto pictures = Kui::ReadPackage(files.Descriptor).Pictures;
    ASSERT_EQ(pictures.size(), 2u);
    // Takes a place in units of the drawing: two pixels are one unit, and the rows are turned
    // upside down. In a sheet 100 high, y = 24 of a picture at Y = 10 is row 100 - 1 - 10 - 48 =
    // 41.
    const auto pixel = [&](const std::string& name, int x, int y) {
        const auto picture = std::ranges::find(pictures, name, &Kui::PicturePlan::Path);
        const Engine::Texture& sheet = *files.Sheets[0];
        return sheet.Pixel(picture->X + 2 * x, sheet.Height() - 1 - picture->Y - 2 * y);
    };
    // A toy gets more than a flat colour: its body is Sun, its lower part is darker and its edge
    // is ink. A class gives just the colour, as the right box shows.
    EXPECT_EQ(pixel("left", 10, 24), palette["Sun"]);
    EXPECT_EQ(pixel("left", 10, 33), palette["DarkSun"]);
    EXPECT_EQ(pixel("left", 1, 20), palette["Ink"]);
    // This is the place of the right box. Both pictures keep the coordinates of the whole drawing,
    // so the neighbour's place is there but empty.
    EXPECT_EQ(pixel("left", 30, 20).A, 0);
    EXPECT_EQ(pixel("right", 30, 20), palette["Sky"]);
    EXPECT_EQ(pixel("right", 10, 20).A, 0);

    // Replaces the drawing by one with a thin outline. The sources are read anew below, so they
    // see the change.
    Write("family.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="40" viewBox="0 0 48 40"
        data-outline="1"><rect width="40" height="40" toy="Sun"/></svg>)");
    const auto thin = UiSources(folder, palette).Make("Test").Sheets[0];
    const Kui::PicturePlan plan =
        Kui::ReadPackage(UiSources(folder, palette).Make("Test").Descriptor).Pictures[0];
    // Two units from the left edge and 28 from the top: the thin outline has ended there, and the
    // darker part has not begun.
    EXPECT_EQ(thin->Pixel(plan.X + 4, thin->Height() - 1 - plan.Y - 56), palette["Sun"]);

    Write("family.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" viewBox="0 0 8 8">
        <rect width="8" height="8" toy="Pond"/></svg>)");
    // The name of a toy's colour has to be one that can be used for it; Pond is not.
    EXPECT_THROW(UiSources(folder, palette).Make("Test"), Varnis::FormatException);
}

TEST_F(UiSourcesTest, AThingThatIsCutOffAtItsEdgeIsNamed) {
    // Draws a toy 20 units wide at the given x. The width is taken from the first two characters
    // of the size, so it must have two digits. The distance of 3 from the top is enough for the
    // outline, so only x decides.
    const auto draw = [&](const std::string& size, const std::string& x) {
        Write("cups.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" data-pictures="groups" viewBox="0 0 )" +
                              size + R"(" width=")" + size.substr(0, 2) +
                              R"(" height="40"><g id="cup"><rect x=")" + x +
                              R"(" y="3" width="20" height="20" toy="Sun"/></g></svg>)");
        return UiSources(folder, palette).Make("Test");
    };
    // At 3 the outline still fits beside the toy. At 1 it does not, and a square picture of this
    // kind is refused, as the last call shows.
    draw("40 40", "3");
    draw("60 40", "1");  // a scene goes on beyond its edge
    try {
        draw("40 40", "1");
        ADD_FAILURE() << "The outline is cut off.";
    } catch (const Varnis::FormatException& refusal) {
        // The message names the group as well, since a drawing may hold many pictures.
        EXPECT_EQ(refusal.Message(), (folder / "Test" / "cups.svg").string() +
                                         ":1: \"cup\" is cut off at the edge of its picture");
    }
}

TEST_F(UiSourcesTest, OneCommonPackageDrawsForTheOther) {
    std::filesystem::create_directories(folder / "Common2Package");
    Write(
        "../Common2Package/hat.svg",
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" viewBox="0 0 8 8" data-address="h4t"/>)");
    // A white shape does not stand for the toy of the same name.
    std::filesystem::create_directories(folder / "CommonPackage/icon");
    // This one has the same last name but lies in the folder icon, so it must not be taken for the
    // hat that is asked for.
    Write("../CommonPackage/icon/hat.svg",
          R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" viewBox="0 0 8 8"/>)");
    UiSources sources(folder, palette);
    // Nothing is left to be lettered: the hat is missing in this package, but the other common
    // package has drawn it.
    EXPECT_TRUE(sources.AddPlaceholders({{"CommonPackage", {"hat"}}}, "art/fonts/game.txt").empty());
    const auto pictures = Kui::ReadPackage(sources.Make("CommonPackage").Descriptor).Pictures;
    // The borrowed hat and the package's own icon.
    ASSERT_EQ(pictures.size(), 2u);
    EXPECT_EQ(pictures[0].Path, "hat");
    // The address stays with the original in the other package; the copy has none.
    EXPECT_EQ(pictures[0].Address, "");
}

TEST_F(UiSourcesTest, PicturesThatNobodyHasDrawnShowTheirName) {
    Write("hat.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8" viewBox="0 0 8 8"/>)");
    Write("shoe.txt", "Size: 10 10\n");
    UiSources sources(folder, palette);
    // The hat is drawn and the shoe is a component, so both names are taken. The scarf is neither
    // and gets a picture with its name on it.
    EXPECT_EQ(sources.AddPlaceholders({{"Test", {"hat", "scarf", "shoe"}}}, "art/fonts/game.txt"),
              std::set<std::string>{"Test/scarf"});
    const auto files = sources.Make("Test");
    const auto pictures = Kui::ReadPackage(files.Descriptor).Pictures;
    const auto scarf = std::ranges::find(pictures, "scarf", &Kui::PicturePlan::Path);
    // The iterator is followed below, so the test has to stop here if the picture is missing.
    ASSERT_NE(scarf, pictures.end());
    // Counts the pixels in ink over the whole picture. An empty picture would have none; the
    // letters of the name need more than 200.
    int letters = 0;
    for (int y = 0; y < scarf->Height; ++y)
        for (int x = 0; x < scarf->Width; ++x)
            letters += files.Sheets[0]->Pixel(scarf->X + x, files.Sheets[0]->Height() - 1 - scarf->Y - y) ==
                       palette["Ink"];
    EXPECT_GT(letters, 200);
}

TEST_F(UiSourcesTest, PicturesThatOnlyOneWindowShowsBelongToIt) {
    std::filesystem::create_directories(folder / "CommonPackage");
    std::filesystem::create_directories(folder / "Other");
    // The pictures differ only in who shows them, and the icon also in its width: at 96 it is
    // small enough to stay in the common package, while 97 is not.
    for (const std::string name : {"one_sky", "two_sky", "common_sky", "asked_sky", "nobody_sky", "icon_sky"})
        Write("../CommonPackage/" + name + ".svg",
              R"(<svg xmlns="http://www.w3.org/2000/svg" data-colours="Sky Sun" height="9" width=")" +
                  std::string(name == "icon_sky" ? "96" : "97") + "\"/>");
    // Writes a window with one image for each of the names, where the child has the name of its
    // picture.
    const auto show = [&](const std::string& file, const std::vector<std::string>& pictures) {
        std::string text = "Size: 8 8\nChildren:\n";
        for (const std::string& name : pictures) text += "  " + name + ": image\n    Picture: " + name + "\n";
        Write(file, text);
    };
    // Test alone shows one_sky. The others have reasons to stay: Other shows two in another
    // colour, the common package shows common itself, asked is wanted by the function below, and
    // the icon is small. No window shows nobody_sky, so it belongs to none.
    show("panel.txt", {"one_sky", "two_sky", "common_sky", "asked_sky", "icon_sky"});
    show("../Other/panel.txt", {"two_sun"});
    show("../CommonPackage/panel.txt", {"common_sky"});
    // Answers for pictures that are asked for by name elsewhere. It knows only the Sun copy, which
    // no window mentions, so the question has to be put for the copies too, and one yes keeps the
    // whole drawing.
    const auto found = UiSources(folder, palette).Misplaced([](const std::string& picture) {
        return picture == "asked_sun";
    });
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found.begin()->first.filename(), "one_sky.svg");
    // The package to which the picture should move.
    EXPECT_EQ(found.begin()->second, "Test");
}

// A frame lies on its owner's face.
TEST(UiArtTest, FramesAreEmptyInTheMiddle) {
    using Kavra::Data::ItemDetailTypeEnum;
    const Palette palette("art/palette.txt");
    const Kavra::Data::GameDataManager tables(nullptr, "data", true);
    for (const auto& [id, item] : tables.ItemTemplates) {
        if (item->Type != static_cast<int>(ItemDetailTypeEnum::AvatarFrame)) continue;
        // Draws just the group that the item names as its icon, not the whole file of frames.
        const auto frame = Drawing("art/ui/Common2Package/frames.svg", palette, 1, item->Icon.Str()).Picture;
        // Looks at the centre and at a quarter of the height in the middle column. Both must be
        // fully transparent, or the frame would cover the face.
        for (const int part : {2, 4})
            EXPECT_EQ(frame->Pixel(frame->Width() / 2, frame->Height() / part).A, 0) << id;
    }
}

// The sources of all windows in both languages, without their pictures: the build draws those anyway, and it
// would take ten minutes here.
TEST(UiArtTest, EverySourceCanBeRead) {
    const Palette palette("art/palette.txt");
    const UiSources sources("art/ui", palette);
    // Decoding the descriptor again shows that it is well formed, and the name shows that it
    // belongs to the package that was asked for.
    for (const std::string& package : sources.Packages())
        EXPECT_EQ(Kui::ReadPackage(sources.MakeWithoutSheets(package)).Name, package);
    // An English text without a Chinese one under the same key would be missing in the other
    // language.
    for (const auto& [key, english] : sources.English()) EXPECT_TRUE(sources.Chinese().contains(key)) << key;
}

TEST(UiArtTest, PicturesOfOneWindowLieInItsPackage) {
    const Palette palette("art/palette.txt");
    // Nothing is found if all is well. Otherwise each picture becomes a failure of its own, so one
    // run names them all.
    for (const auto& [file, package] : PicturesOfOneWindow(UiSources("art/ui", palette)))
        ADD_FAILURE() << "Only windows of " << package << " show what is in " << file;
}

TEST(UiArtTest, TextsFitInBothLanguages) {
    const Palette palette("art/palette.txt");
    Fonts::Font font(ReadFontSource("art/fonts/game.txt"));
    // The gallery shows texts that are too long on purpose.
    for (const std::string& text : TextsThatDoNotFit(UiSources("art/ui", palette), font))
        EXPECT_TRUE(text.starts_with("ui://GalleryPackage/")) << text;
}

}  // namespace
}  // namespace Art
