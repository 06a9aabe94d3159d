#include <algorithm>
#include <filesystem>
#include <iostream>
#include <string>
#include <termios.h>
#include <unistd.h>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Help.h"
#include "framework/scripts/EventDiary.h"
#include "framework/scripts/EventStringBuilder.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/UnitTemplates.schema.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/ZoneEvents.schema.h"
#include "zone/data/root/DataRootFiles.h"

namespace {

using namespace Varnis;
using namespace Varnis::EventTrigger;
using Orbel::Data::ZoneDataFactory;

// A scene, or events for units.
struct Owner {
    std::string Name;
    std::vector<Ref<IEventDataNode>> Events;
    std::vector<Ref<IEnvironmentVar>> Variables;
};

std::vector<Owner> OwnersIn(const std::filesystem::path& root, std::vector<std::string>& faults) {
    std::vector<Owner> owners;
    const auto datas = Orbel::Data::ZoneEditor::ReadDataRoot(std::filesystem::absolute(root), faults);
    for (const auto& [id, scene] : datas.Scenes)
        owners.push_back({scene->Name.Str(),
                          {scene->Events->begin(), scene->Events->end()},
                          {scene->EnvironmentVars->begin(), scene->EnvironmentVars->end()}});
    for (const auto& [id, events] : datas.UnitEvents)
        owners.push_back({events->Name.Str(), {events->Events->begin(), events->Events->end()}, {}});
    std::erase_if(owners, [](const Owner& owner) { return owner.Events.empty(); });
    return owners;
}

// Reads keys without waiting for the end of a line.
class Keys {
public:
    Keys() : isTerminal_(tcgetattr(STDIN_FILENO, &former_) == 0) {
        termios single = former_;
        single.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO);
        if (isTerminal_) tcsetattr(STDIN_FILENO, TCSANOW, &single);
    }
    Keys(const Keys&) = delete;
    Keys& operator=(const Keys&) = delete;
    ~Keys() {
        if (isTerminal_) tcsetattr(STDIN_FILENO, TCSANOW, &former_);
    }

    // False at the end of the input, and after "q".
    static bool Wait() {
        char key = 0;
        return read(STDIN_FILENO, &key, 1) == 1 && key != 'q';
    }

private:
    termios former_{};
    bool isTerminal_;
};

// Prints an event in the colours of a terminal.
void Show(const IEventDataNode& event) {
    const XmlDocument text = EventStringBuilder::FunctionDocument(event);
    std::cout << "\n== " << event.GetEventName().Str() << "\n" << event.GetEventComment().Str() << "\n";
    for (const pugi::xml_node part : text->document_element()) {
        const std::string_view color = part.attribute("color").value();
        const char* const code = color == EventStringBuilder::KeywordColor    ? "\x1b[94m"
                                 : color == EventStringBuilder::ConstantColor ? "\x1b[91m"
                                 : color == EventStringBuilder::CommentColor  ? "\x1b[32m"
                                                                              : "";
        std::cout << code
                  << (part.type() == pugi::node_element ? XmlUtil::GetXmlNodeText(part) : part.value())
                  << (*code != 0 ? "\x1b[0m" : "");
    }
    std::cout << "\n";
}

void Play(const Owner& owner) {
    constexpr int longestWaitMS = 600'000;
    bool isNews = false;
    int time = 0;
    EventDiary host(owner.Name, [&](const std::string& line) {
        if (!isNews) std::cout << Format("-- {0:F3} s\n", time / 1000.0);
        isNews = true;
        std::cout << line << "\n";
    });
    for (const auto& variable : owner.Variables)
        host.SetEnvironmentVar(variable->GetKey(), variable->GetValue());
    host.Bind(owner.Events);
    const Keys keys;
    while (std::cout.flush() && Keys::Wait()) {
        isNews = false;
        for (const int end = time + longestWaitMS; !isNews && time < end;) {
            ++time;
            host.Update(1);
        }
        if (!isNews) {
            std::cout << "Nothing happens any more.\n";
            return;
        }
    }
}

int Run(const std::vector<std::string>& arguments) {
    const std::filesystem::path root = arguments.empty() ? "data/GameEditor/data" : arguments[0];
    if (arguments.size() > 3 || !std::filesystem::is_directory(root)) {
        std::cerr << "events [ROOT [OWNER [EVENT]]]\n";
        return 2;
    }
    ZoneDataFactory::Factory();  // makes the types known
    std::vector<std::string> faults;
    const std::vector<Owner> owners = OwnersIn(root, faults);
    for (const std::string& fault : faults) std::cerr << fault << "\n";
    if (arguments.size() < 2) {
        for (const Owner& owner : owners) {
            std::cout << owner.Name << "\n";
            for (const auto& event : owner.Events)
                std::cout << Format("    {0,-16}{1}\n", event->GetEventName(), event->GetEventComment());
        }
        return faults.empty() ? 0 : 1;
    }
    const auto owner = std::ranges::find(owners, arguments[1], &Owner::Name);
    if (owner == owners.end()) throw Exception("Nobody called " + arguments[1] + " has events.");
    for (const auto& event : owner->Events)
        if (arguments.size() < 3 || event->GetEventName() == arguments[2]) Show(*event);
    std::cout << "\nA key goes on, q ends.\n";
    Play(*owner);
    return 0;
}

}  // namespace

constexpr std::string_view Usage =
    R"(events [ROOT]                    lists the events of a data root by their owners; otherwise of data/GameEditor/data
events ROOT OWNER [EVENT]        shows those of an owner from that list, or only one, and runs them: with each key,
                                 time goes on to the next thing that happens, until "q" or the end of the input
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    Exception::SetStackDepth(0);
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const std::exception& error) {
        std::cerr << "events: " << error.what() << '\n';
        return 1;
    }
}
