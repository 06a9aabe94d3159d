#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "client/data/RaceRows.schema.h"
#include "gate/server/Lobby.h"

namespace Gate::Server {

// What the courses of the battles say about time, so that nobody gets one that he cannot have run. They are
// read from the folder of the tables, when somebody asks first.
class Courses {
public:
    using Row = Kavra::Data::Rows::Map;

    explicit Courses(const Lobby& lobby);

    // The best runner at top speed, on the straight way from the start to the finish. A course without a
    // finish has no time at all.
    std::optional<Varnis::TimeSpan> Shortest(const Row& map) const;
    bool CanTake(const Row& map, std::int64_t milliseconds) const;

private:
    std::map<std::string, std::int64_t, std::less<>> shortest_;  // in milliseconds, by the name of the course
};

}  // namespace Gate::Server
