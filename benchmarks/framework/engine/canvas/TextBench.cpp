/*
 * Measures how long it takes to break 100 kB of styled text into lines, for a new layer and for
 * one whose width changes. Each is run with one style and with a thousand, so the difference shows
 * the cost of the stretches. The yardstick measures the letters of the same text and adds up their
 * widths.
 */
#include <benchmark/benchmark.h>

#include "framework/core/stream/FileStream.h"
#include "framework/engine/canvas/FontPlatform.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/gui/text/RichTextLayer.h"

namespace Varnis::Engine3D::Canvas {
namespace {

using namespace GUI::RichText;

constexpr std::string_view Words = "To AVA: all of it is well, and so on. ";
constexpr int Bytes = 100000;

// The path is relative, so the benchmark has to be started from the folder that contains tests.
std::shared_ptr<Fonts::Font> OpenFont() {
    return std::make_shared<Fonts::Font>(Fonts::ReadFont(IO::ReadAllBytes("tests/files/Small.font")));
}

// A text of 100 kB that consists of `runs` stretches with different styles.
Ref<AttributedString> LongText(int runs) {
    const auto text = MakeRef<AttributedString>();
    // One run is 100,000 bytes long, and each of 1,000 runs is 100, so the whole text keeps its
    // size.
    const int length = Bytes / runs;
    for (int run = 0; run < runs; ++run) {
        std::string letters;
        while (static_cast<int>(letters.size()) < length) letters += Words;
        // The words have 38 bytes, so a run of 100 is cut from three copies, 114 bytes. They are
        // plain ASCII, so the cut cannot split a character.
        letters.resize(static_cast<std::size_t>(length));
        // Each run gets its own colour, starting at 1, so that no two neighbours have the same
        // style.
        text->Append(letters, MakeRef<TextAttribute>(TextAttribute{
                                  .fontColor = static_cast<std::uint32_t>(run + 1), .fontSize = 24}));
    }
    return text;
}

// Sets up the engine driver for as long as a benchmark runs. The application is a member, so it
// exists before the constructor's body sets the driver and is destroyed only after the
// destructor's body has removed it.
struct Desktop {
    Desktop() {
        Impl::EngineDriver::SetDirver(MakeRef<FontPlatform>(OpenFont()));
        Impl::EngineDriver::EngineInstance();
    }
    ~Desktop() { Impl::EngineDriver::SetEngineDriver(nullptr); }
    Engine::Application Application;
};

// Breaks a new text into lines.
void LayText(benchmark::State& state) {
    const Desktop desktop;
    const auto text = LongText(static_cast<int>(state.range(0)));
    std::size_t lines = 0;
    for (auto _ : state) {
        RichTextLayer layer(800, RichTextAlignment::taLEFT);
        layer.SetString(text);
        lines = layer.AllLines().size();
        layer.Dispose();
    }
    state.counters["lines"] = static_cast<double>(lines);
}
BENCHMARK(LayText)->Arg(1)->Arg(1000)->Unit(benchmark::kMillisecond);

// Breaks the same text into lines again, for another width.
void LayTextAnew(benchmark::State& state) {
    const Desktop desktop;
    RichTextLayer layer(800, RichTextAlignment::taLEFT);
    layer.SetString(LongText(static_cast<int>(state.range(0))));
    float width = 800;
    for (auto _ : state) {
        // Alternates between 700 and 800, so that each call brings a width other than the current
        // one.
        width = width == 800 ? 700 : 800;
        layer.SetWidth(width);
    }
    layer.Dispose();
}
BENCHMARK(LayTextAnew)->Arg(1)->Arg(1000)->Unit(benchmark::kMillisecond);

// The yardstick: measures as many letters, without breaking lines.
void AddUpWidths(benchmark::State& state) {
    const auto font = OpenFont();
    const std::string text = LongText(1)->ToString();
    std::vector<Fonts::Letter> letters;
    for (auto _ : state) {
        // Keeps the capacity, so the list need not grow again after the first iteration.
        letters.clear();
        font->Measure(text, 24, letters);
        float width = 0;
        for (const Fonts::Letter& letter : letters) width += letter.Advance;
        benchmark::DoNotOptimize(width);
    }
}
BENCHMARK(AddUpWidths)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Varnis::Engine3D::Canvas
