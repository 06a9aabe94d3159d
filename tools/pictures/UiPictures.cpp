#include <algorithm>
#include <stdexcept>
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
    explicit Screen(const Varnis::Geometry::Size2D& size, int notch = 0)
        : studio_({.size = size, .lostLeft = notch}),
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
        const auto load = [name, sheets = files.Sheets](const std::string& asset, const std::string&) {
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

namespace {

// What the words of a command line say.
struct Wish {
    explicit Wish(std::span<const std::string_view> words) : Address("ui://" + std::string(words[0])) {
        for (const std::string_view word : words.subspan(1)) {
            const std::size_t end = std::min(word.find('='), word.size());
            const std::string_view name = word.substr(0, end),
                                   value = word.substr(std::min(end + 1, word.size()));
            if (word == "english")
                IsEnglish = true;
            else if (name == "screen")
                SetSize(value);
            else if (name == "notch")
                Notch = Number(value);
            else if (end < word.size())
                Pages.emplace_back(name, value);
            else
                throw std::invalid_argument("Nobody knows what \"" + std::string(word) + "\" is for");
        }
    }

    std::string Address;
    bool IsEnglish = false;
    bool IsOnScreen = false;
    Varnis::Geometry::Size2D Size = {1920, 1080};
    int Notch = 0;  // on the left
    std::vector<std::pair<std::string, std::string>> Pages;

private:
    static int Number(std::string_view text) { return std::stoi(std::string(text)); }
    void SetSize(std::string_view text) {
        IsOnScreen = true;
        Size = {Number(text.substr(0, text.find('x'))), Number(text.substr(text.find('x') + 1))};
    }
};

// "btn_add/button" is the controller "button" of the child "btn_add".
void SelectPage(const Ref<Component>& component, const std::string& path, const std::string& page) {
    const std::size_t end = path.rfind('/');
    const auto owner =
        end == std::string::npos ? component : component->Child<Component>(path.substr(0, end));
    const auto controller = owner ? owner->Controller(path.substr(end + 1)) : nullptr;
    if (!controller) throw std::invalid_argument("There is no controller \"" + path + "\"");
    controller->Select(page);
    if (controller->Selected() < 0) throw std::invalid_argument("There is no page \"" + page + "\"");
}

}  // namespace

void DrawComponent(std::span<const std::string_view> words, const std::filesystem::path& file) {
    const Wish wish(words);
    Screen screen(wish.Size, wish.Notch);
    if (wish.IsEnglish) screen.SpeakEnglish();
    const auto component = screen.Stage().Packages().Create(wish.Address);
    if (!component) throw std::invalid_argument("There is no component " + wish.Address);
    screen.Stage().AddChild(component);
    for (const auto& [path, page] : wish.Pages) SelectPage(component, path, page);
    // Before that, the root does not know the screen.
    screen.Studio().Frame();
    if (wish.IsOnScreen) {
        const Rectangle& safe = screen.Stage().SafeArea();
        component->SetSize(safe.Size());
        component->SetPosition(safe.Location());
        screen.Studio().Save(file);
    } else {
        constexpr int Margin = 48;
        component->SetPosition(Vector2(Margin));
        const Vector2 size = component->Size() + Vector2(2 * Margin);
        screen.Studio().Save(file, {std::min(static_cast<int>(size.X), wish.Size.X),
                                    std::min(static_cast<int>(size.Y), wish.Size.Y)});
    }
}

}  // namespace Pictures
