#pragma once

#include <memory>
#include <string>

#include "framework/engine/tools/LogMessages.h"
#include "platform/engine/debug/DebugGui.h"
#include "platform/engine/scene/Component.h"

namespace Varnis::Engine3D {

// Shows the log on the screen, for developers. Five quick presses at one place show and hide it. It lists the
// newest messages, the last one on top, and shows the whole text of a message that is clicked. It does
// nothing except in debug builds, since players press quickly, too.
//
// The base of two classes, which differ in the messages that they keep. The window is written with the font
// of Application::DebugGui.
class ConsoleLog : public ::Engine::Component {
public:
    using Component::Component;

    static constexpr int FocusOpenClickCount = 5;

    bool isDrawGui = false;
    // The text of the message that was clicked last.
    const std::string& logText() const noexcept { return logText_; }
    void ClearLogMsgList();

protected:
    // Begins to put messages into `messages`, which may outlive the component.
    virtual Subscription Listen(::Engine::Log& log, std::shared_ptr<LogMessages> messages) const = 0;
    void BeginToListen();

private:
    using DebugGui = ::Engine::DebugGui;
    using Vector2 = DebugGui::Vector2;
    using Rectangle = DebugGui::Rectangle;
    using Shown = const LogMessages::List& (LogMessages::*)() const noexcept;

    void OnEnabled() override;
    void OnDisabled() override { pass_ = nullptr; }

    void OnGui(DebugGui& gui);
    void WindowFunction(DebugGui& gui, const Vector2& screen, const Rectangle& window);
    void DrawList(DebugGui& gui, const Rectangle& area);
    void DrawDetails(DebugGui& gui, const Rectangle& area);

    const std::shared_ptr<LogMessages> messages_ = std::make_shared<LogMessages>();
    Shown logShowMsg_ = &LogMessages::logAllMsg;
    std::string logText_;
    Vector2 logScrollPosition_;
    Vector2 logContentScrollPosition_;
    Subscription listening_;
    Subscription pass_;
};

// Keeps every message from its creation on.
class ConsoleLogOutput final : public ConsoleLog {
public:
    using ConsoleLog::ConsoleLog;

private:
    void OnCreated() override { BeginToListen(); }
    Subscription Listen(::Engine::Log& log, std::shared_ptr<LogMessages> messages) const override;
};

}  // namespace Varnis::Engine3D

namespace Kavra::Client::Engine {

// The console of the game. It keeps plain messages and errors, from its first frame on.
class ConsoleLogOutput final : public Varnis::Engine3D::ConsoleLog {
public:
    using ConsoleLog::ConsoleLog;

private:
    void OnStart() override { BeginToListen(); }
    Varnis::Subscription Listen(::Engine::Log& log,
                                std::shared_ptr<Varnis::Engine3D::LogMessages> messages) const override;
};

}  // namespace Kavra::Client::Engine
