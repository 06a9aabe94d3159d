#include <array>
#include <cmath>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <map>
#include <set>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/FightController.h"
#include "framework/core/stream/FileStream.h"
#include "platform/desktop/sound/SoundRecorder.h"
#include "simulation/model/ViewEvents.schema.h"
#include "tools/art/SourceFile.h"
#include "tools/art/sound/Loudness.h"
#include "tools/art/sound/Studio.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/PlayedMatch.h"

namespace Pictures {

namespace {

using Sound::Voice;
namespace fs = std::filesystem;

// The parts that are recorded separately. The first one has all sounds.
constexpr std::array Parts = {"all", "own", "counts", "others", "voice", "music"};

// Records all parts at once. Also writes down when each sound begins, and what happened to the player.
class Ears final : public Sound::ISpeakers {
public:
    Ears() {
        const Art::Score score = Art::ReadScore(Art::SourcesIn("art/sound"));
        for (const Art::Take& take : Art::TakesOf(score)) groups_[take.name] = take.piece->group;
    }

    // Starts recording into new files.
    void Begin(const fs::path& folder) {
        End();
        fs::create_directories(folder);
        folder_ = folder;
        for (const char* const part : Parts)
            recorders_.push_back(
                std::make_unique<Desktop::SoundRecorder>(folder / (std::string(part) + ".wav")));
        sounds_.clear();
        moments_.clear();
        time_ = 0;
    }
    void Note(std::string moment) { moments_.push_back({time_, std::move(moment)}); }
    // Ends the recording and prints its loudness.
    void End() {
        if (recorders_.empty()) return;
        recorders_.clear();
        WriteSounds();
        WriteMoments();
        for (const char* const part : Parts) Measure(part);
    }

    void Play(std::span<const Voice> voices, double seconds) override {
        time_ += seconds;
        for (const Voice& voice : voices)
            if (known_.insert(voice.number).second)
                sounds_.push_back({time_, NameOf(voice), PartOf(voice), 20 * std::log10(voice.gain)});
        for (std::size_t part = 0; part < recorders_.size(); ++part) {
            std::vector<Voice> own;
            for (const Voice& voice : voices)
                if (part == 0 || PartOf(voice) == Parts[part]) own.push_back(voice);
            recorders_[part]->Play(own, seconds);
        }
    }

private:
    static std::string NameOf(const Voice& voice) {
        // All voices of the engine are AudioClips.
        return static_cast<const Engine::AudioClip&>(*voice.clip).Name();
    }
    std::string_view PartOf(const Voice& voice) const {
        const auto found = groups_.find(NameOf(voice));
        const std::string_view group = found != groups_.end() ? std::string_view(found->second) : "";
        if (group == "music" || group == "voice") return group;
        if (!voice.from) return "counts";
        constexpr float beside = 2;  // the listener stands where the player does
        return voice.from->Length() < beside ? "own" : "others";
    }

    void WriteSounds() const {
        std::ofstream list(folder_ / "sounds.txt");
        list << std::fixed << std::setprecision(2);
        for (const Begun& sound : sounds_)
            list << sound.Time << " s\t" << sound.Name << '\t' << sound.Part << '\t' << sound.Decibels
                 << " dB\n";
    }
    // Writes each moment with the sounds that began near it. The rules report a moment when it is certain, up
    // to a tenth of a second after it was visible.
    void WriteMoments() const {
        constexpr double before = 0.15, behind = 0.05;
        std::ofstream list(folder_ / "moments.txt");
        list << std::fixed << std::setprecision(2);
        int silent = 0;
        for (const Moment& moment : moments_) {
            std::string heard;
            for (const Begun& sound : sounds_)
                if (sound.Part == "own" && sound.Time > moment.Time - before &&
                    sound.Time < moment.Time + behind)
                    heard += " " + sound.Name;
            list << moment.Time << " s\t" << moment.What << ":" << heard << '\n';
            silent += heard.empty();
        }
        if (!moments_.empty())
            std::cout << folder_.string() << ": " << moments_.size() << " moments, " << silent
                      << " of them silent\n";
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

    struct Begun {
        double Time;
        std::string Name;
        std::string_view Part;
        double Decibels;
    };
    struct Moment {
        double Time;
        std::string What;
    };

    std::map<std::string, std::string> groups_;  // by the names of clips
    std::vector<std::unique_ptr<Desktop::SoundRecorder>> recorders_;
    std::set<std::uint64_t> known_;
    fs::path folder_;
    std::vector<Begun> sounds_;
    std::vector<Moment> moments_;
    double time_ = 0;
};

// Tells Ears what happens to the runner that the camera follows.
class Witness {
public:
    explicit Witness(Ears& ears) : ears_(ears) {
        using namespace Simulation;
        const auto own = [](const auto& event) { return event.PlayerRef; };
        On<EventPlayerJump>("jumps", own);
        On<EventPlayerRush>("rushes", own);
        On<EventPlayerHitDown>("is hit", own);
        On<EventSkillReleaseEvent>("uses a skill", own);
        On<EventDieEvent>("falls into the water", [](const auto& event) { return event.role.PlayerRef; });
        On<EventRebirthEvent>("comes back", [](const auto& event) { return event.playerRef; });
        On<EventBounceEvent>("meets an obstacle", [](const auto& event) {
            const Role* const role = ::Fight::FightBase::VerifiedFrame()->TryGet<Role>(event.otherEntity);
            return role ? role->PlayerRef : -1;
        });
    }

private:
    template <class TEvent, class Player>
    void On(const char* what, Player playerOf) {
        events_.push_back(Fight::BattleRuns::Instance().Runners().Events().Of<TEvent>().Subscribe(
            [this, what, playerOf](TEvent& event) {
                const Fight::FightController* const course = Fight::FightBase::FightCtrl();
                if (course && course->IsLocalPlayer(playerOf(event))) ears_.Note(what);
            }));
    }

    Ears& ears_;
    std::vector<Varnis::Subscription> events_;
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
    const Witness witness(*ears);
    match.BeginMatch(FindCourse(map));
    ears->Begin(folder / "start");
    match.PlayUntil(Quen::HUDType::GameCountDown, 0);
    ears->Begin(folder / "race");
    match.PlayUntil(Quen::HUDType::GameRoundOver, afterwards);
    ears->End();
}

}  // namespace Pictures
