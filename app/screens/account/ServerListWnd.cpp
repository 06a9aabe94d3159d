#include "app/core/GameGlobal.h"
#include "app/ui/IPage.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/LoginModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/client/GateClientManager.h"

namespace Quen {

using Gate::Data::ServerInfo;
using Varnis::Ref;

namespace {

const Gate::Client::ServerListManager& Servers() {
    return *Gate::Client::GateClientManager::Instance().ServerList;
}

class ServerListWnd;

// All servers, twice: those on the left are within reach of a thumb.
class SelectServerPage : public IPage<ServerListWnd> {
public:
    using IPage::Init;
    void Init(const Kui::Ref<Kui::Component>& view, ServerListWnd& wnd) override {
        IPage::Init(view, wnd);
        info_ = Servers().GetAllServers();
        for (const char* const name : {"server_list", "recommend_list"}) {
            const auto list = view->Child<Kui::List>(name);
            list->OnRender().Add([this](int index, const Ref<Kui::Component>& row) {
                row->SetText(info_[index]->name.Str());
            });
            list->On(Kui::Events::RowClick).Add([this, list = list.Get()] { Choose(list->Selected()); });
            list->SetCount(info_.Count());
        }
        view->CloseButton()->OnClick().Add([this] { SetActive(false); });
    }
    void SetActive(bool active) override { View->SetVisible(active); }
    void Dispose() override {}

    Varnis::Event<const Ref<ServerInfo>&> OnServerClicked;

private:
    void Choose(int index) {
        OnServerClicked(info_[index]);
        SetActive(false);
    }

    Varnis::ArrayList<Ref<ServerInfo>> info_;
};

// Where to play, before the login. It shows when there is a choice.
class ServerListWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    Varnis::Task<> OnAwake() override {
        // It stands before the same picture as the login.
        UIManager::Instance().AddPackage(UITag::Login);
        View()->Child("fullscreen_bg_scenery")->SetIcon(Utilities::GetItemUrl(UITag::Login, "scenery"));
        View()->Child("shore")->SetIcon(Utilities::GetItemUrl(UITag::Login, "shore"));

        View()->Child("btn_mask")->OnClick().Add<&ServerListWnd::OnFullScreenClick>(this);
        page_.OnServerClicked.Add<&ServerListWnd::OnServerClick>(this);
        page_.Init(View()->Child<Kui::Component>("SelectServer"), *this);
        View()->Child("btn_server")->OnClick().Add([this] { page_.SetActive(true); });
        if (const auto server = Servers().GetServer(Login().ServerID))
            View()->Child("btn_server")->SetText(server->name.Str());
        co_return;
    }

private:
    static Kavra::Client::Modules::LoginModule& Login() { return *GameGlobal::Client()->LoginModule; }

    void OnServerClick(const Ref<ServerInfo>& info) {
        View()->Child("btn_server")->SetText(info->name.Str());
        Login().ServerID = info->id;
    }
    void OnFullScreenClick() {
        if (Login().ServerID.IsNullOrEmpty()) return;
        Close();
        UIManager::Instance().OpenUI(UITag::Login);
    }

    SelectServerPage page_;
};

}  // namespace

Ref<UIBaseWnd> MakeServerListWnd() {
    return Varnis::MakeRef<ServerListWnd>();
}

}  // namespace Quen
