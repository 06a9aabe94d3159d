#include <vector>

#include "framework/uikit/RootFrames.h"
#include "framework/uikit/nodes/Button.h"
#include "tools/art/fonts/FontSource.h"
#include "tools/art/ui/UiSources.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Kui;

// The interface without a window, with all packages.
class Screen {
public:
    explicit Screen(const Varnis::Geometry::Size2D& size)
        : studio_(size),
          font_(Art::ReadFontSource("art/fonts/game.txt")),
          root_(MakeRef<Root>(font_)),
          frames_(root_) {
        const Art::Palette palette("art/palette.txt");
        const Art::UiSources sources("art/ui", palette);
        for (const std::string& package : sources.Packages()) Add(package, sources.Make(package));
        Engine::Surroundings& surroundings = studio_.Application().Surroundings();
        surroundings.HasFog = false;
        surroundings.SkyTop = surroundings.SkyLow = palette["Foam"];
        english_ = sources.English();
    }

    Root& Stage() { return *root_; }
    Pictures::Studio& Studio() { return studio_; }
    void SpeakEnglish() { root_->Packages().SetTexts(english_); }

private:
    void Add(const std::string& name, const Art::UiSources::PackageFiles& files) {
        std::vector<std::shared_ptr<Engine::Asset>> sheets;
        for (const auto& sheet : files.Sheets) sheets.push_back(Engine::Texture::Read(sheet));
        const auto load = [name, sheets](const std::string& asset, const std::string&) {
            const std::size_t index = std::stoul(asset.substr((name + "_atlas").size()));
            return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(sheets.at(index));
        };
        root_->Packages().Add(files.Descriptor, name, load);
    }

    Pictures::Studio studio_;
    Fonts::Font font_;
    const Ref<Root> root_;
    const RootFrames frames_;
    LanguageTexts english_;
};

void Draw(const std::filesystem::path& file, bool isEnglish) {
    Screen screen({1920, 1080});
    if (isEnglish) screen.SpeakEnglish();
    const auto page = screen.Stage().Packages().Create("ui://GalleryPackage/first");
    screen.Stage().AddChild(page);
    page->Child<Button>("pressed")->Controller("button")->Select("down");
    page->Child<Button>("off")->SetEnabled(false);
    page->Child<Component>("coins")->Controller("show_add")->Select("add");
    const auto gems = page->Child<Component>("gems");
    gems->Controller("show_add")->Select("add");
    gems->Child("icon")->SetIcon("ui://CommonPackage/gem");
    gems->Child("count")->SetText("360");
    const char* const names[] = {"团子", "栗子糖", "豆角"};
    const char* const scores[] = {"3,208", "2,960", "2,415"};
    for (int i = 0; i < 3; ++i) {
        const std::string number = std::to_string(i + 1);
        const auto row = page->Child<Button>("row_" + number);
        row->Child("rank")->SetText(number);
        row->Child("name")->SetText(names[i]);
        row->Child("score")->SetText(scores[i]);
        row->SetIcon("ui://GalleryPackage/face_" + number);
        row->SetSelected(i == 1);
    }
    screen.Studio().Frame();
    screen.Studio().Save(file);
}

}  // namespace

void DrawWidgets(const std::filesystem::path& file) {
    Draw(file, false);
}

void DrawEnglishWidgets(const std::filesystem::path& file) {
    Draw(file, true);
}

}  // namespace Pictures
