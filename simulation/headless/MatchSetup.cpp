/*
 * Draws up to three courses from the table. After each draw, all courses of the same type leave
 * the candidates, so no type comes twice, and the loop ends early when none are left.
 */
#include "simulation/headless/MatchSetup.h"

#include "platform/lockstep/numbers/FixedRandom.h"

namespace Simulation {

std::vector<Course> ChooseCourses(int seed) {
    auto chance = Lockstep::FixedRandom::FromSeed(seed);
    std::vector<Course> left(Courses.begin(), Courses.end());
    std::vector<Course> chosen;
    while (chosen.size() < 3 && !left.empty()) {
        chosen.push_back(left[static_cast<std::size_t>(chance.Next(0, static_cast<int>(left.size())))]);
        std::erase_if(left, [&](const Course& course) { return course.Type == chosen.back().Type; });
    }
    return chosen;
}

}  // namespace Simulation
