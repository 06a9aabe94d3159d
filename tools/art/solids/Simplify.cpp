/*
 * Thins out a mesh by moving vertices onto their neighbours, the cheapest move first. The
 * constructor gathers the triangles and planes of each vertex, and upright planes along seams and
 * rims. Offer prices a move and queues it if it costs less than the slack. Run takes moves from
 * the queue, drops outdated ones, asks CanMove about the others and lets Move carry them out,
 * which offers new moves around that place. At the end only the list of triangles is rewritten:
 * the vertex array keeps its length and order, with unused vertices in it.
 */
#include "tools/art/solids/Simplify.h"

#include <algorithm>
#include <cmath>
#include <queue>

namespace Art {

namespace {

using Engine::Vector3;
using Engine::Vertex;

using Triangle = std::array<std::uint32_t, 3>;

// The planes of all triangles that a vertex stands for, and how far a point is from them on average.
struct Planes {
    // The upper half of a symmetric 4 by 4 matrix, row by row, hence 4 + 3 + 2 + 1 sums. Adding
    // the sums of two vertices equals adding all their planes one by one, so a merged vertex still
    // answers for the triangles of both.
    std::array<double, 10> Sums{};
    double Area = 0;

    void Add(const Vector3& normal, const Vector3& point, double area) {
        const std::array<double, 4> plane{normal.X, normal.Y, normal.Z, -Vector3::Dot(normal, point)};
        std::size_t at = 0;
        for (std::size_t i = 0; i < 4; ++i)
            for (std::size_t j = i; j < 4; ++j) Sums[at++] += area * plane[i] * plane[j];
        Area += area;
    }
    void Add(const Planes& other) {
        for (std::size_t i = 0; i < Sums.size(); ++i) Sums[i] += other.Sums[i];
        Area += other.Area;
    }
    // The root of the mean squared distance, weighted by area. Sums off the diagonal stand for two
    // equal entries and count twice. For the plane y = 0 with area 2 and a point at height 3, the
    // sum is 2 * 9 = 18, and the root of 18 / 2 is 3. Rounding can push the sum just below 0,
    // where the root would be NaN.
    double Distance(const Vector3& point) const {
        const std::array<double, 4> p{point.X, point.Y, point.Z, 1};
        double sum = 0;
        std::size_t at = 0;
        for (std::size_t i = 0; i < 4; ++i)
            for (std::size_t j = i; j < 4; ++j) sum += (i == j ? 1 : 2) * Sums[at++] * p[i] * p[j];
        return Area > 0 ? std::sqrt(std::max(sum / Area, 0.0)) : 0;
    }
};

class Simplifier {
public:
    Simplifier(Engine::Mesh& mesh, float slack, const std::vector<bool>& isSeam);
    void Run();

private:
    // `From` moves to where `To` is.
    struct Step {
        double Cost;
        std::uint32_t From;
        std::uint32_t To;
        std::uint32_t Version;  // the sum of both versions; the step is void once it has changed
        // Turned round, because a priority queue hands out its largest element and the cheapest
        // step is wanted.
        bool operator<(const Step& other) const { return Cost > other.Cost; }
    };

    void AddLine(std::uint32_t from, std::uint32_t to);
    Vector3 Across(const Triangle& triangle) const;
    std::vector<std::uint32_t> NeighboursOf(std::uint32_t vertex) const;
    bool CanMove(std::uint32_t from, std::uint32_t to) const;
    void Offer(std::uint32_t from, std::uint32_t to);
    void Move(std::uint32_t from, std::uint32_t to);

    Engine::Mesh& mesh_;
    const double slack_;
    std::vector<Triangle> triangles_;
    std::vector<std::vector<std::uint32_t>> around_;  // the triangles of each vertex
    std::vector<Planes> planes_;
    const std::vector<bool>& isSeam_;
    std::vector<Planes> lines_;  // of seams and rims: planes across the surface
    std::vector<std::uint32_t> versions_;
    std::vector<bool> isAtRim_;
    std::priority_queue<Step> steps_;
};

Simplifier::Simplifier(Engine::Mesh& mesh, float slack, const std::vector<bool>& isSeam)
    : mesh_(mesh),
      slack_(slack),
      around_(mesh.Vertices.size()),
      planes_(mesh.Vertices.size()),
      isSeam_(isSeam),
      lines_(mesh.Vertices.size()),
      versions_(mesh.Vertices.size()),
      isAtRim_(mesh.Vertices.size()) {
    for (std::size_t i = 0; i < mesh.Triangles.size(); i += 3) {
        const Triangle triangle{mesh.Triangles[i], mesh.Triangles[i + 1], mesh.Triangles[i + 2]};
        const Vector3 across = Across(triangle);
        // Twice the area, which changes nothing: Planes::Distance divides by the sum of the
        // weights, so only their ratio counts.
        const float area = across.Length();
        for (const std::uint32_t vertex : triangle) {
            around_[vertex].push_back(static_cast<std::uint32_t>(triangles_.size()));
            if (area > 0) planes_[vertex].Add(across / area, mesh.Vertices[vertex].Place, area);
        }
        triangles_.push_back(triangle);
    }
    // Inside a surface, there are as many triangles around a vertex as neighbours.
    for (std::uint32_t i = 0; i < around_.size(); ++i)
        isAtRim_[i] = NeighboursOf(i).size() != around_[i].size();
    for (const Triangle& triangle : triangles_)
        for (std::size_t n = 0; n < 3; ++n) {
            const std::uint32_t from = triangle[n], to = triangle[(n + 1) % 3];
            if ((isSeam_[from] && isSeam_[to]) || (isAtRim_[from] && isAtRim_[to])) AddLine(from, to);
        }
}

void Simplifier::AddLine(std::uint32_t from, std::uint32_t to) {
    const Vertex &a = mesh_.Vertices[from], &b = mesh_.Vertices[to];
    // At right angles to both the line and the normal, so the plane stands upright along the line.
    // Sliding along the line then costs nothing, and leaving it sideways does.
    const Vector3 across = Vector3::Cross(b.Place - a.Place, a.Normal);
    const float length = across.Length();
    if (!(length > 0)) return;
    for (const std::uint32_t vertex : {from, to}) lines_[vertex].Add(across / length, a.Place, length);
}

// The normal of a triangle. Its length is twice the area.
Vector3 Simplifier::Across(const Triangle& triangle) const {
    const Vector3& start = mesh_.Vertices[triangle[0]].Place;
    return Vector3::Cross(mesh_.Vertices[triangle[1]].Place - start,
                          mesh_.Vertices[triangle[2]].Place - start);
}

std::vector<std::uint32_t> Simplifier::NeighboursOf(std::uint32_t vertex) const {
    std::vector<std::uint32_t> all;
    for (const std::uint32_t triangle : around_[vertex])
        for (const std::uint32_t other : triangles_[triangle])
            if (other != vertex) all.push_back(other);
    // CanMove intersects two of these lists, which works only if they are sorted.
    std::sort(all.begin(), all.end());
    all.erase(std::unique(all.begin(), all.end()), all.end());
    return all;
}

bool Simplifier::CanMove(std::uint32_t from, std::uint32_t to) const {
    const std::vector<std::uint32_t> ours = NeighboursOf(from), theirs = NeighboursOf(to);
    if (ours.size() + theirs.size() > 24) return false;  // long splinters would meet there
    std::vector<std::uint32_t> shared;
    std::set_intersection(ours.begin(), ours.end(), theirs.begin(), theirs.end(), std::back_inserter(shared));
    // Otherwise the surface would be pinched.
    if (shared.size() != (isAtRim_[from] ? 1 : 2)) return false;
    // Triangles that hold both vertices vanish, so their direction does not matter. The others
    // must turn by less than 60 degrees, whose cosine is 0.5. One without area gives 0 > 0 and
    // forbids the move.
    return std::all_of(around_[from].begin(), around_[from].end(), [&](std::uint32_t index) {
        Triangle triangle = triangles_[index];
        if (std::ranges::find(triangle, to) != triangle.end()) return true;
        const Vector3 before = Across(triangle);
        std::ranges::replace(triangle, from, to);
        const Vector3 after = Across(triangle);
        return Vector3::Dot(before, after) > 0.5f * before.Length() * after.Length();
    });
}

void Simplifier::Offer(std::uint32_t from, std::uint32_t to) {
    // Rims and seams shrink only along themselves, though other vertices may move onto them. That
    // way `to` has at least the marks of `from`, and no marks need an update after a move.
    if ((isAtRim_[from] && !isAtRim_[to]) || (isSeam_[from] && !isSeam_[to])) return;
    const Vertex &a = mesh_.Vertices[from], &b = mesh_.Vertices[to];
    // Where shade or bones change, vertices are needed too.
    const double length = Vector3::Distance(a.Place, b.Place);
    const double shade = std::abs(a.Colour.A - b.Colour.A) / 255.0;
    const auto pull = [&](const Vertex& vertex) {
        return vertex.Bones[0] == a.Bones[0]   ? vertex.Weights[0]
               : vertex.Bones[1] == a.Bones[0] ? vertex.Weights[1]
                                               : 0;
    };
    const double bend = std::abs(pull(a) - pull(b)) / 255.0;
    // The planes of both vertices count separately, or a large flat side would swallow a small knob.
    double distance = std::max(planes_[from].Distance(b.Place), planes_[to].Distance(b.Place));
    // Leaving the line of a seam counts towards the cost and so against the slack, while a rim has
    // a fixed limit of its own.
    const double beside = std::max(lines_[from].Distance(b.Place), lines_[to].Distance(b.Place));
    if (isSeam_[from]) distance = std::max(distance, beside);
    // Rims lie hidden in other skins, so that this many metres do not matter.
    constexpr double rimSlack = 0.005;
    if (isAtRim_[from] && beside > rimSlack) return;
    // A full change of bone over 0.02 m adds 0.1 * 1 * 0.02 = 0.002 m, even where the surface is
    // flat.
    const double cost = distance + length * (0.05 * shade + 0.1 * bend);
    // Versions only grow, so the sum is the same later only if neither vertex has changed.
    if (cost < slack_) steps_.push({cost, from, to, versions_[from] + versions_[to]});
}

void Simplifier::Move(std::uint32_t from, std::uint32_t to) {
    for (const std::uint32_t index : around_[from]) {
        Triangle& triangle = triangles_[index];
        if (std::ranges::find(triangle, to) != triangle.end()) {
            // The list of `from` is left alone here, because the outer loop is running over it. It
            // is cleared afterwards.
            for (const std::uint32_t vertex : triangle)
                if (vertex != from) std::erase(around_[vertex], index);
            // Three zeros mark a triangle as gone, and Run leaves it out of the mesh.
            triangle = {};
        } else {
            std::ranges::replace(triangle, from, to);
            around_[to].push_back(index);
        }
    }
    around_[from].clear();
    // Sums and versions must be up to date before the offers below, which read both.
    planes_[to].Add(planes_[from]);
    lines_[to].Add(lines_[from]);
    ++versions_[from];
    ++versions_[to];
    for (const std::uint32_t neighbour : NeighboursOf(to)) {
        Offer(neighbour, to);
        Offer(to, neighbour);
    }
}

void Simplifier::Run() {
    for (std::uint32_t i = 0; i < around_.size(); ++i)
        for (const std::uint32_t neighbour : NeighboursOf(i)) Offer(i, neighbour);
    while (!steps_.empty()) {
        const Step step = steps_.top();
        steps_.pop();
        if (step.Version != versions_[step.From] + versions_[step.To]) continue;
        // Asked only now, since other moves may have changed the triangles nearby after the offer.
        // A refused step is dropped, and returns only if a later move ends at one of its two
        // vertices.
        if (CanMove(step.From, step.To)) Move(step.From, step.To);
    }
    mesh_.Triangles.clear();
    for (const Triangle& triangle : triangles_)
        if (triangle != Triangle{})
            mesh_.Triangles.insert(mesh_.Triangles.end(), triangle.begin(), triangle.end());
}

}  // namespace

// `isSeam` needs an entry for each vertex of the mesh.
void Simplify(Engine::Mesh& mesh, float slack, const std::vector<bool>& isSeam) {
    Simplifier(mesh, slack, isSeam).Run();
}

}  // namespace Art
