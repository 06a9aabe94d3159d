#include "platform/desktop/window/SystemWindow.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

#include "platform/desktop/window/Events.h"
#include "platform/desktop/window/GamePads.h"
#include "platform/desktop/window/PretendedScreen.h"

namespace Desktop {

using Varnis::Geometry::Rectangle;
using Varnis::Geometry::Size2D;

namespace {

[[noreturn]] void Fail(const std::string& what) {
    throw std::runtime_error(what + ": " + SDL_GetError());
}

// The video drivers for the displays that this process can use. SDL knows others, but their windows are
// invisible.
std::string Displays() {
    const auto isSet = [](const char* variable) {
        const char* const value = std::getenv(variable);
        return value != nullptr && *value != 0;
    };
    std::string displays = isSet("DISPLAY") ? "x11" : "";
    if (isSet("WAYLAND_DISPLAY")) displays += displays.empty() ? "wayland" : ",wayland";
    if (displays.empty()) throw std::runtime_error("There is no display");
    return displays;
}

// SDL is never shut down: graphics drivers do not survive being loaded twice.
void StartSystem() {
    constexpr std::pair<const char*, const char*> kHints[] = {
        // Fingers do not also arrive as a mouse, nor the mouse as a finger.
        {SDL_HINT_TOUCH_MOUSE_EVENTS, "0"},
        {SDL_HINT_MOUSE_TOUCH_EVENTS, "0"},
        // Unfinished text may have any length, and the input method shows its candidates.
        {SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"},
        {SDL_HINT_IME_SHOW_UI, "1"},
        {SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0"},
        // The click that gives the window its focus counts in the game, too.
        {SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"},
        // Ctrl+C in the terminal ends the program, as SDL does not catch it.
        {SDL_HINT_NO_SIGNAL_HANDLERS, "1"},
    };
    for (const auto& [hint, value] : kHints) SDL_SetHint(hint, value);
    SDL_SetHint(SDL_HINT_VIDEODRIVER, Displays().c_str());
    if (SDL_Init(SDL_INIT_VIDEO) != 0) Fail("The display cannot be reached");
    // A machine where game pads cannot be reached still has a keyboard.
    SDL_Init(SDL_INIT_GAMECONTROLLER);
}

// The wanted size, or what the display has room for beside its bars.
Size2D FirstSize(const Size2D& wanted) {
    // What the title and the borders of a window take at most. The system only tells when there is one.
    constexpr Size2D kFrame = {16, 48};
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return wanted;
    return {std::min(wanted.X, room.w - kFrame.X), std::min(wanted.Y, room.h - kFrame.Y)};
}

SDL_Window* CreateWindow(const SystemWindow::Settings& settings) {
    StartSystem();
    SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    const Size2D size = FirstSize(settings.size);
    SDL_Window* const window =
        SDL_CreateWindow(settings.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.X,
                         size.Y, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window == nullptr) Fail("The window cannot be opened");
    return window;
}

void* CreateContext(SDL_Window* window) {
    void* const context = SDL_GL_CreateContext(window);
    if (context == nullptr) Fail("There is no OpenGL 3.3");
    return context;
}

// F11, or Alt and Enter.
bool ChangesFullScreen(const SDL_Event& event) {
    if (event.type != SDL_KEYDOWN) return false;
    const SDL_Keysym& key = event.key.keysym;
    const bool isEnter = key.scancode == SDL_SCANCODE_RETURN || key.scancode == SDL_SCANCODE_KP_ENTER;
    return key.scancode == SDL_SCANCODE_F11 || (isEnter && (key.mod & KMOD_ALT) != 0);
}

}  // namespace

SystemWindow::SystemWindow(const Settings& settings)
    : pretended_(settings.pretended),
      window_(CreateWindow(settings), &SDL_DestroyWindow),
      context_(CreateContext(window_.get()), &SDL_GL_DeleteContext),
      screen_(pretended_ ? std::make_unique<PretendedScreen>(pretended_->size) : nullptr),
      pads_(std::make_unique<GamePads>()) {
    // SDL starts with text input on.
    SDL_StopTextInput();
    SDL_GL_SetSwapInterval(0);
    Measure();
}

SystemWindow::~SystemWindow() = default;

void SystemWindow::Measure() {
    // A window that is minimised may have no size.
    const auto sizeOf = [this](void (*measure)(SDL_Window*, int*, int*)) {
        Size2D size;
        measure(window_.get(), &size.X, &size.Y);
        return Size2D(std::max(size.X, 1), std::max(size.Y, 1));
    };
    fit_.units = sizeOf(&SDL_GetWindowSize);
    fit_.pixels = sizeOf(&SDL_GL_GetDrawableSize);
    fit_.picture = pretended_ ? pretended_->size : fit_.pixels;
}

std::vector<Window::Event> SystemWindow::Poll() {
    std::vector<Window::Event> arrived;
    SDL_PumpEvents();
    const Size2D before = fit_.picture;
    Measure();
    if (fit_.picture != before) arrived.push_back(RestingPointer(fit_));
    SDL_Event event;
    while (SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0) Read(event, arrived);
    if (hidesPointer_ && (SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON_RMASK) == 0) {
        hidesPointer_ = false;
        SDL_ShowCursor(SDL_ENABLE);
    }
    return arrived;
}

void SystemWindow::Read(const SDL_Event& event, std::vector<Window::Event>& arrived) {
    if (ChangesFullScreen(event)) {
        if (event.key.repeat == 0) SetFullScreen(!IsFullScreen());
    } else if (event.type == SDL_MOUSEMOTION && IsPutBack(event.motion)) {
        return;
    } else if (event.type != SDL_WINDOWEVENT) {
        ReadEvent(event, fit_, arrived);
        pads_->Read(event, arrived);
    } else if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED ||
               event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
        hasFocus_ = event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED;
        arrived.push_back(Window::FocusChange{hasFocus_});
    }
}

// While the right button is held, the mouse looks around, and a pointer at the edge of the window goes on
// from its middle. Returns true for a motion that only comes from that. Tablets and remote screens put the
// pointer back to where it was; then it stops at the edge.
bool SystemWindow::IsPutBack(const SDL_MouseMotionEvent& motion) {
    constexpr int kEdge = 8;
    if ((motion.state & SDL_BUTTON_RMASK) == 0) return false;
    const Size2D& size = fit_.units;
    const bool isPutBack =
        hidesPointer_ && (std::abs(motion.xrel) > size.X / 3 || std::abs(motion.yrel) > size.Y / 3);
    if (std::min(motion.x, motion.y) < kEdge || motion.x >= size.X - kEdge || motion.y >= size.Y - kEdge) {
        hidesPointer_ = true;
        SDL_ShowCursor(SDL_DISABLE);
        SDL_WarpMouseInWindow(window_.get(), size.X / 2, size.Y / 2);
    }
    return isPutBack;
}

Rectangle SystemWindow::SafeArea() const {
    return pretended_ ? pretended_->SafeArea() : Rectangle(0, 0, fit_.picture.X, fit_.picture.Y);
}

bool SystemWindow::IsMinimised() const {
    return (SDL_GetWindowFlags(window_.get()) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN)) != 0;
}

bool SystemWindow::IsFullScreen() const {
    return (SDL_GetWindowFlags(window_.get()) & SDL_WINDOW_FULLSCREEN) != 0;
}

void SystemWindow::SetFullScreen(bool isFullScreen) {
    // "DESKTOP" keeps the resolution of the display.
    SDL_SetWindowFullscreen(window_.get(), isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

std::string SystemWindow::PrintedOn(Window::Key key) const {
    const SDL_Keycode printed = SDL_GetKeyFromScancode(CodeOf(key));
    // Keyboards for other scripts have Latin letters, too.
    const bool isReadable = printed > SDLK_SPACE && printed < SDLK_DELETE;
    return isReadable ? SDL_GetKeyName(printed) : std::string(Window::NameOf(key));
}

void SystemWindow::BeginTyping(const Rectangle& caret) {
    const Rectangle place = fit_.ToWindow(caret);
    const SDL_Rect rectangle = {place.X, place.Y, place.Width, place.Height};
    SDL_SetTextInputRect(&rectangle);
    if (!IsTyping()) SDL_StartTextInput();
}

void SystemWindow::EndTyping() {
    SDL_StopTextInput();
}

bool SystemWindow::IsTyping() const {
    return SDL_IsTextInputActive() == SDL_TRUE;
}

std::string SystemWindow::Clipboard() const {
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), &SDL_free);
    return text != nullptr ? text.get() : "";
}

void SystemWindow::SetClipboard(const std::string& text) {
    SDL_SetClipboardText(text.c_str());
}

void SystemWindow::Present() {
    if (screen_ != nullptr) screen_->Show(fit_.Place());
    SDL_GL_SwapWindow(window_.get());
    if (screen_ != nullptr) screen_->Bind();
}

bool SystemWindow::PaceBy(int frameRate) {
    SDL_DisplayMode mode = {};
    SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(window_.get()), 0), &mode);
    // The rate is a whole number: a display that shows 59.94 pictures a second reports 59.
    const int pictures = static_cast<int>(std::lround(static_cast<double>(mode.refresh_rate) / frameRate));
    const bool isMultiple = pictures > 0 && std::abs(mode.refresh_rate - pictures * frameRate) <= pictures;
    // Some systems accept an interval of several pictures and still show each frame for one, so ask what is
    // set.
    if (isMultiple && SDL_GL_SetSwapInterval(pictures) == 0 && SDL_GL_GetSwapInterval() == pictures)
        return true;
    SDL_GL_SetSwapInterval(0);
    return false;
}

}  // namespace Desktop
