#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/IPage.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Rows.h"
#include "client/modules/LoginModule.h"
#include "gate/client/GateClientManager.h"

namespace Quen {

using Gate::Data::ServerInfo;
using Varnis::Ref;

namespace {

const Gate::Client::ServerListManager& Servers() {
    return *Gate::Client::GateClientManager::Instance().ServerList;
}

// All servers in two lists. The one on the left is within reach of a thumb.
class SelectServerPage : public IPage {
public:
    Varnis::Event<const Ref<ServerInfo>&> Chosen;

protected:
    void OnAwake() override {
        Offer(all_, "server_list");
        Offer(recommended_, "recommend_list");
    }

private:
    void Offer(Rows<Ref<ServerInfo>>& rows, const char* list) {
        rows.Begin(
            Part<Kui::List>(list),
            [](const Ref<ServerInfo>& server, Kui::Component& row) { row.SetText(server->name.Str()); },
            [this, &rows] {
                Chosen(*rows.Chosen());
                Hide();
            });
        const auto servers = Servers().GetAllServers();
        rows.Fill({servers.begin(), servers.end()});
    }

    Rows<Ref<ServerInfo>> all_;
    Rows<Ref<ServerInfo>> recommended_;
};

// The choice of a server before the login. With only one server, UIManager opens the login instead.
class ServerListWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        // The background is the picture of the login.
        UIManager::Instance().AddPackage(UITag::Login);
        Part("fullscreen_bg_scenery")->SetIcon(Utilities::GetItemUrl(UITag::Login, "scenery"));
        Part("shore")->SetIcon(Utilities::GetItemUrl(UITag::Login, "shore"));

        OnTap("btn_mask", [this] {
            if (Login().ServerID.IsNullOrEmpty()) return;
            Close();
            UIManager::Instance().OpenUI(UITag::Login);
        });
        Page<SelectServerPage>("SelectServer").Chosen.Add([this](const Ref<ServerInfo>& server) {
            Login().ServerID = server->id;
            ShowServer();
        });
        OnTap("btn_server", [this] { Page<SelectServerPage>("SelectServer").Show(); });
        ShowServer();
    }

private:
    static Kavra::Client::Modules::LoginModule& Login() { return *GameGlobal::Client()->LoginModule; }

    void ShowServer() {
        if (const auto server = Servers().GetServer(Login().ServerID))
            Part("btn_server")->SetText(server->name.Str());
    }
};

}  // namespace

Ref<UIBaseWnd> MakeServerListWnd() {
    return Varnis::MakeRef<ServerListWnd>();
}

}  // namespace Quen
