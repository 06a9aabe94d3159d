/*
 * Times vector, matrix and quaternion operations over arrays of 4096 elements. MEASURE turns a
 * maker of inputs, a type and an expression into one benchmark, while Transform and Slerp hand
 * their inputs to Measure directly, because these differ in type. The inputs come from Number, so
 * both libraries calculate with the same figures.
 */
#include <benchmark/benchmark.h>
#include <glm/glm.hpp>
#include <glm/gtc/matrix_inverse.hpp>
#include <vector>

#include "base/geometry/Matrix.h"

using namespace Varnis::Geometry;

// Each operation over an array, beside the same operation in GLM.
namespace {

constexpr std::size_t Count = 4096;

// Stays between 1 and 25 and is never zero: i = 96 gives 25, and i = 97 starts again at 1.
float Number(std::size_t i) {
    return static_cast<float>(i % 97) * 0.25f + 1;
}

template <class V>
std::vector<V> Vectors(std::size_t from) {
    std::vector<V> vectors;
    for (std::size_t i = from; i < from + Count; ++i)
        vectors.push_back({Number(i), Number(i * 7), Number(i * 3)});
    return vectors;
}

template <class M>
std::vector<M> Matrices(std::size_t from) {
    std::vector<M> matrices(Count);
    for (std::size_t i = 0; i < Count; ++i) {
        auto* const elements = reinterpret_cast<float*>(&matrices[i]);
        // Elements 0, 5, 10 and 15 form the diagonal and get 30 more, so they lie between 31 and
        // 55, the others between 1 and 25.
        for (std::size_t k = 0; k < 16; ++k)
            elements[k] = Number(i * 5 + k * 11 + from) + (k % 5 == 0 ? 30 : 0);
    }
    return matrices;
}

template <class A, class B, class Function>
void Measure(benchmark::State& state, const std::vector<A>& a, const std::vector<B>& b, Function function) {
    std::vector<decltype(function(a[0], b[0]))> results(Count);
    for (auto _ : state) {
        for (std::size_t i = 0; i < Count; ++i) results[i] = function(a[i], b[i]);
        // Nobody reads the results, so without these two calls the compiler could drop the
        // calculation.
        benchmark::DoNotOptimize(results.data());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(Count));
}

// The second input starts at 5, so a and b differ: the first X is 1 in a and 2.25 in b.
#define MEASURE(NAME, MAKE, TYPE, ...)                                     \
    void NAME(benchmark::State& state) {                                   \
        Measure(state, MAKE<TYPE>(0), MAKE<TYPE>(5),                       \
                [](const TYPE& a, const TYPE& b) { return __VA_ARGS__; }); \
    }                                                                      \
    BENCHMARK(NAME)

MEASURE(Add, Vectors, Vector3, a + b);
MEASURE(AddGlm, Vectors, glm::vec3, a + b);
MEASURE(Scale, Vectors, Vector3, a* b.X);
MEASURE(ScaleGlm, Vectors, glm::vec3, a* b.x);
MEASURE(Dot, Vectors, Vector3, Vector3::Dot(a, b));
MEASURE(DotGlm, Vectors, glm::vec3, glm::dot(a, b));
MEASURE(Cross, Vectors, Vector3, Vector3::Cross(a, b));
MEASURE(CrossGlm, Vectors, glm::vec3, glm::cross(a, b));
MEASURE(Length, Vectors, Vector3, (a - b).Length());
MEASURE(LengthGlm, Vectors, glm::vec3, glm::length(a - b));
MEASURE(Multiply, Matrices, Matrix, a* b);
// GLM reads the 16 floats as columns, so its b * a yields the floats of a row-by-row product a *
// b.
MEASURE(MultiplyGlm, Matrices, glm::mat4, b* a);
// Both libraries pay for the same addition of b, so the times include more than the inversion.
MEASURE(Invert, Matrices, Matrix, Matrix::Invert(a) + b);
MEASURE(InvertGlm, Matrices, glm::mat4, glm::inverse(a) + b);

void Transform(benchmark::State& state) {
    Measure(state, Vectors<Vector3>(0), Matrices<Matrix>(0),
            [](const Vector3& v, const Matrix& m) { return Vector3::Transform(v, m); });
}
BENCHMARK(Transform);
void TransformGlm(benchmark::State& state) {
    // The fourth component of 1 lets the translation of the matrix take part.
    Measure(state, Vectors<glm::vec3>(0), Matrices<glm::mat4>(0),
            [](const glm::vec3& v, const glm::mat4& m) { return glm::vec3(m * glm::vec4(v, 1)); });
}
BENCHMARK(TransformGlm);

// These calculate in double precision. GLM has nothing to compare them with.
void Slerp(benchmark::State& state) {
    const std::vector<Vector3> angles = Vectors<Vector3>(0);
    std::vector<Quaternion> rotations;
    for (const Vector3& angle : angles)
        rotations.push_back(Quaternion::CreateFromYawPitchRoll(angle.X, angle.Y, angle.Z));
    // The rotations were made before the timed loop. The angles are passed along just because
    // Measure takes two inputs.
    Measure(state, rotations, angles, [](const Quaternion& q, const Vector3&) {
        return Quaternion::Slerp(q, Quaternion::Identity, 0.3f);
    });
}
BENCHMARK(Slerp);

}  // namespace
