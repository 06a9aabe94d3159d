#include <cstdint>
#include <filesystem>
#include <iostream>
#include <string>
#include <unistd.h>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/Random.h"
#include "framework/io/files/CachedGZipStream.h"
#include "framework/io/files/FileHead.h"
#include "framework/io/files/Section.h"
#include "tools/sections/HeapUse.h"

// Writes the replay of a race and reads it back, once with a short race and once with a long one. The file:
//
//     head "REPLAY", S32 version
//     section: the race
//         UTF name, S32 number of steps
//         section: the track, three S32
//         section: the steps as compressed chunks, four S32 each
//     UTF "end"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

constexpr int kBuffer = 16 * 1024;
constexpr int kBytesOfStep = 16;
constexpr std::int32_t kTrack[] = {640, 480, 12};

// The steps of a runner. They are always the same.
class Race {
public:
    struct Step {
        std::int32_t Number, X, Y, Speed;
        bool operator==(const Step&) const = default;
    };

    Step Next() {
        ++step_.Number;
        step_.Speed += random_.Next(-1, 2);
        step_.X += step_.Speed;
        step_.Y += random_.Next(-3, 4);
        return step_;
    }

private:
    Random random_{1};
    Step step_{};
};

void Write(const std::filesystem::path& path, std::int32_t steps) {
    const auto file = MakeRef<FileStream>(path, FileMode::Create);
    OutputStream output(file);
    IOUtil::SaveFileHeadASCII(output, "REPLAY");
    output.PutS32(3);

    BeginSavePosition race(output);
    output.PutUTF("Around the castle");
    output.PutS32(steps);

    BeginSavePosition track(output);
    for (const std::int32_t number : kTrack) output.PutS32(number);
    track.Close();

    BeginSavePosition body(output);
    const auto packed = MakeRef<CachedGZipStream>(file, CompressionMode::Compress, kBuffer);
    OutputStream numbers(packed);
    Race runner;
    for (std::int32_t i = 0; i < steps; ++i) {
        const Race::Step step = runner.Next();
        for (const std::int32_t number : {step.Number, step.X, step.Y, step.Speed}) numbers.PutS32(number);
    }
    packed->Flush();
    body.Close();

    race.Close();
    output.PutUTF("end");
    output.Dispose();
}

void PrintPart(std::int64_t position, std::string_view part, std::int64_t length, std::string_view content) {
    std::cout << Format("  {0,10:#,##0}  {1,-18}{2,12:#,##0} bytes  {3}\n", position, part, length, content);
}

void Expect(bool isTrue, const char* what) {
    if (!isTrue) throw InvalidDataException(std::string("Read back, but not equal: ") + what);
}

// Reads the parts in their order and prints them.
void Read(const std::filesystem::path& path, std::int32_t steps) {
    const auto file = MakeRef<FileStream>(path, FileMode::Read);
    InputStream input(file);
    Expect(IOUtil::TryLoadFileHeadASCII(input, "REPLAY"), "the head");
    Expect(input.GetS32() == 3, "the version");
    PrintPart(0, "head", input.Position(), "REPLAY, version 3");

    const BeginLoadPosition race(input);
    const BeginValidateBodySize wholeRace(input, race.Length());
    const std::int64_t start = input.Position();
    const Text name = input.GetUTF();
    Expect(name == "Around the castle", "the name");
    Expect(input.GetS32() == steps, "the number of steps");
    PrintPart(start, "race", race.Length(), Format("\"{0}\", {1:#,##0} steps", name, steps));

    const BeginLoadPosition track(input);
    const BeginValidateBodySize wholeTrack(input, track.Length());
    PrintPart(input.Position(), "    track", track.Length(), "");
    for (const std::int32_t number : kTrack) Expect(input.GetS32() == number, "the track");
    wholeTrack.Close();

    const BeginLoadPosition body(input);
    const BeginValidateBodySize wholeBody(input, body.Length());
    PrintPart(input.Position(), "    steps", body.Length(),
              Format("unpacked {0:#,##0} bytes, {1:#,##0} times the buffer",
                     std::int64_t{steps} * kBytesOfStep, std::int64_t{steps} * kBytesOfStep / kBuffer));
    InputStream numbers(MakeRef<CachedGZipStream>(file, CompressionMode::Decompress, kBuffer));
    Race runner;
    for (std::int32_t i = 0; i < steps; ++i) {
        Race::Step step{};
        for (std::int32_t* number : {&step.Number, &step.X, &step.Y, &step.Speed}) *number = numbers.GetS32();
        Expect(step == runner.Next(), "a step");
    }
    wholeBody.Close();
    wholeRace.Close();

    const std::int64_t end = input.Position();
    Expect(input.GetUTF() == "end", "the end");
    PrintPart(end, "end", input.Position() - end, "");
    Expect(input.Position() == file->Length(), "the length of the file");
}

// The largest amount of memory that the action held at one time, in addition to what was there before.
template <class Action>
std::int64_t PeakOf(Action action) {
    const std::int64_t before = HeapUse();
    ForgetPeak();
    action();
    return HeapPeak() - before;
}

struct MemoryUse {
    std::int64_t Writing;
    std::int64_t Reading;
};

MemoryUse WriteAndRead(const std::filesystem::path& path, std::int32_t steps) {
    MemoryUse use{};
    use.Writing = PeakOf([&] { Write(path, steps); });
    use.Reading = PeakOf([&] { Read(path, steps); });
    std::cout << Format(
        "  Everything came back equal. Most memory at one time: {0:#,##0} bytes to write it, {1:#,##0} "
        "to read it.\n\n",
        use.Writing, use.Reading);
    return use;
}

bool Run(const std::filesystem::path& path) {
    const MemoryUse small = WriteAndRead(path, 64 * kBuffer / kBytesOfStep);
    const MemoryUse large = WriteAndRead(path, 256 * kBuffer / kBytesOfStep);
    const bool hasGrown = large.Writing > small.Writing || large.Reading > small.Reading;
    std::cout << (hasGrown ? "FAILED: the longer race took more memory.\n"
                           : "The longer race took no more memory.\n");
    std::cout << Format("With its program and all libraries the process held {0:#,##0} bytes at most.\n",
                        Statistics::ProcessInformation::OfThisProcess().PeakWorkingSet);
    return !hasGrown;
}

}  // namespace

constexpr std::string_view Usage =
    R"(sections    writes a file of nested sections, reads it back, and measures the memory
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("sections-" + std::to_string(getpid()));
    bool isGood = false;
    try {
        isGood = Run(path);
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
    }
    std::filesystem::remove(path);
    return isGood ? 0 : 1;
}
