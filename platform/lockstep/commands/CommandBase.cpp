/*
 * Turns commands into a stream and back, with a byte for the type in front of a command's own
 * fields. A compound is followed by a byte for its count and then by its inner commands in the
 * same form, so Write, Read and Return call themselves for these. Read prefers an object that
 * Return has put on the free list of its type.
 */
#include "platform/lockstep/commands/CommandBase.h"

namespace Lockstep {

CommandFactory::CommandFactory() {
    // Compounds thereby get number 0, and types added later begin at 1.
    Add<CompoundCommand>();
}

void CommandFactory::Write(BitStream& stream, CommandBase& command) const {
    const auto number = numbers_.find(typeid(command));
    if (number == numbers_.end()) throw std::invalid_argument("no such type of command");
    std::uint8_t type = number->second;
    stream.Serialize(type);
    command.Serialize(stream);
    if (auto* const compound = dynamic_cast<CompoundCommand*>(&command)) {
        auto count = static_cast<std::uint8_t>(compound->Commands.size());
        // The cast keeps only the lowest byte, so 256 commands would become 0; the comparison
        // catches this.
        if (count != compound->Commands.size()) throw std::length_error("too many commands in one");
        stream.Serialize(count);
        for (const auto& inner : compound->Commands) Write(stream, *inner);
    }
}

std::unique_ptr<CommandBase> CommandFactory::Read(BitStream& stream) {
    return Read(stream, 0);
}

std::unique_ptr<CommandBase> CommandFactory::Read(BitStream& stream, int depth) {
    std::uint8_t number = 0;
    stream.Serialize(number);
    // The outermost command has depth 0, so one at depth 4 is still read and one at depth 5 is
    // refused.
    if (number >= types_.size() || depth > CompoundCommand::MaxDepth)
        throw std::invalid_argument("no such type of command");
    Type& type = types_[number];
    std::unique_ptr<CommandBase> command;
    if (type.Free.empty()) {
        command = type.Make();
    } else {
        command = std::move(type.Free.back());
        type.Free.pop_back();
    }
    command->Serialize(stream);
    if (auto* const compound = dynamic_cast<CompoundCommand*>(command.get())) {
        std::uint8_t count = 0;
        stream.Serialize(count);
        for (; count > 0; --count) compound->Commands.push_back(Read(stream, depth + 1));
    }
    return command;
}

void CommandFactory::Return(std::unique_ptr<CommandBase> command) {
    if (!command) return;
    if (auto* const compound = dynamic_cast<CompoundCommand*>(command.get())) {
        for (auto& inner : compound->Commands) Return(std::move(inner));
        // Read only appends to this list, so it has to be empty before the compound is used again.
        compound->Commands.clear();
    }
    const CommandBase& returned = *command;
    types_[numbers_.at(typeid(returned))].Free.push_back(std::move(command));
}

}  // namespace Lockstep
