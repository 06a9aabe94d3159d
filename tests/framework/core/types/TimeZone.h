#pragma once

#include <cstdlib>
#include <ctime>
#include <optional>
#include <string>

namespace Varnis {

// The clock of this machine shows the time of another place, as long as this object exists: "UTC-8" is eight
// hours ahead.
class TimeZone {
public:
    explicit TimeZone(const char* zone) {
        if (const char* const former = std::getenv("TZ")) former_ = former;
        Set(zone);
    }
    ~TimeZone() { Set(former_ ? former_->c_str() : nullptr); }
    TimeZone(const TimeZone&) = delete;
    TimeZone& operator=(const TimeZone&) = delete;

private:
    static void Set(const char* zone) {
        zone != nullptr ? setenv("TZ", zone, 1) : unsetenv("TZ");
        tzset();
    }

    std::optional<std::string> former_;
};

}  // namespace Varnis
