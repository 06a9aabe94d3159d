#include "tools/art/sound/SoundBundles.h"

#include "framework/core/threading/ForEachAtOnce.h"
#include "framework/core/util/TextOrder.h"
#include "platform/engine/Application.h"
#include "tools/art/SourceFile.h"
#include "tools/art/sound/Studio.h"

namespace Art {

Maker SoundBundles() {
    const auto make = [](IOutput& output) {
        const Score score = ReadScore(SourcesIn("art/sound"));
        std::vector<Recording> recordings = Record(score, TakesOf(score));
        const Engine::AssetKinds& kinds = Engine::Application::Current().Bundles().Kinds();
        Varnis::ForEachAtOnce(recordings, [&](const Recording& recording) {
            const std::string name = Varnis::ToLower(recording.clip->Name());
            Engine::BundleWriter bundle("audio/" + name + ".ab", kinds);
            bundle.Add(recording.clip);
            output.Write(bundle);
        });
    };
    return {"sound", {"art/sound", "tools/art/sound", "platform/sound"}, make};
}

}  // namespace Art
