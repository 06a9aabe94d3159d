#include "app/play/Terminal.h"

#include <iostream>
#include <unistd.h>

namespace Play {
namespace {

// Moves the cursor up by `lines` lines, and erases everything below it.
std::string Erase(std::size_t lines) {
    return lines == 0 ? "" : "\x1b[" + std::to_string(lines) + "F\x1b[J";
}

}  // namespace

Terminal::Terminal() : Terminal(std::cout, isatty(STDOUT_FILENO) != 0) {}

Terminal::~Terminal() {
    SetBoard({});
}

void Terminal::Print(const std::string& line) {
    output_ << Erase(board_.size()) + line + '\n' + Board() << std::flush;
}

void Terminal::SetBoard(std::vector<std::string> lines) {
    if (!hasBoard_ || lines == board_) return;
    const std::string erase = Erase(board_.size());
    board_ = std::move(lines);
    output_ << erase + Board() << std::flush;
}

std::string Terminal::Board() const {
    if (board_.empty()) return {};
    // Switches the wrapping of long lines off for the board.
    std::string text = "\x1b[?7l";
    for (const std::string& line : board_) text += line + '\n';
    return text + "\x1b[?7h";
}

}  // namespace Play
