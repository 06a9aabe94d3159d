#pragma once

#include <list>
#include <optional>

#include "app/ui/Stay.h"
#include "app/ui/StoryModeArgs.h"
#include "framework/core/base/Text.h"

namespace Quen {

// What the server has to hear of games of the story, and what they bring. A result stays here until the
// server has answered all that it is asked about it: whoever loses the connection gets his stars when he is
// back.
//
//     reports.Add(result);
//     co_await reports.Tell();     // the place is clear
//     co_await reports.Collect();  // what he has won is there
//
// Both end without an error, also when the server says nothing.
class StoryReports {
public:
    using Result = Varnis::Ref<StoryModeArgs>;

    void Add(const Result& result);
    Varnis::Task<> Tell() { return Begin(false); }
    Varnis::Task<> Collect() { return Begin(true); }

private:
    struct Report {
        Varnis::Text Role;
        StoryReports::Result Result;
        bool IsTold = false;
    };

    // In the place of what is under way, which may wait for an answer over a connection that is gone.
    Varnis::Task<> Begin(bool collects);
    Varnis::Task<> Send(bool collects);

    std::list<Report> reports_;
    Stay sending_;
    std::optional<Varnis::TaskCompletionSource<>> end_;  // for all who wait
};

}  // namespace Quen
