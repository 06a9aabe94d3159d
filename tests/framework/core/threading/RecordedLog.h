#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/log/LoggerFactory.h"

// Keeps the entries of all loggers of this test program, as "ERROR name - message", without call stacks.
class RecordedLog {
public:
    // Returns the entries since the last call.
    static std::vector<std::string> Take() {
        const std::scoped_lock lock(Shared().lock);
        return std::exchange(Shared().entries, {});
    }

private:
    struct Entries {
        std::mutex lock;
        std::vector<std::string> entries;
    };
    static Entries& Shared() {
        static auto& shared = *new Entries();
        return shared;
    }

    class Recorder : public Varnis::Log::Logger {
    public:
        using Logger::Logger;
        void PrintText(std::string_view text, Varnis::Log::LoggerLevel level) override {
            using enum Varnis::Log::LoggerLevel;
            const std::string name = level == DEBUG_     ? "DEBUG "
                                     : level == WARNNING ? "WARNNING "
                                     : level == ERROR_   ? "ERROR "
                                                         : "? ";
            const std::scoped_lock lock(Shared().lock);
            Shared().entries.push_back(name + std::string(text.substr(0, text.size() - 1)));
        }
    };
    class Factory : public Varnis::Log::LoggerFactory {
        Varnis::Ref<Varnis::Log::Logger> CreateLogger(const Varnis::Value& owner) override {
            return Varnis::MakeRef<Recorder>(owner);
        }
    };

    static bool Install() {
        Varnis::Exception::SetStackDepth(0);
        Varnis::Log::LoggerFactory::SetFactory(Varnis::MakeRef<Factory>());
        return true;
    }
    // Runs before the first entry, because a lazy logger keeps what the factory made for its first entry.
    inline static const bool installed = Install();
};
