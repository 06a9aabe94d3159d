/*
 * Fills the tables of a CPJLoader from the XML form of a cell project. Read parses the bytes and
 * hands the root element to a Reader, which turns each images, map, sprite and world element into
 * a set stored under its name. Counts announced by attributes size the lists first; the child
 * elements then fill them by index, in whatever order they come. Element wraps a node and raises
 * an exception where a required attribute is missing. GetArray1D and GetArray1DLines decode lists
 * of texts that carry their own lengths.
 */
#include "framework/core/stream/TextReader.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/gui/cell/CPJLoader.h"
#include "framework/io/side/TextInputStream.h"
#include "framework/io/xml/XmlUtil.h"

namespace Varnis::GUI::Cell {

namespace {

using XmlUtil::ForEachChilds;

// The reading position stays in `from`, so a later call with the same reader continues behind the
// last text. ReadAnimations depends on this.
std::vector<std::string> ReadTexts(const Ref<IO::TextReader>& from, int count) {
    IO::TextInputStream input(from);
    std::vector<std::string> texts;
    for (int i = 0; i < count; ++i) texts.push_back(input.GetUTF().Str());
    return texts;
}

// The first `count` numbers of a list. Fewer are an error.
template <class T>
std::vector<T> ReadNumbers(std::string_view list, std::size_t count) {
    std::vector<T> numbers;
    for (const std::string_view item : CUtils::Split(list, ',')) {
        // Tested before parsing, so surplus items are ignored even if they are no numbers: with
        // the count 2, "1,2,x" gives 1 and 2. With the count 0 nothing is parsed.
        if (numbers.size() == count) break;
        numbers.push_back(ParseNumber<T>(item));
    }
    if (numbers.size() < count) throw FormatException("A list is too short.");
    return numbers;
}

// Reads the attributes of an element. A missing one is an error.
class Element {
public:
    explicit Element(const pugi::xml_node& node) : node_(node) {}

    bool Has(const char* name) const { return !node_.attribute(name).empty(); }
    // The view points into the document and is valid only as long as that lives.
    std::string_view View(const char* name) const {
        const pugi::xml_attribute attribute = node_.attribute(name);
        // In pugixml this is true for a missing attribute, not for an empty value: `data=""`
        // passes and gives an empty text.
        if (attribute.empty())
            throw FormatException(std::string(node_.name()) + " has no attribute " + name + ".");
        return attribute.value();
    }
    std::string Str(const char* name) const { return std::string(View(name)); }
    std::string Lines(const char* name) const { return CPJLoaderXML::GetArray1DLines(View(name)); }
    template <class T = int>
    T Number(const char* name) const {
        return ParseNumber<T>(View(name));
    }
    // 0 if the text is no number.
    int Priority() const {
        int priority = 0;
        // A missing attribute has the value "" here, so unlike Number this accepts elements
        // without a priority.
        TryParseNumber(std::string_view(node_.attribute("priority").value()), priority);
        return priority;
    }
    bool Bool(const char* name) const { return ParseBool(View(name)); }
    template <class T>
    T Enum(const char* name) const {
        return ParseEnum(TypeOf<T>(), View(name)).template As<T>();
    }
    std::vector<std::string> Rows(const char* name) const { return CUtils::GetArray2D(View(name)); }

    // Static because IMAGE_TILE holds its value as the text of an element, not as an attribute.
    static bool ParseBool(std::string_view text) {
        text = CUtils::Trim(text);
        if (CUtils::StringEqualsIgnoreCase(text, "true")) return true;
        if (CUtils::StringEqualsIgnoreCase(text, "false")) return false;
        throw FormatException("Neither true nor false: " + std::string(text));
    }

private:
    pugi::xml_node node_;
};

// Reads one file. The project-wide image settings and the remaining room are shared by all sets,
// so a Reader must not be reused for a second file.
class Reader {
public:
    Reader(CPJLoader& loader, std::size_t bytes)
        : loader_(loader), room_(static_cast<std::int64_t>(bytes) + (1 << 20)) {}

    void ReadProject(const pugi::xml_node& root) {
        ForEachChilds(root, [this](const pugi::xml_node& child) {
            const std::string_view name = child.name();
            // ReadImages uses imageType_ and imageTile_ as they are at that moment, so both
            // elements must be visited before the resource element to have an effect on its
            // atlases.
            if (name == "IMAGE_TYPE") imageType_ = CUtils::Trim(XmlUtil::GetXmlNodeText(child));
            if (name == "IMAGE_TILE") imageTile_ = Element::ParseBool(XmlUtil::GetXmlNodeText(child));
            if (name == "resource") {
                ForEachChilds(child, [this](const pugi::xml_node& set) {
                    const std::string_view kind = set.name();
                    if (kind == "images") Add(loader_.ImgTable, ReadImages(set));
                    if (kind == "map") Add(loader_.MapTable, ReadMap(set));
                    if (kind == "sprite") Add(loader_.SprTable, ReadSprite(set));
                });
            }
            if (name == "level")
                ForEachChilds(child, "world",
                              [this](const pugi::xml_node& set) { Add(loader_.WorldTable, ReadWorld(set)); });
        });
    }

private:
    // 16,777,216 cells, for example 4096 x 4096.
    static constexpr int MostCells = 1 << 24;

    template <class Set>
    static void Add(HashMap<std::string, Ref<Set>>& table, Set set) {
        // Copied before the set is moved from. Reading set.Name within the call below would depend
        // on the order in which the arguments are evaluated.
        std::string name = set.Name;
        table.Add(std::move(name), MakeRef<Set>(std::move(set)));
    }

    // The number of objects that an attribute announces. A file may announce more than it contains, but only
    // up to a limit that depends on its size.
    std::size_t Count(const Element& e, const char* name) {
        // Each count is taken from room_ for good, so the limit holds for the file as a whole. A
        // file of 1000 bytes starts with 1,049,576: sixteen counts of 65,535 leave 1,016, and a
        // larger one then fails. Negative counts are refused before the subtraction, which they
        // would turn into a gain.
        const int count = e.Number(name);
        if (count < 0 || count > 65535 || (room_ -= count) < 0)
            throw FormatException(std::string(name) + " is out of range.");
        return static_cast<std::size_t>(count);
    }
    // Multiplies in 64 bits, since 65,536 x 65,536 does not fit into an int. The signs are tested
    // separately because two negative sides have a positive product.
    static std::size_t Cells(int columns, int rows) {
        const std::int64_t cells = std::int64_t{columns} * rows;
        if (columns < 0 || rows < 0 || cells > MostCells) throw FormatException("There are too many cells.");
        return static_cast<std::size_t>(cells);
    }

    // Reads what all kinds of sets have in common. Both attributes are required.
    template <class Set>
    static Set Begin(const Element& e) {
        Set set;
        set.Index = e.Number("index");
        set.Name = e.Str("name");
        return set;
    }

    ImagesSet ReadImages(const pugi::xml_node& node) {
        const Element e(node);
        auto set = Begin<ImagesSet>(e);
        // Sized before the children are read, because At only accepts existing elements. A clip
        // that the file leaves out keeps the width 0, and a repeated index overwrites the earlier
        // clip.
        set.Clips.resize(Count(e, "size"));
        set.Extention = e.Str("output_file");
        // An atlas without an extension of its own takes that of the project.
        if (set.Extention.empty()) set.Extention = imageType_;
        // "tile" may stand anywhere in output_type. The attribute is required even if IMAGE_TILE
        // already decides the result.
        set.IsTiles = e.View("output_type").find("tile") != std::string_view::npos || imageTile_;
        // These three are optional and stay 0 if they are missing.
        if (e.Has("all_width")) set.TotalW = e.Number("all_width");
        if (e.Has("all_height")) set.TotalH = e.Number("all_height");
        if (e.Has("total_split")) set.SplitSize = e.Number("total_split");
        ForEachChilds(node, [&](const pugi::xml_node& child) {
            const Element c(child);
            const std::string_view name = child.name();
            if (name == "clip")
                At(set.Clips, c.Number("index")) = {c.Number("x"), c.Number("y"), c.Number("width"),
                                                    c.Number("height"), c.Str("data")};
            if (name == "Append") set.AppendData = c.Lines("data");
        });
        return set;
    }

    MapSet ReadMap(const pugi::xml_node& node) {
        const Element e(node);
        auto set = Begin<MapSet>(e);
        set.ImagesName = e.Str("images_name");
        set.XCount = e.Number("xcount");
        set.YCount = e.Number("ycount");
        set.CellW = e.Number("cellw");
        set.CellH = e.Number("cellh");
        set.Layers.resize(Count(e, "layer_count"));
        set.Blocks.resize(Count(e, "cd_part_count"));
        // Called only for its exceptions. The inner call limits one layer, the outer one all
        // layers together: 4 layers of 2048 x 2048 cells are just allowed, 5 are not. The inner
        // result is at most 1 << 24 and therefore fits into an int. This has to happen before
        // ReadLayer allocates cells.
        Cells(static_cast<int>(set.Layers.size()), static_cast<int>(Cells(set.XCount, set.YCount)));
        ForEachChilds(node, [&](const pugi::xml_node& child) {
            const Element c(child);
            const std::string_view name = child.name();
            // A type other than "rect" becomes a line.
            if (name == "cd_part")
                At(set.Blocks, c.Number("index")) = {c.View("type") == "rect"
                                                         ? MapSet::BlockType::CD_TYPE_RECT
                                                         : MapSet::BlockType::CD_TYPE_LINE,
                                                     c.Number("mask"),
                                                     c.Number("x1"),
                                                     c.Number("y1"),
                                                     c.Number("x2"),
                                                     c.Number("y2"),
                                                     c.Number("width"),
                                                     c.Number("height")};
            // Needs XCount and YCount, which is why the attributes of the map are read before its
            // children.
            if (name == "layer") At(set.Layers, c.Number("index")) = ReadLayer(c, set.XCount, set.YCount);
            if (name == "Append") set.AppendData = c.Lines("data");
        });
        return set;
    }

    // Merges three matrices of equal shape into one list, row by row, so the cell at x, y has the
    // index y * columns + x. With 3 columns, the second cell of the second row has the index 4.
    static std::vector<MapSet::Cell> ReadLayer(const Element& e, int columns, int rows) {
        const auto tiles = e.Rows("tile_matrix"), flips = e.Rows("flip_matrix"),
                   flags = e.Rows("flag_matrix");
        std::vector<MapSet::Cell> cells;
        const auto width = static_cast<std::size_t>(columns);
        for (int y = 0; y < rows; ++y) {
            // A missing row raises IndexOutOfRangeException, a short one FormatException. Surplus
            // rows and numbers are ignored.
            const auto tile = ReadNumbers<int>(At(tiles, y), width);
            const auto flip = ReadNumbers<int>(At(flips, y), width);
            const auto flag = ReadNumbers<int>(At(flags, y), width);
            for (std::size_t x = 0; x < width; ++x) cells.push_back({tile[x], flip[x], flag[x]});
        }
        return cells;
    }

    SpriteSet ReadSprite(const pugi::xml_node& node) {
        const Element e(node);
        auto set = Begin<SpriteSet>(e);
        set.ImagesName = e.Str("images_name");
        // Without these attributes the defaults of SpriteSet remain.
        if (e.Has("complexMode")) set.ComplexMode = e.Bool("complexMode");
        if (e.Has("fps")) set.FPS = e.Number("fps");
        // All five lists need their size before the children are read. For the animations it also
        // tells ReadAnimations how many names, counts and rows to expect.
        set.Parts.resize(Count(e, "scene_part_count"));
        set.PartFrames.resize(Count(e, "scene_frame_count"));
        set.Blocks.resize(Count(e, "cd_part_count"));
        set.BlockFrames.resize(Count(e, "cd_frame_count"));
        set.Animations.resize(Count(e, "animate_count"));
        ForEachChilds(node, [&](const pugi::xml_node& child) {
            const Element c(child);
            const std::string_view name = child.name();
            if (name == "scene_part") At(set.Parts, c.Number("index")) = ReadPart(c);
            if (name == "scene_frame") At(set.PartFrames, c.Number("index")) = ReadFrame(c);
            if (name == "cd_part")
                At(set.Blocks, c.Number("index")) = {c.Number("mask"), c.Number<float>("x1"),
                                                     c.Number<float>("y1"), c.Number<float>("width"),
                                                     c.Number<float>("height")};
            if (name == "cd_frame") At(set.BlockFrames, c.Number("index")) = ReadFrame(c);
            // One element describes all animations, unlike parts and frames, which have an element
            // each.
            if (name == "frames") ReadAnimations(c, set.Animations);
            if (name == "Append") set.AppendData = c.Lines("data");
        });
        return set;
    }

    static SpriteSet::Part ReadPart(const Element& e) {
        SpriteSet::Part part{.X = e.Number<float>("x"),
                             .Y = e.Number<float>("y"),
                             .Z = e.Number<float>("z"),
                             .TileID = e.Number("tile"),
                             .TileTrans = static_cast<Display::Trans>(e.Number<std::uint8_t>("trans")),
                             .Alpha = e.Number<float>("alpha"),
                             .Rotate = e.Number<float>("rotate"),
                             .ScaleX = e.Number<float>("scaleX"),
                             .ScaleY = e.Number<float>("scaleY")};
        // The anchor is optional, but only as a pair: with anchorX, anchorY is required too.
        if (e.Has("anchorX")) {
            part.AnchorX = e.Number<float>("anchorX");
            part.AnchorY = e.Number<float>("anchorY");
        }
        return part;
    }

    // Serves scene_frame and cd_frame alike. data_size does not go through Count; the list grows
    // only by numbers that are really in the text, so a size that is too large ends in an
    // exception instead of a large allocation.
    static std::vector<std::int16_t> ReadFrame(const Element& e) {
        const int count = e.Number("data_size");
        // Returns before `data` is looked up, so an empty frame may lack that attribute.
        if (count < 1) return {};
        return ReadNumbers<std::int16_t>(e.View("data"), static_cast<std::size_t>(count));
    }

    // The data is stored by column: each attribute has one row for each animation, and each row
    // one value for each frame. With the counts "2,0", the first animation takes two numbers from
    // row 0 of every matrix and the second has no frames.
    static void ReadAnimations(const Element& e, std::vector<SpriteSet::Animation>& animations) {
        const auto names =
            ReadTexts(MakeRef<IO::TextReader>(e.View("names")), static_cast<int>(animations.size()));
        const auto counts = ReadNumbers<int>(e.View("counts"), animations.size());
        const auto animates = e.Rows("animates"), map = e.Rows("cd_map"), atk = e.Rows("cd_atk"),
                   def = e.Rows("cd_def"), ext = e.Rows("cd_ext"), alpha = e.Rows("alpha");
        // This attribute also has a row for each animation, but its texts may contain braces. Only their
        // lengths tell where they end.
        const auto data = e.Has("fdata") ? MakeRef<IO::TextReader>(e.View("fdata")) : nullptr;
        for (std::size_t a = 0; a < animations.size(); ++a) {
            if (counts[a] < 0) throw FormatException("An animation has less than no frames.");
            const auto count = static_cast<std::size_t>(counts[a]);
            const auto row = static_cast<int>(a);
            // The rows of an animation without frames are not touched and may be missing.
            const auto numbers = [&](const std::vector<std::string>& rows) {
                return count > 0 ? ReadNumbers<std::int16_t>(At(rows, row), count)
                                 : std::vector<std::int16_t>();
            };
            const auto frame = numbers(animates), cdMap = numbers(map), cdAtk = numbers(atk),
                       cdDef = numbers(def), cdExt = numbers(ext);
            const auto alphas = count > 0 ? ReadNumbers<float>(At(alpha, row), count) : std::vector<float>();
            // Skips the end of the previous row and the opening brace of this one. It must run for
            // animations without frames too; otherwise the reader would fall behind by a row.
            if (std::string between; data) data->TryReadTo(u'{', between);
            // The rows above have already proved that they hold `count` numbers, so a wrong count
            // fails before it can size this list. Without fdata each frame gets an empty text.
            const auto texts = data ? ReadTexts(data, counts[a]) : std::vector<std::string>(count);
            animations[a] = {names[a], {}};
            for (std::size_t i = 0; i < count; ++i)
                animations[a].Frames.push_back(
                    {frame[i], cdMap[i], cdAtk[i], cdDef[i], cdExt[i], alphas[i], texts[i]});
        }
    }

    WorldSet ReadWorld(const pugi::xml_node& node) {
        const Element e(node);
        auto set = Begin<WorldSet>(e);
        set.GridXCount = e.Number("grid_x_count");
        set.GridYCount = e.Number("grid_y_count");
        set.GridW = e.Number("grid_w");
        set.GridH = e.Number("grid_h");
        set.Width = e.Number("width");
        set.Height = e.Number("height");
        set.Data = e.Lines("data");
        // A world without cells needs no terrain attribute.
        if (const std::size_t cells = Cells(set.GridXCount, set.GridYCount))
            set.Terrian = ReadNumbers<int>(e.View("terrain"), cells);
        ForEachChilds(node, [&set](const pugi::xml_node& child) { ReadPlaced(child, set); });
        // A second pass, so that a link may stand before its waypoints in the file.
        ForEachChilds(node, "waypoint_link", [&set](const pugi::xml_node& child) {
            const Element c(child);
            const auto start = set.WayPoints.find(c.Number("start"));
            const int end = c.Number("end");
            // A link from an unknown waypoint is skipped. The end is stored without a lookup, so
            // Nexts may contain an index that WayPoints lacks. Repeated links count once.
            if (start != set.WayPoints.end()) start->second.Nexts.insert(end);
        });
        return set;
    }

    // Adds one object to the table of its kind. Elements with other names, such as waypoint_link,
    // are ignored here.
    static void ReadPlaced(const pugi::xml_node& node, WorldSet& set) {
        const Element e(node);
        const std::string_view name = node.name();
        const auto place = [&e](std::string data) {
            return WorldSet::Placed{e.Number("index"), e.Number("x"), e.Number("y"), std::move(data)};
        };
        // The attribute names are parameters because they differ: an image has its atlas in "id",
        // while maps and sprites have it in "images" and use "id" for the set they show.
        const auto unit = [&](const char* unitName, const char* images, const char* data) {
            return WorldSet::Unit{place(e.Lines(data)), e.Str(unitName), e.Str(images), e.Priority()};
        };
        // An index must be unique within its kind, but a region and an event may both have the
        // index 3.
        const auto add = [](auto& table, auto object) {
            if (!table.emplace(object.Index, object).second) throw DuplicateKeyException();
        };
        if (name == "unit_map")
            add(set.Maps, WorldSet::MapObject{unit("map_name", "images", "map_data"), e.Str("id")});
        if (name == "unit_sprite")
            add(set.Sprs, WorldSet::SpriteObject{unit("spr_name", "images", "spr_data"), e.Str("id"),
                                                 e.Number("animate_id"), e.Number("frame_id")});
        if (name == "unit_image")
            add(set.Imgs, WorldSet::ImageObject{unit("img_name", "id", "img_data"), e.Number("tile_id"),
                                                e.Enum<Display::ImageAnchor>("anchor"),
                                                e.Enum<Display::ImageTrans>("trans")});
        // Nexts stays empty until ReadWorld reads the links.
        if (name == "waypoint") add(set.WayPoints, WorldSet::WaypointObject{place(e.Lines("path_data")), {}});
        if (name == "region")
            add(set.Regions,
                WorldSet::RegionObject{place(e.Lines("region_data")), e.Number("width"), e.Number("height")});
        // Unlike the data of the other objects, event_data is kept as it is and not decoded into
        // lines.
        if (name == "event")
            add(set.Events, WorldSet::EventObject{place(e.Str("event_data")), e.Number("id"),
                                                  e.Str("event_name"), e.Str("event_file")});
    }

    CPJLoader& loader_;
    // What Count may still hand out.
    std::int64_t room_;
    std::string imageType_;
    bool imageTile_ = false;
};

}  // namespace

std::vector<std::string> CPJLoaderXML::GetArray1D(std::string_view text) {
    IO::TextInputStream input(MakeRef<IO::TextReader>(text));
    std::vector<std::string> texts;
    try {
        // The first empty text ends the list, so "a", "", "b" gives only "a". Running out of input
        // ends it as well, by an exception, and the texts read so far are kept.
        for (Text next = input.GetUTF(); !next.IsNullOrEmpty(); next = input.GetUTF())
            texts.push_back(next.Str());
    } catch (const Exception&) {
        // The list has ended.
    }
    return texts;
}

// Each text ends with a line break, the last one too; ScaleIn in CAnimates.cpp relies on that. An
// empty list gives an empty text.
std::string CPJLoaderXML::GetArray1DLines(std::string_view text) {
    std::string lines;
    for (const std::string& line : GetArray1D(text)) lines += line + "\n";
    return lines;
}

// Each set enters its table as soon as it is complete, so after an exception the earlier ones are
// still there.
void CPJLoaderXML::Read(std::span<const std::uint8_t> file) {
    // Must outlive the Reader, whose nodes and views point into it.
    const XmlDocument document = XmlUtil::LoadXML(file, FileName());
    Reader(*this, file.size()).ReadProject(document->document_element());
}

}  // namespace Varnis::GUI::Cell
