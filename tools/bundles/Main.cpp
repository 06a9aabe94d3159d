#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <span>
#include <string>
#include <unistd.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Help.h"
#include "platform/engine/Application.h"
#include "tools/art/bundles/Workshop.h"
#include "tools/art/canvas/CanvasFiles.h"
#include "tools/art/course/CourseBundles.h"
#include "tools/art/course/KindsMaker.h"
#include "tools/art/effects/EffectBundles.h"
#include "tools/art/figures/FigureBundles.h"
#include "tools/art/fonts/FontBundles.h"
#include "tools/art/places/PlaceBundles.h"
#include "tools/art/puppets/PuppetBundles.h"
#include "tools/art/sound/SoundBundles.h"
#include "tools/art/sound/SoundList.h"
#include "tools/art/ui/UiBundles.h"
#include "tools/art/wanted/StandIns.h"

namespace {

constexpr std::string_view Usage =
    R"(bundles               makes the bundles of art/ whose sources have changed, into build/art
bundles make MAKER    makes those of one maker
bundles show FILE     lists what is in a bundle
)";

// All makers of bundles. A new one has to be added here.
std::vector<Art::Maker> Makers() {
    std::vector<Art::Maker> makers = {
        Art::CanvasFiles(),  Art::EffectBundles(),      Art::FigureBundles(), Art::FontBundles(),
        Art::PlaceBundles(), Art::PuppetBundles(),      Art::SoundBundles(),  Art::StandIns(),
        Art::UiBundles(),    Art::ObstacleKindsMaker(), Art::SoundList(),
    };
    std::ranges::move(Art::CourseBundles(), std::back_inserter(makers));
    return makers;
}

void Show(const std::string& file) {
    Engine::Application application;
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes(file);
    const auto bundle = application.Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
    std::cout << bundle->Name() << ", " << bytes.size() << " bytes\n";
    for (const auto& item : bundle->Items())
        std::cout << (item.IsListed ? "  " : "    ")
                  << application.Bundles().Kinds().KindOf(*item.Asset)->Name << " " << item.Asset->Name()
                  << "\n";
}

// Runs a maker in a process of its own. This name for the program has no letters that a shell would take
// for its own.
bool Start(const std::string& maker) {
    return std::system(Varnis::Format("/proc/{0}/exe make {1}", getpid(), maker).c_str()) == 0;
}

int Run(const std::vector<std::string>& arguments) {
    const Art::Workshop workshop(Makers(), {"tools/art/bundles", "platform/engine/bundles",
                                            "platform/engine/assets", "platform/engine/scene/Fields.h"});
    if (arguments.empty()) return workshop.MakeAll(Start) ? 0 : 1;
    if (arguments.size() == 2 && arguments[0] == "make") {
        workshop.Make(arguments[1]);
    } else if (arguments.size() == 2 && arguments[0] == "show") {
        Show(arguments[1]);
    } else {
        std::cerr << Usage;
        return 2;
    }
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    Varnis::Exception::SetStackDepth(0);
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
