/*
 * Writes a cell project in two forms, as XML and as a stream of bytes. Both go through the same
 * four tables of images, sprites, maps and worlds, but arrange them differently. For XML, free
 * functions add elements to a pugixml tree through the small Element wrapper, and lists of numbers
 * become text in attributes. For bytes, Writer appends to a single stream without names for the
 * fields, so there the order of its calls is the format. A new field therefore has to be added to
 * both halves, and in the second one at the place where the reader expects it.
 */
#include "tools/art/canvas/CellFiles.h"

#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/side/JavaOutputStream.h"
#include "framework/reflect/xml/XmlDocument.h"

namespace Art {

using namespace Varnis;
using namespace Varnis::GUI::Cell;

namespace {

// ---- XML

std::string Prefixed(std::string_view text) {
    // The length counts UTF-16 units and not the bytes of the string: "é" has two bytes in UTF-8
    // but gives "1,é,". Because the length is known, the text itself may contain commas: "a,b"
    // becomes "3,a,b,".
    return ToText(LengthUtf16(text)) + "," + std::string(text) + ",";
}
// Each line as a text behind its length.
std::string Lines(std::string_view lines) {
    std::string texts;
    // Empty lines are dropped: "a", an empty line and "bc" give "1,a,2,bc,". Their number cannot
    // be recovered from the result.
    for (const std::string_view line : CUtils::Split(lines, '\n'))
        if (!line.empty()) texts += Prefixed(line);
    return texts;
}
// "1,2,3"
template <class List, class Get>
std::string Join(const List& list, const Get& get) {
    std::string text;
    // An empty text marks the first item. This works because a number never turns into an empty
    // text.
    for (const auto& one : list) text += (text.empty() ? "" : ",") + ToText(get(one));
    return text;
}

// Appends a node to the parent at once and then adds attributes in the order of the calls. It
// holds a pugixml handle and not the node itself, so a copy still writes to the same element;
// functions can return one by value and the caller goes on with the chain.
class Element {
public:
    Element(pugi::xml_node parent, const char* name) : node_(parent.append_child(name)) {}

    Element& Put(const char* name, const std::string& value) {
        node_.append_attribute(name).set_value(value.c_str());
        return *this;
    }
    Element& Put(const char* name, const char* value) { return Put(name, std::string(value)); }
    template <class T>
    requires std::is_arithmetic_v<T> Element& Put(const char* name, T value) {
        return Put(name, ToText(value));
    }
    // Enums appear as their numbers. The type of a map's block is the exception, as PutMap turns
    // it into a word first.
    template <class T>
    requires std::is_enum_v<T> Element& Put(const char* name, T value) {
        return Put(name, static_cast<int>(value));
    }
    pugi::xml_node Node() const { return node_; }

private:
    pugi::xml_node node_;
};

// Adds an element for each item of a list, with its index.
template <class List, class Put>
void PutAll(pugi::xml_node parent, const char* name, const List& list, const Put& put) {
    // Counts from 0 in the order of the list. Parts, frames and tiles are referred to by such
    // positions, so an item must not be left out here, even an empty one.
    int index = 0;
    for (const auto& one : list) {
        Element element(parent, name);
        element.Put("index", index++);
        put(element, one);
    }
}

// The common start of all four kinds of sets. Index and name come first, and the caller adds the
// rest to the returned element.
Element BeginSet(pugi::xml_node parent, const char* kind, const SetObject& set) {
    Element element(parent, kind);
    element.Put("index", set.Index).Put("name", set.Name);
    return element;
}

// The child exists only if there is something to append, while the byte form writes the text even
// when it is empty.
void PutAppended(const Element& set, const std::string& lines) {
    if (!lines.empty()) Element(set.Node(), "Append").Put("data", Lines(lines));
}

void PutImages(pugi::xml_node parent, const ImagesSet& set) {
    Element e = BeginSet(parent, "images", set);
    e.Put("size", set.Clips.size()).Put("output_file", set.Extention);
    e.Put("output_type", set.IsTiles ? "tile" : "group");
    e.Put("all_width", set.TotalW).Put("all_height", set.TotalH).Put("total_split", set.SplitSize);
    // A clip that equals the default is written in full here, so the indices agree with the byte
    // form, which keeps its place with a flag.
    PutAll(e.Node(), "clip", set.Clips, [](Element& clip, const ImagesSet::Clip& one) {
        clip.Put("x", one.X).Put("y", one.Y).Put("width", one.W).Put("height", one.H).Put("data", one.Key);
    });
    PutAppended(e, set.AppendData);
}

void PutSprite(pugi::xml_node parent, const SpriteSet& set) {
    Element e = BeginSet(parent, "sprite", set);
    e.Put("images_name", set.ImagesName).Put("complexMode", set.ComplexMode).Put("fps", set.FPS);
    // The names differ between file and memory: "scene_part" and "scene_frame" are Parts and
    // PartFrames, "cd_part" and "cd_frame" are Blocks and BlockFrames.
    e.Put("scene_part_count", set.Parts.size()).Put("scene_frame_count", set.PartFrames.size());
    e.Put("cd_part_count", set.Blocks.size()).Put("cd_frame_count", set.BlockFrames.size());
    e.Put("animate_count", set.Animations.size());
    // Both kinds of frames are lists of indices. The size stands beside the list, so an empty
    // frame has the size 0 and an empty text.
    const auto putFrame = [](Element& frame, const std::vector<std::int16_t>& members) {
        frame.Put("data_size", members.size()).Put("data", Join(members, [](std::int16_t one) {
                                                       return one;
                                                   }));
    };
    PutAll(e.Node(), "scene_part", set.Parts, [](Element& part, const SpriteSet::Part& one) {
        part.Put("tile", one.TileID).Put("x", one.X).Put("y", one.Y).Put("z", one.Z);
        part.Put("trans", one.TileTrans).Put("alpha", one.Alpha).Put("rotate", one.Rotate);
        part.Put("scaleX", one.ScaleX).Put("scaleY", one.ScaleY);
        part.Put("anchorX", one.AnchorX).Put("anchorY", one.AnchorY);
    });
    PutAll(e.Node(), "scene_frame", set.PartFrames, putFrame);
    PutAll(e.Node(), "cd_part", set.Blocks, [](Element& block, const SpriteSet::Block& one) {
        block.Put("mask", one.Mask)
            .Put("x1", one.X1)
            .Put("y1", one.Y1)
            .Put("width", one.W)
            .Put("height", one.H);
    });
    PutAll(e.Node(), "cd_frame", set.BlockFrames, putFrame);

    // Makes a group in braces for each animation: the frames 0, 1 of one and 2 of the next give
    // "{0,1},{2},". An animation without frames still gives "{},", so the groups stay in step with
    // the names and counts.
    const auto rows = [&set](const auto& get) {
        std::string text;
        for (const SpriteSet::Animation& animation : set.Animations)
            text += "{" + Join(animation.Frames, get) + "},";
        return text;
    };
    // Names follow each other without braces, "4,walk,4,jump,", whereas the data of the frames is
    // grouped by animation like the numbers.
    std::string names, data;
    for (const SpriteSet::Animation& animation : set.Animations) {
        names += Prefixed(animation.Name);
        data += "{";
        for (const SpriteSet::Frame& frame : animation.Frames) data += Prefixed(frame.Data);
        data += "},";
    }
    // A single element holds the frames of all animations, with an attribute for each field. To
    // find one frame, a reader takes the group of its animation and then the position in it, the
    // same in each attribute.
    Element(e.Node(), "frames")
        .Put("names", names)
        .Put("counts", Join(set.Animations, [](const auto& animation) { return animation.Frames.size(); }))
        .Put("animates", rows([](const SpriteSet::Frame& frame) { return frame.Animate; }))
        .Put("cd_map", rows([](const SpriteSet::Frame& frame) { return frame.CDMap; }))
        .Put("cd_atk", rows([](const SpriteSet::Frame& frame) { return frame.CDAtk; }))
        .Put("cd_def", rows([](const SpriteSet::Frame& frame) { return frame.CDDef; }))
        .Put("cd_ext", rows([](const SpriteSet::Frame& frame) { return frame.CDExt; }))
        .Put("alpha", rows([](const SpriteSet::Frame& frame) { return frame.Alpha; }))
        .Put("fdata", data);
    PutAppended(e, set.AppendData);
}

void PutMap(pugi::xml_node parent, const MapSet& set) {
    Element e = BeginSet(parent, "map", set);
    e.Put("images_name", set.ImagesName).Put("xcount", set.XCount).Put("ycount", set.YCount);
    e.Put("cellw", set.CellW).Put("cellh", set.CellH).Put("layer_count", set.Layers.size());
    e.Put("cd_part_count", set.Blocks.size());
    PutAll(e.Node(), "cd_part", set.Blocks, [](Element& block, const MapSet::Block& one) {
        // Whatever is not a rectangle is called a line.
        block.Put("type", one.Type == MapSet::BlockType::CD_TYPE_RECT ? "rect" : "line")
            .Put("mask", one.Mask);
        block.Put("x1", one.X1).Put("y1", one.Y1).Put("x2", one.X2).Put("y2", one.Y2);
        block.Put("width", one.W).Put("height", one.H);
    });
    PutAll(e.Node(), "layer", set.Layers, [&set](Element& layer, const std::vector<MapSet::Cell>& cells) {
        const auto rows = [&](const auto& get) {
            std::string text;
            // Cuts the flat list of cells into rows: six cells with an XCount of 3 give
            // "{1,2,3},{4,5,6},". XCount has to be above 0, or the loop never ends, and the number
            // of cells has to be a multiple of it, as first() must not ask for more than is left.
            for (std::span rest(cells); !rest.empty();) {
                const auto width = static_cast<std::size_t>(set.XCount);
                text += "{" + Join(rest.first(width), get) + "},";
                rest = rest.subspan(width);
            }
            return text;
        };
        layer.Put("tile_matrix", rows([](const MapSet::Cell& cell) { return cell.Tile; }));
        layer.Put("flip_matrix", rows([](const MapSet::Cell& cell) { return cell.Flip; }));
        layer.Put("flag_matrix", rows([](const MapSet::Cell& cell) { return cell.Flag; }));
    });
    PutAppended(e, set.AppendData);
}

void PutWorld(pugi::xml_node parent, const WorldSet& set) {
    Element e = BeginSet(parent, "world", set);
    e.Put("grid_x_count", set.GridXCount).Put("grid_y_count", set.GridYCount);
    e.Put("grid_w", set.GridW).Put("grid_h", set.GridH).Put("width", set.Width).Put("height", set.Height);
    // The terrain is one flat list, without the braces that the rows of a map have.
    e.Put("data", Lines(set.Data)).Put("terrain", Join(set.Terrian, [](int cell) { return cell; }));
    // Writes what the placed objects have in common. The element is returned by value, and the
    // calls that follow still add to the same node.
    const auto place = [&e](const char* name, const WorldSet::Placed& one) {
        Element element(e.Node(), name);
        element.Put("index", one.Index).Put("x", one.X).Put("y", one.Y);
        return element;
    };
    for (const auto& [index, one] : set.Maps)
        place("unit_map", one)
            .Put("map_name", one.UnitName)
            .Put("id", one.MapID)
            .Put("images", one.ImagesID)
            .Put("priority", one.Priority)
            .Put("map_data", Lines(one.Data));
    for (const auto& [index, one] : set.Sprs)
        place("unit_sprite", one)
            .Put("spr_name", one.UnitName)
            .Put("id", one.SprID)
            .Put("images", one.ImagesID)
            .Put("animate_id", one.Anim)
            .Put("frame_id", one.Frame)
            .Put("priority", one.Priority)
            .Put("spr_data", Lines(one.Data));
    for (const auto& [index, one] : set.Imgs)
        place("unit_image", one)
            .Put("img_name", one.UnitName)
            .Put("id", one.ImagesID)
            .Put("tile_id", one.TileID)
            .Put("anchor", one.ImgAnchor)
            .Put("trans", one.ImgTrans)
            .Put("priority", one.Priority)
            .Put("img_data", Lines(one.Data));
    for (const auto& [index, one] : set.WayPoints) place("waypoint", one).Put("path_data", Lines(one.Data));
    // Links come after all waypoints, so both ends are already in the document. A waypoint 1 that
    // leads to 2 and 5 gives two links. The start is the key of the table, while the waypoint
    // itself shows its Index, so the two have to be equal.
    for (const auto& [index, one] : set.WayPoints)
        for (const int next : one.Nexts)
            Element(e.Node(), "waypoint_link").Put("start", index).Put("end", next);
    for (const auto& [index, one] : set.Regions)
        place("region", one).Put("width", one.W).Put("height", one.H).Put("region_data", Lines(one.Data));
    // The data of an event goes out as it is. The other objects split theirs into lines with
    // lengths.
    for (const auto& [index, one] : set.Events)
        place("event", one)
            .Put("id", one.ID)
            .Put("event_name", one.EventName)
            .Put("event_file", one.EventFile)
            .Put("event_data", one.Data);
}

// ---- Bytes

class Writer {
public:
    // Call it once for each Writer: the stream is not emptied, so a second project would land
    // behind the first.
    std::vector<std::uint8_t> Write(const CellProject& project) {
        Put("CEFS");
        for (const std::uint8_t part : {2, 0, 0, 1}) out_.PutU8(part);
        out_.PutS64(0);
        out_.PutBool(false);
        out_.PutBool(false);
        out_.PutUTF("png");
        // The sections have a fixed order, with sprites before maps; the XML has them the other
        // way round.
        PutSets("CEIM", project.ImgTable, &Writer::PutImages);
        PutSets("CESP", project.SprTable, &Writer::PutSprite);
        PutSets("CEMP", project.MapTable, &Writer::PutMap);
        PutSets("CEWD", project.WorldTable, &Writer::PutWorld);
        return stream_->ToArray();
    }

private:
    // For the marks of the format, which have neither a length nor an end.
    void Put(std::string_view text) { out_.PutRawBytes(BytesOf(text)); }
    // The items in the braces choose between these overloads, and so how the values are stored.
    // Integers and floats cannot share a pair of braces, which is why some fields are written one
    // by one.
    void Put(std::initializer_list<int> numbers) {
        for (const int number : numbers) out_.PutS32(number);
    }
    void Put(std::initializer_list<float> numbers) {
        for (const float number : numbers) out_.PutF32(number);
    }
    // Mind the braces: Put({text}) comes here and uses PutUTF, while Put(text) with the same
    // string would pick the overload for raw bytes.
    void Put(std::initializer_list<std::string> texts) {
        for (const std::string& text : texts) out_.PutUTF(text);
    }
    // The count goes first, so a reader knows how many items follow. For a table, an item is a
    // pair of key and value, and the callers write just the value.
    void PutAll(const auto& list, const auto& put) {
        out_.PutS32(static_cast<std::int32_t>(list.size()));
        for (const auto& one : list) put(one);
    }
    // Index and name are written here for all kinds of sets, so the methods passed as `put` start
    // with what is special to their kind.
    template <class Set>
    void PutSets(std::string_view magic, const HashMap<std::string, Ref<Set>>& table,
                 void (Writer::*put)(const Set&)) {
        Put(magic);
        out_.PutS32(table.Count());
        for (const auto& [name, set] : table) {
            out_.PutS32(set->Index);
            out_.PutUTF(set->Name);
            (this->*put)(*set);
        }
    }

    void PutImages(const ImagesSet& set) {
        PutAll(set.Clips, [this](const ImagesSet::Clip& clip) {
            // A clip with default values shrinks to a single false. It still counts as an item, so
            // the positions of the clips behind it, and with them the tile numbers, stay the same.
            const bool isThere = clip != ImagesSet::Clip();
            out_.PutBool(isThere);
            if (!isThere) return;
            Put({clip.X, clip.Y, clip.W, clip.H});
            out_.PutUTF(clip.Key);
        });
        out_.PutUTF(set.Extention);
        out_.PutBool(set.IsTiles);
        out_.PutUTF(set.ImageInfo);
        Put({set.TotalW, set.TotalH, set.SplitSize});
        out_.PutUTF(set.AppendData);
    }

    void PutSprite(const SpriteSet& set) {
        const auto putFrame = [this](const std::vector<std::int16_t>& frame) {
            PutAll(frame, [this](std::int16_t member) { out_.PutS16(member); });
        };
        out_.PutUTF(set.ImagesName);
        out_.PutBool(set.ComplexMode);
        out_.PutS32(set.FPS);
        PutAll(set.Parts, [this](const SpriteSet::Part& part) {
            // TileID and TileTrans stand between the floats, the latter as one byte, so its value
            // has to fit into 0 to 255.
            Put({part.X, part.Y, part.Z});
            out_.PutS32(part.TileID);
            out_.PutU8(static_cast<std::uint8_t>(part.TileTrans));
            Put({part.Alpha, part.Rotate, part.ScaleX, part.ScaleY, part.AnchorX, part.AnchorY});
        });
        PutAll(set.PartFrames, putFrame);
        PutAll(set.Blocks, [this](const SpriteSet::Block& block) {
            out_.PutS32(block.Mask);
            Put({block.X1, block.Y1, block.W, block.H});
        });
        PutAll(set.BlockFrames, putFrame);
        // Here the frames are nested in their animation with all fields of a frame together, while
        // the XML collects each field over all animations.
        PutAll(set.Animations, [this](const SpriteSet::Animation& animation) {
            out_.PutUTF(animation.Name);
            PutAll(animation.Frames, [this](const SpriteSet::Frame& frame) {
                // Written as 16 bits each, in the order of this list.
                for (const std::int16_t number :
                     {frame.Animate, frame.CDMap, frame.CDAtk, frame.CDDef, frame.CDExt})
                    out_.PutS16(number);
                out_.PutF32(frame.Alpha);
                out_.PutUTF(frame.Data);
            });
        });
        out_.PutUTF(set.AppendData);
    }

    void PutMap(const MapSet& set) {
        out_.PutUTF(set.ImagesName);
        // The number of layers already goes here, ahead of the blocks, although the layers follow
        // behind them.
        Put({set.XCount, set.YCount, set.CellW, set.CellH, static_cast<int>(set.Layers.size())});
        PutAll(set.Blocks, [this](const MapSet::Block& block) {
            Put({static_cast<int>(block.Type), block.Mask, block.X1, block.Y1, block.X2, block.Y2, block.W,
                 block.H});
        });
        // No count is written for the cells, so a layer needs exactly XCount * YCount of them, or
        // what follows is read from the wrong place. With 4 by 3 cells and two layers, 24 cells
        // follow. The three values of a cell stay together; the XML has a matrix for each.
        for (const auto& layer : set.Layers)
            for (const MapSet::Cell& cell : layer) Put({cell.Tile, cell.Flip, cell.Flag});
        out_.PutUTF(set.AppendData);
    }

    void PutWorld(const WorldSet& set) {
        Put({set.GridXCount, set.GridYCount, set.GridW, set.GridH, set.Width, set.Height});
        // The terrain has no count either, so a reader has to know its length from the numbers
        // before it.
        for (const int cell : set.Terrian) out_.PutS32(cell);
        // Sprites come before maps here, unlike in the XML. The key of the table is dropped, so
        // Index in the object has to be right.
        PutAll(set.Sprs, [this](const auto& entry) {
            const WorldSet::SpriteObject& one = entry.second;
            Put({one.Index});
            Put({one.UnitName, one.SprID, one.ImagesID});
            Put({one.Anim, one.Frame, one.X, one.Y, one.Priority});
            Put({one.Data});
        });
        PutAll(set.Maps, [this](const auto& entry) {
            const WorldSet::MapObject& one = entry.second;
            Put({one.Index});
            Put({one.UnitName, one.MapID, one.ImagesID});
            Put({one.X, one.Y, one.Priority});
            Put({one.Data});
        });
        PutAll(set.Imgs, [this](const auto& entry) {
            const WorldSet::ImageObject& one = entry.second;
            Put({one.Index});
            // An image has no ID of its own kind between its name and ImagesID, unlike the sprites
            // and maps above.
            Put({one.UnitName, one.ImagesID});
            Put({one.TileID, one.X, one.Y, one.Priority, static_cast<int>(one.ImgAnchor),
                 static_cast<int>(one.ImgTrans)});
            Put({one.Data});
        });
        PutAll(set.WayPoints, [this](const auto& entry) {
            const WorldSet::WaypointObject& one = entry.second;
            Put({one.Index, one.X, one.Y});
            Put({one.Data});
            // The links are stored with the waypoint where they start and may name one that comes
            // later, so a reader can resolve them only after the whole list.
            PutAll(one.Nexts, [this](int next) { out_.PutS32(next); });
        });
        PutAll(set.Regions, [this](const auto& entry) {
            const WorldSet::RegionObject& one = entry.second;
            Put({one.Index, one.X, one.Y, one.W, one.H});
            Put({one.Data});
        });
        PutAll(set.Events, [this](const auto& entry) {
            const WorldSet::EventObject& one = entry.second;
            Put({one.Index});
            // The ID has 64 bits and so cannot go through the braces for integers. The place of an
            // event follows after its texts, not right after the index as for waypoints and
            // regions.
            out_.PutS64(one.ID);
            Put({one.EventName, one.EventFile});
            Put({one.X, one.Y});
            Put({one.Data});
        });
        // The data of the world closes the set, as raw text and not split into lines as in the
        // XML.
        out_.PutUTF(set.Data);
    }

    // Has to stay above out_: members are initialized in the order of their declaration, and out_
    // is built from this stream.
    const Ref<IO::MemoryStream> stream_ = MakeRef<IO::MemoryStream>();
    IO::JavaOutputStream out_{stream_};
};

}  // namespace

std::string WriteCellXml(const CellProject& project) {
    const auto document = MakeRef<pugi::xml_document>();
    pugi::xml_node root = document->append_child("cell_project");
    root.append_child("IMAGE_TYPE").text().set("png");
    root.append_child("IMAGE_TILE").text().set("false");
    // Worlds go below "level", and the sets that they are built from below "resource".
    const pugi::xml_node resource = root.append_child("resource"), level = root.append_child("level");
    for (const auto& [name, set] : project.ImgTable) PutImages(resource, *set);
    for (const auto& [name, set] : project.MapTable) PutMap(resource, *set);
    for (const auto& [name, set] : project.SprTable) PutSprite(resource, *set);
    for (const auto& [name, set] : project.WorldTable) PutWorld(level, *set);
    return XmlUtil::ToXmlString(document);
}

std::vector<std::uint8_t> WriteCellBytes(const CellProject& project) {
    // Uses a new Writer for each call, and so starts with an empty stream.
    return Writer().Write(project);
}

}  // namespace Art
