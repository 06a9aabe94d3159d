/*
 * Checks the console logger on three kinds of standard output: a pseudo terminal, where it uses
 * colours, a captured stream, where it writes plain text, and a device that refuses all writing.
 * OutputTo swaps the descriptor for the first and last of these and restores it at the end of its
 * block.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <pty.h>
#include <termios.h>
#include <unistd.h>

#include "framework/core/log/ConsoleLogger.h"
#include "tests/framework/core/log/RecordingLogger.h"

using namespace Varnis;
using namespace Varnis::Log;

namespace {

// Redirects the standard output of this process while the object lives.
class OutputTo {
public:
    explicit OutputTo(int descriptor) : kept_(dup(STDOUT_FILENO)) {
        // Text still in the buffer belongs to the former output, so it must leave before the
        // descriptor changes.
        std::fflush(stdout);
        dup2(descriptor, STDOUT_FILENO);
    }
    ~OutputTo() {
        // Sends the buffered text to the temporary output; after the next line it would go to the
        // restored one.
        std::fflush(stdout);
        dup2(kept_, STDOUT_FILENO);
        close(kept_);
    }

private:
    // A duplicate of the former standard output, owned by this object and closed once it is
    // restored.
    int kept_;
};

}  // namespace

TEST(ConsoleLogger, ColoursByLevelOnATerminal) {
    int terminal = -1;
    int screen = -1;
    termios plain{};
    // In raw mode the terminal passes "\n" on unchanged instead of turning it into "\r\n", which
    // the expected text relies on.
    cfmakeraw(&plain);
    ASSERT_EQ(openpty(&screen, &terminal, nullptr, &plain, nullptr), 0);
    {
        const OutputTo output(terminal);
        ConsoleLogger log("log");
        for (std::uint32_t bit = 1; bit <= 256; bit *= 2)
            log.PrintText(std::to_string(bit) + "\n", static_cast<LoggerLevel>(bit));
    }
    // With this end closed, the loop below stops at a read error; otherwise it would wait for more
    // text.
    close(terminal);
    // A terminal returns its text in pieces, and an error after the last one.
    std::string shown;
    char piece[1000];
    for (ssize_t count = 0; (count = read(screen, piece, sizeof piece)) > 0;) shown.append(piece, count);
    close(screen);

    const std::string grey = "\x1b[37m", yellow = "\x1b[93m", red = "\x1b[91m", reset = "\x1b[0m";
    // Levels 1 to 4 are grey, 32 is yellow, and 64 and above are red. Levels 8 and 16 get no
    // colour, but the reset still follows them.
    EXPECT_EQ(shown, grey + "1\n" + reset + grey + "2\n" + reset + grey + "4\n" + reset + "8\n" + reset +
                         "16\n" + reset + yellow + "32\n" + reset + red + "64\n" + reset + red + "128\n" +
                         reset + red + "256\n" + reset);
}

TEST(ConsoleLogger, WritesPlainTextToAPipe) {
    testing::internal::CaptureStdout();
    ConsoleLogger("log").Error("x");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "log - x\n");
}

TEST(ConsoleLogger, LivesOnWithoutAConsole) {
    ConsoleLogger log("log");
    const auto attached = MakeRef<RecordingLogger>();
    log.Attach(attached);
    // Writing to this device fails as if the disk were full. The logger must survive that and
    // still pass the message to the attached one.
    const int full = open("/dev/full", O_WRONLY);
    {
        const OutputTo output(full);
        log.Info("unseen");
    }
    close(full);
    EXPECT_EQ(attached->Take(), "log - unseen\n");
}
