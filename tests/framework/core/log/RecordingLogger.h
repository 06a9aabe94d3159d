#pragma once

#include <string>
#include <vector>

#include "framework/core/log/Logger.h"

// Keeps the texts that it is told to print.
class RecordingLogger : public Varnis::Log::Logger {
public:
    explicit RecordingLogger(const Varnis::Value& owner = "log") : Logger(owner) {}

    void PrintText(std::string_view text, Varnis::Log::LoggerLevel level) override {
        texts.emplace_back(text);
        levels.push_back(level);
        InvokeAttachLogger([&](Logger& log) { log.PrintText(text, level); });
    }

    // Returns all texts since the last call, as one.
    std::string Take() {
        std::string all;
        for (const std::string& text : texts) all += text;
        texts.clear();
        levels.clear();
        return all;
    }

    std::vector<std::string> texts;
    std::vector<Varnis::Log::LoggerLevel> levels;
};
