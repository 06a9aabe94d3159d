#pragma once

#include <iosfwd>
#include <string>
#include <vector>

namespace Play {

// Prints lines, and below them a board that is redrawn in its place. There is no board in a file or a pipe.
class Terminal {
public:
    // Writes to the standard output.
    Terminal();
    Terminal(std::ostream& output, bool hasBoard) : output_(output), hasBoard_(hasBoard) {}
    ~Terminal();
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    bool HasBoard() const noexcept { return hasBoard_; }
    void Print(const std::string& line);
    // Lines that are wider than the terminal are cut off. An empty list removes the board.
    void SetBoard(std::vector<std::string> lines);

private:
    std::string Board() const;

    std::ostream& output_;
    const bool hasBoard_;
    std::vector<std::string> board_;
};

}  // namespace Play
