/*
 * Turns art/canvas into plain files for the 2D runtime. A ToyMaker reads toys.txt from top to
 * bottom, fills a cell project and writes picture files on the way; the project follows at the
 * end, when its tables are complete. After that, the maker walks the folder itself and handles
 * each file by its extension. CanvasFiles only describes this work: nothing is read until the
 * Workshop calls Make.
 */
#include "tools/art/canvas/CanvasFiles.h"

#include <cmath>

#include "base/geometry/CMath.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/gui/data/UIEditorMeta.h"
#include "framework/io/xml/XmlUtil.h"
#include "tools/art/SourceFile.h"
#include "tools/art/canvas/CellFiles.h"
#include "tools/art/drawings/Drawing.h"

namespace Art {

using namespace Varnis::GUI::Cell;
using Engine::Texture;
using Varnis::MakeRef;
using Varnis::Ref;
using Varnis::TextNode;

namespace {

const std::filesystem::path Folder = "art/canvas";

// Serves a single run, as the project and the scales grow with each node. Pictures have to stand
// in toys.txt before the sprites that use them, because AddSprite looks them up in what has been
// read so far. Output and palette are held by reference and must outlive it.
class ToyMaker {
public:
    ToyMaker(IOutput& output, const Palette& palette) : output_(output), palette_(palette) {}

    void Make() {
        for (const TextNode& list : ReadSource(file_))
            for (const TextNode& set : list.Parts) {
                if (list.Name == "pictures") {
                    AddPictures(set);
                } else if (list.Name == "sprites") {
                    AddSprite(set);
                } else {
                    Refuse({file_, list.Line}, "There are pictures and sprites");
                }
            }
        output_.Write("canvas/toys.xml", Varnis::BytesOf(WriteCellXml(project_)));
        output_.Write("canvas/toys.bin", WriteCellBytes(project_));
    }

private:
    // Refuses a node without this line.
    const TextNode& Line(const TextNode& node, std::string_view name) const {
        // Takes the first match, so a repeated line has no effect.
        const auto found = std::ranges::find(node.Parts, name, &TextNode::Name);
        if (found == node.Parts.end()) Refuse({file_, node.Line}, "There is no " + std::string(name));
        return *found;
    }
    // Keeps the place in the file beside the value, for messages about mistakes in it.
    Words WordsIn(const TextNode& line) const { return {line.Value, {file_, line.Line}}; }

    // Clips count Y from the top, so the first row to copy is found from the other end: in a
    // picture 100 high, a clip with Y 10 and H 30 starts at row 100 - 10 - 30 = 60.
    void Write(const std::string& name, const Texture& picture, const ImagesSet::Clip& part) {
        const auto cut = Texture::Create(part.W, part.H);
        // Rows of a texture lie from the bottom up.
        cut->SetPixels(0, 0, picture, part.X, picture.Height() - part.Y - part.H, part.W, part.H);
        output_.Write("canvas/" + name + ".png", cut->ToPng());
    }

    void AddPictures(const TextNode& node) {
        const auto set = MakeRef<ImagesSet>();
        set->Index = project_.ImgTable.Count();
        set->Name = Line(node, "name").Value;
        set->Extention = "png";
        const float scale = WordsIn(Line(node, "scale")).NextNumber("scale");
        const Drawing drawing(Line(node, "drawing").Value, palette_, scale);
        const int width = drawing.Picture->Width(), height = drawing.Picture->Height();
        for (const Drawing::Part& part : drawing.Parts) {
            // Rounds edges, not sizes, so that neighbours still meet. In a picture 101 wide, two
            // halves get the edges 0, 51 and 101 and are 51 and 50 wide; rounding each width alone
            // would give 51 twice, one pixel too many.
            const auto pixel = [](float share, int size) {
                return static_cast<int>(std::lround(share * static_cast<float>(size)));
            };
            const int left = pixel(part.Place.X, width), bottom = pixel(part.Place.Y, height);
            const int right = pixel(part.Place.X + part.Place.Z, width);
            const int top = pixel(part.Place.Y + part.Place.W, height);
            // Places count from the bottom and clips from the top. With height 100, bottom 20 and
            // top 50, the clip has Y 50 and H 30.
            set->Clips.push_back({left, height - top, right - left, top - bottom, part.Name});
        }
        const std::string& files = Line(node, "files").Value;
        if (files == "one") {
            Write(set->Name, *drawing.Picture, {0, 0, width, height, ""});
        } else if (files == "tiles") {
            // The files are numbered in the order of the clips, so a file has the same number as
            // the TileID that PartOf gives to its clip.
            set->IsTiles = true;
            int index = 0;
            for (const ImagesSet::Clip& clip : set->Clips)
                Write(set->Name + "/" + std::to_string(index++), *drawing.Picture, clip);
        } else if (files == "squares") {
            const int side = static_cast<int>(WordsIn(Line(node, "side")).NextNumber("side"));
            set->TotalW = width, set->TotalH = height, set->SplitSize = side;
            // The squares cover the sizes that NextPOT returns, not just the picture: if it makes
            // 512 of a width of 300, a side of 256 gives two columns, and the second reaches past
            // the right edge. The side must be above 0 and not larger than these sizes, as the
            // division would otherwise fail or leave no squares. File names have the column first,
            // then the row.
            for (int x = 0; x < Varnis::CMath::NextPOT(width) / side; ++x)
                for (int y = 0; y < Varnis::CMath::NextPOT(height) / side; ++y)
                    Write(set->Name + "_" + std::to_string(x) + "_" + std::to_string(y), *drawing.Picture,
                          {x * side, y * side, side, side, ""});
        } else {
            Refuse({file_, node.Line}, "The files are one, tiles or squares");
        }
        // Kept for PartOf, which has to bring the places of a sprite to the same pixels.
        scales_[set->Name] = scale;
        project_.ImgTable.Add(set->Name, set);
    }

    void AddSprite(const TextNode& node) {
        const auto set = MakeRef<SpriteSet>();
        set->Index = project_.SprTable.Count();
        set->Name = Line(node, "name").Value;
        set->ImagesName = Line(node, "pictures").Value;
        set->FPS = static_cast<int>(WordsIn(Line(node, "speed")).NextNumber("speed"));
        const Ref<ImagesSet> pictures = project_.ImgTable.Get(set->ImagesName);
        if (!pictures) Refuse({file_, node.Line}, "There are no such pictures");
        for (const TextNode& frame : Line(node, "frames").Parts) {
            // A frame holds indices into the one list of parts of the sprite. Frames do not share
            // parts: if the first has three clips and the second two, they hold 0, 1, 2 and 3, 4.
            // The index is taken before the part is added, and has to fit into 16 bits.
            auto& members = set->PartFrames.emplace_back();
            for (const TextNode& line : frame.Parts) {
                members.push_back(static_cast<std::int16_t>(set->Parts.size()));
                set->Parts.push_back(PartOf(line, *pictures));
            }
        }
        set->BlockFrames.emplace_back();
        for (const TextNode& line : Line(node, "animations").Parts) {
            SpriteSet::Animation& animation = set->Animations.emplace_back();
            animation.Name = Line(line, "name").Value;
            // Each number becomes a frame of its own, so "0 1 1 2" gives four frames.
            for (Words words = WordsIn(Line(line, "frames")); !words.IsAtEnd();)
                animation.Frames.emplace_back().Animate =
                    static_cast<std::int16_t>(words.NextNumber("frame"));
        }
        project_.SprTable.Add(set->Name, set);
    }

    SpriteSet::Part PartOf(const TextNode& line, const ImagesSet& pictures) const {
        const auto clip = std::ranges::find(pictures.Clips, line.Name, &ImagesSet::Clip::Key);
        if (clip == pictures.Clips.end()) Refuse({file_, line.Line}, "There is no such picture");
        // Cannot miss, since AddPictures stores the scale together with the set.
        const float scale = scales_.at(pictures.Name);
        Words words = WordsIn(line);
        SpriteSet::Part part;
        part.TileID = static_cast<int>(clip - pictures.Clips.begin());
        // The source names the middle in units of the drawing, while the part wants a corner in
        // pixels. A place of 10 at scale 2 with a clip 30 wide gives 10 * 2 - 15 = 5.
        part.X = words.NextNumber("place") * scale - static_cast<float>(clip->W) / 2;
        part.Y = words.NextNumber("place") * scale - static_cast<float>(clip->H) / 2;
        part.Rotate = Varnis::CMath::AngleToRadian(words.NextNumber("angle"));
        // Width and height come as a pair. Without them, the part keeps its default scale.
        if (!words.IsAtEnd()) {
            part.ScaleX = words.NextNumber("width");
            part.ScaleY = words.NextNumber("height");
        }
        words.End();
        return part;
    }

    const std::string file_ = (Folder / "toys.txt").string();
    IOutput& output_;
    const Palette& palette_;
    CellProject project_;
    // Pixels for a unit of the drawing, by the name of the pictures.
    std::map<std::string, float> scales_;
};

}  // namespace

Maker CanvasFiles() {
    const auto make = [](IOutput& output) {
        const Palette palette("art/palette.txt");
        ToyMaker(output, palette).Make();
        // Looks at the folder itself and not below it, although a change in a subfolder does run
        // the maker again.
        for (const auto& entry : std::filesystem::directory_iterator(Folder)) {
            const std::filesystem::path& file = entry.path();
            const std::string name = "canvas/" + file.filename().string();
            // A drawing must not share its name with pictures written as "one": both would become
            // the same file, and the output refuses the second.
            if (file.extension() == ".svg")
                output.Write("canvas/" + file.stem().string() + ".png",
                             Drawing(file, palette).Picture->ToPng());
            if (file.extension() != ".xml") continue;
            output.Write(name, Varnis::IO::ReadAllBytes(file));
            // The extension of "main.gui.xml" is just ".xml", so screens are copied like other XML
            // files and then get "canvas/main.gui.bin" in addition.
            constexpr std::string_view screen = ".gui.xml";
            if (!name.ends_with(screen)) continue;
            using namespace Varnis::GUI::Data;
            const auto meta = UIEditorMeta::CreateFromXml(Varnis::XmlUtil::LoadXMLFile(file));
            output.Write(name.substr(0, name.size() - screen.size()) + ".gui.bin",
                         UIEditorMeta::SaveToBin(meta));
        }
    };
    // What the maker reads has to lie below one of these paths. Otherwise a change to it leaves
    // the key as it was, and the old files stay.
    return {"canvas",
            {"art/canvas", "art/puppets", "art/palette.txt", "tools/art/canvas", "tools/art/drawings",
             "framework/gui/cell", "framework/gui/data", "schema/framework/gui/data"},
            make};
}

}  // namespace Art
