#include <array>
#include <cmath>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <map>
#include <set>

#include "framework/core/stream/FileStream.h"
#include "platform/desktop/sound/SoundRecorder.h"
#include "tools/art/SourceFile.h"
#include "tools/art/sound/Loudness.h"
#include "tools/art/sound/Studio.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/PlayedMatch.h"

namespace Pictures {

namespace {

using Sound::Voice;
namespace fs = std::filesystem;

// What one hears, apart from each other. The first one is everything.
constexpr std::array Parts = {"all", "own", "counts", "others", "voice", "music"};

// Records all parts at once, and writes down when which sound begins.
class Ears final : public Sound::ISpeakers {
public:
    Ears() {
        const Art::Score score = Art::ReadScore(Art::SourcesIn("art/sound"));
        for (const Art::Take& take : Art::TakesOf(score)) groups_[take.name] = take.piece->group;
    }

    // Into files of its own, from now on.
    void Begin(const fs::path& folder) {
        End();
        fs::create_directories(folder);
        folder_ = folder;
        for (const char* const part : Parts)
            recorders_.push_back(
                std::make_unique<Desktop::SoundRecorder>(folder / (std::string(part) + ".wav")));
        list_.open(folder / "sounds.txt");
        list_ << std::fixed << std::setprecision(2);
        time_ = 0;
    }
    // Says how loud it was.
    void End() {
        if (recorders_.empty()) return;
        recorders_.clear();
        list_.close();
        for (const char* const part : Parts) Measure(part);
    }

    void Play(std::span<const Voice> voices, double seconds) override {
        time_ += seconds;
        for (const Voice& voice : voices)
            if (known_.insert(voice.number).second && list_.is_open())
                list_ << time_ << " s\t" << NameOf(voice) << '\t' << PartOf(voice) << '\t'
                      << 20 * std::log10(voice.gain) << " dB\n";
        for (std::size_t part = 0; part < recorders_.size(); ++part) {
            std::vector<Voice> own;
            for (const Voice& voice : voices)
                if (part == 0 || PartOf(voice) == Parts[part]) own.push_back(voice);
            recorders_[part]->Play(own, seconds);
        }
    }

private:
    static std::string NameOf(const Voice& voice) {
        const auto* const clip = dynamic_cast<const Engine::AudioClip*>(voice.clip.get());
        return clip ? clip->Name() : "";
    }
    std::string_view PartOf(const Voice& voice) const {
        const auto found = groups_.find(NameOf(voice));
        const std::string_view group = found != groups_.end() ? std::string_view(found->second) : "";
        if (group == "music" || group == "voice") return group;
        if (!voice.from) return "counts";
        constexpr float beside = 2;  // the listener stands where the player does
        return voice.from->Length() < beside ? "own" : "others";
    }

    void Measure(const std::string& part) const {
        const std::vector<std::uint8_t> bytes =
            Varnis::IO::ReadAllBytes((folder_ / (part + ".wav")).string());
        constexpr std::size_t head = 44;
        std::vector<Art::Samples> sides(2);
        float peak = 1e-6f;
        for (std::size_t i = head; i + 1 < bytes.size(); i += 2) {
            const auto sample = static_cast<std::int16_t>(bytes[i] | bytes[i + 1] << 8);
            sides[(i - head) / 2 % 2].push_back(static_cast<float>(sample) / 32768);
            peak = std::max(peak, std::abs(sides[(i - head) / 2 % 2].back()));
        }
        std::cout << std::fixed << std::setprecision(1) << (folder_ / part).string() << ": "
                  << Art::ProgrammeLoudnessOf(sides) << " LUFS, peak " << 20 * std::log10(peak) << " dB\n";
    }

    std::map<std::string, std::string> groups_;  // of clips
    std::vector<std::unique_ptr<Desktop::SoundRecorder>> recorders_;
    std::set<std::uint64_t> known_;
    fs::path folder_;
    std::ofstream list_;
    double time_ = 0;
};

}  // namespace

void RecordHeard(std::string_view map, const fs::path& folder) {
    constexpr double atHome = 30;
    constexpr float afterwards = 8;
    const auto ears = std::make_shared<Ears>();
    ClientScreen client({.size = {480, 270}}, true, ears);
    client.LogIn("Chestnut");
    client.Settle(3);
    ears->Begin(folder / "lobby");
    client.Settle(atHome);
    ears->End();
    PlayedMatch match(client);
    match.BeginMatch(FindCourse(map));
    match.PlayUntil(Quen::HUDType::GameCountDown, 0);
    ears->Begin(folder / "race");
    match.PlayUntil(Quen::HUDType::GameRoundOver, afterwards);
    ears->End();
}

}  // namespace Pictures
