/*
 * Parses the binary form of a cell project in one pass from front to back and fills the tables of
 * the loader. After a header with the version come four sections, each with a magic, a count and
 * its sets. The order of the read calls is the file format, so none may be moved, and fields that
 * came with later versions are read only if the version has them. Each count is compared with the
 * bytes that are left before memory is reserved for it. For this, stream_ and in_ must agree on
 * the position.
 */
#include "framework/core/stream/MemoryStream.h"
#include "framework/gui/cell/CPJLoader.h"
#include "framework/io/side/JavaInputStream.h"

namespace Varnis::GUI::Cell {

namespace {

class Reader {
public:
    // version_ refers to VersionValue of the loader, so reading the header also sets the public
    // field.
    Reader(CPJLoaderBIN& loader, std::span<const std::uint8_t> file)
        : loader_(loader),
          version_(loader.VersionValue),
          stream_(MakeRef<IO::MemoryStream>(file)),
          in_(stream_) {}

    void ReadProject() {
        Expect("CEFS", "CE_HEAD_START");
        // The most significant byte comes first: 2, 0, 0, 1 become 0x02000001. Four shifts by 8
        // push out the old 32 bits, so a value from an earlier load does no harm.
        for (const std::uint8_t part : in_.GetRawBytes(4)) version_ = version_ << 8 | part;
        in_.GetS64();   // the size of the file
        in_.GetBool();  // whether pictures are groups
        in_.GetBool();  // whether pictures are tiles; each atlas tells this as well
        in_.GetUTF();   // the file type of pictures; each atlas tells this as well
        // The sections have a fixed order, and an empty one still has its magic and a count of 0.
        // What follows the worlds is not read.
        ReadSets("CEIM", "CE_IMG_START", loader_.ImgTable, &Reader::ReadImages);
        ReadSets("CESP", "CE_SPR_START", loader_.SprTable, &Reader::ReadSprite);
        ReadSets("CEMP", "CE_MAP_START", loader_.MapTable, &Reader::ReadMap);
        ReadSets("CEWD", "CE_WORLD_START", loader_.WorldTable, &Reader::ReadWorld);
    }

private:
    void Expect(std::string_view magic, const char* name) {
        const auto bytes = in_.GetRawBytes(4);
        // This form of std::equal also compares the lengths. `name` serves only the error text.
        if (!std::equal(bytes.begin(), bytes.end(), magic.begin(), magic.end()))
            throw InvalidDataException(std::string("Unknow File Type : ") + name);
    }

    // The number of elements that follow. Each takes at least `bytes` bytes, and all of them must be there.
    std::size_t Count(std::int64_t bytes) { return Fitting(in_.GetS32(), bytes); }
    std::size_t Fitting(std::int64_t count, std::int64_t bytes) const {
        // Divides what is left instead of multiplying the count, which could overflow. With 100
        // bytes left and 35 for each element, 2 fit and a count of 3 raises EOFException. `bytes`
        // must be above 0.
        if (count < 0 || count > (stream_->Length() - stream_->Position()) / bytes) throw EOFException();
        return static_cast<std::size_t>(count);
    }
    // `bytes` is the smallest size an element can have in any version. A larger number would
    // refuse valid files; a smaller one only makes the check weaker. `read` fills elements in
    // place, so those with optional fields keep their initial values there.
    template <class T, class Read>
    std::vector<T> List(std::int64_t bytes, const Read& read) {
        std::vector<T> list(Count(bytes));
        for (T& one : list) read(one);
        return list;
    }

    std::string Str() { return in_.GetUTF().Str(); }
    // A coordinate in a sprite.
    float Place() {
        // Files before version 2000 store 2 bytes here, later ones 4. The smallest sizes given for
        // parts and blocks count with 2.
        return version_ < CPJLoaderBIN::VERSION_VALUE_2000 ? static_cast<float>(in_.GetS16()) : in_.GetF32();
    }

    template <class Set>
    void ReadSets(std::string_view magic, const char* name, HashMap<std::string, Ref<Set>>& table,
                  void (Reader::*read)(Set&)) {
        Expect(magic, name);
        // 8 bytes are the index with 4, the length of the name with 2 and the length of at least
        // one more text with 2.
        for (std::size_t count = Count(8); count > 0; --count) {
            const auto set = MakeRef<Set>();
            set->Index = in_.GetS32();
            set->Name = Str();
            (this->*read)(*set);
            // Put comes after the set has been read, so a set that breaks off in the middle stays
            // out of the table.
            table.Put(set->Name, set);
        }
    }

    void ReadImages(ImagesSet& set) {
        set.Clips = List<ImagesSet::Clip>(1, [this](ImagesSet::Clip& clip) {
            // A missing clip is this single byte, hence the smallest size of 1. It keeps its place
            // in the list, so the indexes of later clips stay right.
            if (!in_.GetBool()) return;
            clip.X = in_.GetS32();
            clip.Y = in_.GetS32();
            clip.W = in_.GetS32();
            clip.H = in_.GetS32();
            clip.Key = Str();
        });
        set.Extention = Str();
        set.IsTiles = in_.GetBool();
        set.ImageInfo = Str();
        // Versions grow as numbers, so one comparison covers all later ones. For older files the
        // three fields keep their initial values.
        if (version_ >= CPJLoaderBIN::VERSION_VALUE_1002) {
            set.TotalW = in_.GetS32();
            set.TotalH = in_.GetS32();
            set.SplitSize = in_.GetS32();
        }
        set.AppendData = Str();
    }

    void ReadSprite(SpriteSet& set) {
        set.ImagesName = Str();
        if (version_ >= CPJLoaderBIN::VERSION_VALUE_1001) set.ComplexMode = in_.GetBool();
        if (version_ >= CPJLoaderBIN::VERSION_VALUE_2001) set.FPS = in_.GetS32();
        // A frame is a count and then 2 bytes for each index. An empty frame is just its count,
        // which is why the lists of frames below use 4.
        const auto readFrame = [this](std::vector<std::int16_t>& frame) {
            frame = List<std::int16_t>(2, [this](std::int16_t& index) { index = in_.GetS16(); });
        };
        // 35 bytes: three places with 2 each, the tile with 4, the transformation with 1 and six
        // floats with 4 each. With places of 4 bytes it is 41.
        set.Parts = List<SpriteSet::Part>(35, [this](SpriteSet::Part& part) {
            part.X = Place();
            part.Y = Place();
            part.Z = Place();
            part.TileID = in_.GetS32();
            part.TileTrans = static_cast<Display::Trans>(in_.GetU8());
            part.Alpha = in_.GetF32();
            part.Rotate = in_.GetF32();
            part.ScaleX = in_.GetF32();
            part.ScaleY = in_.GetF32();
            part.AnchorX = in_.GetF32();
            part.AnchorY = in_.GetF32();
        });
        set.PartFrames = List<std::vector<std::int16_t>>(4, readFrame);
        // 12 bytes: the mask with 4 and four places with 2 each.
        set.Blocks = List<SpriteSet::Block>(12, [this](SpriteSet::Block& block) {
            block.Mask = in_.GetS32();
            block.X1 = Place();
            block.Y1 = Place();
            block.W = Place();
            block.H = Place();
        });
        set.BlockFrames = List<std::vector<std::int16_t>>(4, readFrame);
        // 6 bytes: the length of an empty name with 2 and the count of frames with 4.
        set.Animations = List<SpriteSet::Animation>(6, [this](SpriteSet::Animation& animation) {
            animation.Name = Str();
            // 16 bytes: five indexes with 2 each, a float with 4 and the length of an empty text
            // with 2.
            animation.Frames = List<SpriteSet::Frame>(16, [this](SpriteSet::Frame& frame) {
                frame.Animate = in_.GetS16();
                frame.CDMap = in_.GetS16();
                frame.CDAtk = in_.GetS16();
                frame.CDDef = in_.GetS16();
                frame.CDExt = in_.GetS16();
                frame.Alpha = in_.GetF32();
                frame.Data = Str();
            });
        });
        set.AppendData = Str();
    }

    void ReadMap(MapSet& set) {
        set.ImagesName = Str();
        set.XCount = in_.GetS32();
        set.YCount = in_.GetS32();
        set.CellW = in_.GetS32();
        set.CellH = in_.GetS32();
        // Stored in front of the blocks, but it can be checked only behind them, where the layers
        // begin.
        const std::int32_t layers = in_.GetS32();
        set.Blocks = List<MapSet::Block>(32, [this](MapSet::Block& block) {
            block.Type = static_cast<MapSet::BlockType>(in_.GetS32());
            block.Mask = in_.GetS32();
            block.X1 = in_.GetS32();
            block.Y1 = in_.GetS32();
            block.X2 = in_.GetS32();
            block.Y2 = in_.GetS32();
            block.W = in_.GetS32();
            block.H = in_.GetS32();
        });
        const std::size_t cells = Cells(set.XCount, set.YCount, 12);
        // A map of 10 by 5 has 50 cells, so a layer takes 600 bytes, and 1300 remaining bytes
        // allow 2 layers. A map without cells would make the divisor 0; the 1 prevents that and
        // still limits the number of layers.
        set.Layers.resize(Fitting(layers, std::max<std::int64_t>(1, static_cast<std::int64_t>(cells) * 12)));
        for (std::vector<MapSet::Cell>& layer : set.Layers) {
            layer.resize(cells);
            for (MapSet::Cell& cell : layer) {
                cell.Tile = in_.GetS32();
                cell.Flip = in_.GetS32();
                cell.Flag = in_.GetS32();
            }
        }
        set.AppendData = Str();
    }
    std::size_t Cells(std::int32_t columns, std::int32_t rows, std::int64_t bytes) const {
        // Two negative sizes would give a positive product, so the signs are tested first.
        if (columns < 0 || rows < 0) throw EOFException();
        // The product needs 64 bits: 100000 by 100000 is already too large for 32.
        return Fitting(std::int64_t{columns} * rows, bytes);
    }

    void ReadWorld(WorldSet& set) {
        set.GridXCount = in_.GetS32();
        set.GridYCount = in_.GetS32();
        set.GridW = in_.GetS32();
        set.GridH = in_.GetS32();
        set.Width = in_.GetS32();
        set.Height = in_.GetS32();
        // One number of 4 bytes for each cell of the grid. The size is checked before the list
        // grows.
        set.Terrian.resize(Cells(set.GridXCount, set.GridYCount, 4));
        for (int& cell : set.Terrian) cell = in_.GetS32();

        ReadPlaced(set.Sprs, [this](WorldSet::SpriteObject& sprite) {
            sprite.UnitName = Str();
            sprite.SprID = Str();
            sprite.ImagesID = Str();
            sprite.Anim = in_.GetS32();
            sprite.Frame = in_.GetS32();
            ReadUnitPlace(sprite);
            sprite.Data = Str();
        });
        ReadPlaced(set.Maps, [this](WorldSet::MapObject& map) {
            map.UnitName = Str();
            map.MapID = Str();
            map.ImagesID = Str();
            ReadUnitPlace(map);
            map.Data = Str();
        });
        ReadPlaced(set.Imgs, [this](WorldSet::ImageObject& image) {
            image.UnitName = Str();
            image.ImagesID = Str();
            image.TileID = in_.GetS32();
            ReadUnitPlace(image);
            image.ImgAnchor = static_cast<Display::ImageAnchor>(in_.GetS32());
            image.ImgTrans = static_cast<Display::ImageTrans>(in_.GetS32());
            image.Data = Str();
        });
        ReadPlaced(set.WayPoints, [this](WorldSet::WaypointObject& point) {
            ReadPlace(point);
            point.Data = Str();
            // The links follow the text of the point, with their own count and 4 bytes each.
            for (std::size_t links = Count(4); links > 0; --links) point.Nexts.insert(in_.GetS32());
        });
        ReadPlaced(set.Regions, [this](WorldSet::RegionObject& region) {
            ReadPlace(region);
            region.W = in_.GetS32();
            region.H = in_.GetS32();
            region.Data = Str();
        });
        ReadPlaced(set.Events, [this](WorldSet::EventObject& event) {
            event.ID = in_.GetS64();
            event.EventName = Str();
            event.EventFile = Str();
            ReadPlace(event);
            event.Data = Str();
        });
        set.Data = Str();
    }

    template <class Object, class Read>
    void ReadPlaced(std::map<int, Object>& table, const Read& read) {
        // 14 bytes are what all six kinds share: the index with 4, X and Y with 4 each and the
        // length of the data text with 2.
        for (std::size_t count = Count(14); count > 0; --count) {
            Object object;
            object.Index = in_.GetS32();
            read(object);
            // The key is copied first, so it does not refer into the object that is being moved. A
            // repeated index replaces the earlier object, and the map is ordered by index, not by
            // place in the file.
            const int index = object.Index;
            table.insert_or_assign(index, std::move(object));
        }
    }
    void ReadPlace(WorldSet::Placed& object) {
        object.X = in_.GetS32();
        object.Y = in_.GetS32();
    }
    void ReadUnitPlace(WorldSet::Unit& unit) {
        ReadPlace(unit);
        unit.Priority = in_.GetS32();
    }

    CPJLoader& loader_;
    std::uint32_t& version_;
    // Must stay in front of in_, which is built from it; members are initialized in the order of
    // their declaration.
    Ref<IO::MemoryStream> stream_;
    IO::JavaInputStream in_;
};

}  // namespace

void CPJLoaderBIN::Read(std::span<const std::uint8_t> file) {
    // The Reader lives just for this call; the results remain in the loader it refers to.
    Reader(*this, file).ReadProject();
}

}  // namespace Varnis::GUI::Cell
