/*
 * Measures the way of text to the screen: measuring letters, breaking them into lines, placing
 * them through the glyph atlas and drawing glyphs. The same chat text feeds the first three, and
 * it is prepared before the timed loop. Two yardsticks do bare adding or copying for the same
 * number of letters, so their times per item can be set against the real work.
 */
#include <benchmark/benchmark.h>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "platform/fonts/Font.h"
#include "platform/fonts/GlyphAtlas.h"
#include "platform/fonts/Lines.h"

namespace {

constexpr int Letters = 5000;
constexpr float Size = 28;

Fonts::Font OpenFont() {
    // The path is relative, so the program has to start in the directory that holds tests.
    std::ifstream file("tests/files/Small.font", std::ios::binary);
    const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
    return Fonts::Font(Fonts::ReadFont(bytes));
}

// As many letters as fill a screen with chat, half of them Chinese.
std::string Chat() {
    std::string text;
    for (int line = 0; line < Letters / 20; ++line) text += "To AVA: 一丁七万，丈三上下。 well";
    return text;
}

std::vector<Fonts::Letter> Measured(Fonts::Font& font) {
    std::vector<Fonts::Letter> letters;
    font.Measure(Chat(), Size, letters);
    // Cuts the list to exactly Letters, the number that the item counts use. The text has 5000 /
    // 20 = 250 repeats of 23 characters, so 5750 characters leave enough to cut if each becomes
    // one letter.
    letters.resize(Letters);
    return letters;
}

// Reports the allocations of one round of the benchmark's loop, since the counter was `before`.
void ReportAllocations(benchmark::State& state, std::int64_t before) {
    // kAvgIterations divides by the number of rounds: 300 allocations over 100 rounds show as 3.
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
}

void MeasureText(benchmark::State& state) {
    Fonts::Font font = OpenFont();
    const std::string text = Chat();
    std::vector<Fonts::Letter> letters;
    // This untimed call lets the vector grow to its full size. As clear keeps the capacity, the
    // counted rounds need no new memory for the same letters.
    font.Measure(text, Size, letters);
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        letters.clear();
        font.Measure(text, Size, letters);
        benchmark::DoNotOptimize(letters.data());
    }
    ReportAllocations(state, before);
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(letters.size()));
}
BENCHMARK(MeasureText);

void BreakIntoLines(benchmark::State& state) {
    Fonts::Font font = OpenFont();
    const std::vector<Fonts::Letter> letters = Measured(font);
    std::vector<Fonts::Line> lines;
    for (auto _ : state) {
        Fonts::BreakLines(letters, 600, lines);
        benchmark::DoNotOptimize(lines.data());
    }
    state.SetItemsProcessed(state.iterations() * Letters);
}
BENCHMARK(BreakIntoLines);

// The yardstick: adds up widths that are known already.
void YardstickAddWidths(benchmark::State& state) {
    Fonts::Font font = OpenFont();
    const std::vector<Fonts::Letter> letters = Measured(font);
    for (auto _ : state) {
        float width = 0;
        for (const Fonts::Letter& letter : letters) width += letter.Advance;
        benchmark::DoNotOptimize(width);
    }
    state.SetItemsProcessed(state.iterations() * Letters);
}
BENCHMARK(YardstickAddWidths);

// A frame that looks up every letter in the atlas, as when a list scrolls.
void PlaceLetters(benchmark::State& state) {
    Fonts::Font font = OpenFont();
    Fonts::GlyphAtlas atlas(font);
    const std::vector<Fonts::Letter> letters = Measured(font);
    std::vector<Fonts::PlacedGlyph> placed(letters.size());
    // Each letter starts where the advances before it add up to: advances of 14, 10 and 12 give x
    // = 0, 14 and 24.
    const auto frame = [&] {
        atlas.BeginFrame();
        float x = 0;
        for (std::size_t index = 0; index < letters.size(); ++index) {
            placed[index] = atlas.Place(letters[index].Glyph, Size, 0, x, 40);
            x += letters[index].Advance;
        }
        benchmark::DoNotOptimize(placed.data());
    };
    // One frame runs before the count starts, so that the first placing of each glyph stays out of
    // the measurement.
    frame();
    const std::int64_t before = AllocationCount();
    for (auto _ : state) frame();
    ReportAllocations(state, before);
    state.SetItemsProcessed(state.iterations() * Letters);
}
BENCHMARK(PlaceLetters);

// The yardstick: copies places that are known already.
void YardstickCopyPlaces(benchmark::State& state) {
    const std::vector<Fonts::PlacedGlyph> known(Letters, {{1, 2, 30, 40}, 5, 6});
    std::vector<Fonts::PlacedGlyph> placed(known.size());
    for (auto _ : state) {
        int x = 0;
        for (std::size_t index = 0; index < known.size(); ++index) {
            placed[index] = known[index];
            // x grows before it is stored, so the places get 28, 56, 84 and so on, starting anew
            // each round.
            placed[index].X = x += 28;
        }
        benchmark::DoNotOptimize(placed.data());
    }
    state.SetItemsProcessed(state.iterations() * Letters);
}
BENCHMARK(YardstickCopyPlaces);

// Draws glyphs that were not shown before. The arguments are the size of the letters and the width of their
// outline.
void DrawGlyph(benchmark::State& state) {
    Fonts::Font font = OpenFont();
    std::vector<Fonts::Letter> letters;
    font.Measure("一丁七万丈三上下不与且世", Size, letters);
    Fonts::GlyphPicture picture;
    std::size_t next = 0;
    for (auto _ : state) {
        // Goes round the measured letters without end. The list must not be empty, since its size
        // is the divisor.
        const Fonts::Glyph glyph = letters[next++ % letters.size()].Glyph;
        font.Draw(glyph, static_cast<float>(state.range(0)), static_cast<float>(state.range(1)), 0, picture);
        benchmark::DoNotOptimize(picture.Coverage.data());
    }
}
BENCHMARK(DrawGlyph)->ArgsProduct({{28, 48, 128}, {0, 2, 14}});

}  // namespace
