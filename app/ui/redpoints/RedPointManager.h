#pragma once

#include <any>

#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "app/core/UIRows.h"
#include "client/modules/RedPointModule.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// Puts red points on buttons and tabs behind which something is new. The design table "RedPoint" tells their
// places and conditions; the client's RedPointModule knows the data for them. Windows call it when they open.
class RedPointManager : public Singleton<RedPointManager>, public Varnis::ListenerOwner {
public:
    using Point = Varnis::Ref<Kavra::Client::Modules::RedPointObject>;

    // `view` is the content of the window. The first function leaves out a few windows, such as the login and
    // the hub; the second one does not.
    void RefreshRedPointsByUITag(UITag tag, const Kui::Ref<Kui::Component>& view);
    void ForceRefreshRedPointsByUITag(UITag tag, const Kui::Ref<Kui::Component>& view);

    // Shows or hides a point on the row of a list. The row may show something else than at the last call.
    void ActiveComponent(const Kui::Ref<Kui::Component>& component, bool isActive, std::int32_t redPointId);

    void ActivePoint(const Point& point);
    void ClosePoint(const Point& point);

protected:
    void Init() override;

private:
    using Client = Kavra::Client::KavraClient;
    using Push = Varnis::Ref<Kavra::Data::Info::CLRedPointUpdateNty>;

    // Holds `view` weakly, so that the window can be destroyed while the server answers.
    Varnis::Task<> Refresh(Varnis::Ref<Client> client, UITag tag, std::any view);
    Varnis::Task<> OnRedPointUpdate(Push push);
    Varnis::Task<> LookAgain(Varnis::Ref<Client> client, Point point, Push push);
    static Varnis::Task<bool> IsChainRedPointActive(Varnis::Ref<Client> client, Point point, int depth = 0);
    void OnRedPointClick(const Kui::Ref<Kui::EventContext>& context);
    // Removes the points of the last player at the next login.
    void RemoveAll();

    std::vector<std::weak_ptr<Kavra::Client::Modules::RedPointObject>> shown_;
    ClientFollower client_;
};

}  // namespace Quen
