#include "tools/art/solids/Mesher.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "tools/art/solids/Simplify.h"
#include "tools/art/solids/Weld.h"

namespace Art {

namespace {

using Engine::Colour;
using Engine::Mesh;
using Engine::Vertex;

constexpr std::uint32_t None = static_cast<std::uint32_t>(-1);

std::uint8_t Byte(float share) {
    return static_cast<std::uint8_t>(std::lround(std::clamp(share, 0.0f, 1.0f) * 255));
}

Vertex Painted(const Paint& coat, float openness) {
    Vertex vertex;
    vertex.Colour = coat.First;
    vertex.Colour.A = Byte(openness);
    vertex.Accent = coat.Second;
    vertex.Accent.A = static_cast<std::uint8_t>(coat.Look);
    return vertex;
}

// Its corners stand in the direction in which the triangles are seen.
void AddSquare(Mesh& mesh, std::array<std::uint32_t, 4> corners, bool isTurned) {
    if (isTurned) std::swap(corners[1], corners[3]);
    const auto [a, b, c, d] = corners;
    // Along the shorter diagonal the surface bends less.
    const auto length = [&](std::uint32_t from, std::uint32_t to) {
        return Vector3::DistanceSquared(mesh.Vertices[from].Place, mesh.Vertices[to].Place);
    };
    if (length(a, c) <= length(b, d))
        mesh.Triangles.insert(mesh.Triangles.end(), {a, b, c, a, c, d});
    else
        mesh.Triangles.insert(mesh.Triangles.end(), {a, b, d, b, c, d});
}

float DistanceTo(const BoundingBox& box, const Vector3& point) {
    return Vector3::Distance(point, Vector3::Clamp(point, box.Min, box.Max));
}

// ---- the surface of one skin

// The solids that shape a skin near a place. All others leave no trace there.
class Surface {
public:
    Surface(const Skin& skin, std::vector<const Solid*> solids) : skin_(&skin), solids_(std::move(solids)) {}

    bool IsEmpty() const {
        return std::all_of(solids_.begin(), solids_.end(), [](const Solid* solid) { return solid->IsCut; });
    }

    float Distance(const Vector3& point) const {
        Weld weld(skin_->Weld);
        for (const Solid* solid : solids_) weld.Add(*solid, point);
        return weld.Distance();
    }

    // How the distance grows: on the surface, this is the normal.
    Vector3 Slope(const Vector3& point) const {
        constexpr float step = 0.002f;
        const auto along = [&](const Vector3& axis) {
            return Distance(point + axis * step) - Distance(point - axis * step);
        };
        return Vector3(along(Vector3::UnitX), along(Vector3::UnitY), along(Vector3::UnitZ)) / (2 * step);
    }

    // Coarse cells look smooth because each vertex lies truly on the surface.
    Vector3 Pull(const Vector3& point) const {
        Vector3 pulled = point;
        for (int step = 0; step < 4; ++step) {
            const float distance = Distance(pulled);
            if (std::abs(distance) < 1e-5f) break;
            const Vector3 slope = Slope(pulled);
            const float square = slope.LengthSquared();
            if (square < 0.05f) break;  // as far from one surface as from another
            pulled = pulled - slope * (distance / square);
        }
        // In a sharp crease it may run away.
        return Vector3::Distance(point, pulled) < skin_->Cell ? pulled : point;
    }

    Vector3 Normal(const Vector3& point) const {
        const Vector3 slope = Slope(point);
        return slope.Length() > 1e-4f ? Vector3::Normalize(slope) : Engine::Space::Up;
    }

    // The two bones whose solids are nearest.
    void Bind(Vertex& vertex) const {
        struct Pull {
            std::uint8_t Bone = 0;
            float Distance = 1e3f;
        };
        Pull first, second;
        for (const Solid* solid : solids_) {
            if (solid->IsCut) continue;
            const Pull next{solid->Bone, solid->Distance(vertex.Place)};
            if (next.Distance < first.Distance) {
                if (first.Bone != next.Bone) second = first;
                first = next;
            } else if (next.Distance < second.Distance && next.Bone != first.Bone) {
                second = next;
            }
        }
        const float pull = std::exp((first.Distance - second.Distance) / 0.03f);
        const std::uint8_t weight = Byte(pull / (1 + pull));
        vertex.Bones = {first.Bone, second.Bone, 0, 0};
        vertex.Weights = {static_cast<std::uint8_t>(255 - weight), weight, 0, 0};
    }

private:
    const Skin* skin_;
    std::vector<const Solid*> solids_;
};

// A corner of a grid, and the cell that begins there.
struct Cell {
    int X;
    int Y;
    int Z;

    int& operator[](int axis) { return axis == 0 ? X : axis == 1 ? Y : Z; }
    friend Cell operator+(const Cell& a, const Cell& b) { return {a.X + b.X, a.Y + b.Y, a.Z + b.Z}; }
    friend Cell operator-(const Cell& a, const Cell& b) { return {a.X - b.X, a.Y - b.Y, a.Z - b.Z}; }
    friend Vector3 operator*(const Cell& cell, float size) {
        return {static_cast<float>(cell.X) * size, static_cast<float>(cell.Y) * size,
                static_cast<float>(cell.Z) * size};
    }
};

constexpr Cell Next(int axis) {
    return {axis == 0, axis == 1, axis == 2};
}

// How far the corners of a grid are from the surface of a skin. It is made block by block, so that each
// corner asks only the solids around it.
class Grid {
public:
    explicit Grid(const Skin& skin)
        : cell_(skin.Cell), start_(skin.Around().Min - Vector3(2 * cell_)), size_(SizeFor(skin)) {
        distances_.resize(Index({0, 0, size_.Z}), 1);
        for (int z = 0; z < size_.Z; z += BlockSize)
            for (int y = 0; y < size_.Y; y += BlockSize)
                for (int x = 0; x < size_.X; x += BlockSize) Fill(skin, {x, y, z});
    }

    std::size_t Index(const Cell& at) const {
        return (static_cast<std::size_t>(at.Z) * size_.Y + at.Y) * size_.X + at.X;
    }
    std::size_t Count() const { return distances_.size(); }
    float Distance(const Cell& corner) const { return distances_[Index(corner)]; }
    const Surface& SurfaceAt(const Cell& cell) const { return blocks_[BlockIndex(cell)]; }

    // All from `first` on in each direction up to the last but one.
    template <class Visitor>
    void Visit(int first, const Visitor& visit) const {
        for (int z = first; z < size_.Z - 1; ++z)
            for (int y = first; y < size_.Y - 1; ++y)
                for (int x = first; x < size_.X - 1; ++x) visit(Cell{x, y, z});
    }

    // In the middle between all places where the surface crosses an edge of the cell, if it does.
    std::optional<Vector3> FindCrossing(const Cell& cell) const;

private:
    static constexpr int BlockSize = 8;

    static Cell SizeFor(const Skin& skin) {
        const Vector3 cells = skin.Around().Size() / skin.Cell + Vector3(6);
        return {static_cast<int>(cells.X), static_cast<int>(cells.Y), static_cast<int>(cells.Z)};
    }
    std::size_t BlockIndex(const Cell& at) const {
        const auto count = [](int cells) { return (cells + BlockSize - 1) / BlockSize; };
        return (static_cast<std::size_t>(at.Z / BlockSize) * count(size_.Y) + at.Y / BlockSize) *
                   count(size_.X) +
               at.X / BlockSize;
    }
    void Fill(const Skin& skin, const Cell& block);

    float cell_;
    Vector3 start_;
    Cell size_;
    std::vector<float> distances_;  // 1 where nothing is near
    std::vector<Surface> blocks_;
};

void Grid::Fill(const Skin& skin, const Cell& block) {
    // A vertex may be moved by a cell, and looks a little further for its normal.
    const Vector3 reach(skin.Weld + 3 * cell_);
    const Vector3 min = start_ + block * cell_;
    const BoundingBox around(min - reach, min + Vector3(BlockSize * cell_) + reach);
    std::vector<const Solid*> near;
    for (const Solid& solid : skin.Solids)
        if (solid.Around().Intersects(around)) near.push_back(&solid);

    const Surface& surface = blocks_.emplace_back(skin, std::move(near));
    if (surface.IsEmpty()) return;
    for (int z = block.Z; z < std::min(block.Z + BlockSize, size_.Z); ++z)
        for (int y = block.Y; y < std::min(block.Y + BlockSize, size_.Y); ++y)
            for (int x = block.X; x < std::min(block.X + BlockSize, size_.X); ++x) {
                const Cell corner{x, y, z};
                distances_[Index(corner)] = surface.Distance(start_ + corner * cell_);
            }
}

std::optional<Vector3> Grid::FindCrossing(const Cell& cell) const {
    std::array<float, 8> distances;
    int inside = 0;
    for (int i = 0; i < 8; ++i) {
        distances[i] = Distance(cell + Cell{i & 1, i >> 1 & 1, i >> 2});
        inside += distances[i] < 0;
    }
    if (inside == 0 || inside == 8) return {};
    Vector3 sum;
    int count = 0;
    for (int i = 0; i < 8; ++i)
        for (int axis = 0; axis < 3; ++axis) {
            if (i >> axis & 1) continue;
            const float here = distances[i], there = distances[i | 1 << axis];
            if ((here < 0) == (there < 0)) continue;
            sum = sum + Cell{i & 1, i >> 1 & 1, i >> 2} * 1 + Next(axis) * (here / (here - there));
            ++count;
        }
    return start_ + (cell * 1 + sum / static_cast<float>(count)) * cell_;
}

// ---- the whole shape

class Mesher {
public:
    explicit Mesher(const Shape& shape) : shape_(shape) {
        for (const Skin& skin : shape.Skins) around_.push_back(skin.Around());
    }

    void Add(Mesh& mesh, std::size_t index) const;

private:
    // How free the way is along the normal, in five steps of 5 cm. Near ones count more.
    float OpennessAt(const Vector3& point, const Vector3& normal) const;
    bool IsHidden(const Vector3& point, std::size_t own) const;

    const Shape& shape_;
    std::vector<BoundingBox> around_;  // its skins
};

float Mesher::OpennessAt(const Vector3& point, const Vector3& normal) const {
    float free = 0, all = 0, weight = 1;
    for (int step = 1; step <= 5; ++step) {
        const float way = 0.05f * static_cast<float>(step);
        const Vector3 place = point + normal * way;
        float nearest = way;
        for (std::size_t i = 0; i < around_.size(); ++i)
            if (DistanceTo(around_[i], place) < nearest)
                nearest = std::min(nearest, shape_.Skins[i].Distance(place));
        free += weight * std::max(nearest / way, 0.0f);
        all += weight;
        weight *= 0.75f;
    }
    return 0.35f + 0.65f * free / all;
}

bool Mesher::IsHidden(const Vector3& point, std::size_t own) const {
    // What bends may show a little of what was hidden.
    constexpr float depth = 0.025f;
    for (std::size_t i = 0; i < around_.size(); ++i)
        if (i != own && DistanceTo(around_[i], point) == 0 && shape_.Skins[i].Distance(point) < -depth)
            return true;
    return false;
}

// A surface net: one vertex in each cell that the surface crosses, and a square around each edge that it
// crosses, between the four cells there.
void Mesher::Add(Mesh& mesh, std::size_t index) const {
    const Skin& skin = shape_.Skins[index];
    const Grid grid(skin);
    std::vector<std::uint32_t> vertices(grid.Count(), None);  // of the cells
    std::vector<bool> isHidden;                               // of the new vertices
    const std::size_t first = mesh.Vertices.size();
    grid.Visit(0, [&](const Cell& cell) {
        const std::optional<Vector3> crossing = grid.FindCrossing(cell);
        if (!crossing) return;
        const Surface& surface = grid.SurfaceAt(cell);
        const Vector3 place = surface.Pull(*crossing);
        const Vector3 normal = surface.Normal(place);
        Vertex vertex = Painted(skin.Coat, OpennessAt(place, normal));
        vertex.Place = place;
        vertex.Normal = normal;
        surface.Bind(vertex);
        vertices[grid.Index(cell)] = static_cast<std::uint32_t>(mesh.Vertices.size());
        mesh.Vertices.push_back(vertex);
        isHidden.push_back(IsHidden(place, index));
    });
    grid.Visit(1, [&](const Cell& corner) {
        const bool isInside = grid.Distance(corner) < 0;
        for (int axis = 0; axis < 3; ++axis) {
            if (isInside == (grid.Distance(corner + Next(axis)) < 0)) continue;
            const Cell beside = Next((axis + 1) % 3), below = Next((axis + 2) % 3);
            const std::array square{vertices[grid.Index(corner - beside - below)],
                                    vertices[grid.Index(corner - below)], vertices[grid.Index(corner)],
                                    vertices[grid.Index(corner - beside)]};
            if (std::all_of(square.begin(), square.end(),
                            [&](std::uint32_t vertex) { return isHidden[vertex - first]; }))
                continue;
            AddSquare(mesh, square, !isInside);
        }
    });
}

void DropUnusedVertices(Mesh& mesh) {
    std::vector<std::uint32_t> places(mesh.Vertices.size(), None);
    std::vector<Vertex> used;
    for (std::uint32_t& index : mesh.Triangles) {
        if (places[index] == None) {
            places[index] = static_cast<std::uint32_t>(used.size());
            used.push_back(mesh.Vertices[index]);
        }
        index = places[index];
    }
    mesh.Vertices = std::move(used);
}

std::shared_ptr<Mesh> Finish(std::shared_ptr<Mesh> mesh) {
    mesh->Parts = {{0, static_cast<std::uint32_t>(mesh->Triangles.size())}};
    mesh->CalculateBounds();
    return mesh;
}

// ---- slabs

float& Component(Vector3& v, int axis) {
    return axis == 0 ? v.X : axis == 1 ? v.Y : v.Z;
}

// A slab is a ball whose eight pieces were pulled apart. This is one of its six faces.
void AddFace(Mesh& mesh, const Slab& slab, int axis, float side) {
    const int across = (axis + 1) % 3, along = (axis + 2) % 3;
    const float edge = std::min({slab.Edge, slab.Half.X, slab.Half.Y, slab.Half.Z});
    // The tangents of -45 to 0 degrees, in steps of 7.5. Nobody sees so many.
    constexpr std::array slopes = {-1.0f,        -0.76732699f, -0.57735027f, -0.41421356f,
                                   -0.26794919f, -0.13165250f, 0.0f};
    const int stride = edge < 0.1f ? 3 : 2, pieceSteps = 6 / stride, count = 2 * (pieceSteps + 1);
    const auto sideOf = [&](int step) { return step <= pieceSteps ? -1.0f : 1.0f; };
    // The middle comes twice, once for each piece.
    const auto slopeOf = [&](int step) {
        return step <= pieceSteps ? slopes[step * stride] : -slopes[(count - 1 - step) * stride];
    };

    const auto start = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (int row = 0; row < count; ++row)
        for (int column = 0; column < count; ++column) {
            Vector3 corner(side), normal(side);
            Component(corner, across) = sideOf(column);
            Component(corner, along) = sideOf(row);
            Component(normal, across) = slopeOf(column);
            Component(normal, along) = slopeOf(row);
            Vertex vertex = Painted(slab.Coat, 1);
            vertex.Normal = Vector3::Normalize(normal);
            vertex.Place = corner * (slab.Half - Vector3(edge)) + vertex.Normal * edge;
            mesh.Vertices.push_back(vertex);
        }
    const auto size = static_cast<std::uint32_t>(count);
    for (std::uint32_t row = 0; row + 1 < size; ++row)
        for (std::uint32_t column = 0; column + 1 < size; ++column) {
            const std::uint32_t first = start + row * size + column;
            AddSquare(mesh, {first, first + 1, first + size + 1, first + size}, side < 0);
        }
}

}  // namespace

std::shared_ptr<Mesh> MakeMesh(const Shape& shape, float slack) {
    const auto mesh = std::make_shared<Mesh>();
    const Mesher mesher(shape);
    for (std::size_t i = 0; i < shape.Skins.size(); ++i) mesher.Add(*mesh, i);
    Simplify(*mesh, slack);
    DropUnusedVertices(*mesh);
    return Finish(mesh);
}

std::shared_ptr<Mesh> MakeMesh(const Slab& slab) {
    const auto mesh = std::make_shared<Mesh>();
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {1.0f, -1.0f}) AddFace(*mesh, slab, axis, side);
    return Finish(mesh);
}

}  // namespace Art
