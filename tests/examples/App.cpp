// What the examples in the headers of the app find around them.

#include "app/core/ClientFollower.h"
#include "app/core/GameGlobal.h"
#include "app/core/Singleton.h"
#include "app/core/Upstairs.h"
#include "client/modules/BagModule.h"

using namespace Quen;
using Kavra::Client::EventConstants;
using Kavra::Client::KavraClient;
using Kavra::Data::Info::ItemChangeShowNotify;
using Varnis::Ref;
using Varnis::Task;

#include "app/core/Singleton.h.example"

void UpstairsExample() {
#include "app/core/Upstairs.h.example"
}

namespace {
#include "app/core/ClientFollower.h.example"
}

Task<> GameGlobalExample(Engine::Scenes& scenes) {
#include "app/core/GameGlobal.h.example"
}
