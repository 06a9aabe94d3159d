#pragma once

#include <vector>

namespace Art {

// A burst of noise that runs round a delay and loses its edge there.
class PluckedString {
public:
    // `decay` is in seconds. `edge` is how sharp the finger is, in Hz.
    PluckedString(double hz, double decay, double edge);

    double Next();

private:
    std::vector<double> line_;
    std::size_t at_ = 0;
    double loss_;
    double slide_;
    double last_ = 0;
    double in_ = 0;
    double out_ = 0;
};

}  // namespace Art
