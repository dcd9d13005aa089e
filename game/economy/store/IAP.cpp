#include "game/economy/store/IAP.h"

#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/Endings.h"
#include "game/ui/UIScreenManager.h"

static const bool packagesEnd = EndsWithCharacter(IAP_Instance::g_firstLoad, IAP_Instance::g_firstLoad2);
Task IAP_Instance::Item(bool reload) {
    if (reload) g_firstLoad = g_firstLoad2 = false;
    if (g_firstLoad) co_return;
    Ref<ActiveScreen> window = UIScreenManager::Instance()->Show("LoadingWindowPanel2");
    auto runner = CoroutineHandler::Instance();
    co_await runner->RunCoroutine(LoadPackage());
    co_await runner->RunCoroutine(LoadPackage2());
    if (window) window->OnBack();
}
