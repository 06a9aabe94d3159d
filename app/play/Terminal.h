#pragma once

#include <iosfwd>
#include <string>
#include <vector>

namespace Play {

// Lines that stay, and below them a board that is drawn anew in its place. In a file or a pipe there is no
// board.
class Terminal {
public:
    // Of this program's output.
    Terminal();
    Terminal(std::ostream& output, bool hasBoard) : output_(output), hasBoard_(hasBoard) {}
    ~Terminal();
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    bool HasBoard() const noexcept { return hasBoard_; }
    void Print(const std::string& line);
    // What the terminal is too narrow for is cut off. Without lines, the board is gone.
    void SetBoard(std::vector<std::string> lines);

private:
    std::string Board() const;

    std::ostream& output_;
    const bool hasBoard_;
    std::vector<std::string> board_;
};

}  // namespace Play
