#include "tools/art/clothes/ToyPainter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "platform/engine/view/Looks.h"
#include "platform/engine/view/Surroundings.h"
#include "tools/art/clothes/FacePaint.h"

namespace Art {

namespace {

using Engine::Colour;
using Engine::Look;
using Engine::Mesh;
using Engine::Vertex;

// Each pixel is the mean of so many samples in both directions.
constexpr int Fineness = 3;
constexpr int UnitsPerSide = 96;
// Widths of lines in units, like the strokes of drawings: around everything, and where one thing stands
// before another.
constexpr float Outline = 3, InnerLine = 1.6f;
// Metres. A thing gets a line where it is this much nearer than what is behind it.
constexpr float Step = 0.045f;
constexpr float Background = -std::numeric_limits<float>::infinity();

// Where one looks from: the axes of the picture, in those of the figure. `Near` leads towards the eye.
struct Eye {
    Vector3 Right;
    Vector3 Up;
    Vector3 Near;

    Eye(float degreesAside, float degreesAbove) {
        constexpr float radian = 3.14159265f / 180;
        const float aside = degreesAside * radian, above = degreesAbove * radian;
        Near = {-std::sin(aside) * std::cos(above), std::sin(above), std::cos(aside) * std::cos(above)};
        Right = {-std::cos(aside), 0, -std::sin(aside)};
        Up = Vector3::Normalize(Engine::Space::Up - Near * Near.Y);
    }
    Vector3 See(const Vector3& place) const {
        return {Vector3::Dot(place, Right), Vector3::Dot(place, Up), Vector3::Dot(place, Near)};
    }
};

Vector3 Linear(const Colour& colour) {
    static const std::array<float, 256> values = [] {
        std::array<float, 256> all;
        for (std::size_t i = 0; i < all.size(); ++i) all[i] = std::pow(static_cast<float>(i) / 255, 2.2f);
        return all;
    }();
    return {values[colour.R], values[colour.G], values[colour.B]};
}

float Smooth(float from, float to, float value) {
    const float share = std::clamp((value - from) / (to - from), 0.0f, 1.0f);
    return share * share * (3 - 2 * share);
}

// What the shader "World" paints for Look::Hair.
Vector3 HairAt(const Vector3& hair, const Vector3& strand, const Vector3& place) {
    const Vector3 p = place - Vector3(0, 1.87f, -0.08f);
    const float wide = std::abs(p.X) + std::abs(p.Z) + 0.001f;
    const float turn = 2 * p.X / wide * (1 + 1.6f * p.Y * p.Y * std::abs(p.Z) / wide);
    const float away = std::abs(turn - std::round(turn)) * 0.5f * wide;
    const float grown = std::abs(turn) <= 0.5f ? 1 - Smooth(0.10f, 0.5f, -p.Y) : Smooth(0.14f, 0.46f, -p.Y);
    const float share = away < 0.013f * grown ? 0.85f : 0.35f * grown * (1 - Smooth(0, 0.07f, away));
    return Vector3::Lerp(hair, strand, share);
}

class Painter {
public:
    Painter(const Mesh& mesh, int side, const Colour& ink, float degreesAside)
        : mesh_(mesh),
          side_(side),
          width_(side * Fineness),
          ink_(ink),
          eye_(-degreesAside, 8),
          samples_(width_ * width_) {
        Place();
        for (std::size_t i = 0; i + 2 < mesh.Triangles.size(); i += 3) Fill(i);
        DrawLines();
    }

    std::shared_ptr<Engine::Texture> Picture() const;

private:
    struct Sample {
        float Depth = Background;
        std::uint32_t Triangle = 0;
        float Second = 0;  // how much the second and third corner of the triangle count
        float Third = 0;
        bool IsLine = false;
    };

    float Units(float units) const { return units * static_cast<float>(width_) / UnitsPerSide; }
    void Place();
    void Fill(std::size_t triangle);
    void DrawLines();
    void DrawLinesAround(int x, int y);
    Vector3 ColourOf(const Sample& sample) const;
    Vector3 PaintAt(const Vertex& corner, const Vector3& place) const;

    const Mesh& mesh_;
    const int side_;
    const int width_;  // in samples
    const Colour ink_;
    const Eye eye_;
    std::vector<Vector3>
        places_;  // of all vertices: samples from the lower left corner, and metres towards the eye
    std::vector<Sample> samples_;
};

void Painter::Place() {
    Vector3 least(std::numeric_limits<float>::max()), most = -least;
    for (const Vertex& vertex : mesh_.Vertices) {
        places_.push_back(eye_.See(vertex.Place));
        least = Vector3::Min(least, places_.back());
        most = Vector3::Max(most, places_.back());
    }
    const Vector3 size = most - least, middle = (most + least) * 0.5f;
    const float whole = static_cast<float>(width_);
    const float scale = (whole - 2 * Units(Outline + 0.5f)) / std::max(size.X, size.Y);
    for (Vector3& place : places_)
        place = {(place.X - middle.X) * scale + whole / 2, (place.Y - middle.Y) * scale + whole / 2, place.Z};
}

void Painter::Fill(std::size_t triangle) {
    const Vector3 &a = places_[mesh_.Triangles[triangle]], &b = places_[mesh_.Triangles[triangle + 1]],
                  &c = places_[mesh_.Triangles[triangle + 2]];
    const float area = (b.X - a.X) * (c.Y - a.Y) - (c.X - a.X) * (b.Y - a.Y);
    if (area >= 0) return;  // seen from inside
    const auto first = [](float from) { return static_cast<int>(std::ceil(from - 0.5f)); };
    for (int y = first(std::min({a.Y, b.Y, c.Y})); y < first(std::max({a.Y, b.Y, c.Y})); ++y)
        for (int x = first(std::min({a.X, b.X, c.X})); x < first(std::max({a.X, b.X, c.X})); ++x) {
            const float right = static_cast<float>(x) + 0.5f - a.X, up = static_cast<float>(y) + 0.5f - a.Y;
            const float second = (right * (c.Y - a.Y) - (c.X - a.X) * up) / area;
            const float third = ((b.X - a.X) * up - right * (b.Y - a.Y)) / area;
            if (second < 0 || third < 0 || second + third > 1) continue;
            const float depth = a.Z + (b.Z - a.Z) * second + (c.Z - a.Z) * third;
            Sample& sample = samples_[y * width_ + x];
            if (depth > sample.Depth)
                sample = {depth, static_cast<std::uint32_t>(triangle), second, third, false};
        }
}

void Painter::DrawLines() {
    for (int y = 1; y < width_ - 1; ++y)
        for (int x = 1; x < width_ - 1; ++x) {
            const Sample* const here = &samples_[y * width_ + x];
            const float farthest =
                std::min({here[-1].Depth, here[1].Depth, here[-width_].Depth, here[width_].Depth});
            if (farthest < here->Depth - Step) DrawLinesAround(x, y);
        }
}

void Painter::DrawLinesAround(int x, int y) {
    const float depth = samples_[y * width_ + x].Depth, outer = Units(Outline), inner = Units(InnerLine);
    const int reach = static_cast<int>(outer);
    for (int row = std::max(y - reach, 0); row <= std::min(y + reach, width_ - 1); ++row)
        for (int column = std::max(x - reach, 0); column <= std::min(x + reach, width_ - 1); ++column) {
            Sample& sample = samples_[row * width_ + column];
            if (sample.IsLine || sample.Depth >= depth - Step) continue;
            const float radius = sample.Depth == Background ? outer : inner;
            const auto across = static_cast<float>(column - x), up = static_cast<float>(row - y);
            sample.IsLine = across * across + up * up <= radius * radius;
        }
}

Vector3 Painter::PaintAt(const Vertex& corner, const Vector3& place) const {
    const Vector3 first = Linear(corner.Colour), second = Linear(corner.Accent);
    switch (static_cast<Look>(corner.Accent.A)) {
        case Look::Face:
            return FacePaint{first,
                             second,
                             Linear(ink_),
                             {1 + corner.Texture.X, corner.Texture.Y, corner.Texture2.X, corner.Texture2.Y}}
                .At(place);
        case Look::Hair:
            return HairAt(first, second, place);
        case Look::Hoops: {
            const float part = place.Y / 0.13f;
            return std::abs(part - std::floor(part) - 0.5f) * 0.13f < 0.032f ? second : first;
        }
        default:
            return first;
    }
}

// The colour on the screen. The light is that of the shader "World" for toys.
Vector3 Painter::ColourOf(const Sample& sample) const {
    static const Engine::Surroundings light;
    const std::uint32_t* const corners = &mesh_.Triangles[sample.Triangle];
    const Vertex &a = mesh_.Vertices[corners[0]], &b = mesh_.Vertices[corners[1]],
                 &c = mesh_.Vertices[corners[2]];
    const auto mix = [&](const auto& of) {
        return of(a) * (1 - sample.Second - sample.Third) + of(b) * sample.Second + of(c) * sample.Third;
    };
    const Vector3 normal = Vector3::Normalize(mix([](const Vertex& vertex) { return vertex.Normal; }));
    const Vector3 paint = PaintAt(a, mix([](const Vertex& vertex) { return vertex.Place; }));
    const float open = mix([](const Vertex& vertex) { return static_cast<float>(vertex.Colour.A); }) / 255;

    const Vector3 sun =
        Vector3::Normalize(eye_.Right * light.Sun.X + eye_.Up * light.Sun.Y - eye_.Near * light.Sun.Z);
    const float lit = Smooth(-0.45f, 0.65f, Vector3::Dot(normal, sun));
    const Vector3 around = Vector3::Lerp(light.AroundBelow, light.AroundAbove, normal.Y * 0.5f + 0.5f) * open;
    Vector3 colour = paint * (light.SunLight * lit + around) + paint * paint * (0.3f * (1 - lit) * open);
    const float gloss = a.Accent.A == static_cast<std::uint8_t>(Look::Wet) ? 1.2f : 0.35f;
    const float shine = std::max(Vector3::Dot(normal, Vector3::Normalize(eye_.Near + sun)), 0.0f);
    colour = colour + Vector3(gloss * lit * 0.4f * Smooth(0.1f, 1, std::pow(shine, 50.0f)));
    // Comes near the power of 1 / 2.2 with square roots, which are faster.
    const auto screen = [](float value) {
        const float c = std::clamp(value, 0.0f, 1.0f), root = std::sqrt(c);
        return std::min(root * 1.00817f + std::sqrt(root) * 0.06973f - c * 0.0798f, 1.0f) * 255;
    };
    return {screen(colour.X), screen(colour.Y), screen(colour.Z)};
}

std::shared_ptr<Engine::Texture> Painter::Picture() const {
    const auto picture = Engine::Texture::Create(side_, side_);
    const Vector3 ink(ink_.R, ink_.G, ink_.B);
    for (int y = 0; y < side_; ++y)
        for (int x = 0; x < side_; ++x) {
            Vector3 sum;
            int covered = 0;
            for (int i = 0; i < Fineness * Fineness; ++i) {
                const Sample& sample =
                    samples_[(y * Fineness + i / Fineness) * width_ + x * Fineness + i % Fineness];
                if (!sample.IsLine && sample.Depth == Background) continue;
                sum = sum + (sample.IsLine ? ink : ColourOf(sample));
                ++covered;
            }
            // Clear pixels have the colour of the outline, since filtering mixes it in at the edges.
            const Vector3 mean = covered ? sum / static_cast<float>(covered) : ink;
            const auto byte = [](float value) { return static_cast<std::uint8_t>(std::lround(value)); };
            picture->SetPixel(x, y,
                              {byte(mean.X), byte(mean.Y), byte(mean.Z),
                               static_cast<std::uint8_t>(covered * 255 / (Fineness * Fineness))});
        }
    return picture;
}

}  // namespace

std::shared_ptr<Engine::Texture> PaintToy(const Mesh& mesh, int side, const Palette& palette,
                                          float degreesAside) {
    return Painter(mesh, side, palette["Ink"], degreesAside).Picture();
}

}  // namespace Art
