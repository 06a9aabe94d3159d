#pragma once

#include <list>
#include <optional>

#include "app/ui/StoryModeArgs.h"
#include "framework/core/base/Text.h"
#include "framework/core/threading/Stay.h"

namespace Quen {

// Reports games of the story to the server, and collects their prizes. A result stays here until the server
// has answered all requests about it, so a lost connection costs no stars.
//
//     reports.Add(result);
//     co_await reports.Tell();     // the place is clear
//     co_await reports.Collect();  // what he has won is there
//
// Both tasks end without an error, also when the server does not answer.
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

    // Replaces a Send that is under way, which may wait for an answer over a lost connection.
    Varnis::Task<> Begin(bool collects);
    Varnis::Task<> Send(bool collects);

    std::list<Report> reports_;
    double next_ = 0;  // when the server takes the next game, as Loop().GameSeconds() tells it
    Varnis::Stay sending_;
    std::optional<Varnis::TaskCompletionSource<>> end_;  // for all who wait for Tell or Collect
};

}  // namespace Quen
