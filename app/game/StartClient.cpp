#include "app/game/StartClient.h"

#include "app/core/GameGlobal.h"
#include "app/core/SceneComponents.h"
#include "app/core/UIRoot.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/game/AllWindows.h"
#include "app/game/StandIns.h"
#include "app/ui/UIWindows.h"
#include "framework/core/CoreAssembly.h"
#include "framework/io/IOAssembly.h"
#include "framework/reflect/ReflectionUtil.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

namespace Quen {

void StartClient(Engine::Scenes& scenes) {
    for (const Varnis::Assembly* const assembly :
         {&Varnis::CoreAssembly(), &Varnis::IO::IOAssembly(), &Kavra::DataAssembly(),
          &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
        Varnis::ReflectionUtil::RegistAssembly(*assembly);
    scenes.Kinds().Add(CoreComponents());

    UIFactories& factories = UIDefine::Instance().Factories;
    factories = AllWindows();
    AddStandIns(factories);
    UIWindows::Instance();

    scenes.Create("UIRoot")->AddComponent<UIRoot>();
    static_cast<void>(SceneManager::Instance().Load("Lobby", Engine::Layers::Default));
    scenes.Create("GameGlobal")->AddComponent<GameGlobal>();
}

}  // namespace Quen
