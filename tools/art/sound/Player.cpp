/*
 * Renders one layer of one note into samples. For each sample Play takes a raw value from Source,
 * passes it through Sieves and scales it by a gain that follows Envelope. The curves are looked at
 * once in kStride samples, when Move sets the wave and the filters for the samples to come. Move
 * has to run before the first Next, because the wave's step starts at 0 and the filters are not
 * tuned. Envelope, Source and Sieves keep references to the Sounding, which must outlive them.
 */
#include "tools/art/sound/Player.h"

#include <cmath>
#include <optional>

#include "tools/art/sound/Mouth.h"
#include "tools/art/sound/Noise.h"
#include "tools/art/sound/PluckedString.h"

namespace Art {

namespace {

using Varnis::Trigonometry::Sin;

constexpr double kTurn = 2 * std::numbers::pi;
constexpr std::size_t kStride = 16;  // samples between two looks at the curves
constexpr double kLongest = 600;

// A layer with the note that it plays.
struct Sounding {
    const Layer& layer;
    const Note& note;
    double length;  // seconds
    double pitch;   // Hz
    double shift;

    double Number(std::string_view name, double otherwise) const {
        return layer.options.Number(name, otherwise);
    }
    // The value of an option. One that is written as a multiple of the pitch comes back in Hz.
    double At(std::string_view name, double time, double otherwise) const {
        const Curve* const curve = layer.options.Find(name);
        if (curve == nullptr) return otherwise;
        return curve->At(time, length) * (curve->IsTimesPitch() ? pitch : 1);
    }
};

// How loud a layer is, from its attack to the end of its release.
class Envelope {
public:
    explicit Envelope(const Sounding& sounding)
        : sounding_(sounding),
          attack_(std::max(sounding.Number("attack", 0.002), 1e-4)),
          decay_(sounding.Number("decay", 0)),
          sustain_(sounding.Number("sustain", decay_ > 0 ? 0 : 1)),
          release_(sounding.Number("release", decay_ > 0 ? 0 : 0.02)) {
        // Without a decay the layer ends at length + release, by default 0.02 s after the note.
        // With nothing but a decay of 0.3 it ends at 0.002 + 0.3 = 0.302 s, however long the note
        // is. If it both decays to silence and has a release, the earlier end counts.
        const bool isHeld = release_ > 0 || decay_ == 0 || sustain_ > 0;
        const double held = isHeld ? sounding.length + release_ : HUGE_VAL;
        const double rings = decay_ > 0 && sustain_ == 0 ? attack_ + decay_ : HUGE_VAL;
        end_ = std::min(held, rings);
    }

    double End() const noexcept { return end_; }

    double At(double time) const {
        // A straight rise over the attack, and a fade in the last 4 ms, since a decay alone would
        // still leave a small jump at the end.
        const double edges = std::min({1.0, time / attack_, std::max(0.0, end_ - time) / 0.004});
        double loud = sounding_.At("level", time, 1) * sounding_.note.loud * edges;
        // A string has a decay of its own.
        if (decay_ > 0 && sounding_.layer.wave != Wave::Pluck) {
            // exp(-6.9) is about 0.001: after decay_ seconds, what lies above sustain_ has fallen
            // by 60 dB.
            loud *= sustain_ + (1 - sustain_) * std::exp(-6.9 * std::max(0.0, time - attack_) / decay_);
        }
        if (release_ == 0 || time <= sounding_.length) return loud;
        // Squared, so a quarter is left halfway through the release. A release_ of 0 has returned
        // above and is not divided by.
        return loud * std::pow(std::max(0.0, 1 - (time - sounding_.length) / release_), 2);
    }

private:
    const Sounding& sounding_;
    const double attack_;
    // Has to be declared before sustain_ and release_, whose defaults depend on it.
    const double decay_;
    const double sustain_;
    const double release_;
    double end_;
};

// Rounds the jump of a wave at `phase` 0, which would sound harsh.
double Corner(double phase, double step) {
    phase -= std::floor(phase);
    // Climbs from 0 to 1 in the last step before the jump, and from -1 back to 0 in the first step
    // after it. The saw falls from 1 to -1 there, and subtracting this brings both sides to 0. A
    // step of 0 fits neither case, so nothing is divided by it.
    if (phase < step) return -std::pow(phase / step - 1, 2);
    return phase > 1 - step ? std::pow((phase - 1) / step + 1, 2) : 0;
}

double WaveAt(Wave wave, double phase, double step, double width) {
    const double part = phase - std::floor(phase);
    switch (wave) {
        case Wave::Sine:
            return Sin(kTurn * part);
        case Wave::Triangle:
            // Starts at 0 and rises as the sine does: 1 at phase 0.25, 0 at 0.5 and -1 at 0.75.
            return 1 - 4 * std::abs(std::round(phase - 0.25) - (phase - 0.25));
        case Wave::Pulse:
            return (part < width ? 2 : 0) - 2 * width - Corner(part, step) + Corner(part - width, step);
        default:
            return 2 * part - 1 - Corner(part, step);
    }
}

// The sound before it is filtered.
class Source {
public:
    Source(const Sounding& sounding, std::uint32_t seed)
        : sounding_(sounding),
          wave_(sounding.layer.wave),
          width_(sounding.Number("width", 0.5)),
          speed_(sounding.Number("speed", 5.5)),
          ratio_(sounding.Number("ratio", 1)),
          noise_(seed * 7919) {
        if (wave_ == Wave::Mouth)
            mouth_.emplace(sounding.note.syllable, sounding.length, sounding.Number("size", 1));
        if (wave_ == Wave::Pluck) {
            string_.emplace(sounding.pitch, sounding.Number("decay", 0.1), sounding.Number("low", 6000));
        }
    }

    void Move(double time) {
        // "hz" takes the place of the note's pitch, so shift has to be applied here;
        // sounding_.pitch already contains it.
        const double hz = sounding_.layer.options.Find("hz") != nullptr
                              ? sounding_.At("hz", time, 0) * sounding_.shift
                              : sounding_.pitch * sounding_.At("tune", time, 1);
        // Semitones become octaves for exp2. The vibrato grows to its full depth over the first
        // quarter of a second.
        const double vibrato = sounding_.At("vibrato", time, 0) / 12 * std::min(1.0, time * 4);
        step_ = hz / kRate * std::exp2(vibrato * Sin(kTurn * speed_ * time));
        bend_ = sounding_.At("fm", time, 0) / kTurn;
        if (mouth_) mouth_->Move(time);
    }

    double Next() {
        phase_ += step_;
        second_ += step_ * ratio_;
        if (wave_ == Wave::Noise) return noise_.Next();
        // A string keeps the pitch it was built with; what Move works out does not reach it.
        if (string_) return string_->Next();
        const double bent = bend_ != 0 ? phase_ + bend_ * Sin(kTurn * second_) : phase_;
        const double value = WaveAt(wave_, bent, step_, width_);
        if (!mouth_) return value;
        // The "breath" option adds noise in proportion to the voice, on top of the letter's own
        // breath.
        const double breath = mouth_->Breath() + breathing_ * mouth_->Voice();
        return mouth_->Next(value * mouth_->Voice() + noise_.Next() * breath);
    }

private:
    const Sounding& sounding_;
    const Wave wave_;
    const double width_;
    const double speed_;
    const double ratio_;
    const double breathing_ = sounding_.Number("breath", 0);
    Noise noise_;
    std::optional<Mouth> mouth_;
    std::optional<PluckedString> string_;
    double phase_ = 0;
    double second_ = 0;  // of the wave that bends the first one
    double step_ = 0;
    double bend_ = 0;
};

// The filters "low", "high" and "band" of the layer, one after the other.
class Sieves {
public:
    explicit Sieves(const Sounding& sounding) : sounding_(sounding), q_(sounding.Number("q", 0.7)) {
        // A string takes "low" as the edge of the finger.
        if (sounding.layer.wave == Wave::Pluck) return;
        // The filters run in this order, whatever the order in the source.
        for (const std::string_view name : {"low", "high", "band"}) {
            if (sounding.layer.options.Find(name) != nullptr) sieves_.push_back({name, {}});
        }
    }

    void Move(double time) {
        for (Sieve& sieve : sieves_) sieve.filter.Tune(sounding_.At(sieve.name, time, 0), q_);
    }

    double Next(double value) {
        for (auto& [name, filter] : sieves_) {
            filter.Feed(value);
            value = name == "low" ? filter.low : name == "high" ? filter.high : filter.EvenBand();
        }
        return value;
    }

private:
    struct Sieve {
        std::string_view name;
        Filter filter;
    };

    const Sounding& sounding_;
    const double q_;
    std::vector<Sieve> sieves_;
};

}  // namespace

Samples Play(const Layer& layer, const Note& note, double shift, std::uint32_t seed) {
    // Pitch 69 is 440 Hz, so 72 is 440 * 2^(3/12), about 523 Hz.
    const double pitch = 440 * std::exp2((note.pitch - 69) / 12) * shift;
    const Sounding sounding{layer, note, layer.options.Number("for", note.length), pitch, shift};
    const Envelope envelope(sounding);
    const double delay = layer.options.Number("at", 0);
    // Put as a negation so that NaN is refused too. An endless envelope, with HUGE_VAL as its end,
    // fails the last test.
    if (!(delay >= 0 && envelope.End() >= 0 && delay + envelope.End() < kLongest)) {
        Refuse(layer.place, "this has no length, or sounds too long");
    }

    Source source(sounding, seed);
    Sieves sieves(sounding);
    // The gain reaches its goals at whole strides, so the last slope may end after the envelope
    // does. The extra stride leaves room for it to come down to 0.
    Samples samples(static_cast<std::size_t>((delay + envelope.End()) * kRate) + kStride);
    double loud = 0;
    double slope = 0;
    const std::size_t begin = static_cast<std::size_t>(delay * kRate);
    for (std::size_t i = begin; i < samples.size(); ++i) {
        if ((i - begin) % kStride == 0) {
            const double time = static_cast<double>(i - begin) / kRate;
            // Aims at the loudness one stride ahead, so the gain moves in straight lines instead
            // of jumping at each look. Starting from the present `loud` keeps rounding errors from
            // adding up.
            slope = (envelope.At(time + static_cast<double>(kStride) / kRate) - loud) / kStride;
            source.Move(time);
            sieves.Move(time);
        }
        samples[i] = static_cast<float>(sieves.Next(source.Next()) * loud);
        loud += slope;
    }
    return samples;
}

}  // namespace Art
