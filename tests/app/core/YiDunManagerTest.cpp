#include <gtest/gtest.h>
#include <mutex>

#include "app/core/Log.h"
#include "app/core/YiDunManager.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/MD5.h"
#include "framework/net/http/server/HttpServer.h"
#include "tests/app/core/AppFrames.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"

namespace Quen {
namespace {

using Varnis::Http::HttpServer;

// A logger keeps the log that it finds at its first entry, so this has to come before any test.
[[maybe_unused]] const bool isRecorded = (Log().Info("The log is recorded"), true);

class YiDunManagerTest : public AppFrames, public testing::Test {
protected:
    YiDunManagerTest() {
        YiDunManager::Instance().Service = {.textCheckApiUrl = server.AddressOf("/v5/text/check"),
                                            .textSecretId = "id",
                                            .textBusinessId = "business",
                                            .textSecretKey = "key"};
        // A busy machine may need long to answer.
        YiDunManager::Instance().LongestRequest = std::chrono::seconds(30);
    }

    void SetReply(const std::string& body, const std::string& status = "200 OK") {
        server.SetAnswer(
            "/v5/text/check",
            {.Raw =
                 Varnis::Format("HTTP/1.1 {0}\r\nContent-Length: {1}\r\n\r\n", status, body.size()) + body});
    }
    bool Check(const std::string& name, const std::string& account = "ann") {
        const auto answer = YiDunManager::Instance().CheckCreateName(name, account);
        Until([&] { return answer.IsCompleted(); });
        return answer.GetResult();
    }
    std::vector<HttpServer::Request> Requests() {
        const std::scoped_lock lock(mutex);
        return requests;
    }

    Engine::Application application;
    const TempFolder folder;
    std::mutex mutex;
    std::vector<HttpServer::Request> requests;
    HttpServer server{{.Folder = folder.Path(), .OnRequest = [this](const HttpServer::Request& request) {
                           const std::scoped_lock lock(mutex);
                           requests.push_back(request);
                       }}};
};

const std::string kFine = R"({"code":200,"result":{"antispam":{"suggestion":0}}})";

TEST_F(YiDunManagerTest, AsksForEachTextAndSigns) {
    SetReply(kFine);
    EXPECT_TRUE(Check("A & B = ä!"));
    ASSERT_EQ(Requests().size(), 2u);
    EXPECT_EQ(Requests()[0].Method(), "HEAD");
    const std::string form = Requests()[1].Body;
    EXPECT_TRUE(form.starts_with("secretId=id&businessId=business&version=v5.3&timestamp=")) << form;
    EXPECT_NE(
        form.find("&dataId=ann&content=A+%26+B+%3D+%C3%A4!&dataType=1&account=ann&title=%E8%B5%B7%E5%90%8D&"
                  "extStr1=createName&signature="),
        std::string::npos)
        << form;
    // The signature covers the fields in the order of their names, and the key.
    EXPECT_EQ(YiDunManager::genSignature("key", {{"b", "\u00e4="}, {"a", "y"}, {"B", nullptr}}),
              Varnis::CMD5::CalculateMD5("Bayb\u00e4=key"));
    EXPECT_FALSE(Check("nobody", ""));
    EXPECT_EQ(Requests().size(), 2u);
}

TEST_F(YiDunManagerTest, TheLogTellsWhyNobodyAnswered) {
    SetReply(kFine, "503 Service Unavailable");
    RecordedLog::Take();
    EXPECT_FALSE(Check("Ann"));
    const std::vector<std::string> log = RecordedLog::Take();
    EXPECT_TRUE(std::ranges::any_of(log, [](const std::string& entry) {
        return entry.starts_with("ERROR Quen") && entry.find("503 Service Unavailable") != std::string::npos;
    })) << testing::PrintToString(log);
}

TEST_F(YiDunManagerTest, WhateverGoesWrongIsANo) {
    const std::pair<std::string, std::string> replies[] = {
        {R"({"code":200,"result":{"antispam":{"suggestion":1}}})", "200 OK"},
        {R"({"code":200,"result":{"antispam":{"suggestion":"2"}}})", "200 OK"},
        {R"({"code":200,"result":{"antispam":{"suggestion":null}}})", "200 OK"},
        {R"({"code":200,"result":{"antispam":{"suggestion":[]}}})", "200 OK"},
        {R"({"code":200,"result":{}})", "200 OK"},
        {R"({"code":410,"msg":"no"})", "200 OK"},
        {"[]", "200 OK"},
        {"no JSON", "200 OK"},
        {kFine, "500 Internal Server Error"},
        {kFine + std::string(70000, ' '), "200 OK"},
    };
    for (const auto& [body, status] : replies) {
        SetReply(body, status);
        EXPECT_FALSE(Check("Ann")) << body.substr(0, 80);
    }
    // The server answers as slowly as it can.
    folder.Write("v5/text/check", kFine);
    server.SetAnswer("/v5/text/check", {.BytesPerSecond = 1});
    YiDunManager::Instance().LongestRequest = std::chrono::milliseconds(200);
    EXPECT_FALSE(Check("Ann"));
    YiDunManager::Instance().Service.textCheckApiUrl = "http://127.0.0.1:9/v5/text/check";
    EXPECT_FALSE(Check("Ann"));
    YiDunManager::Instance().Service.textCheckApiUrl = "";
    EXPECT_FALSE(Check("Ann"));
}

}  // namespace
}  // namespace Quen
