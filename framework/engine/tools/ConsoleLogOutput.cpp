#include "framework/engine/tools/ConsoleLogOutput.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "platform/engine/Application.h"

namespace Varnis::Engine3D {

using ::Engine::Application;
using ::Engine::Colour;
using ::Engine::LogLevel;
using ::Engine::LogMessage;

namespace {

constexpr float RowHeight = 30;

constexpr std::string_view WindowBackgroundName = "控制台";
constexpr std::string_view clearBtnName = "清理Log";
constexpr std::string_view allLogBtnName = "全部Log";
constexpr std::string_view logBtnName = "打印Log";
constexpr std::string_view logErrBtnName = "报错Log";

Colour LogCloor(LogLevel type) {
    return type == LogLevel::Error ? Colour{255, 0, 0, 255} : Colour{};
}

}  // namespace

void ConsoleLog::BeginToListen() {
    Application& application = Application::Current();
    if (application.IsDebugBuild()) listening_ = Listen(application.Log(), messages_);
}

void ConsoleLog::OnEnabled() {
    Application& application = Application::Current();
    if (application.IsDebugBuild())
        pass_ = application.DebugGui().OnPass([this](DebugGui& gui) { OnGui(gui); });
}

void ConsoleLog::ClearLogMsgList() {
    messages_->Clear();
    logText_.clear();
}

void ConsoleLog::OnGui(DebugGui& gui) {
    for (const DebugGui::Press& press : gui.Presses())
        if (press.Count == FocusOpenClickCount) isDrawGui = !isDrawGui;
    if (!isDrawGui) return;
    const Vector2 screen = Application::Current().ScreenSize();
    const Rectangle window(0.3f * screen.X, 0, 0.7f * screen.X, 0.8f * screen.Y);
    gui.Window(window, WindowBackgroundName, [&] { WindowFunction(gui, screen, window); });
}

void ConsoleLog::WindowFunction(DebugGui& gui, const Vector2& screen, const Rectangle& window) {
    float left = 10;
    const auto button = [&](std::string_view name) {
        return gui.Button({std::exchange(left, left + 110), 25, 100, 20}, name);
    };
    if (button(clearBtnName)) ClearLogMsgList();
    if (button(allLogBtnName)) logShowMsg_ = &LogMessages::logAllMsg;
    if (button(logBtnName)) logShowMsg_ = &LogMessages::logMsg;
    if (button(logErrBtnName)) logShowMsg_ = &LogMessages::logErrMsg;
    DrawList(gui, {10, 60, window.Width - 13, 0.5f * screen.Y});
    const float details = 60 + 0.5f * screen.Y + 20;
    DrawDetails(gui, {10, details, window.Width - 13, window.Height - details});
}

void ConsoleLog::DrawList(DebugGui& gui, const Rectangle& area) {
    // Drawing may log messages itself, which the re-entrant lock allows.
    const std::scoped_lock lock(messages_->Lock());
    const LogMessages::List& list = (*messages_.*logShowMsg_)();
    const Vector2 size(area.Width - 17, RowHeight * static_cast<float>(list.size()) + 40);
    gui.ScrollView(area, logScrollPosition_, size, [&](const Rectangle& seen) {
        const auto end = static_cast<std::size_t>(seen.Bottom() / RowHeight) + 1;
        for (auto row = static_cast<std::size_t>(seen.Y / RowHeight); row < std::min(end, list.size());
             ++row) {
            const auto message = list[list.size() - 1 - row];
            const Rectangle place(0, RowHeight * static_cast<float>(row), size.X - 30, RowHeight);
            if (!gui.Button(place, message->condition, LogCloor(message->message.Level))) continue;
            logText_ = message->stackTrace();
            logContentScrollPosition_ = {};
        }
    });
}

void ConsoleLog::DrawDetails(DebugGui& gui, const Rectangle& area) {
    // A long call stack is higher than the window.
    const Vector2 size(area.Width, std::max(area.Height - 10, gui.HeightOf(logText_, area.Width)));
    gui.ScrollView(area, logContentScrollPosition_, size, [&](const Rectangle&) {
        gui.TextArea({0, 0, size.X, size.Y}, logText_);
    });
}

// ---- Its kinds

Subscription ConsoleLogOutput::Listen(::Engine::Log& log, std::shared_ptr<LogMessages> messages) const {
    return log.Listen([messages](const LogMessage& message) { messages->Add(message); });
}

}  // namespace Varnis::Engine3D

Varnis::Subscription Kavra::Client::Engine::ConsoleLogOutput::Listen(
    ::Engine::Log& log, std::shared_ptr<Varnis::Engine3D::LogMessages> messages) const {
    return log.ListenOnMainThread([messages](const ::Engine::LogMessage& message) {
        using ::Engine::LogLevel;
        if (message.Level == LogLevel::Information || message.Level == LogLevel::Error)
            messages->Add(message);
    });
}
