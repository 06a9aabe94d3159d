#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <stdexcept>
#include <typeindex>
#include <vector>

#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/stream/BitStream.h"

namespace Lockstep {

class FrameBase;

// Something that a player wants done once, apart from the input of every tick. It travels to all clients, and
// the rules execute it in the same tick everywhere.
class CommandBase {
public:
    virtual ~CommandBase() = default;
    virtual void Serialize(BitStream& stream) = 0;
    virtual void Execute(FrameBase& frame, EntityRef entity) = 0;
};

// Reads and writes commands. A type travels as its number in the order of Add, which has to be the same for
// all clients. Returned commands are used again.
class CommandFactory {
public:
    CommandFactory();

    template <class T>
    void Add() {
        if (!numbers_.emplace(typeid(T), static_cast<std::uint8_t>(types_.size())).second)
            throw std::invalid_argument("this type of command is there already");
        types_.push_back({[] { return std::unique_ptr<CommandBase>(new T()); }, {}});
    }

    // Raises std::invalid_argument for a type that was never added.
    void Write(BitStream& stream, CommandBase& command) const;
    // Raises std::invalid_argument or std::out_of_range when the stream holds no command. A used command
    // keeps its old fields until its Serialize replaces them.
    std::unique_ptr<CommandBase> Read(BitStream& stream);
    void Return(std::unique_ptr<CommandBase> command);

private:
    std::unique_ptr<CommandBase> Read(BitStream& stream, int depth);

    struct Type {
        std::unique_ptr<CommandBase> (*Make)();
        std::vector<std::unique_ptr<CommandBase>> Free;
    };
    std::vector<Type> types_;
    std::map<std::type_index, std::uint8_t> numbers_;
};

// Several commands in one, since a tick takes at most one command from each player. They are executed in
// their order.
class CompoundCommand : public CommandBase {
public:
    // How deep commands may lie in compounds. Reading raises std::invalid_argument for a deeper one.
    static constexpr int MaxDepth = 4;

    std::vector<std::unique_ptr<CommandBase>> Commands;

    void Serialize(BitStream&) override {}
    void Execute(FrameBase& frame, EntityRef entity) override {
        for (const auto& command : Commands) command->Execute(frame, entity);
    }
};

}  // namespace Lockstep
