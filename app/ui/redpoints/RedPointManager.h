#pragma once

#include <any>

#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "app/core/UITag.h"
#include "client/modules/RedPointModule.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// Puts red dots on whatever has something new behind it. The design table "RedPoint" tells where they sit and
// when they show; the module of the client knows what they go by. Windows call it when they open.
class RedPointManager : public Singleton<RedPointManager>, public Varnis::ListenerOwner {
public:
    using Point = Varnis::Ref<Kavra::Client::Modules::RedPointObject>;

    // `view` is the content of the window. A few windows do without, or call the second one when they want
    // to.
    void RefreshRedPointsByUITag(UITag tag, const Kui::Ref<Kui::Component>& view);
    void ForceRefreshRedPointsByUITag(UITag tag, const Kui::Ref<Kui::Component>& view);

    // On the row of a list, which is used again for others.
    void ActiveComponent(const Kui::Ref<Kui::Component>& component, bool isActive, std::int32_t redPointId);

    void ActivePoint(const Point& point);
    void ClosePoint(const Point& point);

protected:
    void Init() override;

private:
    using Client = Kavra::Client::KavraClient;
    using Push = Varnis::Ref<Kavra::Data::Info::CLRedPointUpdateNty>;

    // Does not keep the view while the server thinks.
    Varnis::Task<> Refresh(Varnis::Ref<Client> client, UITag tag, std::any view);
    Varnis::Task<> OnRedPointUpdate(Push push);
    Varnis::Task<> LookAgain(Varnis::Ref<Client> client, Point point, Push push);
    static Varnis::Task<bool> IsChainRedPointActive(Varnis::Ref<Client> client, Point point, int depth = 0);
    void OnRedPointClick(const Kui::Ref<Kui::EventContext>& context);
    // Those of the player who was here before.
    void RemoveAll();

    std::vector<std::weak_ptr<Kavra::Client::Modules::RedPointObject>> shown_;
    ClientFollower client_;
};

}  // namespace Quen
