/*
 * Makes one bundle for each take of the score: it reads the score, plays all takes, and writes
 * each recording under the name of its take in small letters. The takes point into the score,
 * which therefore has to live until the last bundle is written.
 */
#include "tools/art/sound/SoundBundles.h"

#include "framework/core/threading/ForEachAtOnce.h"
#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "tools/art/SourceFile.h"
#include "tools/art/sound/Studio.h"

namespace Art {

bool IsOfCourse(const Piece& piece) {
    return std::filesystem::path(piece.place.file).stem() == "course";
}

Maker SoundBundles() {
    const auto make = [](IOutput& output) {
        const Score score = ReadScore(SourcesIn("art/sound"));
        const std::vector<Take> takes = TakesOf(score);
        std::vector<Recording> recordings = Record(score, takes);
        const Engine::AssetKinds& kinds = Engine::Application::Current().Bundles().Kinds();
        Varnis::ForEachAtOnce(recordings, [&](const Recording& recording) {
            // Record puts the recording of takes[i] at i, and the address of the element gives i.
            // This needs a reference into the vector, not a copy.
            const Take& take = takes[static_cast<std::size_t>(&recording - recordings.data())];
            const std::string name = Varnis::ToLower(take.name);
            Engine::BundleWriter bundle((IsOfCourse(*take.piece) ? "audio/level/" : "audio/") + name + ".ab",
                                        kinds);
            bundle.Add(recording.clip);
            output.Write(bundle);
        });
    };
    return {"sound", {"art/sound", "tools/art/sound", "platform/sound"}, make};
}

}  // namespace Art
