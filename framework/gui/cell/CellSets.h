#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/gui/display/Drawing.schema.h"

// The contents of a cell project (see CPJLoader.h) as its editor has saved them: atlases, sprites, maps and
// worlds. Sets refer to each other by name, and to everything else by index. An index may be wrong, see At.
namespace Varnis::GUI::Cell {

struct SetObject {
    int Index = 0;
    std::string Name;

    bool operator==(const SetObject&) const = default;
};

// The clips of an atlas, in pixels.
struct ImagesSet : SetObject {
    struct Clip {
        int X = 0, Y = 0, W = 0, H = 0;  // a clip with the width 0 has no picture
        std::string Key;                 // may be empty

        bool operator==(const Clip&) const = default;
    };

    std::vector<Clip> Clips;
    std::string Extention;  // the extension of its files, without the dot
    bool IsTiles = false;   // whether each clip has a file of its own
    std::string ImageInfo;
    // For an atlas that is cut into squares: its size, and the length of their sides, in pixels. SplitSize is
    // 0 if it is not cut.
    int TotalW = 0;
    int TotalH = 0;
    int SplitSize = 0;
    std::string AppendData;

    bool operator==(const ImagesSet&) const = default;
};

// Parts are pictures, frames consist of parts, and animations consist of frames.
struct SpriteSet : SetObject {
    struct Part {
        float X = 0, Y = 0, Z = 0;
        int TileID = 0;  // index in the Clips of the atlas
        Display::Trans TileTrans = Display::Trans::TRANS_NONE;
        float Alpha = 1;
        float Rotate = 0;
        float ScaleX = 1, ScaleY = 1;
        float AnchorX = 0, AnchorY = 0;

        bool operator==(const Part&) const = default;
    };
    struct Block {
        int Mask = 0;
        float X1 = 0, Y1 = 0, W = 0, H = 0;

        bool operator==(const Block&) const = default;
    };
    struct Frame {
        std::int16_t Animate = 0;  // index in PartFrames
        // Indices in BlockFrames: the shapes that touch the map, that attack, that can be attacked, and extra
        // ones.
        std::int16_t CDMap = 0, CDAtk = 0, CDDef = 0, CDExt = 0;
        float Alpha = 1;
        std::string Data;

        bool operator==(const Frame&) const = default;
    };
    struct Animation {
        std::string Name;
        std::vector<Frame> Frames;

        bool operator==(const Animation&) const = default;
    };

    std::string ImagesName;
    bool ComplexMode = false;
    int FPS = 0;  // frames in a second; with 0 or less, each update shows the next frame
    std::vector<Part> Parts;
    std::vector<std::vector<std::int16_t>> PartFrames;  // indices in Parts of what is drawn together
    std::vector<Block> Blocks;
    std::vector<std::vector<std::int16_t>> BlockFrames;
    std::vector<Animation> Animations;
    std::string AppendData;  // "Scale=2\n" draws the sprite in double size

    bool operator==(const SpriteSet&) const = default;
};

// Layers of tiles.
struct MapSet : SetObject {
    enum class BlockType : std::int32_t { CD_TYPE_RECT = 1, CD_TYPE_LINE, CD_TYPE_POINT };
    struct Block {
        BlockType Type = BlockType::CD_TYPE_RECT;
        int Mask = 0;
        int X1 = 0, Y1 = 0, X2 = 0, Y2 = 0, W = 0, H = 0;

        bool operator==(const Block&) const = default;
    };
    struct Cell {
        int Tile = 0, Flip = 0, Flag = 0;

        bool operator==(const Cell&) const = default;
    };

    std::string ImagesName;
    int XCount = 0;
    int YCount = 0;
    int CellW = 0;
    int CellH = 0;
    std::vector<Block> Blocks;
    std::vector<std::vector<Cell>> Layers;  // the cells of each layer, row by row
    std::string AppendData;

    bool operator==(const MapSet&) const = default;
};

// Objects and their places. Each object is in its table under its Index.
struct WorldSet : SetObject {
    struct Placed {
        int Index = 0;
        int X = 0, Y = 0;
        std::string Data;

        bool operator==(const Placed&) const = default;
    };
    struct Unit : Placed {
        std::string UnitName;
        std::string ImagesID;
        int Priority = 0;

        bool operator==(const Unit&) const = default;
    };
    struct MapObject : Unit {
        std::string MapID;

        bool operator==(const MapObject&) const = default;
    };
    struct SpriteObject : Unit {
        std::string SprID;
        int Anim = 0, Frame = 0;

        bool operator==(const SpriteObject&) const = default;
    };
    struct ImageObject : Unit {
        int TileID = 0;
        Display::ImageAnchor ImgAnchor = Display::ImageAnchor::L_T;
        Display::ImageTrans ImgTrans = Display::ImageTrans::NONE;

        bool operator==(const ImageObject&) const = default;
    };
    struct WaypointObject : Placed {
        std::set<int> Nexts;  // indices in WayPoints, which may form circles

        bool operator==(const WaypointObject&) const = default;
    };
    struct RegionObject : Placed {
        int W = 0, H = 0;

        bool operator==(const RegionObject&) const = default;
    };
    struct EventObject : Placed {
        std::int64_t ID = 0;
        std::string EventName;
        std::string EventFile;

        bool operator==(const EventObject&) const = default;
    };

    int GridXCount = 0, GridYCount = 0;
    int GridW = 0, GridH = 0;
    int Width = 0, Height = 0;
    std::vector<int> Terrian;  // column by column
    std::string Data;
    std::map<int, MapObject> Maps;
    std::map<int, SpriteObject> Sprs;
    std::map<int, ImageObject> Imgs;
    std::map<int, WaypointObject> WayPoints;
    std::map<int, RegionObject> Regions;
    std::map<int, EventObject> Events;

    bool operator==(const WorldSet&) const = default;
};

// The element at an index that comes from a file. A wrong index raises IndexOutOfRangeException.
template <class List>
auto& At(List& list, int index) {
    if (index < 0 || static_cast<std::size_t>(index) >= list.size()) throw IndexOutOfRangeException();
    return list[static_cast<std::size_t>(index)];
}

}  // namespace Varnis::GUI::Cell
