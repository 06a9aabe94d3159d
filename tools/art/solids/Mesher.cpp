#include "tools/art/solids/Mesher.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "tools/art/solids/Seams.h"
#include "tools/art/solids/Simplify.h"

namespace Art {

namespace {

using Engine::Colour;
using Engine::Mesh;
using Engine::Vertex;

constexpr std::uint32_t None = static_cast<std::uint32_t>(-1);

Vertex Painted(const Paint& coat, float openness) {
    Vertex vertex;
    vertex.Colour = coat.First;
    vertex.Colour.A = Byte(openness);
    vertex.Accent = coat.Second;
    vertex.Accent.A = static_cast<std::uint8_t>(coat.Look);
    return vertex;
}

// The diagonal along which the surface bends less: 0 leads from the first corner to the third, 1 from the
// second to the fourth.
int ShorterDiagonal(const Mesh& mesh, const Square& corners) {
    const auto length = [&](std::size_t from, std::size_t to) {
        return Vector3::DistanceSquared(mesh.Vertices[corners[from]].Place, mesh.Vertices[corners[to]].Place);
    };
    return length(0, 2) <= length(1, 3) ? 0 : 1;
}

// `corners` go round in the same direction as the triangles.
void AddSquare(Mesh& mesh, const Square& corners, int diagonal) {
    const auto [a, b, c, d] = corners;
    if (diagonal == 0)
        mesh.Triangles.insert(mesh.Triangles.end(), {a, b, c, a, c, d});
    else
        mesh.Triangles.insert(mesh.Triangles.end(), {a, b, d, b, c, d});
}

float DistanceTo(const BoundingBox& box, const Vector3& point) {
    return Vector3::Distance(point, Vector3::Clamp(point, box.Min, box.Max));
}

// ---- the surface of one skin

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
        : cell_(skin.Cell),
          start_(skin.Around().Min - Vector3(cell_ * static_cast<float>(Margin(skin)))),
          size_(SizeFor(skin)) {
        distances_.resize(Index({0, 0, size_.Z}), 1);
        for (int z = 0; z < size_.Z; z += BlockSize)
            for (int y = 0; y < size_.Y; y += BlockSize)
                for (int x = 0; x < size_.X; x += BlockSize) Fill(skin, {x, y, z});
    }

    std::size_t Index(const Cell& at) const {
        return (static_cast<std::size_t>(at.Z) * size_.Y + at.Y) * size_.X + at.X;
    }
    float Distance(const Cell& corner) const { return distances_[Index(corner)]; }

    // A surface net: one knot in each cell that the surface crosses, and a square around each edge that it
    // crosses, between the four cells there. The grid must stay for as long as the knots.
    void MakeNet(std::vector<Knot>& knots, std::vector<Square>& squares) const;

private:
    static constexpr int BlockSize = 8;

    // Visits all cells from `first` up to the last but one in each direction.
    template <class Visitor>
    void Visit(int first, const Visitor& visit) const {
        for (int z = first; z < size_.Z - 1; ++z)
            for (int y = first; y < size_.Y - 1; ++y)
                for (int x = first; x < size_.X - 1; ++x) visit(Cell{x, y, z});
    }

    // The middle between all places where the surface crosses an edge of the cell. Null when it crosses none.
    std::optional<Vector3> FindCrossing(const Cell& cell) const;
    // How many cells the grid has beyond all solids. Where many solids meet, the seams grow over them, but
    // never by more than their width.
    static int Margin(const Skin& skin) { return 2 + static_cast<int>(std::ceil(skin.Weld / skin.Cell)); }
    static Cell SizeFor(const Skin& skin) {
        const Vector3 cells =
            skin.Around().Size() / skin.Cell + Vector3(static_cast<float>(2 * Margin(skin) + 2));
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

void Grid::MakeNet(std::vector<Knot>& knots, std::vector<Square>& squares) const {
    std::vector<std::uint32_t> numbers(distances_.size(), None);  // of the knots in the cells
    Visit(0, [&](const Cell& cell) {
        const std::optional<Vector3> crossing = FindCrossing(cell);
        if (!crossing) return;
        const Surface& surface = blocks_[BlockIndex(cell)];
        numbers[Index(cell)] = static_cast<std::uint32_t>(knots.size());
        knots.push_back({&surface, surface.Pull(*crossing)});
    });
    Visit(1, [&](const Cell& corner) {
        const bool isInside = Distance(corner) < 0;
        for (int axis = 0; axis < 3; ++axis) {
            if (isInside == (Distance(corner + Next(axis)) < 0)) continue;
            const Cell beside = Next((axis + 1) % 3), below = Next((axis + 2) % 3);
            Square& square = squares.emplace_back(
                Square{numbers[Index(corner - beside - below)], numbers[Index(corner - below)],
                       numbers[Index(corner)], numbers[Index(corner - beside)]});
            if (!isInside) std::swap(square[1], square[3]);
        }
    });
}

// ---- the whole shape

class Mesher {
public:
    Mesher(const Shape& shape, const Shape* below, float slack, std::size_t limit)
        : shape_(shape), slack_(slack), limit_(limit) {
        for (const Skin& skin : shape.Skins) all_.push_back(&skin);
        if (below)
            for (const Skin& skin : below->Skins) all_.push_back(&skin);
        for (const Skin* const skin : all_) around_.push_back(skin->Around());
    }

    std::shared_ptr<Mesh> Make() const;

private:
    // Adds a skin to the mesh, and to `isSeam` whether each of its vertices lies on a seam.
    void Add(Mesh& mesh, std::vector<bool>& isSeam, std::size_t index) const;
    Vertex Finish(const Knot& knot, const Skin& skin, const Neighbours& neighbours) const;
    // How free the way is along the normal, in five steps of 5 cm. Near steps count more.
    float OpennessAt(const Vector3& point, const Vector3& normal) const;

    const Shape& shape_;
    const float slack_;
    const std::size_t limit_;  // of triangles
    std::vector<const Skin*> all_;
    std::vector<BoundingBox> around_;  // the boxes around all_
};

float Mesher::OpennessAt(const Vector3& point, const Vector3& normal) const {
    float free = 0, all = 0, weight = 1;
    for (int step = 1; step <= 5; ++step) {
        const float way = 0.05f * static_cast<float>(step);
        const Vector3 place = point + normal * way;
        float nearest = way;
        for (std::size_t i = 0; i < around_.size(); ++i)
            if (DistanceTo(around_[i], place) < nearest)
                nearest = std::min(nearest, all_[i]->Distance(place));
        free += weight * std::max(nearest / way, 0.0f);
        all += weight;
        weight *= 0.75f;
    }
    return 0.35f + 0.65f * free / all;
}

Vertex Mesher::Finish(const Knot& knot, const Skin& skin, const Neighbours& neighbours) const {
    const Vector3 normal = knot.Surface->Normal(knot.Place);
    Vertex vertex = Painted(skin.Coat, OpennessAt(knot.Place, normal));
    vertex.Place = knot.Place;
    vertex.Normal = normal;
    knot.Surface->Bind(vertex);
    if (knot.Height > 0) return vertex;
    // The edge of the paint stands off a little and then falls steeply, so that it stays where it is although
    // the triangles of both skins are not quite on their surfaces.
    const float rise = knot.Height == 0 ? 0.5f * slack_ + 0.01f * skin.Cell : -slack_ - 0.35f * skin.Cell;
    const Vector3 up = neighbours.Slope(knot.Place, 2 * skin.Cell);
    if (up.LengthSquared() > 0.01f) vertex.Place = vertex.Place + Vector3::Normalize(up) * rise;
    return vertex;
}

void Mesher::Add(Mesh& mesh, std::vector<bool>& isSeam, std::size_t index) const {
    const Skin& skin = shape_.Skins[index];
    Neighbours neighbours;
    for (const Skin* const other : all_)
        if (other != &skin) neighbours.Add(*other);

    const Grid grid(skin);
    std::vector<Knot> knots;
    std::vector<Square> squares;
    grid.MakeNet(knots, squares);
    DrawSeams(knots, squares, neighbours, skin.Cell);

    std::vector<bool> isHidden;
    for (const Knot& knot : knots)
        isHidden.push_back(knot.Height < 0 && neighbours.Hide(knot.Place, knot.Surface->BoneAt(knot.Place)));
    std::vector<std::uint32_t> vertices(knots.size(), None);
    for (const Square& square : squares) {
        if (std::ranges::all_of(square, [&](std::uint32_t knot) { return isHidden[knot]; })) continue;
        Square corners;
        for (std::size_t i = 0; i < 4; ++i) {
            std::uint32_t& vertex = vertices[square[i]];
            if (vertex == None) {
                vertex = static_cast<std::uint32_t>(mesh.Vertices.size());
                mesh.Vertices.push_back(Finish(knots[square[i]], skin, neighbours));
                isSeam.push_back(knots[square[i]].Height == 0);
            }
            corners[i] = vertex;
        }
        // No triangle may reach across a seam.
        const auto parts = [&](std::size_t a, std::size_t b) {
            return knots[square[a]].Height * knots[square[b]].Height < 0;
        };
        AddSquare(mesh, corners, parts(0, 2) ? 1 : parts(1, 3) ? 0 : ShorterDiagonal(mesh, corners));
    }
}

std::shared_ptr<Mesh> Mesher::Make() const {
    const auto mesh = std::make_shared<Mesh>();
    std::vector<bool> isSeam;
    for (std::size_t i = 0; i < shape_.Skins.size(); ++i) Add(*mesh, isSeam, i);
    for (float slack = slack_; slack < 8 * slack_; slack *= 1.25f) {
        Simplify(*mesh, slack, isSeam);
        if (mesh->Triangles.size() / 3 <= limit_) break;
    }
    return mesh;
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

// A slab is a ball whose eight pieces were pulled apart. This adds one of its six faces.
void AddFace(Mesh& mesh, const Slab& slab, int axis, float side) {
    const int across = (axis + 1) % 3, along = (axis + 2) % 3;
    const float edge = std::min({slab.Edge, slab.Half.X, slab.Half.Y, slab.Half.Z});
    // The tangents of -45 to 0 degrees, in steps of 7.5. Every second or third is enough.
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
            Square square{first, first + 1, first + size + 1, first + size};
            if (side < 0) std::swap(square[1], square[3]);
            AddSquare(mesh, square, ShorterDiagonal(mesh, square));
        }
}

}  // namespace

std::shared_ptr<Mesh> MakeMesh(const Shape& shape, float slack, const Shape* below, std::size_t limit) {
    std::shared_ptr<Mesh> mesh = Mesher(shape, below, slack, limit).Make();
    DropUnusedVertices(*mesh);
    return Finish(std::move(mesh));
}

std::shared_ptr<Mesh> MakeMesh(const Slab& slab) {
    const auto mesh = std::make_shared<Mesh>();
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {1.0f, -1.0f}) AddFace(*mesh, slab, axis, side);
    return Finish(mesh);
}

}  // namespace Art
