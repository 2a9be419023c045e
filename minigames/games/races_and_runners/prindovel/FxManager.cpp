#include "minigames/games/races_and_runners/prindovel/FxManager.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"

using namespace engine;

DESCRIBE(Prindovel::FxInfo) {
    FIELDS(obj, time, name, autoDestroy, callBack)
    METHODS(Play, Stop)
}
DESCRIBE(Prindovel::FxManager, Component) {
    FIELDS(originFxInfos)
    STATE(fxPool, showingFx)
    VIEWS(Instance)
    METHODS(PlayFx, ReleaseFx, GetFx, ReleaseAll)
    METHOD(PlayFx, [](Ref<Self> self, const std::string& name, float x, float y, float z) { return self->PlayFx(name, {}, x, y, z); })
}
DESCRIBE(Prindovel::FxCamera, Component) { VIEWS(Instance) }

namespace Prindovel {

void FxInfo::Play() {
    obj->SetActive(true);
    for (auto& particles : obj->GetComponentsInChildren<ParticleSystem>(true)) {
        particles->Clear(false);
        particles->Play(false);
    }
}
void FxInfo::Stop(bool isInvokeCallBack) {
    const auto self = shared_from_this();
    obj->SetActive(false);
    if (isInvokeCallBack) callBack.Try();
    FxManager::Instance()->ReleaseFx(self);
}

void FxManager::Init() {
    for (auto& origin : originFxInfos)
        if (origin.obj) origin.obj->SetActive(false);
}

FxManager::Fx FxManager::PlayFx(const std::string& fxName, Ref<Transform> root, float x, float y, float z, Callback<void()> callBack) {
    if (fxName.empty()) return {};
    if (!root) root = transform;
    auto& free = fxPool[fxName];
    Fx fx;
    if (!free.empty()) fx = free.Take(0);
    else {
        const auto origin = std::ranges::find(originFxInfos, fxName, &FxInfo::name);
        if (origin == originFxInfos.end()) throw Error("no effect is called " + fxName);
        fx = std::make_shared<FxInfo>(*origin);
        fx->obj = Instantiate(origin->obj, root);
    }
    showingFx[fxName].Add(fx);
    fx->callBack = std::move(callBack);
    fx->obj->transform->SetParent(root);
    fx->obj->transform->position({x, y, z});
    fx->Play();
    fx->timer = TimeManager::Instance()->StartTimer(fx->time, [fx] {
        fx->callBack.Try();
        Instance()->ReleaseFx(fx);
    });
    return fx;
}

void FxManager::ReleaseFx(Fx fx) {
    if (!showingFx[fx->name].Remove(fx)) return;
    fx->callBack = {};
    if (const auto timer = fx->timer.lock()) timer->Stop(false);
    Tweens::KillTarget(fx->obj->transform);
    fx->obj->SetActive(false);
    fx->obj->transform->SetParent(transform);
    fxPool[fx->name].Add(fx);
}

FxManager::Fx FxManager::GetFx(const std::string& fxName) {
    const auto& shown = showingFx[fxName];
    return shown.empty() ? Fx() : shown[0];
}

void FxManager::ReleaseAll() {
    for (auto& [name, shown] : showingFx)
        while (!shown.empty()) ReleaseFx(shown.Last());
}

}
