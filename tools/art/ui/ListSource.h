#pragma once

#include "tools/art/ui/EnglishSource.h"

namespace Art {

// What only lists have, besides a Size:
//
//     Row: rank_row                  the component that its rows are made of
//     Layout: grid 3                 column (when nothing is said), row, or grid with so many columns,
//                                    or with as many as fit
//     Gap: 16 8                      between columns, and between lines; one number for both
//     Margin: 8                      around all rows; or for left, top, right and bottom
//     Choice: several                how many rows taps select: one (when nothing is said), several or none
//     Stretches: yes                 rows get as wide as there is room; side by side, as high
//     Scrolls: no                    for one that has room for all
//     Selects: tabs                  the controller whose page is that of the chosen row
//     Rows:                          that are there from the beginning, each with its name
//       sign:
//         Text: 签到
//         English: Sign in
//         Picture: calendar
class ListSource {
public:
    using Line = Varnis::TextNode;

    ListSource(const LineValues& values, EnglishSource& english) : values_(values), english_(english) {}

    // False for what all children have.
    bool ReadField(const Line& line, Kui::NodePlan& node);

private:
    void ReadLayout(const Line& line, Kui::ListPlan& list) const;
    void ReadRows(const Line& lines, const Kui::NodePlan& node, Kui::ListPlan& list);

    const LineValues& values_;
    EnglishSource& english_;
};

}  // namespace Art
