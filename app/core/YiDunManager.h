#pragma once

#include <chrono>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/core/Singleton.h"
#include "framework/core/threading/Task.h"
#include "protocol/messages/club/Clubs.schema.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// Asks a web service whether others may see what the player has typed:
//
//     if (!co_await YiDunManager::Instance().CheckCreateName(name, accountId)) co_await RefuseName();
//
// Frames go on meanwhile. An answer takes two seconds at most. Any failure counts as "no", and the log tells
// its reason.
class YiDunManager : public Singleton<YiDunManager> {
public:
    template <class T>
    using Ref = Varnis::Ref<T>;
    using Answer = Varnis::Task<bool>;

    // Settings of the service, with the names that they have in configuration.json.
    struct Settings {
        std::string textCheckApiUrl;
        std::string keywordSubmitUrl;
        std::string keywordDeleteUrl;
        std::string textSecretId;
        std::string textBusinessId;
        std::string textSecretKey;  // signs what is sent
    };
    Settings Service;
    // The time limit of a request. Each text takes two requests.
    std::chrono::milliseconds LongestRequest{1000};

    // Without an account, role or club, the answer is "no", and the service is not asked.
    Answer CheckCreateName(std::string content, std::string accountId);
    Answer CheckChangeName(std::string content, Ref<Kavra::Data::Info::QuenRoleInfo> roleInfo);
    Answer CheckCreateClubName(std::string content);
    Answer CheckChangeClubNotice(std::string content, Ref<Kavra::Data::Info::ClubSnap> clubSnap);

    // Add or remove words that the service looks for. A call with more than 200 words does nothing.
    Varnis::Task<> KeyWordSubmit(std::vector<std::string> words, std::string type);
    Varnis::Task<> KeyWordDelete(std::vector<std::string> wordsId);

    // Parameters of a request, in the order in which they are sent.
    using Fields = std::vector<std::pair<std::string, Varnis::Text>>;
    static std::string genSignature(std::string_view secretKey, Fields parameters);
    static std::string FormOf(const Fields& parameters);

private:
    // Takes the settings of the service from configuration.json, unless they are there already.
    void FindSettings();

    Fields InitPrama(std::string_view version) const;
    Fields TextParameters(const Varnis::Text& dataId, const std::string& content);
    Answer CheckText(Fields parameters);
    Varnis::Task<> ChangeKeywords(std::string url, std::vector<std::string> words, Fields further,
                                  std::string_view list);
    // Signs and sends the parameters. Null when the reply has another status than 200.
    Varnis::Task<Varnis::Text> Post(std::string url, Fields parameters) const;
};

}  // namespace Quen
