#include "tools/art/ui/TextCheck.h"

#include <set>

#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/text/TextField.h"

namespace Art {

namespace {

using namespace Kui;

class TextCheck {
public:
    TextCheck(const UiSources& sources, Fonts::Font& font) : root_(MakeRef<Root>(font)), sources_(sources) {
        const auto sheet = Engine::Texture::Create(1, 1);
        const auto load = [sheet](const std::string&, const std::string&) {
            return Varnis::Task<std::shared_ptr<Engine::Asset>>::FromResult(sheet);
        };
        for (const std::string& package : sources.Packages())
            root_->Packages().Add(sources.MakeWithoutSheets(package), package, load);
    }

    void Read(const std::string& language, const LanguageTexts& texts) {
        language_ = language;
        root_->Packages().SetTexts(texts);
        for (const std::string& address : sources_.Components()) {
            const Ref<Component> component = root_->Packages().Create(address);
            Check(*component, address + ": ");
            for (const auto& controller : component->Controllers())
                for (int page = 0; page < static_cast<int>(controller->Pages().size()); ++page) {
                    controller->Select(page);
                    Check(*component, address + ": ");
                }
        }
    }

    std::vector<std::string> Take() { return {found_.begin(), found_.end()}; }

private:
    void Check(const Component& component, const std::string& path) {
        for (const Ref<Node>& child : component.Children()) {
            if (const auto inner = child.As<Component>()) Check(*inner, path + child->Name() + "/");
            const auto field = child.As<TextField>();
            if (field && !field->Fits())
                found_.insert(path + child->Name() + " (" + language_ + "): " + field->Text());
        }
    }

    const Ref<Root> root_;
    const UiSources& sources_;
    std::string language_;
    std::set<std::string> found_;
};

}  // namespace

std::vector<std::string> TextsThatDoNotFit(const UiSources& sources, Fonts::Font& font) {
    TextCheck check(sources, font);
    check.Read("zh_cn", sources.Chinese());
    check.Read("en", sources.English());
    return check.Take();
}

}  // namespace Art
