#pragma once

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <initializer_list>
#include <utility>

#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/player/Player.h"
#include "framework/uikit/text/TextField.h"
#include "tests/framework/uikit/NamesCheck.h"
#include "tests/platform/fonts/SmallFont.h"
#include "tools/art/ui/UiSources.h"

namespace Kui {

// A root without a window. Tests write the package "Test" for it, in the language of art/ui.
class UiTest : public testing::Test {
protected:
    UiTest() : folder_(std::filesystem::temp_directory_path() / ("ui" + std::to_string(getpid()))) {}
    ~UiTest() override { std::filesystem::remove_all(folder_); }

    // Makes the package from these files: their names in its folder, and their texts.
    void Load(std::initializer_list<std::pair<std::string, std::string>> files) {
        std::filesystem::create_directories(folder_);
        std::ofstream(folder_ / "styles.txt") << "body:\n  Size: 40\n  Colour: Ink\n";
        for (const auto& [name, text] : files) {
            const std::filesystem::path file = folder_ / "Test" / name;
            std::filesystem::create_directories(file.parent_path());
            std::ofstream(file) << text;
        }
        const Art::UiSources sources(folder_, palette_);
        const auto made = sources.Make("Test");
        descriptor = made.Descriptor;
        const auto sheet = made.Sheets.at(0);
        root->Packages().Add(descriptor, "Test", [sheet](const std::string&, const std::string&) {
            return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(sheet);
        });
    }
    // Creates a component of the package and adds it to the root.
    Ref<Component> Show(const std::string& item) {
        const Ref<Component> made = root->Packages().Create("ui://Test/" + item);
        root->AddChild(made);
        return made;
    }

    Fonts::Font font{Fonts::ReadFont(Fonts::SmallFontBytes())};
    const Ref<Root> root = MakeRef<Root>(font);
    Player player{root};
    std::vector<std::uint8_t> descriptor;

private:
    const std::filesystem::path folder_;
    const Art::Palette palette_{"art/palette.txt"};
};

// What happened, as lines in their order.
class Story {
public:
    auto Tells(std::string what) {
        return [this, what] { lines_.push_back(what); };
    }
    std::vector<std::string> Take() { return std::exchange(lines_, {}); }

private:
    std::vector<std::string> lines_;
};
using Lines = std::vector<std::string>;

}  // namespace Kui
