#include "app/battle/session/FightRuntime.h"

#include "app/battle/session/MatchManager.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/FightAudioModule.h"
#include "client/modules/GameDataModule.h"
#include "framework/core/util/SharedRandom.h"
#include "framework/core/util/TextOrder.h"
#include "framework/engine/PathIndexer.h"
#include "framework/engine/driver/EngineHelper.h"
#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "tables/sheets/GameDataManager.h"

namespace Fight {

using Code::System::Resource::ResourceSystem;
using Kavra::Client::Engine::PathIndexer;
using Kavra::Data::GameDataManager;
using Quen::GameGlobal;
using Simulation::SpeechType;
using Varnis::Task;

namespace {

// Keeps loaded assets, since all courses use the same ones.
class ResourceRuntime final : public ResourceBase {
public:
    void LoadAudioClip(const std::string& path, const std::string& fileName,
                       std::function<void(std::shared_ptr<Engine::AudioClip>)> callback) override {
        static_cast<void>(Load<Engine::AudioClip>(PathIndexer::AudioDir + "/" + path, fileName, callback));
    }
    void LoadEffect(const std::string& path, const std::string& fileName,
                    std::function<void(ObjectHandle)> callback) override {
        LoadTemplate(PathIndexer::EffectDir + "/" + path, fileName, std::move(callback));
    }
    void LoadObject(const std::string& name, std::function<void(ObjectHandle)> callback) override {
        LoadTemplate(PathIndexer::ModelDir, name, std::move(callback));
    }

private:
    void LoadTemplate(const std::string& folder, const std::string& name,
                      std::function<void(ObjectHandle)> callback) {
        static_cast<void>(Load<Engine::Template>(
            folder, name, [callback = std::move(callback)](const std::shared_ptr<Engine::Template>& found) {
                Varnis::Engine3D::EngineHelper::SetLayer(*found->Root(), "3D");
                callback(found->Root());
            }));
    }

    template <class T>
    Task<> Load(std::string folder, std::string name, std::function<void(std::shared_ptr<T>)> callback) {
        const std::string url = Varnis::ToLower(folder + "/" + name) + ".ab";
        const std::weak_ptr<Assets> assets = assets_;
        if (const auto known = assets_->find(url); known != assets_->end())
            co_return callback(std::static_pointer_cast<T>(known->second));
        const auto wrap = co_await ResourceSystem::GetWrapAssetAsync<T>(url, name);
        const std::shared_ptr<T> asset = wrap ? wrap->Asset() : nullptr;
        const auto present = assets.lock();
        if (!asset || !present) {
            wrap.Dispose();
            co_return;
        }
        // Once the map lets go of the asset, the wrapper is disposed of.
        present->insert_or_assign(
            url, std::shared_ptr<Engine::Asset>(asset.get(), [asset, wrap](auto*) { wrap.Dispose(); }));
        callback(asset);
    }

    using Assets = std::map<std::string, std::shared_ptr<Engine::Asset>>;  // by url
    const std::shared_ptr<Assets> assets_ = std::make_shared<Assets>();
};

class ModelRuntime final : public ModelBase {
public:
    void Load(int userId, int playerRef, std::function<void(ObjectHandle)> callback) override {
        Quen::MatchManager::Instance().Models.OnModelRequest(userId, playerRef, callback);
    }

    ModelSexType GetModelSex(int userId) override {
        const auto& client = GameGlobal::Client();
        if (client && client->GameDataModule->GameMatchRoom)
            return SexOf(Quen::MatchManager::Instance().Models.CalcModelGender(userId) == 1);
        // Without a match room, only this client's player is shown.
        std::uint32_t head = 0;
        if (client)
            client->CharacterModule->GetAvatarInfo()->avatar->TryGetValue(Quen::AvatarPart::Head, head);
        return SexOf(GameDataManager::GetGenderByID(head) != 0);
    }

private:
    static ModelSexType SexOf(bool isMale) { return isMale ? ModelSexType::Male : ModelSexType::Female; }
};

class AudioRuntime final : public AudioBase {
public:
    void PlaySpeech(SpeechType type) override {
        Quen::Log().Info(GetSpeechDesc(type));
        const auto& client = GameGlobal::Client();
        const auto voice =
            client ? GameDataManager::Instance().GetSpeechFight(client->FightAudioModule->FightUseAudioId)
                   : nullptr;
        const auto sounds = voice ? SoundsOf(*voice, type) : nullptr;
        if (!sounds || sounds->Count() == 0) return;
        const int sound = (*sounds)[Varnis::CUtils::Random().Next(sounds->Count())];
        if (sound != 0) Quen::AudioMixerManager::Instance().PlayAudio(sound);
    }

private:
    using Voice = Kavra::Data::Table::Data::T_SpeechFight;

    static Varnis::Ref<Varnis::Array<std::int32_t>> SoundsOf(const Voice& voice, SpeechType type) {
        switch (type) {
            case SpeechType::BestPlayer:
                return voice.BestPlayer;
            case SpeechType::GameTimeTenSecond:
                return voice.GameTimeTenSecond;
            case SpeechType::First2DesignProgress_Speed:
                return voice.First2DesignProgress_Speed;
            case SpeechType::EnterWater:
                return voice.EnterWater;
            case SpeechType::TriggerItem:
                return voice.TriggerItem;
            case SpeechType::BeSkill:
                return voice.BeSkill;
            case SpeechType::RaceWin:
                return voice.ReachFinishPoint;
            case SpeechType::RaceFail:
                return voice.BeEliminate_Eliminate;
            case SpeechType::WinEliminateTurn_Eliminate:
                return voice.WinEliminateTurn_Eliminate;
            case SpeechType::ReachHalfIntegral_Integral:
                return voice.ReachHalfIntegral_Integral;
            case SpeechType::TenSecondTimeRemainder_Integral:
                return voice.TenSecondTimeRemainder_Integral;
            case SpeechType::BirthGlodBall:
                return voice.BirthGlodBall;
            case SpeechType::Ball2DoorSelf:
                return voice.Ball2DoorSelf;
            case SpeechType::BallFinals:
                return voice.BallFinals;
            case SpeechType::RandomScene1:
                return voice.RandomScene1;
            case SpeechType::RandomScene2:
                return voice.RandomScene2;
            case SpeechType::RandomScene3:
                return voice.RandomScene3;
            case SpeechType::None:
                break;
        }
        return nullptr;
    }
};

}  // namespace

FightRuntime::FightRuntime()
    : resource_(std::make_unique<ResourceRuntime>()),
      model_(std::make_unique<ModelRuntime>()),
      audio_(std::make_unique<AudioRuntime>()) {}
FightRuntime::~FightRuntime() = default;

void FightRuntime::EventDispatch(EventDispatchType type) {
    GameGlobal::Fire(static_cast<std::int32_t>(type));
}

}  // namespace Fight
