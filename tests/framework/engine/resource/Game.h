#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "platform/engine/Application.h"

namespace Code::System {

// An application whose frames are stepped by hand. It keeps the errors and warnings that were logged.
class Game {
public:
    explicit Game(Engine::Application::Settings settings = {}) : application(Logged(std::move(settings))) {}

    void Step(int frames = 1, std::chrono::nanoseconds frameTime = std::chrono::milliseconds(10)) {
        for (int i = 0; i < frames; ++i) application.Loop().Step(frameTime);
    }

    // Returns the errors and warnings since the last call.
    std::vector<std::string> Complaints() { return std::exchange(complaints_, {}); }

private:
    Engine::Application::Settings Logged(Engine::Application::Settings settings) {
        settings.log = [this](Engine::LogLevel level, const std::string& text) {
            if (level != Engine::LogLevel::Information) complaints_.push_back(text);
        };
        return settings;
    }

    std::vector<std::string> complaints_;

public:
    Engine::Application application;
};

}  // namespace Code::System
