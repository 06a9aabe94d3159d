/*
 * Parses a battle script into a map from tick and player to what that player does from then on.
 * The constructor splits the text into lines and hands each to a LineReader, from which tick,
 * player, stick and the remaining words are taken in that order. Errors start without a position
 * and get file and line on their way out. Since the map is sorted, the lines may stand in any
 * order in the text.
 */
#include "simulation/headless/InputScript.h"

#include <algorithm>
#include <sstream>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "simulation/model/records/FixedText.h"
#include "simulation/model/systems/Commands.h"

namespace Simulation {
namespace {

using Varnis::FormatException;

// More than a year of play.
constexpr int LastTickOfAll = 1'000'000'000;

// One line, word by word. All functions raise FormatException without file and line.
class LineReader {
public:
    explicit LineReader(const std::string& line) : words_(line) {}

    bool Next(std::string& word) { return static_cast<bool>(words_ >> word); }

    // Both ends of the range are allowed. The name serves only the message: a tick of 0 gives "0"
    // is no tick.
    int Integer(std::string_view name, int min, int max) {
        const std::string word = Required(name);
        int value = 0;
        if (!Varnis::TryParseNumber(word, value) || value < min || value > max)
            throw FormatException("\"" + word + "\" is no " + std::string(name));
        return value;
    }

    Lockstep::Fixed Decimal(std::string_view name) {
        const std::string word = Required(name);
        Lockstep::Fixed value;
        if (!ReadFixed(word, value)) throw FormatException("\"" + word + "\" is no number");
        return value;
    }

    Lockstep::Fixed Stick() {
        const Lockstep::Fixed value = Decimal("stick");
        if (value < -1 || value > 1) throw FormatException("the stick goes from -1 to 1");
        return value;
    }

private:
    // Reports a line that ends too early: "30 0 -0.5" has a single stick value, so the second call
    // of Stick fails here.
    std::string Required(std::string_view name) {
        std::string word;
        if (!Next(word)) throw FormatException("the " + std::string(name) + " is missing");
        return word;
    }

    std::istringstream words_;
};

// Pairs each word with the member that it sets, so a further button needs only a further row.
constexpr std::pair<std::string_view, Lockstep::ButtonState Input::*> Buttons[] = {
    {"Jump", &Input::Jump},
    {"Rush", &Input::Rush},
    {"Skill", &Input::Skill},
};

// Takes the command's own arguments from the line, so that the caller goes on with the word behind
// them.
std::unique_ptr<Lockstep::CommandBase> ReadCommand(const std::string& name, LineReader& line) {
    if (name != "CommandTest") throw FormatException("there is no button and no command \"" + name + "\"");
    auto command = std::make_unique<CommandTest>();
    command->testFP = line.Decimal("number of " + name);
    return command;
}

ScriptedInput ReadInput(LineReader& line) {
    ScriptedInput input;
    input.Input.Direction.X = line.Stick();
    input.Input.Direction.Y = line.Stick();
    // A word that is no button must be a command, and ReadCommand raises for unknown ones. Buttons
    // and commands may be mixed.
    for (std::string word; line.Next(word);) {
        const auto button = std::find_if(std::begin(Buttons), std::end(Buttons),
                                         [&](const auto& known) { return known.first == word; });
        if (button != std::end(Buttons)) {
            input.Input.*button->second = true;
            continue;
        }
        // Created with the first command, since null tells that there is none.
        if (!input.Commands) input.Commands = std::make_shared<Lockstep::CompoundCommand>();
        input.Commands->Commands.push_back(ReadCommand(word, line));
    }
    return input;
}

}  // namespace

InputScript::InputScript(std::string_view file, std::string_view text) {
    std::istringstream lines{std::string(text)};
    int number = 0;
    for (std::string content; std::getline(lines, content);) {
        ++number;
        // Without a '#', find gives npos, and the minimum keeps the whole line. In "1 0 0 1 # go",
        // it is found at 8, and the 8 characters before it stay.
        content.resize(std::min(content.find('#'), content.size()));
        if (Varnis::CUtils::Trim(content).empty()) continue;
        try {
            LineReader line(content);
            const int tick = line.Integer("tick", 1, LastTickOfAll);
            const int player = line.Integer("player", 0, Input::MAX_COUNT - 1);
            // emplace leaves an existing entry alone and returns false, so a second line for the
            // same tick and player is an error instead of being dropped silently.
            if (!inputs_.emplace(std::pair(tick, player), ReadInput(line)).second)
                throw FormatException("the player has another line for this tick");
            playerCount_ = std::max(playerCount_, player + 1);
        } catch (const FormatException& error) {
            throw FormatException(std::string(file) + ":" + std::to_string(number) + ": " + error.what());
        }
    }
}

const ScriptedInput* InputScript::Find(int tick, int player) const noexcept {
    const auto found = inputs_.find({tick, player});
    return found == inputs_.end() ? nullptr : &found->second;
}

}  // namespace Simulation
